namespace GinRummy.Game;

/// <summary>The player wants another match at the same table.</summary>
/// <param name="tableId">The table that the button showed. By now, another one may be selected: one that was bought, for example.</param>
sealed record NewMatchRequestedAction(string? tableId) : Action;

/// <summary>The player wants another match at the same table, although they are ready for the next one up.</summary>
sealed record NewMatchOnSameTableRequestedAction(string? tableId) : Action;

/// <summary>The player wants a match at the next table up, for which the last match has made them ready.</summary>
sealed record NewMatchOnHigherTableRequestedAction : Action;

/// <summary>The player wants another match against the same friend.</summary>
sealed record ChallengeRematchRequestedAction : Action;

/// <summary>The player wants a match against another friend.</summary>
sealed record NewChallengeRequestedAction : Action;

sealed class NewMatchReducer
    : IReducer<NewMatchRequestedAction>, IReducer<NewMatchOnSameTableRequestedAction>, IReducer<NewMatchOnHigherTableRequestedAction>,
        IReducer<ChallengeRematchRequestedAction>, IReducer<NewChallengeRequestedAction>
{
    public const string AfterAnother = "xpcp";

    public AppState Reduce(AppState state, NewMatchRequestedAction action) => PlayOn(state, ResultFlowMatchType.ResultFlowNewMatch);
    public AppState Reduce(AppState state, NewMatchOnSameTableRequestedAction action) =>
        PlayOn(state, ResultFlowMatchType.NewMatchSameStake);
    public AppState Reduce(AppState state, NewMatchOnHigherTableRequestedAction action) =>
        PlayOn(state, ResultFlowMatchType.NewMatchHigherStake);

    static AppState PlayOn(AppState state, string matchType) =>
        state with { matchingSceneSkipBoosters = true, selectedTableType = AfterAnother, resultFlowMatchType = matchType };

    /// <summary>This time the player invites the friend, no matter who did so before.</summary>
    public AppState Reduce(AppState state, ChallengeRematchRequestedAction action)
    {
        state.resultFlowMatchType = ResultFlowMatchType.ResultFlowRematch;
        state.challengeData.isDirectChallengeHost = true;
        return state;
    }

    public AppState Reduce(AppState state, NewChallengeRequestedAction action)
    {
        (state.challengeData.isDirectChallenge, state.challengeData.isDirectChallengeHost, state.challengeData.challenge) =
            (false, false, null);
        return state;
    }
}

sealed class NewMatchCommand(TablesService tables, InventoryService inventory, RewardedVideoService videos, IPopupService popups,
    SceneService scenes, IEventStreamDispatcher events)
    : ICommand<NewMatchRequestedAction>, ICommand<NewMatchOnSameTableRequestedAction>, ICommand<NewMatchOnHigherTableRequestedAction>,
        ICommand<NewChallengeRequestedAction>
{
    public void Execute(AppState state, NewMatchRequestedAction action) => Play(state, action.tableId);
    public void Execute(AppState state, NewMatchOnSameTableRequestedAction action) => Play(state, action.tableId);
    public void Execute(AppState state, NewMatchOnHigherTableRequestedAction action) =>
        Play(state, state.gameOutcomes?.tableUpsellOutcome?.upsellTableId);
    public void Execute(AppState state, NewChallengeRequestedAction action) => scenes.Open(SceneNames.Social, addToHistory: false);

    void Play(AppState state, string? tableId)
    {
        // A table that was opened by this match is still locked here, because the list of tables first has to show how it opens.
        if (tables.Find(tableId) is not { } table || table.IsLocked())
        {
            scenes.Open(SceneNames.TableSelection, addToHistory: false);
            return;
        }
        (tables.selectedTableConfig, tables.selectedTableId) = (table, table.id);
        if (state.softCurrencyBalance >= table.entryFee || tables.HasFreeEntryFeeTicket(table, inventory))
            scenes.Open(SceneNames.Matchmaking, addToHistory: false);
        else if (videos.CanPay(table, state.selectedGameMode)) popups.Show(PopupNames.EntryForVideo);
        else events.Enqueue(new TableStakeOutOfFundsAction(table));
    }
}
