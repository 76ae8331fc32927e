namespace GinRummy.Game;

/// <summary>The player wants another match at the same table.</summary>
sealed record NewMatchRequestedAction : Action;

/// <summary>The player wants another match at the same table, although they are ready for the next one up.</summary>
sealed record NewMatchOnSameTableRequestedAction : Action;

/// <summary>The player wants a match at the next table up, for which the last match has made them ready.</summary>
sealed record NewMatchOnHigherTableRequestedAction : Action;

/// <summary>The player wants a match against another friend.</summary>
sealed record NewChallengeRequestedAction : Action;

sealed class NewMatchReducer(TablesService tables)
    : IReducer<NewMatchRequestedAction>, IReducer<NewMatchOnSameTableRequestedAction>, IReducer<NewMatchOnHigherTableRequestedAction>,
        IReducer<ChallengeRematchRequestedAction>
{
    public const string AfterAnother = "xpcp";

    public AppState Reduce(AppState state, NewMatchRequestedAction action) =>
        PlayOn(state, state.resultOf.match.table?.id, ResultFlowMatchType.ResultFlowNewMatch);
    public AppState Reduce(AppState state, NewMatchOnSameTableRequestedAction action) =>
        PlayOn(state, state.resultOf.match.table?.id, ResultFlowMatchType.NewMatchSameStake);
    public AppState Reduce(AppState state, NewMatchOnHigherTableRequestedAction action) =>
        PlayOn(state, state.gameOutcomes?.tableUpsellOutcome?.upsellTableId, ResultFlowMatchType.NewMatchHigherStake);

    AppState PlayOn(AppState state, string? tableId, string startedFrom)
    {
        state.match = new()
        {
            variant = state.resultOf.match.variant,
            table = tables.Find(tableId),
            tableType = AfterAnother,
            startedFrom = startedFrom,
            skipsBoosters = true,
        };
        return state;
    }

    /// <summary>This time the player invites the friend, no matter who did so before.</summary>
    public AppState Reduce(AppState state, ChallengeRematchRequestedAction action)
    {
        state.match = new()
        {
            variant = state.resultOf.match.variant,
            isChallenge = true,
            isHost = true,
            startedFrom = ResultFlowMatchType.ResultFlowRematch,
        };
        return state;
    }
}

sealed class NewMatchCommand(SceneService scenes, IServerTimeService serverTime, IEventStreamDispatcher events)
    : ICommand<NewMatchRequestedAction>, ICommand<NewMatchOnSameTableRequestedAction>, ICommand<NewMatchOnHigherTableRequestedAction>,
        ICommand<NewChallengeRequestedAction>
{
    public void Execute(AppState state, NewMatchRequestedAction action) => Play(state);
    public void Execute(AppState state, NewMatchOnSameTableRequestedAction action) => Play(state);
    public void Execute(AppState state, NewMatchOnHigherTableRequestedAction action) => Play(state);
    public void Execute(AppState state, NewChallengeRequestedAction action) => scenes.Open(SceneNames.Social, addToHistory: false);

    void Play(AppState state)
    {
        // The table of the leagues may have closed during the match.
        if (state.match.table is { } table && table.IsPlayable() && !table.HasClosed(serverTime.Now))
            events.Enqueue(new OpenTableAction(table, state.match.variant) { isNextMatch = true });
        else scenes.Open(SceneNames.TableSelection, addToHistory: false);
    }
}
