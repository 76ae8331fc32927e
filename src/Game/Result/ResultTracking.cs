namespace GinRummy.Game;

/// <summary>Adds a value to the report about this result, which is sent when the player has seen everything.</summary>
sealed record ResultFlowTrackingAction(string paramName, object value) : Action;

/// <summary>The player has seen everything, and can go on.</summary>
sealed record ResultFlowFinishedStateEnteredAction : Action;

partial struct AppState
{
    /// <summary>What will be reported about this result.</summary>
    public Dictionary<string, object?>? resultFlowTracking;

    /// <summary>The match that the result is about. The player may think about another one before they come back to the result.</summary>
    public (MatchChoice match, GameState game) resultOf;
}

sealed class ResultReadyReducer(ResultProgress progress) : IReducer<SceneReadyAction>
{
    public AppState Reduce(AppState state, SceneReadyAction action)
    {
        if (progress.Knows(state.gameOutcomes))
        {
            (state.match, state.gameState) = state.resultOf;
            return state;
        }
        state.resultOf = (state.match, state.gameState);
        state.resultFlowTracking = new()
        {
            ["skipping_used"] = false,
            ["winner_skipped"] = false,
            ["win_streak_skipped"] = false,
            ["rewards_skipped"] = false,
            ["level_up_skipped"] = false,
            ["game_result"] = "",
        };
        return state;
    }
}

sealed class ResultFlowTrackingReducer : IReducer<ResultFlowTrackingAction>
{
    public AppState Reduce(AppState state, ResultFlowTrackingAction action) =>
        state with { resultFlowTracking = new(state.resultFlowTracking ?? []) { [action.paramName] = action.value } };
}

/// <summary>How many times in a row the player has won or lost since they signed in.</summary>
sealed class GameStatisticsService
{
    int wins, defeats;

    /// <returns>How many times in a row the player has now won, or lost.</returns>
    public int Add(bool won)
    {
        (wins, defeats) = won ? (wins + 1, 0) : (0, defeats + 1);
        return wins + defeats;
    }
}

/// <summary>Reports each result once, even if the player leaves before its end. A tower reports the end of a climb itself.</summary>
sealed class TrackResultCommand(ITrackingService tracking, LeanplumService marketing, GameStatisticsService statistics,
    ResultProgress progress)
    : ICommand<ResultFlowFinishedStateEnteredAction>, ICommand<SceneRemoveAction>
{
    public void Execute(AppState state, ResultFlowFinishedStateEnteredAction action)
    {
        Track(state);
        // The result may have been reported before a visit to the shop.
        marketing.TrackStored(LeanplumGroup.WinStreakResult);
    }

    public void Execute(AppState state, SceneRemoveAction action)
    {
        marketing.ClearStoredEvents(LeanplumGroup.WinStreakResult);
        Track(state);
    }

    void Track(AppState state)
    {
        if (!progress.Track() || state.resultOf.match.isLesson) return;
        tracking.Track("Game_Finish_Flow", 1, state.resultFlowTracking);
        if (state.currentUserXpData is { } xp && xp.currentXpLevel != state.previousUserXpData?.currentXpLevel)
        {
            var level = new Dictionary<string, object?> { ["xp_level"] = xp.currentXpLevel };
            marketing.SetUserAttributes(level);
            marketing.Track("Client_Level_Up", level);
        }
        if (state.gameOutcomes is not { gameOutcome: { } game, xpOutcome: { } outcome, currencyOutcome: { } chips }) return;
        foreach (var feature in outcome.rewards.SelectMany(level => level.features))
            if (feature is "booster" or "doubleUp") tracking.TrackUnlock(marketing, feature == "booster" ? "boosters" : "double_up");
        var match = state.resultOf.match;
        if (match.IsTower) return;
        marketing.TrackStored(LeanplumGroup.WinStreakResult);
        marketing.Track(game.win ? "Game_Won" : "Game_Lost", new()
        {
            ["entry_fee"] = chips.entryFee,
            ["consecutive"] = statistics.Add(game.win),
            ["competition_type"] = match.isChallenge ? "challenge" : (string?)match.variant,
        });
    }
}
