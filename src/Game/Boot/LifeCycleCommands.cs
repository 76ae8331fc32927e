namespace GinRummy.Game;

/// <summary>The player wants to see the game's page in the store, where new versions are.</summary>
sealed record OpenStoreAction : Action;

/// <summary>The game shall end.</summary>
sealed record CloseApplicationAction : Action;

sealed class OpenStoreCommand(DeviceConfig device, RunTimeConfigService settings) : ICommand<OpenStoreAction>
{
    public void Execute(AppState state, OpenStoreAction action)
    {
        var page = device.storeLink.StartsWith("http", StringComparison.Ordinal) ? device.storeLink : UrlUtil.Combine(settings.CurrentConfig.Server, device.storeLink);
        if (!Device.Open(page)) Log.Warn($"{page} can't be shown");
    }
}

sealed class CloseApplicationCommand(Stage stage) : ICommand<CloseApplicationAction>
{
    public void Execute(AppState state, CloseApplicationAction action) => stage.Quit();
}

/// <summary>Wakes what needs the player's settings, or the server's address.</summary>
sealed class AppStartedCommand(
    AudioManager audio, Stage stage, ILocalStorage storage, NetworkStatusServiceAdapter network, AuthenticationServiceAdapter authentication,
    NotificationServiceAdapter notifications) : ICommand<AppStartedAction>
{
    public void Execute(AppState state, AppStartedAction action)
    {
        audio.Init(state.musicMuted, state.soundMuted);
        stage.FrameRate = storage.GetPerformanceMode() == PerformanceMode.High ? 60 : 30;
        network.Start();
        authentication.Start();
        notifications.Start();
    }
}

/// <summary>Remembers when the player left.</summary>
sealed class EnterBackgroundCommand(ILocalStorage storage, IServerTimeService serverTime) : ICommand<EnterBackgroundAction>
{
    public void Execute(AppState state, EnterBackgroundAction action) =>
        storage.SetLastSessionTimestamp((long)serverTime.Time.Value.GetInterpolatedTime());
}

/// <summary>After a long absence too much has changed: the player has to start the game anew.</summary>
sealed class EnterForegroundCommand(
    ILocalStorage storage, IServerTimeService serverTime, StyleService styles, Dispatcher dispatcher, IPopupService popups) : ICommand<EnterForegroundAction>
{
    const long DefaultTimeout = 600;

    public void Execute(AppState state, EnterForegroundAction action)
    {
        var left = storage.GetLastSessionTimestamp();
        if (left == 0) return;
        var allowed = styles.GetHomeStyle()?.appInBackgroundTimeout is > 0 and var seconds ? seconds
            : state.backgroundRefreshTimeout > 0 ? state.backgroundRefreshTimeout
            : DefaultTimeout;
        if ((long)serverTime.Time.Value.GetInterpolatedTime() - left <= allowed) return;
        dispatcher.AppState = state with { lastError = AppError.AppTooLongInBackgroundError };
        popups.ShowErrorMessagePopup();
    }
}

/// <summary>Tells the texts where the player is.</summary>
sealed class OnCurrentSceneUpdatedCommand(LocalizationService texts, IEventStreamDispatcher events) : ICommand<UpdateCurrentSceneAction>
{
    public void Execute(AppState state, UpdateCurrentSceneAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.CurrentScene, state.currentScene);
        texts.SetLocaleData(LocaleDataKeys.PreviousScene, state.previousScene);
        if (state.currentScene == SceneNames.Home) events.Enqueue(new RequestNetworkStatusAction());
    }
}
