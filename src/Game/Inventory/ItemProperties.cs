namespace GinRummy.Game;

/// <summary>What the server says about an item's look and use. All values are texts; yes is "true".</summary>
static class ItemProperties
{
    public const string
        Url = "url", IconUrl = "iconUrl", MedResUrl = "medResUrl", HighResUrl = "highResUrl",
        CounterUrl = "counterUrl", CounterColor = "counterColor",
        Template = "prefab", AvatarSelectorTemplate = "avatarSelectorPrefab",
        LegacyAvatarUrl = "legacyAvatarUrl",
        Category = "category", ShowBehavior = "showBehavior",
        OwnedSelectionBehaviour = "ownedSelect", NotOwnedSelectionBehaviour = "notOwnedSelect",
        Consumable = "consumable", IsTemporary = "isTemporary",
        Feature = "feature", VipFeature = "vipFeature",
        ChatMessage = "chatMessage", StickerTab = "stickerTab";

    /// <summary>What other players don't need to know.</summary>
    public static readonly string[] OfOwnerOnly = [CounterColor, Consumable, Feature, IsTemporary];
}

/// <summary>Categories of items, and suitcases by where they come from.</summary>
static class InventoryItemType
{
    public const string
        CardBack = "cardBack", IngameBackground = "ingameBg", Avatar = "avatarImg", AvatarFrame = "avatarFrame",
        XpBoost = "xpBoost", TrophyBoost = "trophyBoost", NoEntryFee = "noEntryFee", Joker = "cJoker", Sticker = "sticker", Box = "box",
        BoxFree = "box_free", BoxBeast = "box_beast", BoxCompetition = "box_competition", BoxInit = "box_init", BoxLeagues = "box_leagues",
        BoxMissions = "box_missions", BoxOther = "box_other", BoxPurchase = "box_purchase", BoxRating = "box_rating", BoxChest = "box_chest",
        BoxVideoAds = "box_videoads", BoxXp = "box_xp", BoxReferral = "box_referral", BoxWinStreak = "box_win_streak";
}
