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

/// <summary>The question was closed, and the window stays open.</summary>
sealed class KeepWindowReducer : IReducer<ClosePopupAction>
{
    public AppState Reduce(AppState state, ClosePopupAction action)
    {
        state.gameState.closesWindow = false;
        return state;
    }
}

/// <summary>While a match can be lost, the window asks before it closes.</summary>
sealed class GuardMatchCommand(ClosingWindow window) : ICommand<RoundSetupAction>
{
    public void Execute(AppState state, RoundSetupAction action) => window.Guard();
}

/// <summary>The match is over, so the window no longer asks. If the player has left to close it, it closes by itself.</summary>
sealed class ReleaseMatchCommand(ClosingWindow window, Stage stage) : ICommand<Action>
{
    /// <summary>The server hears first that the player has left.</summary>
    const float Farewell = 0.3f;

    public void Execute(AppState state, Action action)
    {
        window.Release();
        if (state.gameState.closesWindow && action is LeaveGameConfirmedAction) stage.Tweens.Call(Farewell, stage.Quit, stage);
    }
}
