namespace GinRummy.Game;

/// <summary>
/// How rewards look, wherever they are won. A thing looks as it does among the player's things; what isn't one has its line here.
/// </summary>
sealed class RewardPictures(InventoryService inventory, LocalizationService texts, Stage stage)
{
    /// <summary>The picture, and in a word what it is or how much.</summary>
    public Prize Add(SceneObject place, Reward reward) => place.AddPrize(Of(reward.name), texts.NameReward(reward)).Size(130, 150);

    public string Of(string item) => Of(item, chosen: null);

    /// <param name="chosen">What the server's settings name for this place; it counts if there is such a picture.</param>
    public string Of(string item, string? chosen) => Known(chosen) ?? Known(Find(item)) ?? "Reward_Bundle";

    /// <summary>A small picture that stands beside a number or a name.</summary>
    public string IconOf(string item) =>
        SignOf(item) is var sign and not TextSpriteTypes.GenericCard ? TextSprites.PictureOf(sign) : Of(item);

    /// <summary>The smallest picture, as it stands among letters too. What has none of its own is a card.</summary>
    public static TextSpriteTypes SignOf(string item) => item switch
    {
        CurrencyType.Chips => TextSpriteTypes.Chip,
        CurrencyType.Gems => TextSpriteTypes.Gem,
        "xp_boost" => TextSpriteTypes.XpBooster,
        "trophy_boost" => TextSpriteTypes.TrophyBooster,
        _ when SuitcaseUtil.IsSuitcase(item) => SuitcaseUtil.GetTextSprite(item),
        _ => TextSpriteTypes.GenericCard,
    };

    /// <summary>The picture of an item, which may have to be loaded first. Null: it has none.</summary>
    public string? Find(string item) => item switch
    {
        CurrencyType.Chips => "Reward_Chips",
        CurrencyType.Gems => "Reward_Gems",
        // These two stand for any item of their kind.
        "vanity" => "IconCardbackRandom",
        "booster" => "BoostersGenericSmall",
        _ when SuitcaseUtil.IsSuitcase(item) => SuitcaseUtil.GetMediumIconUrl(item),
        _ => inventory.GetItem(item) is { } thing ? ItemProperties.PictureOf(thing.clientConfig) : null,
    };

    string? Known(string? picture) => picture != null && stage.Pictures.Has(picture) ? picture : null;
}
