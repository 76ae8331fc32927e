namespace GinRummy.Game;

partial record Styles { public SpecialEventsStyle? specialEventsConfig; }

sealed record SpecialEventsStyle
{
    public List<SpecialEventStyle> modes = [];
    public SpecialEventSceneConfig? home;
}

/// <param name="useZoomParameter">Home shows what waits at the top of the mode that players come to first.</param>
sealed record SpecialEventSceneConfig(bool useZoomParameter = false);

/// <summary>How a tower looks.</summary>
sealed record SpecialEventStyle
{
    public string name = "";

    /// <summary>
    /// The pictures of a dark room, and of the one under the roof. With "Lit" at the end, the lamps are on, if there is such a picture.
    /// </summary>
    public string? floorNormal, floorTop;

    /// <summary>The rewards that have other pictures here than elsewhere.</summary>
    public List<SpecialEventRewardStyle> rewards = [];

    public SpecialEventRewardStyle? GetRewardStyle(string reward) => rewards.Find(style => style.name == reward);
}

sealed record SpecialEventRewardStyle
{
    /// <summary>The picture that stands for the whole tower at home.</summary>
    public const string GrandPrize = "grandPrize";

    /// <summary>An <see cref="animation"/> that shows the <see cref="large"/> picture across the whole screen.</summary>
    public const string Cardback = "cardback";

    public string name = "";
    public string? icon, large, animation;

    /// <summary>Where it flies to, if not as usual.</summary>
    public string? animationTarget;
}

static class SpecialEventStyles
{
    public static SpecialEventStyle? GetSpecialEventStyle(this StyleService styles, string? name) =>
        styles.Current.specialEventsConfig?.modes.Find(style => style.name == name);
}
