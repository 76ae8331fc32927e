namespace GinRummy.Game;

/// <summary>How the league stands now, and what changes with it.</summary>
sealed record LeagueDataReadyAction(LeagueData data) : Action;

/// <summary>The league didn't come.</summary>
sealed record LeagueDataFailedAction : Action;

/// <summary>The parts of the player's document that a season changes.</summary>
sealed record LeagueData
{
    public LeagueDataResponseLeague? leagues;
    public List<SuitcaseInfo> boxInfo = [];
    public XpData? xp;
    public TableSelectionConfig? tablesSelection;
    public List<Message> inbox = [];
}

/// <summary>Loads the league, and with it the best of the division.</summary>
sealed class LoadLeagueDataProcess(
    IGraphQlService backend, ILeagueDivisionLeaderboardService ranking, SeasonEndService seasonEnd, StyleService styles, IEventStreamDispatcher events)
{
    static readonly string Query = "{me {" + LoadUserDataProcess.FieldsOf<VelloranUserData>("boxInfo", "xp", "tablesSelection", "inbox") + """
         leagues {consecutiveParticipationInHighestDivInfo { collectable goal maxConsecutiveParticipationAmountInHighestDivision }
        divisionId endTs seasonId participatedBefore previousSeasonRankingEntries{ points position user{ userId } }
        divisionInfo {deltaToPreviousSeason numberOfDivisions warmingUpPhase leagueDivisionActivityBonusList {activityBonusPercentage divisionId }}
        divisionInstanceInfo {demotionNumberOfUsers points position promotionNumberOfUsers userId rewards {name amount }}
        ranking {points position userId rewards {name amount }user {profile {name avatarURL }publicInventory {activeAvatar {clientConfig }
        activeAvatarFrame {clientConfig }}userId }}rewards {rewards {name amount }divisionId points position seasonId }}}}
        """.ReplaceLineEndings(" ");

    public async Task Execute()
    {
        var rankingLoaded = LoadRanking();
        LeagueData? answer = null;
        try
        {
            answer = await backend.Ask(new(Query), (Answer data) => data.me?.leagues?.divisionId == null ? null : data.me);
        }
        catch (ResponseException) { }
        await rankingLoaded;
        if (answer != null) seasonEnd.SetData();
        events.Enqueue(answer == null ? new LeagueDataFailedAction() : new LeagueDataReadyAction(answer));
    }

    /// <summary>The league can do without.</summary>
    async Task LoadRanking()
    {
        try { await ranking.GetLeagueDivisionLeaderboard(styles.GetLeaguesDivisionLeaderboardListLimit()); }
        catch (ResponseException) { }
    }

    sealed record Answer(LeagueData? me);
}

sealed class LeagueDataReadyReducer : IReducer<LeagueDataReadyAction>
{
    public AppState Reduce(AppState state, LeagueDataReadyAction action)
    {
        state.league = action.data.leagues;
        state.leagueReward = state.league!.rewards.FirstOrDefault();
        state.processedRewardSeasonId = state.leagueReward?.seasonId ?? state.processedRewardSeasonId;
        if (action.data.boxInfo.Count > 0) state.rewardsInfo = SuitcaseUtil.SortSuitcaseInfoByTier(action.data.boxInfo);
        return state;
    }
}

/// <summary>A new season may have opened tables, and each has trophies to give again.</summary>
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
