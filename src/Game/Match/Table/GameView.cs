namespace GinRummy.Game;

/// <summary>
/// The card table. It holds no rules: it turns what the game tells it into movements, one after another, and what the player does
/// into signals.
/// </summary>
sealed partial class GameView : IDisposable
{
    readonly GameViewInterface viewInterface;
    readonly Stage stage;
    readonly CardsViewInterface cards;
    readonly CardAnimationRunnerService cardRunnerService;
    readonly CardAnimationService cardAnimationService;
    readonly KnockAnimation knockAnimation;
    readonly CardViewFactory cardViewFactory = new();
    readonly PlayerCardHand playerHand;
    readonly OpponentCardHand opponentHand;
    readonly DiscardPile discardPile;
    readonly Stock stock;
    readonly Reminder stockReminder, discardPileReminder, playerHandReminder;

    public GameView(GameViewInterface viewInterface, Stage stage, IEventStreamDispatcher stream, LocalizationService texts)
    {
        (this.viewInterface, this.stage) = (viewInterface, stage);
        cards = viewInterface.cardsViewInterface;
        cardRunnerService = new(cards.playerHand.Parent!);

        playerHand = new(cards.playerHand, GetPlayerStraightCardLayout(false),
            new(OnDraggedPlayerHandCardReleasedOnInvalidTarget, OnPlayerStartsDraggingFromPlayerHand), cardViewFactory);
        opponentHand = new(cards.opponentHand, HandLayout.Arch(cards.opponentArcCurve, cards.opponentHand, CardPictures.Size, 1, 1));
        discardPile = new(cards, new(_ => OnDraggedDiscardPileCardReleasedOnInvalidTarget(), _ => OnPlayerStartsDraggingFromDiscardPile()));
        stock = new(cards.stock, new(OnCardDroppedOnPlayerHand, _ => OnPlayerStartsDraggingFromStock()), cardViewFactory);
        var table = new CardTable(cards, playerHand, opponentHand, stock, discardPile, new(cards), cardViewFactory);
        cardAnimationService = new(table, cardRunnerService, stream);
        knockAnimation = new(viewInterface, table, cardRunnerService, texts, stream);

        stockReminder = NewReminder(stock.StartReminder, stock.StopReminder);
        discardPileReminder =
            NewReminder(cardAnimationService.StartDiscardPileReminder, () => cardAnimationService.StopDiscardPileReminder());
        playerHandReminder = NewReminder(cardAnimationService.StartPlayerHandReminder, () => cardAnimationService.StopPlayerHandReminder());
        Listen();

        Reminder NewReminder(System.Action show, System.Action hide) =>
            new(stage, cardRunnerService, cards.cardReminderStartDelay, cards.cardReminderIterationTimeout, show, hide);
    }

    // The player's actions.
    public Signal onKnockButtonClicked { get; } = new();
    public Signal onPassButtonClicked { get; } = new();
    public Signal onSkipLayoffButtonClicked { get; } = new();
    public Signal onTopDiscardPileCardClicked { get; } = new();
    public Signal onDiscardCardStartsDragging { get; } = new();
    public Signal onDiscardCardDraggedToPlayerHand { get; } = new();
    public Signal onDiscardCardDraggingInvalid { get; } = new();
    public Signal onStockClicked { get; } = new();
    public Signal onStockCardStartsDragging { get; } = new();
    public Signal onPlayerCardStartsDragging { get; } = new();
    public Signal onPlayerCardGotSelected { get; } = new();
    public Signal onPlayerCardDraggingInvalid { get; } = new();
    public Signal onMeldProtectionButtonClicked { get; } = new();
    public Signal<HandCard> onMeldProtectionTutorialStartTriggered { get; } = new();

    public Signal onMeldProtectionTutorialShown { get; } = new();
    public Signal onMeldProtectionTutorialFinished { get; } = new();

    /// <summary>
    /// A knock has been shown to its end, or couldn't be shown. Only tests wait for this: the match goes on when the cards are at rest.
    /// </summary>
    public Signal onKnockAnimationComplete { get; } = new();
    public Signal onKnockAnimationPaused => knockAnimation.onPaused;
    public Signal onKnockAnimationTapped => viewInterface.layoff.onTapped;

    /// <summary>The player wants to discard a card of the hand.</summary>
    public Signal<Card> onDiscardPlayerHandCard { get; } = new();

    void Listen()
    {
        playerHand.onCardClicked.AddListener(OnPlayerSelectedCard);
        playerHand.onMeldProtectionTutorialStartTriggered.AddListener(OnMeldProtectionTutorialStartTriggered);
        playerHand.Area.Dropped.AddListener(OnCardDroppedOnPlayerHand);
        Highlight(playerHand.Area, () => DraggedCard, cardAnimationService.StartPlayerHandFocus,
            cardAnimationService.StopPlayerHandReminder);

        discardPile.onTopCardClicked.AddListener(onTopDiscardPileCardClicked.Invoke);
        discardPile.Area.Dropped.AddListener(onDiscardPlayerHandCard.Invoke);
        // Whoever has raised a card can tap the pile, too, to throw it there. The pile may be empty.
        cards.discardPile.Attach<PointerCallbacks>().On(PointerEventKind.Click, touch =>
        {
            if (playerHand.GetSelectedCard() is { } raised) raised.View.Tap();
            else AskForDiscard();
        });
        Highlight(discardPile.Area, () => discardPile.CardDragHandler.IsDragging, cardAnimationService.StartDiscardPileFocus,
            cardAnimationService.StopDiscardPileReminder);

        stock.onPileClicked.AddListener(onStockClicked.Invoke);
        stage.SizeChanged += FitHand;
        SayWhyNot();
        cards.meldProtectionButton.OnClick(() =>
        {
            cards.meldProtectionButton.Interactable = false;
            onMeldProtectionButtonClicked.Invoke();
        });
    }

    /// <summary>Tells the player why the card they touched can't be played now.</summary>
    void SayWhyNot()
    {
        playerHand.onCardRefused.AddListener((card, reason) =>
        {
            _ = card.View.SetCardError();
            _ = viewInterface.feedback.Show(reason);
        });
        playerHand.onTouchedWhileClosed.AddListener(() =>
        {
            // In the first game, the teacher says what to do.
            if (cardAnimationService.IsTutorial) return;
            if (stock.IsActive) _ = viewInterface.feedback.Show("drawFirst");
            else if (discardPile.IsActive) _ = viewInterface.feedback.Show("takeOrPass");
        });
        stock.onRefused.AddListener(RefuseStock);
        cards.stock.closed.On(PointerEventKind.Click, touch => RefuseStock());
        discardPile.onRefused.AddListener(() =>
        {
            if (stock.IsActive) _ = viewInterface.feedback.Show("drawFromStock");
        });

        void RefuseStock()
        {
            if (discardPile.IsActive) _ = viewInterface.feedback.Show("takeOrPass");
            else AskForDiscard();
        }
    }

    /// <summary>Reminds a player who has already drawn, and touches the piles again.</summary>
    void AskForDiscard()
    {
        if (playerHand.IsInteractable && !cardAnimationService.IsTutorial) _ = viewInterface.feedback.Show("discard");
    }

    /// <summary>
    /// Makes the cards of an area glow while another card is held over it. This can't wait: the player may be about to drop the card.
    /// </summary>
    /// <param name="dragged">The card being dragged, which doesn't glow.</param>
    static void Highlight<T>(DragArea area, Func<T> dragged, Action<T> start, Action<T> stop)
    {
        area.Entered.AddListener(() => start(dragged()));
        area.Left.AddListener(() => stop(dragged()));
        area.Released.AddListener(() => stop(dragged()));
    }

    Card? DraggedCard => StockDrag.IsDragging ? StockDrag.DraggedCard : HandDrag.DraggedCard;

    /// <summary>Does something after everything that the table still has to show.</summary>
    public void QueueGameViewTask(System.Action task) => cardRunnerService.Run(task);

    /// <summary>Does something after everything that the table still has to show, and lets the rest wait for it.</summary>
    public void QueueGameViewTask(Func<Task> task) => cardRunnerService.Run(task);

    /// <summary>Whether the table is at rest: everything has been shown, and no card is moving.</summary>
    public bool IsIdle => cardRunnerService.IsIdle;

    public void Dispose()
    {
        stage.SizeChanged -= FitHand;
        DestroyAllReminders();
        cardRunnerService.Stop();
        knockAnimation.EndHurry();
        cardAnimationService.ClearTable();
    }
}
