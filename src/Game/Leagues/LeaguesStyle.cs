namespace GinRummy.Game;

partial record Styles { public LeaguesStyle? leagues; }

sealed record LeaguesStyle
{
    public List<LeaguesDivisionBadgeStyle> divisions = [];
    public List<LeaguesAvatarFramesStyle> avatarFrames = [];
    public int leagueDivisionLeaderboardListLimit;
}

sealed record LeaguesDivisionBadgeStyle(string id = "", string? badgeIcon = null, string? eventTableIcon = null);

sealed record LeaguesAvatarFramesStyle(string id = "", string? icon = null);
