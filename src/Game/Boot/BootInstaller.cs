namespace GinRummy.Game;

/// <summary>Everything from the first picture to the first screen on which the player can do something.</summary>
static class BootInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<EngineLogForwarder>();
        bindings.Single<AppLifeCycleService>();
        bindings.Single<NewGame>();
        bindings.Single<UnsavedMessage>();
        bindings.Push("changes_not_saved", _ => new ChangesNotSavedAction());
        bindings.Single<CheckAppVersionProcess>();
        if (VLBuildConfig.Read().IsForUserTests) bindings.Screen<UserTestBootScene>(SceneNames.Boot);
        else bindings.Screen<BootScene>(SceneNames.Boot);
        bindings.Screen<BackendSelectionPopup>(PopupNames.BackendSelection);
        bindings.Map(Map);
        bindings.Single<AppMapping>();
        bindings.Single<BootProcess>();
    }

    static void Map(DispatcherConfig app) => app
        .Add<AppStartedAction, AppStartedReducer, SetFrameRateCommand>()
        .AddCommand<NewUserIdAction, NewGame>()
        .AddCommand<ChangesNotSavedAction, UnsavedMessage>()
        .AddReducer<VersionValidAction, VersionReducer>()
        .AddReducer<VersionInvalidAction, VersionReducer>()
        .AddCommand<EnterForegroundAction, EnterForegroundCommand>()
        .AddCommand<EnterBackgroundAction, EnterBackgroundCommand>()
        .AddCommand<UpdateCurrentSceneAction, DescribeSceneCommand>()
        .AddCommand<OpenStoreAction, OpenStoreCommand>()
        .AddCommand<CloseApplicationAction, CloseApplicationCommand>();
}

partial class LocaleDataKeys
{
    public const string
        Os = "os",
        Mobile = "mobile",
        AppVersion = "appVersion",
        BuildNumber = "buildNumber",
        BootLoadingStep = "boot.loadingStep",
        CurrentScene = "currentScene",
        PreviousScene = "previousScene";
}
