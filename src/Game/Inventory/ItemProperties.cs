namespace GinRummy.Game;

/// <summary>What the server says about an item's look and use. All values are strings; yes is "true".</summary>
static class ItemProperties
{
    public const string
        Url = "url", IconUrl = "iconUrl", MedResUrl = "medResUrl", HighResUrl = "highResUrl",
        CounterUrl = "counterUrl", CounterColor = "counterColor",
        LegacyAvatarUrl = "legacyAvatarUrl",
        Prefab = "prefab", Category = "category", ShowBehavior = "showBehavior",
        OwnedSelectionBehaviour = "ownedSelect", NotOwnedSelectionBehaviour = "notOwnedSelect",
        Consumable = "consumable", IsTemporary = "isTemporary",
        Feature = "feature", VipFeature = "vipFeature",
        ChatMessage = "chatMessage", StickerTab = "stickerTab";

    /// <summary>What describes an item wherever it turns up.</summary>
    public static readonly string[] Described =
    [
        Prefab, Url, CounterUrl, IconUrl, HighResUrl, MedResUrl, ShowBehavior, Category, "avatarSelectorPrefab", LegacyAvatarUrl,
        OwnedSelectionBehaviour, NotOwnedSelectionBehaviour, ChatMessage, StickerTab, VipFeature,
    ];

    /// <summary>An item's picture, in the size that suits the place. Boosters have the same one everywhere. Null: it has none.</summary>
    public static string? PictureOf(UserInventoryItem? item, bool isLarge = false) =>
        item == null ? null : new[] { item.IsBooster ? Url : isLarge ? HighResUrl : MedResUrl, MedResUrl, Url, HighResUrl }
            .Select(key => item.clientConfig.GetValueOrDefault(key)).FirstOrDefault(url => !string.IsNullOrEmpty(url));

    /// <summary>The picture of another player's item.</summary>
    public static string? PictureOf(InventoryItem? item) => item == null ? null : PictureOf(UserInventoryItem.FromInventoryItem(item));
}

/// <summary>Categories of items.</summary>
static class InventoryItemType
{
    public const string
        CardBack = "cardBack", IngameBackground = "ingameBg", Avatar = "avatarImg", AvatarFrame = "avatarFrame",
        XpBoost = "xpBoost", TrophyBoost = "trophyBoost", NoEntryFee = "noEntryFee", EventTicket = "eventTicket", Joker = "cJoker",
        Sticker = "sticker", Box = "box";
}
