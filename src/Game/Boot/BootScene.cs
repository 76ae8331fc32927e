namespace GinRummy.Game;

/// <summary>The loading screen.</summary>
class BootScene : SceneScreen<BootView>
{
    protected override void Map(DispatcherConfig config)
    {
        LinkedAccountsInstaller.MapStart(config);
        config
            .Add<SceneReadyAction, BootSceneReadyReducer, BootSceneReadyCommand>()
            .Add<AppSetupProcessCompleteAction, AppSetupProcessCompleteReducer, LoadNextSceneCommand>()
            .AddCommand<AppSetupFailedAction, ShowStartFailureCommand>()
            .AddCommand<UserDataProcessFailedConfirmedAction, StartAgainCommand>()
            .AddReducer<OpenShopDeeplinkAction, BootDeeplinkReducer>()
            .AddCommand<SetupLoadingBarAction, LoadingBarCommand>()
            .AddCommand<LoadingProgressUpdateAction, LoadingBarCommand>()
            .AddCommand<LoadingPatienceTimeoutAction, LoadingBarCommand>()
            .AddCommand<LoadingProgressResetAction, LoadingBarCommand>();
    }

    protected override void Install(Bindings bindings)
    {
        bindings.Single<LoadingProgressService>();
        bindings.Transient<SetupAppProcess>();
        bindings.Transient<UpdateLocaleProcess>();
        bindings.Transient<InitializeAssetManagerProcess>();
        bindings.Transient<PreloadShopAssetsProcess>();
        bindings.Transient<PreloadHomeProcess>();
    }
}

sealed class BootView
{
    /// <summary>The bar moves smoothly, so that even short steps can be seen.</summary>
    const float Glide = 0.25f;

    readonly ProgressBar loadingBar;
    readonly Label loadingLabel, patienceMessage;

    public BootView(SceneObject canvas)
    {
        loadingBar = FirstPicture.Build(canvas);
        loadingLabel = canvas.AddText("", Look.Body).Size(440, 28).At(Corner.Bottom, 0, 172);
        patienceMessage = canvas.AddText("", Look.Note).Size(400, 48).At(Corner.Bottom, 0, 108).Hidden();
        canvas.AddText("boot.version", Look.Note with { Colour = Look.Quiet.WithAlpha(140) }).Size(400, 20).At(Corner.Bottom, 0, 24);
    }

    public void ShowLoadingBar() => loadingBar.SetProgress(0);

    public void SetLoadingProgress(float progress) => loadingBar.GlideTo(progress, Glide);

    public void SetLoadingText(string? text) => loadingLabel.Text = text ?? "";

    public void ShowPatienceMessage(string? message)
    {
        patienceMessage.Text = message ?? "";
        patienceMessage.Object.Active = true;
    }

    public void HidePatienceMessage() => patienceMessage.Object.Active = false;
}

sealed class BootSceneReadyReducer : IReducer<SceneReadyAction>
{
    public AppState Reduce(AppState state, SceneReadyAction action)
    {
        state.currentUserXpData ??= new();
        state.nextScene = SceneNames.Home;
        return state;
    }
}

sealed class BootSceneReadyCommand(
    ILocalStorage storage, LocalizationService texts, VLBuildConfig build, Device device, LoadingProgressService progress,
    SetupAppProcess setup, SceneService scenes) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        storage.SetActiveThirdPartyToken(null);
        texts.SetLocaleData(LocaleDataKeys.BuildNumber, build.buildNumber);
        texts.SetLocaleData(LocaleDataKeys.AppVersion, device.AppVersion);
        progress.StepComplete();
        // If the first screen couldn't be shown, the player decides when to try again.
        if (!scenes.HasReturned) setup.Execute().Forget();
    }
}

/// <summary>Chooses the first screen on which the player can do something.</summary>
sealed class AppSetupProcessCompleteReducer(
    UserMigrationService migration, OnboardingService onboarding, ConsecutiveActivityBonusService dailyBonus)
    : IReducer<AppSetupProcessCompleteAction>
{
    public AppState Reduce(AppState state, AppSetupProcessCompleteAction action)
    {
        state.monitorOnlineState = true;
        state.nextScene =
            migration.IsDue ? SceneNames.PlayerMigration
            : onboarding.CurrentStep < FTUESteps.FirstRealGameFinished || onboarding.OffersLogin(state) ? SceneNames.HomeOnboarding
            : state.connectionProgressState == ThirdPartyConnectionState.NotAuthenticated ? SceneNames.FacebookReauthenticate
            : dailyBonus.IsAvailable() ? SceneNames.DailyBonus
            : state.SceneAfterStart;
        return state;
    }
}

partial struct AppState
{
    /// <summary>The first scene after the start, unless something else has to come first.</summary>
    public readonly string SceneAfterStart =>
        !string.IsNullOrWhiteSpace(deeplinkScene) ? deeplinkScene
        : userProfile?.shouldUpdateProfile == true ? SceneNames.PlayerProfileForcedUpdate
        : SceneNames.Home;
}

sealed class LoadNextSceneCommand(SceneService scenes) : ICommand<AppSetupProcessCompleteAction>
{
    public void Execute(AppState state, AppSetupProcessCompleteAction action)
    {
        // Whoever has switched to their account's player first reads that it is linked, and then goes on to the next scene.
        if (state.connectionProgressState == ThirdPartyConnectionState.Connected) scenes.Open(SceneNames.FacebookLogin);
        // A link may name a screen that this version doesn't have.
        else if (!scenes.OpenByName(state.nextScene)) scenes.Open(SceneNames.Home);
    }
}

/// <summary>Links wait until the player is at home. Only the shop can be the first screen.</summary>
sealed class BootDeeplinkReducer : IReducer<OpenShopDeeplinkAction>
{
    public AppState Reduce(AppState state, OpenShopDeeplinkAction action) => state with { deeplinkScene = SceneNames.Shop };
}

sealed class ShowStartFailureCommand(IEventStreamDispatcher events) : ICommand<AppSetupFailedAction>
{
    public void Execute(AppState state, AppSetupFailedAction action)
    {
        // Players who have to sign in again are asked on a separate screen.
        if (action.error == BootError.FacebookNotAuthenticated) return;
        events.Enqueue(
            new ShowGenericErrorAction(action.error == BootError.InvalidVersion ? AppError.InvalidAppVersion : AppError.AppSetupError));
    }
}

sealed class StartAgainCommand(IPopupService popups, LoadingProgressService progress, SetupAppProcess setup)
    : ICommand<UserDataProcessFailedConfirmedAction>
{
    public void Execute(AppState state, UserDataProcessFailedConfirmedAction action)
    {
        popups.Close(PopupNames.ErrorMessage);
        progress.Reset();
        setup.Execute().Forget();
    }
}

sealed class LoadingBarCommand(BootView view)
    : ICommand<SetupLoadingBarAction>, ICommand<LoadingProgressUpdateAction>, ICommand<LoadingPatienceTimeoutAction>,
        ICommand<LoadingProgressResetAction>
{
    public void Execute(AppState state, SetupLoadingBarAction action) => view.ShowLoadingBar();

    public void Execute(AppState state, LoadingProgressUpdateAction action)
    {
        view.SetLoadingProgress(action.currentProgress);
        view.SetLoadingText(action.loadingText);
    }

    public void Execute(AppState state, LoadingPatienceTimeoutAction action) => view.ShowPatienceMessage(action.message);
    public void Execute(AppState state, LoadingProgressResetAction action) => view.HidePatienceMessage();
}
