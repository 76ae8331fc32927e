namespace GinRummy.Game;

/// <summary>The bar of main destinations. Each feature adds its own item, and each screen that shows the bar adds the bar.</summary>
static class BottomBarBindings
{
    /// <summary>Adds an item to the bar. It is shown if its scene exists and the player's document lists it.</summary>
    /// <param name="opens">The action that opens the scene, for items that have something else to do first.</param>
    public static void BottomBarItem(this Bindings bindings, string key, string scene, Action? opens = null) =>
        bindings.Instance(new BottomBarItem(key, scene, opens));

    /// <summary>Adds the bar to a screen.</summary>
    /// <param name="activeMenuElement">The screen's own item, or a name for a screen that has none.</param>
    /// <param name="showsOwnNews">False if the player sees all news of that item on the screen itself.</param>
    public static void AddBottomBar(this Bindings bindings, string activeMenuElement = "", bool showsOwnNews = true)
    {
        bindings.Instance(new OwnItem(activeMenuElement, showsOwnNews));
        bindings.Single<BottomNavigationPresenter>();
    }
}

sealed record BottomBarItem(string Key, string Scene, Action? Opens);

/// <summary>The item of the screen that the player is on.</summary>
sealed record OwnItem(string Key, bool ShowsNews);

/// <summary>An item of the bottom bar was tapped.</summary>
/// <param name="fromScene">The item or the name of the screen that the player is on.</param>
sealed record NavigationRequestedAction(string target, string fromScene) : Action, ISingleAction;

/// <summary>A feature's news has changed. See <see cref="IBottomBarBadge"/>.</summary>
sealed record BadgesChangedAction : Action, IMayGoUnheard;

sealed class SetupBottomNavigationCommand(BottomNavigationPresenter bar) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => bar.Setup(state);
}

sealed class UpdateNotificationBadgesCommand(BottomNavigationPresenter bar) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => bar.UpdateNotifications(state);
}

sealed class DefaultNavigationCommand(
    SceneService scenes, BottomNavigationPresenter bar, IEnumerable<BottomBarItem> items, IEventStreamDispatcher events)
    : ICommand<NavigationRequestedAction>
{
    public void Execute(AppState state, NavigationRequestedAction action)
    {
        var item = items.First(one => one.Key == action.target);
        if (action.target != action.fromScene)
        {
            if (item.Opens != null)
            {
                events.Enqueue(item.Opens);
                return;
            }
            scenes.Open(item.Scene);
        }
        if (scenes.IsInProgress()) return;
        // No scene is opened, so the item of the current screen lights up again.
        bar.Activate(action.fromScene);
        bar.UpdateNotifications(state);
    }
}
