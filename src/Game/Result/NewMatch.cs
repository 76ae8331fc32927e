namespace GinRummy.Game;

/// <summary>The player wants another match at the same table.</summary>
sealed record NewMatchRequestedAction : Action;

/// <summary>The player wants another match at the same table, though they are ready for the one above.</summary>
sealed record NewMatchOnSameTableRequestedAction : Action;

/// <summary>The player wants a match at the table above, for which the last match has made them ready.</summary>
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

    /// <summary>Whoever invited before, this time it is the player who invites the friend.</summary>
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
    public void Execute(AppState state, NewMatchRequestedAction action) => Play(state, tables.selectedTableId);
    public void Execute(AppState state, NewMatchOnSameTableRequestedAction action) => Play(state, tables.selectedTableId);
    public void Execute(AppState state, NewMatchOnHigherTableRequestedAction action) =>
        Play(state, state.gameOutcomes?.tableUpsellOutcome?.upsellTableId);
    public void Execute(AppState state, NewChallengeRequestedAction action) => scenes.Open(SceneNames.Social, addToHistory: false);

    void Play(AppState state, string? tableId)
    {
        // A table that this match has opened is still locked here: the list of tables first shows how it opens.
        if (tables.Find(tableId) is not { } table || table.IsLocked())
        {
            scenes.Open(SceneNames.TableSelection, addToHistory: false);
            return;
        }
        (tables.selectedTableConfig, tables.selectedTableId) = (table, table.id);
        if (state.softCurrencyBalance >= table.entryFee || tables.HasFreeEntryFeeTicket(table, inventory))
            scenes.Open(SceneNames.Matchmaking, addToHistory: false);
        else if (videos.CanPay(table, state.selectedGameMode)) popups.Show(PopupNames.EntryForVideo);
        else if (state.IsBeginner) scenes.Open(SceneNames.TableSelection, addToHistory: false);
        else events.Enqueue(new TableStakeOutOfFundsAction(table));
    }
}
