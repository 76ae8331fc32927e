using System.Diagnostics.CodeAnalysis;

namespace GinRummy.Game;

/// <summary>An item's amount has been set, perhaps to the same value as before.</summary>
sealed record InventoryItemBalanceChangedAction(UserInventoryItem item, long oldBalance, long newBalance) : Action;

/// <summary>Gives every feature access to the player's things. There are none until the player's document has been loaded.</summary>
sealed class InventoryService(IEventStreamDispatcher events, InventoryTimerService timer)
{
    InventoryClientConfig config = new();

    public UserInventory? inventory { get; private set; }

    public void Initialize(UserInventory things, InventoryClientConfig? order)
    {
        inventory = things;
        config = order ?? new();
        timer.HandleTemporaryItems(things.Items);
    }

    public UserInventoryItem? GetItem(string? itemName) => inventory?.GetItem(itemName);
    public List<UserInventoryItem> GetInventoryItemsByType(string category) => inventory?.GetItemsOf(category) ?? [];
    public List<UserInventoryItem> GetInventoryItems() => inventory?.Items.ToList() ?? [];

    /// <summary>The items in the order in which the player sees them; items without a place come last.</summary>
    public List<UserInventoryItem> GetInventoryItemsSorted(List<UserInventoryItem> items)
    {
        foreach (var item in items)
        {
            var place = config.inventoryItemOrder.IndexOf(item.name);
            item.priority = place < 0 ? int.MaxValue : place;
        }
        return [.. items.OrderBy(item => item.priority)];
    }

    public long GetBalance(string itemName) => GetItem(itemName)?.amount ?? 0;

    public void UpdateBalance(UserInventoryItem item, long newBalance) => UpdateBalance(item.name, newBalance, item.type);

    /// <summary>Sets an item's amount and tells everybody.</summary>
    public void UpdateBalance(string itemName, long newAmount, string category)
    {
        if (inventory == null)
        {
            Log.Warn($"Inventory not initialized. Got update for item: {itemName}");
            return;
        }
        var item = inventory.UpdateBalance(itemName, newAmount, category, out var oldBalance);
        events.Enqueue(new InventoryItemBalanceChangedAction(item, oldBalance, newAmount));
    }

    public UserInventoryItem? GetActiveItem(string category) => GetInventoryItemsByType(category).Find(item => item.IsActive);
    public UserInventoryItem? GetSelectedCardback() => GetActiveItem(InventoryItemType.CardBack);
    public void ClearSelection(string category) => inventory?.ClearSelection(category);
    public void SetItemActive(UserInventoryItem? item) => SetActive(item, true);
    public void SetItemInactive(UserInventoryItem? item) => SetActive(item, false);

    /// <summary>Finds the item by its name, because the server's answers contain copies.</summary>
    void SetActive(UserInventoryItem? item, bool active)
    {
        foreach (var own in GetInventoryItemsByType(item?.type ?? ""))
            if (own.name == item?.name) own.IsActive = active;
    }

    /// <summary>A property that the item should have. If it is missing, the log has a warning.</summary>
    public string? GetParameter(UserInventoryItem? item, string key)
    {
        if (TryGetParameter(item, key, out var value) || item == null) return value;
        Log.Warn($"parameter {key} does not exist in client config for {item.name}");
        return null;
    }

    public string? GetParameter(string itemName, string key)
    {
        if (GetItem(itemName) is { } item) return GetParameter(item, key);
        if (inventory != null) Log.Warn($"{itemName} does not exist");
        return null;
    }

    public string? GetParameter(UserInventoryItem? item, string key, string defaultValue) =>
        item == null ? null : item.clientConfig.GetValueOrDefault(key, defaultValue);

    public bool TryGetParameter(UserInventoryItem? item, string key, [NotNullWhen(true)] out string? value)
    {
        value = null;
        return item?.clientConfig.TryGetValue(key, out value) == true;
    }

    public bool TryGetParameter(string itemName, string key, [NotNullWhen(true)] out string? value) =>
        TryGetParameter(GetItem(itemName), key, out value);

    public void SetParameter(UserInventoryItem? item, string key, string value)
    {
        if (item != null) item.clientConfig[key] = value;
    }

    /// <summary>Gives an item a property. An item that isn't known yet is added.</summary>
    /// <param name="overwrite">If not, a value that is there stays.</param>
    public void AddItemProperty(string itemName, string key, string value, bool overwrite)
    {
        if (GetItem(itemName) == null) UpdateBalance(itemName, 0, "default");
        if (GetItem(itemName) is { } item && (overwrite || !item.clientConfig.ContainsKey(key))) item.clientConfig[key] = value;
    }

    /// <summary>An item as the server describes it, without what only concerns the player who has it.</summary>
    public InventoryItem Convert(UserInventoryItem item) => new OwnedItem
    {
        name = item.name, type = item.type, amount = item.amount, active = item.active,
        clientConfig = item.clientConfig.Where(entry => ItemProperties.Described.Contains(entry.Key)).ToDictionary(),
    };

    public bool IsBooster(UserInventoryItem? item) => item?.IsBooster == true;
    public bool IsBooster(string itemName) => IsBooster(GetItem(itemName));

    /// <summary>Whether the item belongs to one of the features that the player's level has not opened yet.</summary>
    public bool IsLocked(UserInventoryItem item, List<Feature> lockedFeatures, [NotNullWhen(true)] out Feature? feature)
    {
        feature = TryGetParameter(item, ItemProperties.Feature, out var name) ? lockedFeatures.Find(locked => locked.item == name) : null;
        return feature != null;
    }

    public void UpdateInboxFlag(List<Message> inbox) => inventory?.UpdateInboxFlag(inbox);

    public void MarkItemAsSeen(string itemName)
    {
        if (GetItem(itemName) is { } item) item.inboxId = null;
    }

    /// <summary>The new items that are shown in the inventory. If the server doesn't order the categories, all are.</summary>
    public UserInventoryItem[] GetNewItems() =>
    [
        .. from item in GetInventoryItems()
           where item.IsNew()
               && (config.inventoryCategoryOrder is [] || TryGetParameter(item, ItemProperties.Category, out var category)
                   && config.inventoryCategoryOrder.Contains(category))
               && TryGetParameter(item, ItemProperties.ShowBehavior, out var behavior) && behavior != "never"
           select item,
    ];

    /// <summary>Suitcases that wait to be opened, the best first.</summary>
    public List<UserInventoryItem> GetPendingSuitcases() =>
        SuitcaseUtil.SortSuitcasesByTier(GetInventoryItemsByType(InventoryItemType.Box).Where(item => item.amount > 0));
}
