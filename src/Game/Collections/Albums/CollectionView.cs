namespace GinRummy.Game;

sealed class CollectionView
{
    const float Gap = 10, Ends = 8;

    readonly SceneObject canvas;
    readonly GridView<CollectionItemDTO> cards;
    readonly PageHead head;
    readonly CollectionsService collections;
    readonly LocalizationService texts;
    readonly IEventStreamDispatcher events;

    /// <summary>Whether the album includes this collection. A short one leaves some out, and their cards can't be got.</summary>
    bool isEnabled;

    public CollectionView(SceneObject canvas, CollectionsService collections, LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.canvas, this.collections, this.texts, this.events) = (canvas, collections, texts, events);
        canvas.AddBackdrop(Look.Night);
        cards = canvas.AddGrid<CollectionItemDTO>(3, _ => new CardCell(this, texts), PictureCard.Height, Gap, after: Ends)
            .Fill(AlbumsView.Margin, TopMenuBarView.Height + PageHead.Height, AlbumsView.Margin, BottomNavigationView.Height);
        cards.LastLine = Corner.Center;
        cards.Object.Attach<SwipeReceiverComponent>().onSwipe.AddListener(
            way => events.Enqueue(new TurnCollectionAction(way == SwipeDirection.Left ? 1 : -1)));

        head = new(canvas, texts, way => events.Enqueue(new TurnCollectionAction(way)));
    }

    /// <summary>The album that the open collection belongs to.</summary>
    public AlbumDTO? Album { get; private set; }

    /// <summary>A joker is being turned into a card. The page isn't updated until that is done.</summary>
    public bool IsExchanging { get; private set; }

    public bool IsLeft => canvas.IsLeft;

    public void ShowLoading() => cards.ShowLoading();
    public void ShowFailed(System.Action retry) => cards.ShowFailed(retry);

    public void Show(AlbumDTO album, CollectionDTO collection)
    {
        (Album, isEnabled) = (album, collection.enabled);
        texts.Describe(collection);
        texts.SetLocaleData(LocaleDataKeys.IsCollectionPast, album.id != collections.album?.id);
        head.Show(texts.Say("collections.items.collection.header"), collection.image, collection.Tally,
            !isEnabled ? "collections.items.closed"
                : texts.DescribePrize("collections.items.collection.prize", LocaleDataKeys.CollectionPrizeAmounts,
                    collection.rewardInfo?.rewardsForCompletion, collection.rewardInfo?.IsCollected == true));
        head.HasNeighbours = album.enabledCollections.Count > 1;
        // If there are only a few cards, they are shown near the middle of the page.
        var lines = (collection.items.Count + 2) / 3;
        cards.Lines.Before = Math.Max(Ends, (cards.Lines.ViewLength - lines * (PictureCard.Height + Gap)) / 2.5f);
        cards.Show(collection.items, none: "collections.items.none");
    }

    /// <summary>Turns to a neighbouring collection, which slides in from its side.</summary>
    public void TurnTo(CollectionDTO collection, int way)
    {
        Show(Album!, collection);
        cards.Lines.JumpTo(0);
        head.ComeIn(cards, way);
    }

    public bool HasJokerFor(CollectionItemDTO card) => isEnabled && collections.HasJokerFor(card, Album?.id);

    public void Tap(CollectionItemDTO card)
    {
        if (HasJokerFor(card)) events.Enqueue(new MissingCardClickAction(card.name));
    }

    public async Task Exchange(string card)
    {
        IsExchanging = true;
        if (cards.Items.FirstOrDefault(item => item.name == card) is { } found && cards.CellOf(found) is CardCell cell)
            await cell.Exchange();
        IsExchanging = false;
    }
}

/// <summary>A card of the collection, or the empty place for it.</summary>
sealed class CardCell(CollectionView view, LocalizationService texts) : Row<CollectionItemDTO>
{
    PictureCard card = null!;
    Button button = null!;
    Image joker = null!;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = PictureCard.Height;
        button = Object.Add<Button>("Card").Size(PictureCard.Width, PictureCard.Height).WithFeedback().OnClick(() => view.Tap(Item));
        button.Face = button.Object.Add("Face").Fill();
        card = button.Face.Add<PictureCard>("Picture card");
        joker = button.Face.AddPicture("JokerGold", 44).At(Corner.TopRight, 5, 4);
    }

    protected override void Show(CollectionItemDTO item)
    {
        var mayAsk = view.HasJokerFor(item);
        card.Show(item, texts, missing: item.IsMissing);
        if (item.isNew) card.Mark(texts.Say("collections.items.collection.item.new.label"));
        joker.Hidden(!mayAsk);
        // Cards that can't be tapped aren't greyed out.
        button.Object.Interactable = mayAsk;
    }

    public async Task Exchange()
    {
        joker.Hidden();
        button.Object.Interactable = false;
        this.PlaySound("card-flip");
        card.Show(Item, texts).TurnTo(back: true);
        await card.TurnUp(0.5f);
        this.PlaySound("reward");
        await Stage.Delay(0.5f);
    }
}
