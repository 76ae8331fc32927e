using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The running album: its cover, how full it is, the reward for filling it, and how long it runs.</summary>
sealed class AlbumHead(CollectionsService collections, LocalizationService texts, IEventStreamDispatcher events)
    : Row<AlbumsItem, AlbumHeadItem>
{
    static readonly Picture Panel = Shapes.Panel(24, SKColor.Parse("#7A2F45"), SKColor.Parse("#45203F"), edge: Look.Hairline);
    static readonly TextStyle Note = Look.Note with { Colour = SKColor.Parse("#F3D9DF") };

    Image cover = null!;
    Label name = null!, prize = null!, end = null!;
    ProgressBar progress = null!;
    Countdown countdown = null!;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = 164;
        var head = Object.Add<Image>("Album").Show(Panel).Fill().Object;
        cover = head.Add<Image>("Cover").Size(128, 128).At(Corner.Left, 14);
        name = head.AddText("", Look.Heading, Corner.Left).Fill(156, 14, 64, 118);
        prize = head.AddText("", Note, Corner.Left).Fill(156, 48, 18, 92);
        progress = head.AddProgressBar(Tone.Gold).Fill(156, 80, 18, 62);
        end = head.AddText("", Note, Corner.Left).Fill(156, 118, 150, 18);
        countdown = head.AddCountdown("collections.album.current.timer.key").At(Corner.BottomRight, -18, 14);
        countdown.AfterEnd(() => events.Enqueue(new AlbumTimerFinishedAction()));
        name.Fit = prize.Fit = end.Fit = new(SingleLine: true, Shrinks: true);
        head.AddIconButton("Info").Size(44, 44).At(Corner.TopRight, -10, -10)
            .OnClick(() => events.Enqueue(new AlbumMenuClickAction(PopupNames.CollectionsInfo)));
    }

    protected override void Show(AlbumHeadItem item)
    {
        var album = item.album;
        texts.Describe(album, collections.IsEnding);
        name.Text = texts.Say("collections.album.current.banner.name");
        prize.Text = texts.DescribePrize("collections.album.current.prize", LocaleDataKeys.AlbumPrizeAmounts,
            album.rewardInfo?.albumRewards, album.IsPrizeCollected);
        progress.Show(album.Tally, texts);
        var phase = collections.IsExpired ? ".over"
            : album.IsComplete || collections is { IsEnding: true, AvailablePacks: 0 } ? ".next"
            : collections.IsEnding ? ".ended" : "";
        end.SetText("collections.album.current.timer" + phase);
        countdown.Show(collections.IsExpired ? null : phase == "" ? album.endTs : album.expireTs);
        cover.Show(album.image);
    }
}

/// <summary>Packs to open, rewards for duplicates, and jokers.</summary>
sealed class AlbumMenu(CollectionsService collections, LocalizationService texts, IEventStreamDispatcher events)
    : Row<AlbumsItem, AlbumMenuItem>, IReceivesCards
{
    AlbumButton packs = null!, duplicates = null!, jokers = null!;
    ProgressBar progress = null!;
    Countdown countdown = null!, jokersEnd = null!;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = AlbumButton.Height;
        Object.Attach(new Line { Direction = Axis.Horizontal, Gap = AlbumsView.Gap });
        packs = Add("PackGrand", "collections.album.packs.label", PopupNames.PackInventory);
        duplicates = Add("Duplicates", "collections.album.duplicates.label", PopupNames.CollectionsDuplicates);
        jokers = Add("JokerGold", "collections.album.jokers.header", PopupNames.CollectionsJokerInventory);
        progress = duplicates.Face.AddProgressBar(Tone.Gem).Along(Edge.Bottom, 20, 13, margin: 14);
        countdown = AddCountdown(duplicates, "collections.album.duplicates.timer.key").At(Corner.Bottom, 0, 62);
        countdown.AfterEnd(() => events.Enqueue(new AlbumTimerFinishedAction()));
        jokersEnd = AddCountdown(jokers, "collections.jokers.expire.timer");

        AlbumButton Add(string picture, string title, string popup)
        {
            var button = Object.Add<AlbumButton>(title).Show(picture, title);
            button.Button.OnClick(() => events.Enqueue(new AlbumMenuClickAction(popup)));
            return button;
        }

        static Countdown AddCountdown(AlbumButton button, string text) =>
            button.Face.AddCountdown(text).Size(100, 24).At(Corner.Bottom, 0, 10);
    }

    protected override void Show(AlbumMenuItem item)
    {
        texts.Describe(collections);
        // A full album has no use for packs and jokers, so they are no news. How long jokers last is shown all the same.
        var isFull = collections.album?.IsComplete == true;
        packs.SetNews(collections.AvailablePacks > 0 && !isFull, texts.Say("collections.album.packs.notification"),
            texts.Say(isFull ? "collections.album.full"
                : collections.AvailablePacks > 0 ? "collections.album.packs.open"
                : collections.IsEnding ? "collections.album.packs.ended" : "collections.album.packs.none"));
        var (points, isResting) = (collections.duplicates, collections.duplicates.IsResting(collections.Now));
        duplicates.SetNews(collections.CanCollectDuplicates, texts.Say("collections.album.duplicates.notification"), "");
        progress.Show(points.Tally, texts.Say("collections.album.duplicates.progress"));
        countdown.Show(isResting ? points.collectCooldownUntilTs : null);
        duplicates.MakeRoom(isResting);
        jokers.Hidden(!collections.jokersEnabled);
        jokers.SetNews(collections.AvailableJokers > 0 && !isFull, texts.Say("collections.album.jokers.notification.label"),
            collections.AvailableJokers > 0 ? "" : texts.Say("collections.album.jokers.none"));
        jokersEnd.Show(collections.AvailableJokers > 0 ? collections.album!.jokerInfo!.nextExpireTs : null);
    }

    public SceneObject Place => duplicates.Object;

    public void Receive()
    {
        duplicates.TakeCard();
        texts.Describe(collections.duplicates);
        progress.GlideTo(collections.duplicates.Tally, texts.Say("collections.album.duplicates.progress"));
    }
}

/// <summary>A panel to tap, with a large picture, a name and a note.</summary>
sealed class AlbumButton : Component
{
    public const float Height = 150;

    Image picture = null!;
    Label title = null!, note = null!;
    Badge badge = null!;

    public Button Button { get; private set; } = null!;
    public SceneObject Face => Button.Face!;

    protected override void Created()
    {
        Object.Attach(new FixedSize { Height = Height, Flexible = 1 });
        Button = Object.Attach<Button>().WithFeedback();
        var face = Button.Face = Object.AddPanel("Face").Fill();
        picture = face.Add<Image>("Picture").Size(74, 74).At(Corner.Top, 0, -12);
        title = face.AddText("", Look.OnTab).Along(Edge.Bottom, 24, 36, margin: 8);
        note = face.AddText("", Look.Note).Along(Edge.Bottom, 20, 14, margin: 8);
        title.Fit = note.Fit = new(SingleLine: true, Shrinks: true);
        badge = Object.AddBadge().At(Corner.TopRight, -8, -8);
    }

    public AlbumButton Show(string image, string text)
    {
        picture.Show(image);
        title.SetText(text);
        return this;
    }

    /// <summary>Makes room for a countdown between the picture and the name.</summary>
    public void MakeRoom(bool isNeeded) => picture.Object.Scale = new(isNeeded ? 0.68f : 1);

    /// <param name="news">What the badge says if there is any.</param>
    public void SetNews(bool hasNews, string news, string text)
    {
        badge.Show(hasNews ? news : "");
        note.Text = text;
    }
}

/// <summary>A collection of the running album: the card that is hardest to find, and how many the player has.</summary>
sealed class CollectionTile(CollectionsService collections, LocalizationService texts, IEventStreamDispatcher events)
    : Row<AlbumsItem, CollectionItem>, IReceivesCards
{
    public const float Height = 182;

    static readonly Picture Complete = Shapes.Panel(22, SKColor.Parse("#6D5320"), SKColor.Parse("#3E3016"), Look.Gold.WithAlpha(150));

    Image face = null!, picture = null!, check = null!, joker = null!, closed = null!;
    Label name = null!, ribbon = null!;
    ProgressBar progress = null!;

    CollectionDTO Collection => Item.collection;

    public SceneObject Place => Object;

    bool IsCurrent => Item.album.id == collections.album?.id;

    string Count => texts.Say(IsCurrent
        ? "collections.album.collection.progress" : "collections.album.previous.collection.progress.label");

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = Height;
        var button = Object.Attach<Button>().WithFeedback()
            .OnClick(() => events.Enqueue(new CollectionClickAction(Item.album.id, Collection.collectionId)));
        face = Object.Add<Image>("Face").Fill();
        button.Face = face.Object;
        face.Object.Add<Image>("Light").Show(Look.Light).Size(92, 92).At(Corner.Top, 0, -14);
        picture = face.Object.Add<Image>("Picture").Size(80, 80).At(Corner.Top, 0, -20);
        name = face.Object.AddText("", Look.UnderPicture with { LineHeight = 1.05f }).Along(Edge.Bottom, 32, 38, margin: 8);
        name.Fit = new(Shrinks: true);
        progress = face.Object.AddProgressBar().Along(Edge.Bottom, 20, 12, margin: 14);
        check = face.Object.AddPicture("Check", 26).At(Corner.TopRight, -10, -10);
        check.Tint = Look.Gold;
        joker = face.Object.AddPicture("JokerGold", 34).At(Corner.TopRight, -6, -8);
        closed = face.Object.AddPicture("Lock", 26).At(Corner.TopRight, -10, -10);
        ribbon = Object.AddRibbon("");
        // The page ends at the tile's edge, so the ribbon must not stick out there.
        ribbon.Object.Parent!.At(Corner.TopLeft, 0, -8);
    }

    protected override void Show(CollectionItem item)
    {
        var collection = Collection;
        name.Text = Label.Literal(collection.name);
        picture.Show(collection.image);
        ShowState(collection);
        progress.Show(collection.Tally, Count);
    }

    void ShowState(CollectionDTO collection)
    {
        texts.Describe(collection);
        face.Show(collection is { enabled: true, IsComplete: true } ? Complete : Look.Panel);
        face.Object.Opacity = collection.enabled ? 1 : 0.45f;
        progress.Tone = collection.IsComplete ? Tone.Gold : Tone.Go;
        check.Hidden(!collection.enabled || !collection.IsComplete);
        joker.Hidden(!collection.enabled || collection.IsComplete || !collection.completableWithJokers || !collections.jokersEnabled);
        closed.Hidden(collection.enabled);
        ribbon.SetText(texts.Say("collections.album.collection.new"));
        ribbon.Object.Parent!.Active = IsCurrent && collection is { enabled: true, hasNewItems: true };
    }

    /// <summary>Shows that a card has arrived: the bar moves, and with the last card the tile turns golden.</summary>
    public void Receive()
    {
        this.TakeCard();
        // The album may have been reloaded since it was shown.
        var collection = collections.album?.Find(Collection.collectionId) ?? Collection;
        ShowState(collection);
        progress.GlideTo(collection.Tally, Count);
    }
}

sealed class PastAlbumTile(LocalizationService texts, IEventStreamDispatcher events) : Row<AlbumsItem, PastAlbumItem>
{
    Image cover = null!;
    Label name = null!;
    ProgressBar progress = null!;

    AlbumOverviewDTO Album => Item.album;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = CollectionTile.Height;
        var button = Object.Attach<Button>().WithFeedback().OnClick(() => events.Enqueue(new PreviousAlbumClickAction(Album.albumId)));
        var face = button.Face = Object.AddPanel("Face").Fill();
        cover = face.Add<Image>("Cover").Size(94, 94).At(Corner.Top, 0, -14);
        name = face.AddText("", Look.UnderPicture with { LineHeight = 1.05f }).Along(Edge.Bottom, 32, 38, margin: 8);
        name.Fit = new(Shrinks: true);
        progress = face.AddProgressBar().Along(Edge.Bottom, 20, 12, margin: 14);
    }

    protected override void Show(PastAlbumItem item)
    {
        texts.Describe(Album);
        name.Text = texts.Say("collections.album.previous.label.name");
        progress.Tone = Album.Tally.IsComplete ? Tone.Gold : Tone.Quiet;
        progress.Show(Album.Tally, texts.Say(
            Album.Tally.IsComplete ? "collections.previous.album.complete.label" : "collections.previous.album.progress.label"));
        cover.Show(Album.image);
    }
}

/// <summary>Leads to the choice of a route.</summary>
sealed class RouteNoticeRow(IEventStreamDispatcher events) : Row<AlbumsItem, RouteNotice>
{
    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = 60;
        var button = Object.Attach<Button>();
        var face = button.Face = Object.Add<Image>("Face").Show(Look.Offer).Fill().Object;
        face.AddText("collections.album.shortAlbum.notification.label", Look.OnTab, Corner.Left).Fill(20, 0, 50, 0);
        face.AddArrow();
        button.WithFeedback().OnClick(() => events.Enqueue(new AlbumMenuClickAction(PopupNames.CollectionsShortAlbum)));
    }

    protected override void Show(RouteNotice item) { }
}

sealed class HeadingRow : Row<AlbumsItem, AlbumsHeading>
{
    Label label = null!;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = 40;
        label = Object.AddText("", Look.Heading, Corner.Left).Fill(2, 8, 0, 0);
        label.Fit = new(SingleLine: true, Shrinks: true);
    }

    protected override void Show(AlbumsHeading item)
    {
        var (text, isNote) = item;
        label.Write("", isNote ? Look.Note : Look.Heading).SetText(text);
    }
}

/// <summary>Says why there is no album now, and what to do until there is.</summary>
sealed class NoteRow(CollectionsService collections, IEventStreamDispatcher events) : Row<AlbumsItem, AlbumsNote>
{
    Invitation invitation = null!;
    Button info = null!;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = 720;
        invitation = Object.Add<Invitation>("Invitation").Fill();
        invitation.Next.SetText("collections.album.play").LeadsTo(SceneNames.TableSelection)
            .OnClick(() => events.Enqueue(new RequestTableSelectionSceneAction()));
        info = Object.AddIconButton("Info").Size(44, 44).At(Corner.TopRight)
            .OnClick(() => events.Enqueue(new AlbumMenuClickAction(PopupNames.CollectionsInfo)));
    }

    protected override void Show(AlbumsNote note)
    {
        invitation.Show("AlbumGrandTour", note.text + ".title", note.text);
        info.Hidden(collections.unlockLevel != null);
    }
}
