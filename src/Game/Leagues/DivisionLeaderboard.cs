using System.Text.Json.Serialization;

namespace GinRummy.Game;

enum LeagueDivisionLeaderboardStatus { SUCCESS, NOT_AVAILABLE, ERROR, UNKNOWN }

sealed record LeaguesDivisionLeaderboardDTO
{
    public string? divisionId;

    [JsonConverter(typeof(WireText<LeagueDivisionLeaderboardStatus>))]
    public LeagueDivisionLeaderboardStatus status;

    /// <summary>The player's own row, even if it is too far down for the list.</summary>
    public LeagueDivisionLeaderboardUserRankingDTO? userRanking;

    public List<LeagueDivisionLeaderboardUserRankingDTO> rankingList = [];
}

sealed record LeagueDivisionLeaderboardUserRankingDTO
{
    public int position;
    public long points;
    public List<Reward> rewards = [];
    public LeagueDataResponseUser? user;
}

/// <summary>The best players of the player's division.</summary>
sealed class LeagueDivisionLeaderboardService(Queries queries, StyleService styles) : IDocumentExtra
{
    const string Row = $$"""position points rewards {name amount} user { {{LeagueDataResponseUser.Fields}} }""";

    static readonly Query<Answer> Query = $$"""
        query ($limit:Int!) {me {leaguesDivisionGlobalRanking(limit:$limit)
        {divisionId status userRanking { {{Row}} } rankingList { {{Row}} } } } }
        """;

    /// <summary>The ranking as it was last loaded; null before that.</summary>
    public LeaguesDivisionLeaderboardDTO? DivisionLeaderboardData { get; private set; }

    public Task Load() => GetLeagueDivisionLeaderboard(styles.GetLeaguesDivisionLeaderboardListLimit());

    /// <summary>Reloads the ranking, with at most this many rows.</summary>
    /// <exception cref="ResponseException">The ranking can't be loaded now, and stays as it was.</exception>
    public async Task GetLeagueDivisionLeaderboard(int limit)
    {
        var me = await queries.Ask(new(Query, new { limit }), (Answer data) => data.me);
        // Players without a division have none, for example.
        if (me.leaguesDivisionGlobalRanking is not { } ranking) return;
        if (ranking.status == LeagueDivisionLeaderboardStatus.ERROR) Log.Error("The server can't rank the players of the division");
        else DivisionLeaderboardData = ranking;
    }

    sealed record Answer(Me? me);
    sealed record Me(LeaguesDivisionLeaderboardDTO? leaguesDivisionGlobalRanking);
}

/// <summary>A match moves the player among all players of the division, too. Profiles show that place.</summary>
sealed class ReloadRankingCommand(LoadLeagueDataProcess league) : ICommand<GameResultReadyAction>
{
    public void Execute(AppState state, GameResultReadyAction action)
    {
        if (action.gameResult.gameOutcomes?.leaguesOutcome != null) league.LoadRanking().Forget();
    }
}
