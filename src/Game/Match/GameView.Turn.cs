namespace GinRummy.Game;

// What the player may touch during a turn, and drawing a card.
sealed partial class GameView
{
    CardDragHandler HandDrag => playerHand.CardDragHandler;
    CardDragHandler DealerDrag => dealerPile.CardDragHandler;
    CardDragHandler DiscardDrag => discardPile.CardDragHandler;

    /// <summary>Lets the player choose a discard.</summary>
    /// <param name="skippedCard">Just taken from the discard pile, so it can't go back there.</param>
    public void ActivatePlayerHand(Card? skippedCard)
    {
        if (IsDraggingDealerCard()) return;
        cardRunnerService.Run(() =>
        {
            playerHand.SetCardFromDiscardPile(skippedCard);
            OpenPlayerHand();
        });
    }

    void OpenPlayerHand()
    {
        playerHand.IsInteractable = true;
        HandDrag.Enable([discardPile.Area], [playerHand.Area]);
    }

    public void DeactivatePlayerHand()
    {
        playerHand.IsInteractable = false;
        cardRunnerService.Run(() => { playerHand.IsInteractable = false; });
    }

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

    public void ActivateSmallDiscardArea() => discardPile.ActivateSmallDropArea();

    /// <summary>Whether the stock may be offered again after another card was dragged and put back.</summary>
    public bool DealerPileAvailable { get; set; }

    public void DarkenDiscardPile() => discardPile.DarkenPile();
    public void DarkenDealerPile() => dealerPile.DarkenPile();
    public void LightenDealerPile() => dealerPile.BrightenPile();
    public bool IsDraggingDealerCard() => DealerDrag.IsActive;

    public void StartMoveDealerPileCardToPlayersHand() => cardRunnerService.Run(cardAnimationService.PlayerTapsStock);
    public void StartDraggedDealerPileCardAnimation() => cardRunnerService.Run(cardAnimationService.PlayerDragsStockCard);

    /// <summary>The server has named the card that the player draws from the stock.</summary>
    public void MoveDrawnDealerPileCardToPlayer(Card drawnCard, List<Card> deadwoods, List<List<Card>> melds)
    {
        if (DealerDrag.IsActive)
        {
            cardRunnerService.Run(() => cardAnimationService.NameDraggedStockCard(drawnCard, deadwoods, melds));
            cardRunnerService.Run(DealerDrag.NotifyDropTargets);
        }
        else
        {
            discardPile.ActivateBigDropArea();
            cardRunnerService.Run(() => cardAnimationService.PlayerDrawsFromStock(drawnCard, deadwoods, melds));
        }
    }

    /// <summary>The server lets the player have the card from the discard pile.</summary>
    public void MoveDiscardPileCardToPlayer(Card card, List<Card> deadwoods, List<List<Card>> melds)
    {
        DeActivateDealerPile();
        DeActivateDiscardPile();
        discardPile.ActivateBigDropArea();
        if (DiscardDrag.IsActive)
        {
            cardRunnerService.Run(() => cardAnimationService.StopPlayerHandReminder());
            cardRunnerService.Run(() => cardAnimationService.MoveDraggedDiscardedCardToHand(card, deadwoods, melds));
        }
        else cardRunnerService.Run(() => cardAnimationService.PlayerDrawsFromDiscardPile(card, deadwoods, melds));
        cardRunnerService.Run(DiscardDrag.Reset);
    }

    void OnPlayerStartsDraggingFromDealerPile()
    {
        DeActivateDiscardPile();
        onDealerCardStartsDragging.Invoke();
    }

    void OnPlayerStartsDraggingFromDiscardPile()
    {
        DeActivateDealerPile();
        onDiscardCardStartsDragging.Invoke();
        cardRunnerService.Run(cardAnimationService.PlayerDragsDiscardedCard);
    }

    void OnPlayerStartsDraggingFromPlayerHand(Card? card)
    {
        onPlayerCardStartsDragging.Invoke();
        if (card != null) cardRunnerService.Run(() => cardAnimationService.PlayerDragsHandCard(card));
    }

    /// <summary>Also for a card from the stock that was dropped anywhere else but on the discard pile: it has been drawn.</summary>
    void OnCardDroppedOnPlayerHand(Card card)
    {
        if (discardPile.IsTopCard(card))
        {
            onDiscardCardDraggedToPlayerHand.Invoke();
            return;
        }
        DeActivateDealerPile();
        discardPile.ActivateBigDropArea();
        cardRunnerService.Run(() => cardAnimationService.StopPlayerHandReminder(card));
        cardRunnerService.Run(() => cardAnimationService.MoveDraggedStockCardToHand(card));
        cardRunnerService.Run(DealerDrag.Clear);
        cardRunnerService.Run(() =>
        {
            ActivatePlayerHand(null);
            StartReminderOnPlayerHand();
        });
    }

    void OnDraggedDiscardPileCardReleasedOnInvalidTarget()
    {
        DeActivateDiscardPile();
        DeActivateDealerPile();
        cardRunnerService.Run(cardAnimationService.MoveDraggedDiscardedCardBack);
        cardRunnerService.Run(DiscardDrag.Clear);
        ActivateDiscardPile();
        if (DealerPileAvailable) ActivateDealerPile();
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

    /// <summary>Takes a card from the player's finger and brings it back, since the turn is over or the connection lost.</summary>
    public void ResetCardLocations() => cardRunnerService.Run(async () =>
    {
        if (HandDrag is { IsActive: true, DraggedCard: { } handCard })
        {
            HandDrag.Cancel();
            cardAnimationService.StopPlayerHandReminder(handCard);
            await cardAnimationService.MoveDraggedHandCardBack(handCard);
            HandDrag.Clear();
        }
        else if (DealerDrag.IsActive)
        {
            DealerDrag.Cancel();
            cardAnimationService.StopPlayerHandReminder(DealerDrag.DraggedCard);
            await cardAnimationService.TakeStockCardBack(DealerDrag.DraggedCard);
            DealerDrag.Clear();
        }
        else if (DiscardDrag.IsActive)
        {
            DiscardDrag.Cancel();
            cardAnimationService.StopDiscardPileReminder(skipsTop: true);
            await cardAnimationService.MoveDraggedDiscardedCardBack();
            DiscardDrag.Clear();
        }
    });

    public void StartReminderOnDealerPile() => dealerPileReminder.Start();
    public void StartReminderOnDiscardPile() => discardPileReminder.Start();
    public void StartReminderOnPlayerHand() => playerHandReminder.Start();

    Reminder[] Reminders => [dealerPileReminder, discardPileReminder, playerHandReminder];

    public void StopAllReminders() => Array.ForEach(Reminders, reminder => reminder.Stop());
    public void RestartAllReminders() => Array.ForEach(Reminders, reminder => reminder.Restart());
    public void DestroyAllReminders() => Array.ForEach(Reminders, reminder => reminder.End());
}
