namespace GinRummy.Game;

partial struct AppState { public HomeSceneData homeSceneData; }

/// <param name="backButtonPressTime">When the back key was last pressed, by the server's clock, in Unix seconds.</param>
/// <param name="quitApp">The back key was pressed twice in a row: the player wants to leave the game.</param>
readonly record struct HomeSceneData(double backButtonPressTime, bool quitApp);

/// <summary>
/// On the home screen the back key closes the game if it is pressed again within a few seconds. Whoever presses it several times quickly,
/// perhaps to get home, can't have read that yet.
/// </summary>
sealed class HomeBackReducer(IServerTimeService serverTime) : IReducer<BackButtonAction>
{
    const double SecondsToRead = 0.7, SecondsToTapAgain = 3;

    public AppState Reduce(AppState state, BackButtonAction action)
    {
        var now = serverTime.Now;
        state.homeSceneData = new(now, quitApp: now - state.homeSceneData.backButtonPressTime is >= SecondsToRead and < SecondsToTapAgain);
        return state;
    }
}

sealed class HomeBackCommand(SceneObject canvas, IEventStreamDispatcher events) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.homeSceneData.quitApp) events.Enqueue(new CloseApplicationAction());
        else canvas.Tell("home.back");
    }
}
