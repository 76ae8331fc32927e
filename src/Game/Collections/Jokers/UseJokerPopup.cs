namespace GinRummy.Game;

/// <summary>Asks whether to use a joker for a missing card, and which one.</summary>
sealed class UseJokerPopup : PopupScreen<UseJokerView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ProposeJokerCommand>()
        .AddCommand<CollectionsChangedAction, ProposeJokerCommand>()
        .AddCommand<JokerChosenAction, ChooseJokerCommand>()
        .AddCommand<UseJokerAction, UseJokerCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

sealed record JokerChosenAction(JokerDTO joker) : Action;

sealed record UseJokerAction : Action;

/// <summary>The player has got the card for their joker.</summary>
/// <param name="finished">What the card has completed.</param>
sealed record JokerUsedAction(string card, FinishedInfo? finished) : Action;

/// <summary>Suggests the first joker that can replace the card, unless the player has already chosen one.</summary>
sealed class ProposeJokerCommand(UseJokerView view, CollectionsService collections, CollectionsNavigation navigation, Popup popup)
    : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (popup.IsBusy) return;
        var card = collections.album?.Find(navigation.ActiveCollection)?.items.Find(item => item.name == navigation.CardForJoker);
        if (card is not { IsMissing: true })
        {
            popup.Close();
            return;
        }
        var jokers = collections.jokers;
        view.Show(card, jokers, jokers.Find(joker => joker.name == view.Chosen?.name && joker.amount > 0)
            ?? jokers.Find(joker => joker.amount > 0 && joker.rarity >= card.rarity && !collections.HasEnded(joker.expireTs)));
    }
}

sealed class ChooseJokerCommand(UseJokerView view, Popup popup, IEventStreamDispatcher events) : ICommand<JokerChosenAction>
{
    public void Execute(AppState state, JokerChosenAction action)
    {
        if (popup.IsBusy || action.joker.name == view.Chosen?.name) return;
        if (action.joker.rarity >= view.Card.rarity) view.Choose(action.joker);
        else events.Enqueue(new CollectionsErrorAction(CollectionsErrorId.UseLowerTierJokerAttempt));
    }
}

sealed class UseJokerCommand(UseJokerView view, CollectionsService collections, AnswerTimeout timeout, Popup popup,
    IEventStreamDispatcher events) : ICommand<UseJokerAction>
{
    public void Execute(AppState state, UseJokerAction action)
    {
        if (!popup.IsBusy && view.Chosen is { } joker) Use(joker.name, view.Card.name).Forget();
    }

    async Task Use(string joker, string card)
    {
        view.SetBusy();
        try
        {
            events.Enqueue(new JokerUsedAction(card, await timeout.For(collections.UseJoker(joker, card))));
            popup.Close();
        }
        catch (OperationCanceledException) { popup.Close(); }
        catch (CollectionsException error)
        {
            if (popup.IsOpen) events.Enqueue(new CollectionsErrorAction(CollectionsErrorId.JokerExchangeFailed, error.Message));
            popup.Close();
        }
    }
}

sealed class UseJokerView
{
    readonly PictureCard card;
    readonly Label text;
    readonly JokerRow row;
    readonly Button use;
    readonly Popup popup;
    readonly LocalizationService texts;
    List<JokerDTO> jokers = [];

    public UseJokerView(
        SceneObject canvas, Popup popup, CollectionsStyleService styles, LocalizationService texts, IEventStreamDispatcher events)
    {
        (this.popup, this.texts) = (popup, texts);
        var panel = canvas.AddDialog(480);
        panel.AddTitle("collections.useJoker.title");
        card = panel.AddPlace(PictureCard.Height + 8).Add<PictureCard>("Card");
        text = panel.AddBody("");
        row = panel.AddCells(JokerRow.Width, JokerRow.Height).Attach(new JokerRow(styles, texts));
        row.Tapped.AddListener(joker => events.Enqueue(new JokerChosenAction(joker)));
        (var keep, use) = panel.AddChoice("collections.useJoker.cancel", "collections.useJoker.confirm");
        keep.OnClick(() => events.Enqueue(new BackButtonAction()));
        use.OnClick(() => events.Enqueue(new UseJokerAction()));
        panel.AddCloseButton().OnClick(() => events.Enqueue(new BackButtonAction()));
    }

    /// <summary>The server is being asked for the card.</summary>
    public void SetBusy()
    {
        popup.IsBusy = true;
        use.SetBusy();
    }

    public CollectionItemDTO Card => card.Item;

    /// <summary>Null: no joker can replace a card this rare.</summary>
    public JokerDTO? Chosen { get; private set; }

    public void Show(CollectionItemDTO wanted, List<JokerDTO> all, JokerDTO? proposed)
    {
        jokers = all;
        card.Show(wanted, texts);
        Choose(proposed);
    }

    public void Choose(JokerDTO? joker)
    {
        Chosen = joker;
        texts.Describe(Card);
        texts.SetLocaleData((LocaleDataKeys.CardForJoker, Card.name), (LocaleDataKeys.ChosenJoker, joker?.name));
        text.Text = texts.Say(joker == null ? "collections.useJoker.none" : "collections.useJoker.body");
        use.Interactable = joker != null;
        row.Show(jokers, joker?.name);
    }
}
