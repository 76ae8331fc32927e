namespace GinRummy.Game;

/// <summary>The running album with its packs, duplicates and jokers, and the earlier albums below it.</summary>
sealed class AlbumsScene : SceneScreen<AlbumsView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, CollectionsTrackingCommand>()
        .AddCommand<SceneReadyAction, ShowAlbumsCommand>()
        .AddCommand<CollectionsChangedAction, ShowAlbumsCommand>()
        .AddCommand<AlbumTimerFinishedAction, ShowAlbumsCommand>()
        .AddCommand<AlbumTimerFinishedAction, UpdateNotificationBadgesCommand>()
        .AddCommand<CollectionClickAction, OpenCollectionCommand>()
        .AddCommand<CollectionClickAction, CollectionsTrackingCommand>()
        .AddCommand<PreviousAlbumClickAction, OpenCollectionCommand>()
        .AddCommand<PreviousAlbumClickAction, CollectionsTrackingCommand>()
        .AddCommand<AlbumMenuClickAction, OpenAlbumMenuCommand>()
        .AddCommand<AlbumMenuClickAction, CollectionsTrackingCommand>()
        .AddCommand<AlbumTimeExpiredErrorConfirmAction, LeaveOldAlbumCommand>()
        .AddCommand<BackButtonAction, LeaveAlbumsCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("collections");
        bindings.Single(screen => Earnings.In(screen.Resolve<TopMenuBarView>(), screen.Resolve<BottomNavigationPresenter>()));
    }
}

/// <summary>The player wants to see the cards of a collection.</summary>
sealed record CollectionClickAction(int albumId, int collectionId) : Action;

sealed record PreviousAlbumClickAction(int albumId) : Action;

/// <summary>The player wants to do something with the running album.</summary>
/// <param name="popup">The popup for it.</param>
sealed record AlbumMenuClickAction(string popup) : Action;

/// <summary>A countdown has run out: something new is available, or the album has ended.</summary>
sealed record AlbumTimerFinishedAction : Action;

/// <summary>
/// Fills the page of the albums. If the running one has ended, it stays until they have been reloaded. Who comes to an album with several
/// routes first chooses one; who is there already finds a notice.
/// </summary>
sealed class ShowAlbumsCommand(
    AlbumsView view, CollectionsService collections, CollectionsNavigation navigation, OnboardingService onboarding, InboxService inbox,
    NavigationHistory history, IPopupService popups, IEventStreamDispatcher events)
    : ICommand<SceneReadyAction>, ICommand<CollectionsChangedAction>, ICommand<AlbumTimerFinishedAction>
{
    const string Unlocked = "xp:unlock:feature:collections";

    public void Execute(AppState state, SceneReadyAction action)
    {
        if (inbox.HasMessage(Unlocked)) inbox.RemoveEntries(Unlocked);
        if (collections is { IsExpired: false, album.HasChoice: true })
        {
            popups.ShowSurely(PopupNames.CollectionsShortAlbum);
            return;
        }
        Show();
        view.JumpTo(history.GetPreviousNonPopup() switch
        {
            SceneNames.CollectionsOldAlbum => navigation.PastAlbum,
            SceneNames.CollectionsItems => navigation.ActiveAlbum,
            _ => null,
        });
        Explain();
    }

    public void Execute(AppState state, AlbumTimerFinishedAction action) => Show();

    /// <summary>
    /// If the reloaded albums still contain the one that has ended, the next one is a little late. Reloading them again at once
    /// wouldn't help.
    /// </summary>
    public void Execute(AppState state, CollectionsChangedAction action)
    {
        if (collections.IsExpired) view.Show();
        else Show();
        Explain();
    }

    void Show()
    {
        view.Show();
        if (collections.IsExpired) events.Enqueue(new CollectionsDataOutdatedAction());
    }

    /// <summary>Explains the albums to new players, or when a link asks for it. Whoever has to choose an album does that first.</summary>
    void Explain()
    {
        if (collections.album?.HasChoice == true) return;
        if (collections.unlockLevel == null && onboarding.IsDue(OnboardingFlag.Collections))
            popups.ShowSurely(PopupNames.CollectionsOnboarding);
        else if (collections.unlockLevel == null && collections.OpensInfo) popups.ShowSurely(PopupNames.CollectionsInfo);
        collections.OpensInfo = false;
    }
}

sealed class OpenCollectionCommand(CollectionsNavigation navigation, SceneService scenes)
    : ICommand<CollectionClickAction>, ICommand<PreviousAlbumClickAction>
{
    public void Execute(AppState state, CollectionClickAction action)
    {
        (navigation.ActiveAlbum, navigation.ActiveCollection) = (action.albumId, action.collectionId);
        scenes.Open(SceneNames.CollectionsItems);
    }

    public void Execute(AppState state, PreviousAlbumClickAction action)
    {
        navigation.PastAlbum = action.albumId;
        scenes.Open(SceneNames.CollectionsOldAlbum);
    }
}

/// <summary>Leads to packs, duplicates and jokers, unless the album has ended or is full, and has no more use for them.</summary>
sealed class OpenAlbumMenuCommand(CollectionsService collections, IPopupService popups, IEventStreamDispatcher events)
    : ICommand<AlbumMenuClickAction>
{
    public void Execute(AppState state, AlbumMenuClickAction action)
    {
        var isAboutCards =
            action.popup is PopupNames.PackInventory or PopupNames.CollectionsDuplicates or PopupNames.CollectionsJokerInventory;
        if (isAboutCards && collections.IsExpired) events.Enqueue(new CollectionsErrorAction(CollectionsErrorId.CollectionsAlbumExpired));
        else if (isAboutCards && collections.album?.IsComplete == true)
            events.Enqueue(new CollectionsErrorAction(CollectionsErrorId.AlbumAlreadyFinished));
        // Without a route, the server opens no packs and takes no jokers.
        else if (collections.album?.HasChoice == true
            && action.popup is (PopupNames.PackInventory or PopupNames.CollectionsJokerInventory))
            popups.Show(PopupNames.CollectionsShortAlbum);
        // The cards fly from their packs into the album behind them.
        else popups.Show(action.popup, blockBackground: action.popup != PopupNames.PackInventory);
    }
}

/// <summary>
/// The album has ended while the player was looking at it. They go to the home screen, and the albums are
/// reloaded, since there may be a new one.
/// </summary>
sealed class LeaveOldAlbumCommand(SceneService scenes, IEventStreamDispatcher events) : ICommand<AlbumTimeExpiredErrorConfirmAction>
{
    public void Execute(AppState state, AlbumTimeExpiredErrorConfirmAction action)
    {
        events.Enqueue(new CollectionsDataOutdatedAction());
        scenes.Open(SceneNames.Home, addToHistory: false);
    }
}

/// <summary>The player can't leave while cards fly into the album.</summary>
sealed class LeaveAlbumsCommand(AlbumsView view, SceneService scenes) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !view.IsWaiting) scenes.Back();
    }
}
