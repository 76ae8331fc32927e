namespace GinRummy.Game;

static class CurrencyUtils
{
    /// <summary>The picture of a currency, or of another kind of reward; none for what has none.</summary>
    public static string? GetIconByCurrency(string? currency) => currency switch
    {
        "gems" => "GemsSingle.png",
        "chips" => "ChipsSingle.png",
        "vanity" => "IconCardbackRandom.png",
        "booster" => "BoostersGenericSmall.png",
        _ => null,
    };

    public static TextSpriteTypes GetSpriteTypesByName(string? name) => name switch
    {
        "gems" => TextSpriteTypes.Gem,
        "chips" => TextSpriteTypes.Chip,
        _ => TextSpriteTypes.ButtonInfo,
    };
}
