namespace GinRummy.Game;

/// <summary>The league has been loaded.</summary>
/// <param name="data">Everything that a season changes; the rest of the player's document is missing.</param>
sealed record LeagueDataReadyAction(VelloranUserData data) : Action;

/// <summary>The league couldn't be loaded.</summary>
sealed record LeagueDataFailedAction : Action;

/// <summary>Loads the league, and with it the best players of the division.</summary>
sealed class LoadLeagueDataProcess(Queries queries, LeagueDivisionLeaderboardService ranking, IEventStreamDispatcher events)
{
    static readonly Query<AllUserData> Query = Document.Query<AllUserData>(
        "leagues", "boxInfo", "xp", "tablesSelection", "inbox", "temporaryUserFlags");

    public async Task Execute()
    {
        var rankingLoaded = LoadRanking();
        // While the league waits for the ranking, the player may buy a table. If it can't be read again then, the first answer counts.
        VelloranUserData? data = null;
        await queries.AskFresh(async () =>
        {
            data = await LoadLeague() ?? data;
            await rankingLoaded;
            return data;
        });
        events.Enqueue(data == null ? new LeagueDataFailedAction() : new LeagueDataReadyAction(data));
    }

    async Task<VelloranUserData?> LoadLeague()
    {
        try { return await queries.Ask(new(Query), (AllUserData data) => data.me?.leagues?.divisionId == null ? null : data.me); }
        catch (ResponseException) { return null; }
    }

    /// <summary>Loads the best players of the division. If that fails, those that are known stay.</summary>
    public async Task LoadRanking()
    {
        try { await ranking.Load(); }
        catch (ResponseException) { }
    }
}

sealed class LeagueDataReadyReducer : IReducer<LeagueDataReadyAction>
{
    public AppState Reduce(AppState state, LeagueDataReadyAction action)
    {
        state.SetLeague(action.data.leagues);
        // The warning of tables without trophies is due again in each season.
        if (action.data.temporaryUserFlags is { } flags) state.temporaryUserFlags = new(flags);
        return state;
    }
}

/// <summary>A new season may have opened tables, and each table has trophies to give again.</summary>
sealed class UpdateTrophiesCommand(TablesService tables) : ICommand<LeagueDataReadyAction>
{
    public void Execute(AppState state, LeagueDataReadyAction action)
    {
        var data = action.data;
        if (data.tablesSelection?.tables is { } list) tables.SetTablesData(list, data.xp?.requirements?.tables ?? [], data.inbox);
    }
}

sealed class LeagueSeasonEndedCommand(LoadLeagueDataProcess league) : ICommand<LeagueSeasonEndedAction>
{
    public void Execute(AppState state, LeagueSeasonEndedAction action) => league.Execute().Forget();
}
