namespace GinRummy.Game;

// What the player may touch during a turn, and drawing a card.
sealed partial class GameView
{
    CardDragHandler HandDrag => playerHand.CardDragHandler;
    CardDragHandler DealerDrag => dealerPile.CardDragHandler;
    CardDragHandler DiscardDrag => discardPile.CardDragHandler;

    /// <summary>The player may discard as soon as the stock card that is being dragged has reached the hand.</summary>
    bool isHandWaiting;

    /// <summary>Lets the player choose a discard.</summary>
    /// <param name="skippedCard">Just taken from the discard pile, so it can't go back there.</param>
    public void ActivatePlayerHand(Card? skippedCard) => cardRunnerService.Run(() =>
    {
        if (IsDraggingDealerCard()) return;
        playerHand.SetCardFromDiscardPile(skippedCard);
        OpenPlayerHand();
    });

    void OpenPlayerHand()
    {
        playerHand.IsInteractable = true;
        HandDrag.Enable([discardPile.Area], [playerHand.Area]);
    }

    public void DeactivatePlayerHand() => NowAndInTurn(() => playerHand.IsInteractable = isHandWaiting = false);

    public void ActivateDiscardPile() => cardRunnerService.Run(() =>
    {
        discardPile.ActivateTopCard();
        DiscardDrag.Enable([playerHand.Area], [discardPile.Area]);
    });

    public void DeActivateDiscardPile() => NowAndInTurn(discardPile.DeActivateTopCard);

    public void ActivateDealerPile() => cardRunnerService.Run(() =>
    {
        dealerPile.ActivatePile();
        DealerDrag.Enable(cardAnimationService.IsTutorial ? [] : [discardPile.Area], [playerHand.Area]);
    });

    public void DeActivateDealerPile() => NowAndInTurn(dealerPile.DeActivatePile);

    /// <summary>An activation that still waits for its turn must not have the last word.</summary>
    void NowAndInTurn(System.Action step)
    {
        step();
        cardRunnerService.Run(step);
    }

    /// <summary>Whether the stock may be offered again after another card was dragged and put back.</summary>
    public bool DealerPileAvailable { get; set; }

    public void DarkenDiscardPile() => discardPile.DarkenPile();
    public void DarkenDealerPile() => dealerPile.DarkenPile();
    public void LightenDealerPile() => dealerPile.BrightenPile();

    /// <summary>Who has looked away hears that he may draw. In a lesson he is told.</summary>
    public void CallPlayer() => cardRunnerService.Run(() =>
    {
        if (cardAnimationService.IsTutorial || !dealerPile.IsActive && !discardPile.IsActive) return;
        viewInterface.player.Object.Stage.Sounds.Play("your-turn");
    });

    public bool IsDraggingDealerCard() => DealerDrag.IsActive;

    public void StartMoveDealerPileCardToPlayersHand() => cardRunnerService.Run(cardAnimationService.LiftStockCard);
    public void StartDraggedDealerPileCardAnimation() => cardRunnerService.Run(cardAnimationService.LiftStockCard);

    /// <summary>
    /// The server has named the card that the player draws from the stock. If it is being dragged, the hand opens by itself as soon as
    /// the card lies in it.
    /// </summary>
    public void MoveDrawnDealerPileCardToPlayer(Card drawnCard, SortedHand sorted)
    {
        var isDragged = IsDraggingDealerCard();
        cardRunnerService.Run(async () =>
        {
            isHandWaiting = isDragged;
            if (DealerDrag.IsActive)
            {
                await cardAnimationService.NameDraggedStockCard(drawnCard, sorted);
                DealerDrag.NotifyDropTargets();
            }
            else
            {
                await cardAnimationService.PlayerDrawsFromStock(drawnCard, sorted);
                OpenWaitingHand();
            }
        });
    }

    /// <summary>The server lets the player have the card from the discard pile.</summary>
    public void MoveDiscardPileCardToPlayer(Card card, SortedHand sorted)
    {
        DeActivateDealerPile();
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
    void OnPlayerStartsDraggingFromDealerPile()
    {
        DeActivateDealerPile();
        DeActivateDiscardPile();
        onDealerCardStartsDragging.Invoke();
    }

    void OnPlayerStartsDraggingFromDiscardPile()
    {
        DeActivateDealerPile();
        onDiscardCardStartsDragging.Invoke();
        cardRunnerService.Run(() => DiscardDrag.IsActive ? cardAnimationService.PlayerDragsDiscardedCard() : Task.CompletedTask);
    }

    void OnPlayerStartsDraggingFromPlayerHand(Card? card)
    {
        onPlayerCardStartsDragging.Invoke();
        if (card != null) cardRunnerService.Run(() => HandDrag.IsActive ? cardAnimationService.PlayerDragsHandCard(card) : Task.CompletedTask);
    }

    /// <summary>Also for a card from the stock that was dropped anywhere else but on the discard pile: it has been drawn.</summary>
    void OnCardDroppedOnPlayerHand(Card card)
    {
        if (discardPile.IsTopCard(card))
        {
            DeActivateDiscardPile();
            onDiscardCardDraggedToPlayerHand.Invoke();
            return;
        }
        DeActivateDealerPile();
        cardRunnerService.Run(async () =>
        {
            cardAnimationService.StopPlayerHandReminder(card);
            await cardAnimationService.MoveDraggedStockCardToHand(card);
            EndStockDrag();
        });
    }

    void EndStockDrag()
    {
        DealerDrag.Clear();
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
        DeActivateDealerPile();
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

    /// <summary>Takes a card from the player's finger at once and brings it back, since the turn is over or the connection lost.</summary>
    public void ResetCardLocations()
    {
        foreach (var drag in new[] { HandDrag, DealerDrag, DiscardDrag }) drag.Cancel();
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
        else if (DealerDrag.IsActive)
        {
            var card = DealerDrag.DraggedCard;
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
        if (DealerPileAvailable) ActivateDealerPile();
    }

    public void StartReminderOnDealerPile() => dealerPileReminder.Start();
    public void StartReminderOnDiscardPile() => discardPileReminder.Start();
    public void StartReminderOnPlayerHand() => playerHandReminder.Start();

    Reminder[] Reminders => [dealerPileReminder, discardPileReminder, playerHandReminder];

    public void StopAllReminders() => Array.ForEach(Reminders, reminder => reminder.Stop());
    public void RestartAllReminders() => Array.ForEach(Reminders, reminder => reminder.Restart());
    public void DestroyAllReminders() => Array.ForEach(Reminders, reminder => reminder.End());
}
