namespace GinRummy.Game;

/// <summary>The player has clicked the window's cross during a match.</summary>
sealed record CloseWindowRequestedAction : Action;

/// <summary>
/// Closing the window during a match loses it. So the first click asks the same question as the menu, and the second one closes the window.
/// </summary>
sealed class ClosingWindow(Stage stage, IPopupService popups, ConnectionPresenter connection, IEventStreamDispatcher events) : IDisposable
{
    /// <summary>Whoever clicks again and again doesn't answer a question that they haven't read.</summary>
    static readonly TimeSpan Glance = TimeSpan.FromSeconds(0.6);

    /// <summary>
    /// Without a connection, each attempt to get it back closes the question. So for this long, the next click is the second one anyway.
    /// </summary>
    static readonly TimeSpan Memory = TimeSpan.FromSeconds(10);

    long asked, clicked;

    /// <summary>From now on the match can be lost.</summary>
    public void Guard() => stage.MayClose = MayClose;

    public void Release() => stage.MayClose = null;

    public void Dispose() => Release();

    bool MayClose()
    {
        var isRepeated = stage.Time.GetElapsedTime(clicked) <= Glance;
        clicked = stage.Time.GetTimestamp();
        if (popups.IsVisible(PopupNames.LeaveGame) || connection.IsLost && stage.Time.GetElapsedTime(asked) < Memory) return !isRepeated;
        asked = clicked;
        events.Enqueue(new CloseWindowRequestedAction());
        return false;
    }
}

sealed class CloseWindowReducer : IReducer<CloseWindowRequestedAction>
{
    public AppState Reduce(AppState state, CloseWindowRequestedAction action)
    {
        state.gameState.closesWindow = true;
        return state;
    }
}

/// <summary>The question was closed. Unless the player has left the match, the window stays open.</summary>
sealed class KeepWindowReducer : IReducer<ClosePopupAction>
{
    public AppState Reduce(AppState state, ClosePopupAction action)
    {
        state.gameState.closesWindow &= state.gameState.quitGame;
        return state;
    }
}

/// <summary>While a match can be lost, the window asks before it closes, and the game remembers the match in case it ends anyway.</summary>
sealed class GuardMatchCommand(ClosingWindow window, UnfinishedMatch unfinished, IGameServerService server) : ICommand<RoundSetupAction>
{
    public void Execute(AppState state, RoundSetupAction action)
    {
        window.Guard();
        unfinished.Remember(state, server.Seat);
    }
}

/// <summary>
/// The match is over. Players who have left it to close the window, or who have lost the connection, don't know how it ended. They hear of
/// it at home.
/// </summary>
sealed class ReleaseMatchCommand(ClosingWindow window, UnfinishedMatch unfinished, Stage stage) : ICommand<Action>
{
    /// <summary>The server hears first that the player has left.</summary>
    const float Farewell = 0.3f;

    public void Execute(AppState state, Action action)
    {
        window.Release();
        // Whoever is only being asked whether to leave sees how the match ends.
        var hasLeft = state.gameState is { closesWindow: true, quitGame: true };
        if (!hasLeft && action is not ReconnectFailedAction) unfinished.Forget();
        if (hasLeft && action is LeaveGameConfirmedAction) stage.Tweens.Call(Farewell, stage.Quit, stage);
    }
}
