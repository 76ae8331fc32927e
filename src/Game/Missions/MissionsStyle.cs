namespace GinRummy.Game;

partial record Styles
{
    public List<MissionsStyle> missions = [];
    public List<WeeklyQuestsStyle> weeklyQuests = [];
}

sealed record MissionsStyle
{
    public string name = "";

    /// <summary>The picture of the points that fill the weekly quest.</summary>
    public string? iconUrl;

    /// <summary>The same once the quest is completed.</summary>
    public string? completedIconUrl;

    public List<MissionRewardStyle> rewards = [];
}

sealed record MissionRewardStyle(string name = "", string? image = null);

/// <summary>How the rewards of the weekly quest fly to the player.</summary>
sealed record WeeklyQuestsStyle
{
    public string name = "";
    public List<WeeklyQuestRewardStyle> rewards = [];
}

sealed record WeeklyQuestRewardStyle : AnimationStyle;
