namespace GinRummy.Game;

/// <summary>Something that is told about this result when the player has seen it.</summary>
sealed record ResultFlowTrackingAction(string paramName, object value) : Action;

/// <summary>The player has seen all, and may go on.</summary>
sealed record ResultFlowFinishedStateEnteredAction : Action;

partial struct AppState
{
    /// <summary>What is told about this result.</summary>
    public Dictionary<string, object?>? resultFlowTracking;

    public bool resultFlowTrackingSent;
}

sealed class ResultReadyReducer : IReducer<SceneReadyAction>
{
    public AppState Reduce(AppState state, SceneReadyAction action)
    {
        (state.activeBoosters, state.resultFlowTrackingSent) = ([], false);
        state.resultFlowTracking = new()
        {
            ["skipping_used"] = false, ["winner_skipped"] = false, ["win_streak_skipped"] = false, ["rewards_skipped"] = false, ["level_up_skipped"] = false, ["game_result"] = "",
        };
        return state;
    }
}

sealed class ResultFlowTrackingReducer : IReducer<ResultFlowTrackingAction>
{
    public AppState Reduce(AppState state, ResultFlowTrackingAction action) =>
        state with { resultFlowTracking = new(state.resultFlowTracking ?? []) { [action.paramName] = action.value } };
}

sealed class ResultFlowFinishedReducer : IReducer<ResultFlowFinishedStateEnteredAction>
{
    public AppState Reduce(AppState state, ResultFlowFinishedStateEnteredAction action) => state with { resultFlowTrackingSent = true };
}

/// <summary>Once for each result, also if the player leaves before its end.</summary>
sealed class TrackResultCommand(ITrackingService tracking) : ICommand<ResultFlowFinishedStateEnteredAction>, ICommand<SceneRemoveAction>
{
    public void Execute(AppState state, ResultFlowFinishedStateEnteredAction action)
    {
        tracking.Track("Game_Finish_Flow", 1, state.resultFlowTracking);
        foreach (var feature in (state.gameOutcomes?.xpOutcome?.rewards ?? []).SelectMany(level => level.features))
            if (feature is "booster" or "doubleUp")
                tracking.Track("Unlock_Content", 2, new() { ["content"] = feature == "booster" ? "boosters" : "double_up", ["unlock_reason"] = "xp" });
    }

    public void Execute(AppState state, SceneRemoveAction action)
    {
        if (!state.resultFlowTrackingSent) tracking.Track("Game_Finish_Flow", 1, state.resultFlowTracking);
    }
}
