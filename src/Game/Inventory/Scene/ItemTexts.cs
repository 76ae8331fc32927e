using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>Lets texts say whatever there is to know about the player's things. Each is described just before its texts are read.</summary>
static class ItemTexts
{
    public static void Describe(this LocalizationService texts, CategoryCell cell) => texts.SetLocaleData(
        (InventoryCategory, cell.category), (InventoryCollected, cell.owned), (InventoryAll, cell.all),
        (InventoryIsComplete, cell.owned == cell.all));

    /// <summary>In a word or two: how much the player has of a thing, or how to get it.</summary>
    public static string DescribeState(this LocalizationService texts, ItemCell cell)
    {
        var (item, lockedBy, offer) = cell;
        texts.SetLocaleData(
            (InventoryItemName, item.name), (InventoryItemKind, item.type), (InventoryAmount, item.amount),
            (InventoryUnlockLevel, lockedBy?.level ?? 0), (InventoryOffered, offer?.AmountOf(item.name) ?? 0));
        return item switch
        {
            { IsActive: true } => texts.Say("inventory.state.inUse"),
            _ when lockedBy != null => texts.Say("inventory.item.locked.info"),
            { amount: > 0 } => texts.Say(item.IsUsedUp ? "inventory.state.amount" : "inventory.state.yours"),
            _ when offer is SoftCurrencyShopItem { shopGoods.Count: 1 } =>
                $"{texts.Say("inventory.state.price")} {texts.DescribePrice(offer)}".TrimStart(),
            _ when offer != null => texts.Say("inventory.state.inShop"),
            _ => texts.Say(texts.HasContent($"inventory.state.{item.name}") ? $"inventory.state.{item.name}" : "inventory.state.inBoxes"),
        };
    }

    /// <summary>A thing that is shown at large.</summary>
    public static void Describe(this LocalizationService texts, InventoryItemPreview preview, ItemCell cell)
    {
        var (item, _, offer) = cell;
        var category = item.clientConfig.GetValueOrDefault(ItemProperties.Category);
        texts.SetLocaleData(
            (SelectedItem, item.name), (SelectedItemCategory, category), (InventoryCategory, category),
            (SelectedItemIsOwned, item.amount > 0), (ProfileItemIsOwned, item.amount > 0),
            (SelectedItemAction, preview switch
            {
                { isPreview: true, allowGoToInventory: true } => SelectedItemAction + ".goToInventory",
                { isPreview: true } => "",
                _ when item.amount == 0 && offer != null && SelectionBehaviour.Of(item, 0) == SelectionBehaviour.ToShop =>
                    SelectedItemAction + ".buyInShop",
                _ => SelectionBehaviour.Of(item, item.amount),
            }));
    }
}

partial class LocaleDataKeys
{
    public const string
        InventoryTab = "inventory.tab.name",
        InventoryCategory = "inventory.category",
        InventoryCollected = "inventory.category.collecteditems",
        InventoryAll = "inventory.category.totalItems",
        InventoryIsComplete = "inventory.category.collectionComplete",
        InventoryItemName = "inventory.item",
        InventoryItemKind = "inventory.item.type",
        InventoryAmount = "inventory.selectItemPopup.itemAmount",
        InventoryUnlockLevel = "inventoryItemUnlockLevel",
        InventoryOffered = "inventory.item.offered",
        SelectedItem = "inventory.selectItemPopup.item.name",
        SelectedItemCategory = "inventory.selectItemPopup.category",
        SelectedItemIsOwned = "inventory.selectItemPopup.isItemOwned",
        SelectedItemAction = "inventory.selectItemPopup.itemAction",
        HasOpenTower = "inventory.specialEvent.started";
}
