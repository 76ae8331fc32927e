namespace GinRummy.Game;

partial record Styles
{
    public List<MissionsStyle> missions = [];
    public List<WeeklyQuestsStyle> weeklyQuests = [];
}

sealed record MissionsStyle
{
    public string name = "";
    public string? iconUrl, completedIconUrl;
    public List<MissionRewardStyle> rewards = [];
}

sealed record MissionRewardStyle(string name = "", string? image = null);

sealed record WeeklyQuestsStyle
{
    public string name = "";
    public List<WeeklyQuestRewardStyle> rewards = [];
}

sealed record WeeklyQuestRewardStyle(string id = "", string? animation = null, string? animationTarget = null);
