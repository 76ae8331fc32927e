namespace GinRummy.Game;

partial record Styles { public SpecialEventsStyle? specialEventsConfig; }

sealed record SpecialEventsStyle
{
    public List<SpecialEventStyle> modes = [];
    public SpecialEventSceneConfig? home;
}

sealed record SpecialEventSceneConfig(bool useZoomParameter = false);

sealed record SpecialEventStyle
{
    public string name = "";
    public string? floorNormal, floorTop;
    public List<SpecialEventRewardStyle> rewards = [];
}

sealed record SpecialEventRewardStyle
{
    public string name = "";
    public string? icon, large, animation, animationTarget;
}
