namespace GinRummy.Game;

/// <summary>The heart of the game: the queue of actions, their dispatcher, and navigation between screens.</summary>
static class CoreInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<EventStream>();
        bindings.Single<Dispatcher>();
        bindings.Single<DispatcherConfig>();
        bindings.Single(game => new Preferences(Path.Combine(game.Resolve<Device>().DataFolder, "preferences.json")));
        bindings.Single<ClientId>();
        bindings.Single<LocalStorage>();
        bindings.Single<TimerService>();
        bindings.Single<LocalizationService>();
        bindings.Single<StyleService>();
        bindings.Single<Queries>();
        bindings.Single<Mutations>();
        bindings.Single<AnswerTimeout>();
        bindings.Single<LoadUserDataProcess>();
        bindings.Single<NavigationHistory>();
        bindings.Single<SceneService>();
        bindings.Single<SceneTracing>();
        bindings.Single<PopupService>();
        bindings.Single<UiBlockerService>();
        bindings.Single<CanvasSnapshotService>();
        bindings.Single<NotificationHelper>();
        bindings.Single<Screens>();
        bindings.Single<Banners>();
        bindings.Single<Toasts>();
        bindings.Single<Browser>();
        bindings.Single(_ => ConfigFiles.Read<BottomBarConfig>(nameof(BottomBarConfig)));
        bindings.Map(Map);
    }

    /// <summary>The reducers and commands that run whatever is on the screen.</summary>
    static void Map(DispatcherConfig app) => app
        .AddReducer<UpdateCurrentSceneAction, UpdateCurrentSceneReducer>()
        .AddCommand<OnlineAction, HurryMutationsCommand>()
        .AddCommand<OnlineAction, LoadAgainCommand>()
        .AddReducer<UserDataReadyAction, BottomBarConfigReducer>()
        .AddReducer<UserDataReadyAction, LocaleConfigReducer>()
        .AddCommand<UserDataReadyAction, SetStylesCommand>();
}
