namespace GinRummy.Game;

/// <summary>Fills the bottom bar, lights up the item of the current screen, and requests another screen when its item is tapped.</summary>
sealed class BottomNavigationPresenter(
    SceneObject canvas,
    SceneService scenes,
    IEventStreamDispatcher events,
    LocalizationService texts,
    NotificationHelper notifications,
    IEnumerable<BottomBarItem> items,
    OwnItem own) : IScreenPart
{
    readonly BottomNavigationView view = canvas.Add<BottomNavigationView>("Bottom bar").Fill();
    readonly Dictionary<string, BottomNavigationItemView> views = [];
    string activeScene = "";

    public void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, SetupBottomNavigationCommand>()
        .AddCommand<OpenPopupAction, SetupBottomNavigationCommand>()
        .AddCommand<NavigationRequestedAction, DefaultNavigationCommand>()
        .AddCommand<UserDataReadyAction, UpdateNotificationBadgesCommand>()
        .AddCommand<BadgesChangedAction, UpdateNotificationBadgesCommand>();

    /// <summary>
    /// Shows the items in the order that the player's document gives. Features of later levels are there, too: their pages say when they
    /// open.
    /// </summary>
    public void Setup(AppState state)
    {
        foreach (var key in state.bottomBarConfig?.Distinct() ?? [])
            if (items.FirstOrDefault(item => item.Key == key) is not { } known || !view.Stage.Pictures.Has("Icon_" + key))
                Log.Warn("no icon found for bottom navigation type " + key);
            else if (view.Stage.Scenes.Knows(known.Scene)) views.Add(key, view.Add(key));
        view.ItemClicked.AddListener(OnClick);
        activeScene = own.Key;
        Light(own.Key, atOnce: true);
        UpdateNotifications(state);
    }

    /// <param name="activateVisually">If false, the item counts as the current screen but isn't lit up.</param>
    public void Activate(string key, bool activateVisually = true)
    {
        activeScene = key;
        Light(activateVisually ? key : "");
    }

    void OnClick(string key)
    {
        if (scenes.IsInProgress()) return;
        Light(key);
        events.Enqueue(new NavigationRequestedAction(key, activeScene));
    }

    void Light(string lit, bool atOnce = false)
    {
        foreach (var (key, item) in views) item.Light(key == lit, atOnce);
    }

    public void UpdateNotifications(AppState state)
    {
        var news = notifications.GetActiveNotifications(state);
        UpdateNotifications(own.ShowsNews ? news : NotificationHelper.GetActiveNotificationsWithoutKey(news, own.Key));
    }

    public void UpdateNotifications(List<BottomBarNotification> news)
    {
        foreach (var (key, item) in views)
        {
            if (news.Find(one => one.viewKey == key) is not { } its)
            {
                item.HideCounter();
                continue;
            }
            texts.SetLocaleData(string.Format(LocaleDataKeys.BottomNavigationBadgeValue, key), its.count);
            item.ShowCounter(texts.LocalizeString($"bottom_navigation_{key}_badge"));
        }
    }

    /// <summary>Lets players tap only this item, so that there is one way to go. With a key that no item has, all of them rest.</summary>
    public void SetOthersNonInteractable(string key)
    {
        foreach (var (other, item) in views) item.SetInteractable(other == key);
    }

    /// <inheritdoc cref="BottomNavigationView.Find"/>
    public SceneObject? GetItemObject(string key) => view.Find(key);
}
