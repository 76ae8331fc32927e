namespace GinRummy.Game;

// What the player may touch during a turn, and drawing a card.
sealed partial class GameView
{
    CardDragHandler HandDrag => playerHand.CardDragHandler;
    CardDragHandler StockDrag => stock.CardDragHandler;
    CardDragHandler DiscardDrag => discardPile.CardDragHandler;

    /// <summary>The player may discard as soon as the stock card that is being dragged has reached the hand.</summary>
    bool isHandWaiting;

    /// <summary>Lets the player choose a discard.</summary>
    /// <param name="skippedCard">The card just taken from the discard pile, which can't go back there.</param>
    public void ActivatePlayerHand(Card? skippedCard) => cardRunnerService.Run(() =>
    {
        if (IsDraggingStockCard()) return;
        playerHand.SetCardFromDiscardPile(skippedCard);
        OpenPlayerHand();
    });

    void OpenPlayerHand()
    {
        discardPile.LightenPile();
        stock.DarkenPile();
        HandDrag.Enable([discardPile.Area], [playerHand.Area]);
        playerHand.Open();
        // A card that was tapped early rises only now. Players may already be tapping it again, because nothing has happened.
        inDoubt = stage.RealTime + Pointer.Reaction;
    }

    public void DeactivatePlayerHand() => NowAndInTurn(() => playerHand.IsInteractable = isHandWaiting = false);

    public void ActivateDiscardPile() => cardRunnerService.Run(() =>
    {
        discardPile.ActivateTopCard();
        DiscardDrag.Enable([playerHand.Area], [discardPile.Area]);
    });

    public void DeActivateDiscardPile() => NowAndInTurn(discardPile.DeActivateTopCard);

    public void ActivateStock() => cardRunnerService.Run(() =>
    {
        stock.ActivatePile();
        StockDrag.Enable(cardAnimationService.IsTutorial ? [] : [discardPile.Area], [playerHand.Area]);
    });

    public void DeActivateStock() => NowAndInTurn(stock.DeActivatePile);

    /// <summary>
    /// Does something at once, and again after everything that is still to be shown, since an activation in that queue would undo it.
    /// </summary>
    void NowAndInTurn(System.Action step)
    {
        step();
        cardRunnerService.Run(step);
    }

    /// <summary>If the player thinks again, and puts back the card from the discard pile, they may still choose the stock.</summary>
    public bool IsStockAvailable { get; set; }

    public void DarkenDiscardPile() => discardPile.DarkenPile();
    public void DarkenStock() => stock.DarkenPile();
    public void LightenStock() => stock.BrightenPile();

    /// <summary>Plays a sound when the player may draw, in case they have looked away. In the first game the teacher tells them.</summary>
    public void CallPlayer() => cardRunnerService.Run(() =>
    {
        if (cardAnimationService.IsTutorial || !stock.IsActive && !discardPile.IsActive) return;
        viewInterface.player.Object.PlaySound("your-turn");
    });

    public bool IsDraggingStockCard() => StockDrag.IsActive;

    /// <summary>Lifts the top card of the stock, which the player draws. Only the server knows which one it is.</summary>
    public void LiftStockCard() => cardRunnerService.Run(cardAnimationService.LiftStockCard);

    /// <summary>
    /// The server has named the card that the player draws from the stock. If it is being dragged, the hand is activated as soon as the
    /// card is in it.
    /// </summary>
    /// <param name="mayDiscard">False if the player's time is up, and the server goes on for them.</param>
    public void MoveStockCardToPlayer(Card drawnCard, SortedHand sorted, bool mayDiscard = true)
    {
        var waits = mayDiscard && IsDraggingStockCard();
        cardRunnerService.Run(async () =>
        {
            isHandWaiting = waits;
            if (StockDrag.IsActive)
            {
                await cardAnimationService.NameDraggedStockCard(drawnCard, sorted);
                StockDrag.NotifyDropTargets();
            }
            else
            {
                await cardAnimationService.PlayerDrawsFromStock(drawnCard, sorted);
                OpenWaitingHand();
            }
        });
    }

    /// <summary>The server has given the player the card from the discard pile.</summary>
    public void MoveDiscardPileCardToPlayer(Card card, SortedHand sorted)
    {
        DeActivateStock();
        DeActivateDiscardPile();
        cardRunnerService.Run(async () =>
        {
            cardAnimationService.StopPlayerHandReminder();
            if (DiscardDrag.IsActive) await cardAnimationService.MoveDraggedDiscardedCardToHand(card, sorted);
            else await cardAnimationService.PlayerDrawsFromDiscardPile(card, sorted);
            DiscardDrag.Reset();
        });
    }

    /// <summary>A card from the stock is drawn as soon as it is dragged, so nothing else can be drawn any more.</summary>
    void OnPlayerStartsDraggingFromStock()
    {
        DeActivateStock();
        DeActivateDiscardPile();
        onStockCardStartsDragging.Invoke();
    }

    void OnPlayerStartsDraggingFromDiscardPile()
    {
        DeActivateStock();
        onDiscardCardStartsDragging.Invoke();
        cardRunnerService.Run(() => DiscardDrag.IsActive ? cardAnimationService.PlayerDragsDiscardedCard() : Task.CompletedTask);
    }

    void OnPlayerStartsDraggingFromPlayerHand(Card? card)
    {
        onPlayerCardStartsDragging.Invoke();
        if (card != null)
            cardRunnerService.Run(() => HandDrag.IsActive ? cardAnimationService.PlayerDragsHandCard(card) : Task.CompletedTask);
    }

    /// <summary>
    /// Takes a dropped card into the hand. A card from the stock goes there wherever it is dropped, except on the discard pile, because it
    /// has already been drawn.
    /// </summary>
    void OnCardDroppedOnPlayerHand(Card card)
    {
        if (discardPile.IsTopCard(card))
        {
            DeActivateDiscardPile();
            onDiscardCardDraggedToPlayerHand.Invoke();
            return;
        }
        DeActivateStock();
        cardRunnerService.Run(async () =>
        {
            cardAnimationService.StopPlayerHandReminder(card);
            await cardAnimationService.MoveDraggedStockCardToHand(card);
            EndStockDrag();
        });
    }

    void EndStockDrag()
    {
        StockDrag.Clear();
        OpenWaitingHand();
    }

    void OpenWaitingHand()
    {
        if (!isHandWaiting) return;
        isHandWaiting = false;
        ActivatePlayerHand(null);
        StartReminderOnPlayerHand();
    }

    void OnDraggedDiscardPileCardReleasedOnInvalidTarget()
    {
        DeActivateDiscardPile();
        DeActivateStock();
        cardRunnerService.Run(cardAnimationService.MoveDraggedDiscardedCardBack);
        cardRunnerService.Run(DiscardDrag.Clear);
        OfferPilesAgain();
        onDiscardCardDraggingInvalid.Invoke();
    }

    void OnDraggedPlayerHandCardReleasedOnInvalidTarget(Card card)
    {
        DeactivatePlayerHand();
        cardRunnerService.Run(() => cardAnimationService.MoveDraggedHandCardBack(card));
        cardRunnerService.Run(HandDrag.Clear);
        cardRunnerService.Run(OpenPlayerHand);
        onPlayerCardDraggingInvalid.Invoke();
    }

    /// <summary>Ends the player's drag at once and puts the card back, because the turn is over or the connection lost.</summary>
    public void ResetCardLocations()
    {
        foreach (var drag in new[] { HandDrag, StockDrag, DiscardDrag }) drag.Cancel();
        cardRunnerService.Run(BringBackDraggedCard);
    }

    async Task BringBackDraggedCard()
    {
        if (HandDrag is { IsActive: true, DraggedCard: { } handCard })
        {
            var isOpen = playerHand.IsInteractable;
            playerHand.IsInteractable = false;
            await cardAnimationService.MoveDraggedHandCardBack(handCard);
            HandDrag.Reset();
            playerHand.IsInteractable = isOpen;
        }
        else if (StockDrag.IsActive)
        {
            var card = StockDrag.DraggedCard;
            await cardAnimationService.TakeStockCardBack(card);
            EndStockDrag();
        }
        else if (DiscardDrag.IsActive)
        {
            var isOpen = discardPile.IsActive;
            DeActivateDiscardPile();
            await cardAnimationService.MoveDraggedDiscardedCardBack();
            DiscardDrag.Reset();
            if (isOpen) OfferPilesAgain();
        }
    }

    void OfferPilesAgain()
    {
        ActivateDiscardPile();
        if (IsStockAvailable) ActivateStock();
    }

    public void StartReminderOnStock() => stockReminder.Start();
    public void StartReminderOnDiscardPile() => discardPileReminder.Start();
    public void StartReminderOnPlayerHand() => playerHandReminder.Start();

    Reminder[] Reminders => [stockReminder, discardPileReminder, playerHandReminder];

    public void StopAllReminders() => Array.ForEach(Reminders, reminder => reminder.Stop());
    public void RestartAllReminders() => Array.ForEach(Reminders, reminder => reminder.Restart());
    public void DestroyAllReminders() => Array.ForEach(Reminders, reminder => reminder.End());
}
