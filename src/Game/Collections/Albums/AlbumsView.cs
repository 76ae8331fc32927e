using System.Numerics;

namespace GinRummy.Game;

/// <summary>What the page of the albums consists of.</summary>
abstract record AlbumsItem;

/// <summary>The running album: its name, its prize, and how long it runs.</summary>
sealed record AlbumHeadItem(AlbumDTO album) : AlbumsItem;

/// <summary>The ways to packs, duplicates and jokers.</summary>
sealed record AlbumMenuItem : AlbumsItem;

/// <summary>The player has yet to choose a route through the album.</summary>
sealed record RouteNotice : AlbumsItem;

sealed record CollectionItem(AlbumDTO album, CollectionDTO collection) : AlbumsItem;

/// <param name="isNote">What there is to say below a heading, in smaller letters.</param>
sealed record AlbumsHeading(string text, bool isNote = false) : AlbumsItem;

sealed record PastAlbumItem(AlbumOverviewDTO album) : AlbumsItem;

sealed record AlbumsNote(string text) : AlbumsItem;

sealed class AlbumsView : IDisposable
{
    public const float Margin = 20, Gap = 12;

    readonly SceneObject canvas;
    readonly GridView<AlbumsItem> page;
    readonly CollectionsService collections;
    readonly LocalizationService texts;
    readonly AlbumStage stage;
    readonly Lazy<Earnings> earnings;
    Tween bars;

    /// <summary>The lowest line that cards from the pack go to.</summary>
    int? lowest;

    public AlbumsView(SceneObject canvas, CollectionsService collections, LocalizationService texts, AlbumStage stage,
        Lazy<Earnings> earnings, IEventStreamDispatcher events)
    {
        (this.canvas, this.collections, this.texts, this.stage, this.earnings) = (canvas, collections, texts, stage, earnings);
        canvas.AddBackdrop(Look.Night);
        page = canvas.AddGrid<AlbumsItem>(3, item => item switch
        {
            AlbumHeadItem => new AlbumHead(collections, texts, events),
            AlbumMenuItem => new AlbumMenu(collections, texts, events),
            RouteNotice => new RouteNoticeRow(events),
            CollectionItem => new CollectionTile(collections, texts, events),
            PastAlbumItem => new PastAlbumTile(texts, events),
            AlbumsHeading => new HeadingRow(),
            _ => new NoteRow(collections, events),
        }, CollectionTile.Height, Gap, before: 14, after: 16)
            .Fill(Margin, TopMenuBarView.Height, Margin, BottomNavigationView.Height);
        page.PerLine = item => item is CollectionItem or PastAlbumItem ? 3 : 1;
        stage.Albums = this;
    }

    public void Dispose()
    {
        if (stage.Albums == this) stage.Albums = null;
    }

    /// <summary>Fills the page with the current albums. It keeps its scroll position.</summary>
    public void Show()
    {
        if (!IsWaiting) page.SetItems(Items());
    }

    IEnumerable<AlbumsItem> Items()
    {
        texts.SetLocaleData(
            (LocaleDataKeys.AreCollectionsLocked, collections.unlockLevel != null),
            (LocaleDataKeys.CollectionsUnlockLevel, collections.unlockLevel ?? 0));
        if (collections.unlockLevel != null)
        {
            yield return new AlbumsNote("collections.album.label.locked");
            yield break;
        }
        if (collections.album is not { } album) yield return new AlbumsNote("collections.album.label.noAlbum");
        else
        {
            if (album.HasChoice && !collections.IsExpired) yield return new RouteNotice();
            yield return new AlbumHeadItem(album);
            yield return new AlbumMenuItem();
            foreach (var collection in album.collectionList) yield return new CollectionItem(album, collection);
        }
        yield return new AlbumsHeading("collections.album.previous.banner.label");
        if (collections.previousAlbums.Count == 0) yield return new AlbumsHeading("collections.album.previous.noAlbum", isNote: true);
        foreach (var past in collections.previousAlbums) yield return new PastAlbumItem(past);
    }

    /// <summary>Scrolls to the album that the player comes back from, if it is an earlier one.</summary>
    public void JumpTo(int? album)
    {
        if (page.Items.OfType<PastAlbumItem>().FirstOrDefault(item => item.album.albumId == album) is { } past)
            page.Lines.JumpTo(page.LineOf(past));
    }

    /// <summary>A pack is being opened.</summary>
    public bool IsWaiting { get; private set; }

    /// <summary>
    /// Keeps the page and the counters as they are until the player has seen the cards from their pack. The bars make room for them.
    /// </summary>
    public void AwaitCards()
    {
        (IsWaiting, lowest) = (true, null);
        FadeBars(0);
        earnings.Value.Hold();
    }

    /// <summary>Shows cards flying to where they belong: new ones to their collections, the others to the duplicates.</summary>
    public async Task Receive(IReadOnlyCollection<(PictureCard Card, int? Collection)> cards)
    {
        lowest = cards.Select(card => ItemOf(card.Collection) is { } item ? page.LineOf(item) : 0).DefaultIfEmpty().Max();
        // The packs still hide the page, so it can jump.
        ShowLowest();
        await Task.WhenAll(cards.Select((entry, index) => Receive(entry.Card, entry.Collection, index)));
        await canvas.Stage.Delay(0.45f);
        ShowCards();
    }

    async Task Receive(PictureCard card, int? collection, int index)
    {
        const float Before = 0.15f, Between = 0.12f, Way = 0.5f;
        var (item, window) = (ItemOf(collection), canvas.Stage.Canvas);
        var cell = item == null ? null : page.CellOf(item) as IReceivesCards;
        // The lowest place is in sight, so the others can only be above it.
        var target = PlaceOf(cell) ?? new(window.Center.X, window.Top);
        await canvas.Stage.Delay(Before + index * Between);
        canvas.PlaySound("card-take");
        _ = card.ScaleTo(0.22f, Way).Ease(Easing.InCubic);
        _ = card.TurnTo(index % 2 == 0 ? 14 : -14, Way);
        _ = card.FadeTo(0, 0.1f).After(Way - 0.05f);
        await card.MoveTo(target, Way).Ease(Easing.InOutCubic).Task;
        if (!canvas.IsLeft) cell?.Receive();
    }

    AlbumsItem? ItemOf(int? collection) => page.Items.FirstOrDefault(
        item => collection == null ? item is AlbumMenuItem : item is CollectionItem tile && tile.collection.collectionId == collection);

    /// <summary>Where a cell is on the screen; null: it is off the screen.</summary>
    Vector2? PlaceOf(IReceivesCards? cell) =>
        cell?.Place.WorldBounds.Center is { } place && place.Y > canvas.Stage.Canvas.Bottom + 60 && place.Y < canvas.Stage.Canvas.Top - 40
            ? place : null;

    /// <summary>Updates the page and the counters, however opening the pack ended.</summary>
    public void Release()
    {
        earnings.Value.Release();
        ShowCards();
    }

    void ShowCards()
    {
        IsWaiting = false;
        if (canvas.IsLeft) return;
        Show();
        FadeBars(1);
    }

    void ShowLowest()
    {
        if (lowest is { } line) page.Lines.JumpTo(line, ofView: 0.98f, ofRow: 1);
    }

    /// <summary>While the bars are gone, the page has the whole screen. When they are back, the new cards are still in sight.</summary>
    void FadeBars(float to)
    {
        var (top, bottom) = (canvas.Child("Top bar")!, canvas.Child("Bottom bar")!);
        bars.Cancel();
        bars = canvas.Stage.Tweens.Value(top.Opacity, to, 0.25f, opacity =>
        {
            top.Opacity = bottom.Opacity = opacity;
            page.Fill(Margin, TopMenuBarView.Height * opacity, Margin, BottomNavigationView.Height * opacity);
            ShowLowest();
        }, page);
    }
}

/// <summary>A place that cards can fly to, and that shows when one arrives.</summary>
interface IReceivesCards
{
    SceneObject Place { get; }

    void Receive();
}

/// <summary>Tells the packs, which are opened in front of the albums, where their cards can fly to.</summary>
sealed class AlbumStage
{
    /// <summary>Null: the player opens packs elsewhere.</summary>
    public AlbumsView? Albums { get; set; }
}
