namespace GinRummy.Game;

/// <summary>An earlier album, as far as the player got with it. They can turn to the others.</summary>
sealed class OldAlbumScene : SceneScreen<OldAlbumView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, ShowOldAlbumCommand>()
        .AddCommand<TurnOldAlbumAction, TurnOldAlbumCommand>()
        .AddCommand<CollectionClickAction, OpenCollectionCommand>()
        .AddCommand<CollectionClickAction, CollectionsTrackingCommand>()
        .AddCommand<NavigationRequestedAction, BackToAlbumsCommand>()
        .AddCommand<BackButtonAction, BackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar(leadsBack: true);
        bindings.AddBottomBar("collections");
    }
}

/// <param name="way">1: to the next one; -1: to the previous one.</param>
sealed record TurnOldAlbumAction(int way) : Action;

sealed class ShowOldAlbumCommand(OldAlbumView view, CollectionsService collections, CollectionsNavigation navigation)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (collections.previousAlbums.Find(album => album.albumId == navigation.PastAlbum) is { } album)
            view.Load(album, way: 0).Forget();
    }
}

sealed class TurnOldAlbumCommand(OldAlbumView view, CollectionsService collections, CollectionsNavigation navigation)
    : ICommand<TurnOldAlbumAction>
{
    public void Execute(AppState state, TurnOldAlbumAction action)
    {
        var all = collections.previousAlbums;
        var here = all.FindIndex(album => album.albumId == navigation.PastAlbum);
        if (here < 0 || all.Count < 2 || view.IsLoading) return;
        var next = all[(here + action.way + all.Count) % all.Count];
        navigation.PastAlbum = next.albumId;
        view.Load(next, action.way).Forget();
    }
}

sealed class OldAlbumView
{
    readonly SceneObject canvas;
    readonly GridView<AlbumsItem> page;
    readonly PageHead head;
    readonly CollectionsService collections;
    readonly LocalizationService texts;

    public OldAlbumView(SceneObject canvas, CollectionsService collections, LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.canvas, this.collections, this.texts) = (canvas, collections, texts);
        canvas.AddBackdrop(Look.Night);
        page = canvas.AddGrid<AlbumsItem>(
            3, _ => new CollectionTile(collections, texts, events), CollectionTile.Height, AlbumsView.Gap, before: 12, after: 16)
            .Fill(AlbumsView.Margin, TopMenuBarView.Height + PageHead.Height, AlbumsView.Margin, BottomNavigationView.Height);
        page.Object.Attach<SwipeReceiverComponent>().onSwipe.AddListener(
            way => events.Enqueue(new TurnOldAlbumAction(way == SwipeDirection.Left ? 1 : -1)));
        head = new(canvas, texts, way => events.Enqueue(new TurnOldAlbumAction(way)));
    }

    public bool IsLoading { get; private set; }

    /// <param name="way">The side that the album comes in from, as in TurnOldAlbumAction. 0: it is the first album to be shown.</param>
    public async Task Load(AlbumOverviewDTO overview, int way)
    {
        IsLoading = true;
        head.HasNeighbours = collections.previousAlbums.Count > 1;
        texts.Describe(overview);
        head.Show(texts.Say("collections.album.previous.header.label"), overview.image, overview.Tally, "");
        page.SetItems([]);
        page.ShowLoading();
        try
        {
            var album = await collections.LoadAlbum(overview.albumId);
            if (canvas.IsLeft) return;
            Show(album);
            if (way != 0) head.ComeIn(page, way);
        }
        catch (CollectionsException) { page.ShowFailed(() => Load(overview, way).Forget()); }
        finally { IsLoading = false; }
    }

    void Show(AlbumDTO album)
    {
        texts.DescribePast(album);
        head.Show(texts.Say("collections.album.previous.header.label"), album.image, album.Tally,
            texts.DescribePrize("collections.album.previous.prize.label", LocaleDataKeys.PastAlbumPrizeAmounts,
                album.rewardInfo?.albumRewards, album.IsPrizeCollected));
        page.Show(album.collectionList.Select(collection => new CollectionItem(album, collection)), none: "collections.items.none");
        page.Lines.JumpTo(0);
    }
}
