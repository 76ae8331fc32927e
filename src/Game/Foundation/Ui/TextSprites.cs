namespace GinRummy.Game;

/// <summary>The pictures that can appear within a text, as in "&lt;sprite=1&gt;" for a gem.</summary>
enum TextSpriteTypes
{
    Chip, Gem, Xp, Trophy, ChestFree, ChestT1, ChestT2, ChestT3, ChestT4, ChestT5,
    GenericBooster, XpBooster, TrophyBooster, GenericCard, RandomCard, ButtonInfo, Clock, Flame, XpHour, TrophyHour,
}

static class TextSprites
{
    /// <summary>Their files, in the same order.</summary>
    public static readonly string[] Pictures =
    [
        "ChipsSingle", "GemsSingle", "XpSingle", "IconTrophySmall",
        "RewardTier00_Small", "RewardTier01_Small", "RewardTier02_Small", "RewardTier03_Small", "RewardTier04_Small", "RewardTier05_Small",
        "BoostersGenericSmall", "BoosterXpIcon", "BoosterTrophyIcon", "IconCardback", "IconCardbackRandom", "Info", "Clock", "Flame",
        "BoosterXpHour", "BoosterTrophyHour",
    ];

    public static string PictureOf(TextSpriteTypes sprite) => Pictures[(int)sprite];

    /// <summary>The tag that inserts the picture into a text.</summary>
    /// <param name="icon">Another picture, which this one stands in for if the game doesn't have it.</param>
    public static string Write(this TextSpriteTypes sprite, string? icon = null) =>
        icon == null ? $"<sprite={(int)sprite}>" : $"<sprite={icon}|{PictureOf(sprite)}>";
}
