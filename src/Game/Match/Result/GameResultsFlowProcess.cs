namespace GinRummy.Game;

/// <summary>The player can leave the table: everything was shown or skipped, or the match was broken off.</summary>
sealed record GameLayoffCompleteAction : Action;

/// <summary>The player doesn't want to see how the points are counted.</summary>
sealed record LayoffButtonClickedAction : Action;

sealed record RequestResultSceneAction : Action;

/// <summary>The player goes back to where the match was chosen, without a result.</summary>
sealed record PreviousGameSelectionRequestedAction : Action;

/// <summary>
/// Leaves the table once the match has been shown to its end and the backend knows the result, in whichever order that happens.
/// </summary>
sealed class GameResultsFlowProcess(
    DispatcherConfig scene, Dispatcher dispatcher, GameView view, GameViewInterface widgets, Toasts toasts,
    RequestGameResultProcess request, ITrackingService tracking, IEventStreamDispatcher events, Stage stage)
{
    public async Task Execute()
    {
        var (shown, result) = (scene.Next<GameLayoffCompleteAction>(), Result());
        OfferSkip(shown, result).Forget();
        await shown;
        view.EndHurry();
        var match = dispatcher.AppState.gameState;
        if (!match.quitGame) tracking.Track("Finish_Lay_Off", 1, new() { ["skip_button_used"] = match.hasLayoffSkipped });

        if (match.quitGame) await Task.WhenAny(result, stage.Delay(1.5f));
        else await Wait(result, match.tableId);
        events.Enqueue(match.quitGame || !result.IsCompleted ? new PreviousGameSelectionRequestedAction() : new RequestResultSceneAction());
    }

    /// <summary>Completes when the result of this match is there. A late result of the previous match doesn't count.</summary>
    Task Result()
    {
        var known = new TaskCompletionSource();
        scene.AddListener<GameResultReadyAction>((action, state) =>
        {
            if (action.competitionId == null || action.competitionId == state.gameState.tableId) known.TrySetResult();
        });
        return known.Task;
    }

    async Task Wait(Task result, string? match)
    {
        widgets.feedback.Keep("result");
        await Task.WhenAny(result, stage.Delay(5));
        if (result.IsCompleted) return;
        // The message that the result is ready may have been lost, so ask for it.
        var answer = request.Execute(match, triggeredByWsMsg: false);
        await Task.WhenAny(result, stage.Delay(2.5f));
        if (result.IsCompleted) return;
        var isWon = dispatcher.AppState.gameState.playerWon;
        toasts.Tell(!answer.IsCompleted ? "patience.over" : isWon ? "result.missing.won" : "result.missing.lost", Toast.LongSeconds);
    }

    /// <summary>Once the deadwood of the last round is being counted, the player can skip the rest.</summary>
    async Task OfferSkip(Task shown, Task result)
    {
        await scene.Next<GameEndedAction>();
        await Task.WhenAll(result, scene.Next<DeadwoodCountingStartedAction>());
        if (!shown.IsCompleted) view.ShowPlayerButton(GameButtonType.Skip);
    }
}

sealed class GameResultsFlowCommand(GameResultsFlowProcess flow) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action) => flow.Execute().Forget();
}

/// <summary>Shows the last round to its end. If somebody has left the match, there is only a message to show.</summary>
sealed class EndMatchCommand(GameView view, TurnTimer timer, IPopupService popups, IEventStreamDispatcher events)
    : ICommand<GameEndedAction>, ICommand<OpponentLeftConfirmedAction>
{
    public void Execute(AppState state, GameEndedAction action)
    {
        // Nobody is asked any more whether to leave, even if the question is still loading.
        popups.Close(PopupNames.LeaveGame);
        timer.End();
        if (action.value.IsPlayedOut) view.QueueGameViewTask(() => events.Enqueue(new GameLayoffCompleteAction()));
        else events.Enqueue(new ShowGenericErrorAction(state.gameState.playerWon ? AppError.OpponentLeft : AppError.WasAway));
    }

    public void Execute(AppState state, OpponentLeftConfirmedAction action) => events.Enqueue(new GameLayoffCompleteAction());
}

sealed class SkipReducer : IReducer<LayoffButtonClickedAction>
{
    public AppState Reduce(AppState state, LayoffButtonClickedAction action)
    {
        state.gameState.hasLayoffSkipped = true;
        return state;
    }
}

/// <summary>The backend knows how the match ended.</summary>
sealed class RequestGameResultCommand(RequestGameResultProcess request, IEventStreamDispatcher events)
    : ICommand<GameResultAvailableAction>
{
    public void Execute(AppState state, GameResultAvailableAction action)
    {
        var isNamed = !string.IsNullOrEmpty(action.competitionId);
        if (!isNamed) Log.Warn("GameResultAvailableCommand: competitionId is not set");
        // This was an earlier match, perhaps from before the game was started. Its result may no longer say where the player stands.
        if (isNamed && action.competitionId != state.gameState.tableId) events.Enqueue(new OutOfStepAction());
        else request.Execute(action.competitionId, triggeredByWsMsg: true).Forget();
    }
}
