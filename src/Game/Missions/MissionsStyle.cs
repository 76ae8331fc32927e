namespace GinRummy.Game;

partial record Styles { public List<MissionsStyle> missions = []; }

sealed record MissionsStyle
{
    public string name = "";

    /// <summary>The picture of the points that fill the weekly quest.</summary>
    public string? iconUrl;

    public List<MissionRewardStyle> rewards = [];
}

sealed record MissionRewardStyle(string name = "", string? image = null);
