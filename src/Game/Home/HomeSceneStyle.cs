namespace GinRummy.Game;

partial record Styles { public HomeSceneStyle? home; }

sealed record HomeSceneStyle
{
    public List<string> shortcuts = [];
    public string? referralCarouselItemUrl;

    /// <summary>After so many seconds in the background the game must start anew; the game has its own limit where this has none.</summary>
    public long appInBackgroundTimeout;

    public bool showSpecialDealCarouselItem = true;
    public List<SpecialDealCarouselItemStyle> specialDealCarouselItemConfig = [];
}

sealed record SpecialDealCarouselItemStyle(DayOfWeek day = DayOfWeek.Sunday, string? prefabUrl = null);
