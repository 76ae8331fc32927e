namespace GinRummy.Game;

/// <summary>A cell in the list of the inventory.</summary>
abstract record InventoryCell;

/// <summary>The player's look, as others see it.</summary>
sealed record LookCell : InventoryCell;

/// <summary>Room for the tabs, which stay in sight when the list is scrolled.</summary>
sealed record TabsCell : InventoryCell;

/// <summary>The title of a category, and how much of it the player has.</summary>
/// <param name="isUsedUp">Its things are used up, and not collected.</param>
sealed record CategoryCell(string category, int owned, int all, bool isUsedUp) : InventoryCell;

/// <param name="lockedBy">The feature that the item needs and that the player's level hasn't opened yet.</param>
/// <param name="offer">The shop's offer for the item; null: the shop doesn't sell it.</param>
sealed record ItemCell(UserInventoryItem item, Feature? lockedBy, ShopItem? offer) : InventoryCell;

sealed record InventoryTabContent(string name, IReadOnlyList<InventoryCell> cells);

/// <summary>Sorts the player's things into tabs and categories, as the server's configuration says.</summary>
sealed class InventoryContent(InventoryService inventory, ShopService shop)
{
    /// <summary>The tab that the player is looking at, or looked at last.</summary>
    public string OpenTab { get; set; } = "";

    /// <summary>The player is looking at a thing in the shop. When they come back from there, they go on where they were.</summary>
    public bool KeepsTab { get; set; }

    public List<InventoryTabContent> Tabs(AppState state)
    {
        var config = state.inventoryClientConfig ?? new();
        var locked = (state.features ?? []).FindAll(feature => feature.level > (state.currentUserXpData?.currentXpLevel ?? 0));
        // Items that belong to no category count as "default".
        var items = inventory.GetInventoryItems().Where(item => IsShown(item, locked))
            .ToLookup(item => inventory.GetParameter(item, ItemProperties.Category, "default")!);
        List<InventoryTabContent> tabs =
        [
            .. from name in config.inventoryTabOrder
               let tab = config.inventoryTabs.Find(tab => tab.name == name)
               where tab != null
               select new InventoryTabContent(name,
                   [.. config.inventoryCategoryOrder.Where(tab.categories.Contains).SelectMany(Category)]),
        ];
        // If the server doesn't say what is in which tab, all is in one.
        return tabs.Exists(tab => tab.cells.Count > 0) ? tabs : [new("", [.. items.SelectMany(its => Category(its.Key))])];

        IEnumerable<InventoryCell> Category(string category)
        {
            var its = inventory.GetInventoryItemsSorted([.. items[category]]);
            if (its.Count == 0) return [];
            return its.Select(Cell)
                .Prepend(new CategoryCell(category, its.Count(item => item.amount > 0), its.Count, its.Exists(item => item.IsUsedUp)));
        }

        InventoryCell Cell(UserInventoryItem item) =>
            new ItemCell(item, inventory.IsLocked(item, locked, out var feature) ? feature : null,
                shop.shopConfig.GetVisibleShopItem(item.name));
    }

    bool IsShown(UserInventoryItem item, List<Feature> locked) => inventory.GetParameter(item, ItemProperties.ShowBehavior, "never") switch
    {
        "never" => false,
        "owned" => item.amount > 0,
        "unlocked" => !inventory.IsLocked(item, locked, out _),
        _ => true,
    };
}
