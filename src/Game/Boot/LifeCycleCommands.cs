namespace GinRummy.Game;

sealed class OpenStoreCommand(DeviceConfig device, RunTimeConfigService settings, Browser browser) : ICommand<OpenStoreAction>
{
    public void Execute(AppState state, OpenStoreAction action) => browser.Open(settings.PageAt(device.storeLink));
}

sealed class CloseApplicationCommand(Stage stage) : ICommand<CloseApplicationAction>
{
    public void Execute(AppState state, CloseApplicationAction action) => stage.Quit();
}

/// <summary>30 or 60 frames a second.</summary>
enum PerformanceMode { Low, High }

static class BootSettings
{
    public static readonly Setting<PerformanceMode> PerformanceMode = new("PerformanceMode", Game.PerformanceMode.High);

    /// <summary>When the game last went to the background, in Unix seconds.</summary>
    public static readonly Setting<long> LeftAt = new("sessionTimestamp");
}

sealed class SetFrameRateCommand(Stage stage, ILocalStorage storage) : ICommand<Action>
{
    public void Execute(AppState state, Action action) =>
        stage.FrameRate = storage.Get(BootSettings.PerformanceMode) == PerformanceMode.High ? 60 : 30;
}

/// <summary>Remembers when the player left.</summary>
sealed class EnterBackgroundCommand(ILocalStorage storage, IServerTimeService serverTime) : ICommand<EnterBackgroundAction>
{
    public void Execute(AppState state, EnterBackgroundAction action) =>
        storage.Set(BootSettings.LeftAt, (long)serverTime.Now);
}

/// <summary>After a long absence too much has changed, so the player has to restart the game.</summary>
sealed class EnterForegroundCommand(
    ILocalStorage storage, IServerTimeService serverTime, StyleService styles, IEventStreamDispatcher events)
    : ICommand<EnterForegroundAction>
{
    public const long DefaultTimeout = 600;

    public void Execute(AppState state, EnterForegroundAction action)
    {
        var left = storage.Get(BootSettings.LeftAt);
        if (left == 0) return;
        var allowed = styles.Current.home?.appInBackgroundTimeout is > 0 and var seconds
            ? seconds : state.backgroundRefreshTimeout ?? DefaultTimeout;
        var isInTime = (long)serverTime.Now - left <= allowed;
        events.Enqueue(isInTime ? new ReturnedInTimeAction() : new ShowGenericErrorAction(AppError.AppTooLongInBackgroundError));
    }
}

/// <summary>Tells the texts which scene the player is in.</summary>
sealed class DescribeSceneCommand(LocalizationService texts, IEventStreamDispatcher events) : ICommand<UpdateCurrentSceneAction>
{
    public void Execute(AppState state, UpdateCurrentSceneAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.CurrentScene, state.currentScene);
        texts.SetLocaleData(LocaleDataKeys.PreviousScene, state.previousScene);
        // The network may have been lost where the player wasn't told, such as at a table.
        events.Enqueue(new RequestNetworkStatusAction());
    }
}
