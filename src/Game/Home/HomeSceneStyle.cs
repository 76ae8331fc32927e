namespace GinRummy.Game;

partial record Styles { public HomeSceneStyle? home; }

sealed record HomeSceneStyle
{
    public List<string> shortcuts = [];
    public string? referralCarouselItemUrl;

    /// <summary>What the tile of the leagues' table is built on.</summary>
    public string? leagueEventTablePrefabUrl;

    /// <summary>After this many seconds in the background the game has to restart. If there is no value, the game uses its own.</summary>
    public long appInBackgroundTimeout;

    public bool showSpecialDealCarouselItem = true;
    public List<SpecialDealCarouselItemStyle> specialDealCarouselItemConfig = [];
}

sealed record SpecialDealCarouselItemStyle(DayOfWeek day = DayOfWeek.Sunday, string? prefabUrl = null);
