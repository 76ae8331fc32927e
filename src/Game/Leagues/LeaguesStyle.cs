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

static class LeaguesStyles
{
    const int DefaultLimit = 100;

    /// <summary>How many rows the ranking of a division has at most.</summary>
    public static int GetLeaguesDivisionLeaderboardListLimit(this StyleService styles) =>
        styles.Current.leagues is { leagueDivisionLeaderboardListLimit: > 0 and var limit } ? limit : DefaultLimit;

    /// <summary>The picture of a division; none if there is no such division.</summary>
    public static string? GetLeagueBadge(this StyleService styles, string? divisionId) =>
        styles.FindBadge(divisionId, style => style.badgeIcon);

    /// <summary>The picture of a division where a table of the leagues is offered.</summary>
    public static string? GetLeagueTableBadge(this StyleService styles, string? divisionId) =>
        styles.FindBadge(divisionId, style => style.eventTableIcon);

    /// <summary>The game has a badge for each of the usual divisions, in case the server names none, or one that can't be shown.</summary>
    static string? FindBadge(this StyleService styles, string? divisionId, Func<LeaguesDivisionBadgeStyle, string?> find)
    {
        var named = styles.Current.leagues?.divisions.Find(style => style.id == divisionId) is { } style ? find(style) : null;
        return LeagueUtil.GetBadge(divisionId) is { } own ? $"{named}|{own}" : named;
    }

    /// <summary>The picture of a frame that is a reward.</summary>
    public static string? GetLeaguesAvatarFrame(this StyleService styles, string frame) =>
        styles.Current.leagues?.avatarFrames.Find(style => style.id == frame)?.icon;
}
