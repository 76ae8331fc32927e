namespace GinRummy.Game;

// What the player does at the table.
sealed record StockCardSelectedAction : Action;
sealed record TopDiscardPileCardSelectedAction : Action;
sealed record PlayerPassedAction : Action;
sealed record DiscardAction(Card card) : Action;

/// <summary>The player ends the round with a knock, a gin or a big gin.</summary>
sealed record KnockButtonClickedAction : Action;

/// <summary>Turns what the player does on the table into moves. After each one it disables whatever can no longer be played.</summary>
sealed class GamePresenter(GameView view, TurnTimer timer, IEventStreamDispatcher events) : IInitializable
{
    public void Initialize()
    {
        view.onStockClicked.AddListener(() =>
        {
            Move(new StockCardSelectedAction());
            view.LiftStockCard();
        });
        view.onStockCardStartsDragging.AddListener(() =>
        {
            view.DestroyAllReminders();
            view.DeactivatePlayerHand();
            view.HidePlayerButton();
            view.LiftStockCard();
            events.Enqueue(new StockCardSelectedAction());
        });
        view.onTopDiscardPileCardClicked.AddListener(() => Move(new TopDiscardPileCardSelectedAction()));
        view.onDiscardCardDraggedToPlayerHand.AddListener(() =>
        {
            view.DestroyAllReminders();
            view.HidePlayerButton();
            events.Enqueue(new TopDiscardPileCardSelectedAction());
        });
        view.onPassButtonClicked.AddListener(() => EndTurn(new PlayerPassedAction()));
        view.onDiscardPlayerHandCard.AddListener(card => EndTurn(new DiscardAction(card)));
        view.onKnockButtonClicked.AddListener(() => EndTurn(new KnockButtonClickedAction()));
        view.onSkipLayoffButtonClicked.AddListener(() =>
        {
            view.HidePlayerButton();
            events.Enqueue(new LayoffButtonClickedAction());
            events.Enqueue(new GameLayoffCompleteAction());
        });
        view.onKnockAnimationPaused.AddListener(() => events.Enqueue(new KnockAnimationPausedAction()));
        view.onKnockAnimationTapped.AddListener(() => events.Enqueue(new KnockAnimationHurriedAction()));

        foreach (var touched in new[] { view.onDiscardCardStartsDragging, view.onPlayerCardStartsDragging, view.onPlayerCardGotSelected })
            touched.AddListener(view.StopAllReminders);
        foreach (var putBack in new[] { view.onDiscardCardDraggingInvalid, view.onPlayerCardDraggingInvalid })
            putBack.AddListener(view.RestartAllReminders);

        view.onMeldProtectionButtonClicked.AddListener(() => events.Enqueue(new DeactivateMeldProtectionButtonTriggeredAction()));
        view.onMeldProtectionTutorialStartTriggered.AddListener(
            card => events.Enqueue(new MeldProtectionTutorialStartTriggeredAction(card)));
        view.onMeldProtectionTutorialShown.AddListener(() => events.Enqueue(new MeldProtectionTutorialShownAction()));
        view.onMeldProtectionTutorialFinished.AddListener(() => events.Enqueue(new MeldProtectionTutorialFinishedAction()));
    }

    void Move(Action move)
    {
        CloseTable();
        events.Enqueue(move);
    }

    /// <summary>The clock must not run out on a move that has been made but is slow to reach the server.</summary>
    void EndTurn(Action move)
    {
        timer.Stop();
        Move(move);
    }

    /// <summary>Nothing can be played until the server says so.</summary>
    public void CloseTable()
    {
        view.DestroyAllReminders();
        view.DeActivateDiscardPile();
        view.DeActivateStock();
        view.DeactivatePlayerHand();
        view.HidePlayerButton();
    }
}
