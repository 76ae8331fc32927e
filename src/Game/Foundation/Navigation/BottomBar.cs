namespace GinRummy.Game;

/// <summary>An item of the bottom bar was tapped.</summary>
/// <param name="fromScene">The item of the screen that the player is on. Some screens have none.</param>
sealed record NavigationRequestedAction(string target, string fromScene) : Action, ISingleAction;

/// <summary>To the leagues, by the way that suits the player.</summary>
sealed record OpenLeaguesSceneAction : Action;

/// <summary>
/// Brings the bar of main destinations to a screen: <see cref="AddBottomBar"/> among its widgets, <see cref="Install"/> among its
/// bindings, and <see cref="BottomBarMapping.BindMappings"/> at the top of its mapping.
/// </summary>
static class BottomBarInstaller
{
    public static BottomNavigationView AddBottomBar(this SceneObject canvas) => canvas.Add<BottomNavigationView>("Bottom bar").Fill();

    /// <param name="activeMenuElement">The screen's own item, if it has one.</param>
    public static void Install(Bindings bindings, string activeMenuElement = "")
    {
        bindings.Single(screen => screen.Resolve<Scene>().Find<BottomNavigationView>()!);
        bindings.Single(screen => new BottomNavigationPresenter(
            screen.Resolve<BottomNavigationView>(), screen.Resolve<SceneService>(), screen.Resolve<IEventStreamDispatcher>(),
            screen.Resolve<LocalizationService>(), screen.Resolve<NotificationHelper>(), activeMenuElement));
    }
}

static class BottomBarMapping
{
    /// <summary>A feature whose news shows in the bar adds the actions that bring it.</summary>
    public static DispatcherConfig BindMappings(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, SetupBottomNavigationCommand>()
        .AddCommand<OpenPopupAction, SetupBottomNavigationCommand>()
        .AddCommand<NavigationRequestedAction, DefaultNavigationCommand>()
        .AddCommand<UserDataReadyAction, UpdateNotificationBadgesCommand>();
}

sealed class SetupBottomNavigationCommand(BottomNavigationPresenter bar) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => bar.Setup(state);
}

sealed class UpdateNotificationBadgesCommand(BottomNavigationPresenter bar) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => bar.UpdateNotifications(state);
}

sealed class DefaultNavigationCommand(SceneService scenes, BottomNavigationPresenter bar, IEventStreamDispatcher events)
    : ICommand<NavigationRequestedAction>
{
    public void Execute(AppState state, NavigationRequestedAction action)
    {
        if (action.target != action.fromScene) Navigate(action.target);
        if (scenes.IsInProgress() || action.target == "leagues") return;
        // The player stays.
        bar.Activate(action.fromScene);
        bar.UpdateNotifications(state);
    }

    void Navigate(string target)
    {
        switch (target)
        {
            case "home": scenes.LoadHome(true); break;
            case "shop": scenes.LoadShop(true); break;
            case "social": scenes.LoadSocial(true); break;
            case "clubs": scenes.LoadClubs(true); break;
            case "collections": scenes.LoadCollectionsAlbums(true); break;
            case "inventory": scenes.LoadInventory(true); break;
            case "leagues": events.Enqueue(new OpenLeaguesSceneAction()); break;
            default: Log.Warn("unhandled navigation target " + target); break;
        }
    }
}
