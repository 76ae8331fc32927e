namespace GinRummy.Game;

/// <summary>The cards of one collection, of the running album or an earlier one. The player can turn to its neighbours.</summary>
sealed class CollectionScene : SceneScreen<CollectionView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, ShowCollectionCommand>()
        .AddCommand<CollectionsChangedAction, ShowCollectionCommand>()
        .AddCommand<TurnCollectionAction, TurnCollectionCommand>()
        .AddCommand<MissingCardClickAction, AskForJokerCommand>()
        .AddCommand<JokerUsedAction, ShowExchangeCommand>()
        .AddCommand<NavigationRequestedAction, BackToAlbumsCommand>()
        .AddCommand<BackButtonAction, BackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar(leadsBack: true);
        bindings.AddBottomBar("collections");
        bindings.Single(screen => Earnings.In(screen.Resolve<TopMenuBarView>(), screen.Resolve<BottomNavigationPresenter>()));
    }
}

/// <param name="way">1: to the next one; -1: to the previous one.</param>
sealed record TurnCollectionAction(int way) : Action;

/// <summary>The player wants to use a joker for a missing card.</summary>
sealed record MissingCardClickAction(string card) : Action;

sealed class ShowCollectionCommand(CollectionView view, CollectionsService collections, CollectionsNavigation navigation) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => Show().Forget();

    async Task Show()
    {
        if (navigation.ActiveAlbum is not { } id || view.IsExchanging) return;
        view.ShowLoading();
        try
        {
            var album = await collections.LoadAlbum(id);
            if (album.Find(navigation.ActiveCollection) is { } collection && !view.IsLeft) view.Show(album, collection);
        }
        catch (CollectionsException) { view.ShowFailed(() => Show().Forget()); }
    }
}

/// <summary>Turns to a neighbouring collection. Those that a short album leaves out are skipped.</summary>
sealed class TurnCollectionCommand(CollectionView view, CollectionsNavigation navigation) : ICommand<TurnCollectionAction>
{
    public void Execute(AppState state, TurnCollectionAction action)
    {
        if (view.Album is not { } album || view.IsExchanging) return;
        var (all, count) = (album.collectionList, album.collectionList.Count);
        var here = all.FindIndex(collection => collection.collectionId == navigation.ActiveCollection);
        if (here < 0) return;
        var next = here;
        do next = (next + action.way + count) % count;
        while (next != here && !all[next].enabled);
        if (next == here) return;
        navigation.ActiveCollection = all[next].collectionId;
        view.TurnTo(all[next], action.way);
    }
}

/// <summary>Asks for a joker. Who has yet to choose a route is asked for that first, on the page of the albums.</summary>
sealed class AskForJokerCommand(
    CollectionsNavigation navigation, CollectionsService collections, IPopupService popups, SceneService scenes)
    : ICommand<MissingCardClickAction>
{
    public void Execute(AppState state, MissingCardClickAction action)
    {
        if (collections.album?.HasChoice == true)
        {
            scenes.Open(SceneNames.CollectionsAlbums, addToHistory: false);
            return;
        }
        navigation.CardForJoker = action.card;
        popups.Show(PopupNames.CollectionsUseJoker);
    }
}

/// <summary>
/// A joker has been turned into a card. If that was the last missing card, the player goes on to their packs, or back to the album.
/// </summary>
sealed class ShowExchangeCommand(
    CollectionView view, CollectionsService collections, CompletionRewards rewards, Earnings earnings, IPopupService popups,
    SceneService scenes, IEventStreamDispatcher events)
    : ICommand<JokerUsedAction>
{
    public void Execute(AppState state, JokerUsedAction action) => Show(action).Forget();

    async Task Show(JokerUsedAction action)
    {
        var completed = rewards.PagesOf(action.finished);
        earnings.Hold(completed.SelectMany(page => page.goods));
        events.Enqueue(new CollectionsDataOutdatedAction());
        await view.Exchange(action.card);
        events.Enqueue(new CollectionsChangedAction());
        // Whoever has gone back to the album gets the prize there. It interrupts nobody who is on the way to a table.
        await scenes.UntilLoaded();
        if (scenes.currentSceneName != SceneNames.Home && !CollectionsNavigation.IsAlbumScene(scenes.currentSceneName)) return;
        await rewards.Show(action.finished);
        if (view.IsLeft) return;
        earnings.Release();
        if (completed.Count == 0) return;
        if (collections is { AvailablePacks: > 0, album.IsComplete: false }) popups.ShowSurely(PopupNames.PackInventory);
        else scenes.Open(SceneNames.CollectionsAlbums, addToHistory: false);
    }
}

/// <summary>In a collection, the albums' button on the bottom bar leads back to the page of the albums.</summary>
sealed class BackToAlbumsCommand(SceneService scenes) : ICommand<NavigationRequestedAction>
{
    public void Execute(AppState state, NavigationRequestedAction action)
    {
        if (action.target == "collections") scenes.Open(SceneNames.CollectionsAlbums);
    }
}
