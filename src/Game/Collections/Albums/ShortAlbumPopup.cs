namespace GinRummy.Game;

/// <summary>Some albums come with shorter versions. The player chooses one before they see the album.</summary>
sealed class ShortAlbumPopup : PopupScreen<ShortAlbumView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowShortAlbumsCommand>()
        .AddCommand<ShortAlbumSelectedAction, StartShortAlbumCommand>()
        .AddCommand<CollectionsChangedAction, EndShortAlbumChoiceCommand>()
        .AddCommand<BackButtonAction, BackCommand>();
}

sealed record ShortAlbumSelectedAction(int shortAlbumId) : Action;

sealed class ShowShortAlbumsCommand(ShortAlbumView view, CollectionsService collections, Popup popup) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        if (collections.album is { HasChoice: true } album) view.Show(album);
        // The album has begun while the popup was loading.
        else popup.Close();
    }
}

sealed class StartShortAlbumCommand(ShortAlbumView view, CollectionsService collections, AnswerTimeout timeout, Popup popup,
    IEventStreamDispatcher events) : ICommand<ShortAlbumSelectedAction>
{
    public void Execute(AppState state, ShortAlbumSelectedAction action) => Start(action.shortAlbumId).Forget();

    async Task Start(int shortAlbumId)
    {
        view.SetBusy(shortAlbumId);
        try
        {
            await timeout.For(collections.StartShortAlbum(shortAlbumId));
            events.Enqueue(new CollectionsChangedAction());
            popup.Close();
        }
        catch (OperationCanceledException) { view.SetBusy(null); }
        catch (CollectionsException error)
        {
            view.SetBusy(null);
            if (popup.IsOpen) events.Enqueue(new CollectionsErrorAction(
                collections.IsExpired ? CollectionsErrorId.CollectionsAlbumExpired
                    : collections.album == null ? CollectionsErrorId.NoAlbumRunning : CollectionsErrorId.AlbumGenericError, error.Message));
        }
    }
}

/// <summary>
/// The album has begun: the server's answer came after the player had stopped waiting. Or it is over, and the next one has a choice of its own.
/// </summary>
sealed class EndShortAlbumChoiceCommand(ShortAlbumView view, CollectionsService collections, Popup popup) : ICommand<CollectionsChangedAction>
{
    public void Execute(AppState state, CollectionsChangedAction action)
    {
        if (collections.album is not { HasChoice: true } album || album.id != view.AlbumId) popup.Close();
    }
}

sealed class ShortAlbumView
{
    const float RowHeight = 148;

    readonly SceneObject panel;
    readonly Label subtitle;
    readonly Dictionary<int, Button> buttons = [];
    readonly LocalizationService texts;
    readonly IEventStreamDispatcher events;

    public ShortAlbumView(SceneObject canvas, LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.texts, this.events) = (texts, events);
        panel = canvas.AddDialog(500);
        panel.AddTitle("collections.short.album.scene.title");
        subtitle = panel.AddBody("");
        panel.AddCloseButton().OnClick(() => events.Enqueue(new BackButtonAction()));
    }

    public int? AlbumId { get; private set; }

    public void Show(AlbumDTO album)
    {
        AlbumId = album.id;
        texts.SetLocaleData(LocaleDataKeys.WholeAlbumName, album.name);
        subtitle.Text = texts.Say("collections.short.album.scene.subtitle");
        var choices = album.shortAlbumChoiceInfo?.choices ?? [];
        var list = panel.AddRoom(choices.Count, most: 4, RowHeight);
        foreach (var choice in choices) Add(list, choice, album);
    }

    void Add(SceneObject list, ShortAlbumDTO choice, AlbumDTO album)
    {
        var collections = album.collectionList.FindAll(collection => choice.enabledCollections.Contains(collection.collectionId));
        var row = list.AddPlace(RowHeight);
        texts.Describe(choice);
        row.Add<Image>("Panel").Show(Look.Field).Fill();
        row.AddText(texts.Say("collections.short.album.item.title"), Look.Heading, Corner.Left).Fill(64, 12, 130, 108);
        row.Add<Image>("Album").Size(40, 40).At(Corner.TopLeft, 16, -7).Show(album.image);
        texts.SetLocaleData(LocaleDataKeys.CollectionProgressMax, collections.Sum(collection => collection.itemsMaxCount));
        row.AddText(texts.Say("collections.short.album.item.description"), Look.Note, Corner.Right).Fill(300, 14, 18, 108);
        var width = Math.Min(37, 296f / collections.Count);
        foreach (var (index, collection) in collections.Index())
            row.Add<Image>("Collection").Size(width - 1, width - 1).At(Corner.Left, 18 + index * width, -2).Show(collection.image);
        var words = texts.DescribePrize(
            "collections.short.album.item.prize", LocaleDataKeys.ShortAlbumPrizeAmounts, choice.albumRewards, isCollected: false);
        var prize = row.AddText(words, Look.Note, Corner.Left).Fill(18, 112, 130, 12);
        prize.Fit = new(SingleLine: true, Shrinks: true);
        var button = row.AddButton(texts.Say("collections.short.album.item.button.label"), ButtonKind.Quiet).Size(96, 54)
            .At(Corner.BottomRight, -14, 14)
            .OnClick(() => events.Enqueue(new ShortAlbumSelectedAction(choice.shortAlbumId)));
        // The question comes up by itself, while the player may be tapping a page of the album. The answer holds until the album ends.
        button.Object.IgnoreTaps(1);
        buttons[choice.shortAlbumId] = button;
    }

    /// <param name="chosen">The album that the player has chosen: nothing else can be tapped until the server answers. Null: everything
    /// can.</param>
    public void SetBusy(int? chosen)
    {
        foreach (var (id, button) in buttons)
        {
            button.SetBusy(id == chosen);
            button.Interactable = chosen == null;
        }
    }
}
