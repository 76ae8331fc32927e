namespace GinRummy.Game;

// The player's discard, the opponent's moves, and the buttons.
sealed partial class GameView
{
    /// <summary>Whoever tapped before this, in <see cref="Stage.RealTime"/>, can't have seen yet which card is selected.</summary>
    double inDoubt;

    /// <summary>
    /// The first tap selects a card, the second one discards it. But a card that was just moving under the finger may not be the one that
    /// was meant, so it stays until the player can have seen that it is selected.
    /// </summary>
    void OnPlayerSelectedCard(HandCard tapped)
    {
        if (tapped.CardFace is not { } card) return;
        if (playerHand.GetSelectedCard() is not { } selected) onPlayerCardGotSelected.Invoke();
        else if (selected == tapped)
        {
            if (stage.Pointer.PressTime > inDoubt) onDiscardPlayerHandCard.Invoke(card);
            return;
        }
        inDoubt = stage.Tweens.IsMoving(tapped.View) ? stage.Pointer.PressTime + Pointer.Reaction : 0;
        cardRunnerService.Run(async () =>
        {
            await cardAnimationService.DeselectPlayerCards();
            await cardAnimationService.SelectPlayerCard(card);
        });
    }

    /// <summary>The server has accepted a discard, or has made it when the player's time was up.</summary>
    public void DiscardPlayersCard(Card card, SortedHand sorted)
    {
        cardRunnerService.Run(() => ThrowPlayersCard(card, sorted));
        cardRunnerService.Run(() =>
        {
            stock.ClearPile();
            playerHand.SetCardFromDiscardPile(null);
            foreach (var drag in new[] { StockDrag, DiscardDrag, HandDrag }) drag.Clear();
        });
    }

    async Task ThrowPlayersCard(Card card, SortedHand sorted)
    {
        playerHand.IsInteractable = false;
        cardAnimationService.StopDiscardPileReminder();
        if (HandDrag.IsActive && HandDrag.DraggedCard == card || StockDrag.IsActive && StockDrag.DraggedCard == card)
        {
            await cardAnimationService.PlayerDiscardsDraggedCard(card, sorted);
            return;
        }
        HandDrag.Cancel();
        StockDrag.Cancel();
        await cardAnimationService.PlayerDiscardsCard(card, sorted);
    }

    public void MoveStockCardToOpponentsHand() => cardRunnerService.Run(cardAnimationService.OpponentDrawsFromStock);
    public void MoveDiscardPileCardToOpponentsHand() => cardRunnerService.Run(cardAnimationService.OpponentDrawsFromDiscardPile);
    public void OnOpponentDiscardsCard(Card card) => cardRunnerService.Run(() => cardAnimationService.OpponentDiscards(card));

    /// <summary>The player has ended the round, with a knock or a gin.</summary>
    public void ShowPlayerKnock(KnockData data)
    {
        if (data is { result: not RoundResult.BigGin, discardedCard: { } card })
            cardRunnerService.RunAsync(() => ThrowPlayersCard(card, data.knocker));
        ShowKnock(data, Player.LocalPlayer);
    }

    public void ShowOpponentKnock(KnockData data)
    {
        if (data is { result: not RoundResult.BigGin, discardedCard: { } card })
            cardRunnerService.RunAsync(() => cardAnimationService.OpponentDiscards(card));
        ShowKnock(data, Player.Opponent);
    }

    /// <summary>Shows a knock, beginning while the last discard is still moving.</summary>
    void ShowKnock(KnockData data, Player knocker)
    {
        playerHand.IsHandDealt = false;
        knockAnimation.Resume();
        cardRunnerService.Run(cardAnimationService.UpdateMeldLock);
        cardRunnerService.Run(() => knockAnimation.Play(data, knocker));
        // This is a task of its own, so that it comes even if the animation before it has failed.
        cardRunnerService.Run(onKnockAnimationComplete.Invoke);
    }

    public void PauseKnockAnimation() => knockAnimation.PauseAtKnockerLayoffShown();
    public void ResumeKnockAnimation() => knockAnimation.Resume();
    public void HurryKnockAnimation() => knockAnimation.Hurry();
    public void EndHurry() => knockAnimation.EndHurry();

    /// <summary>Says something about the next knock once both hands lie open, so that players then see what they have read.</summary>
    public void ExplainKnock(Func<Task> explanation) => knockAnimation.Explanation = explanation;

    /// <summary>Offers the player a button. Those that end a turn appear only after the table has shown everything.</summary>
    public void ShowPlayerButton(GameButtonType buttonType)
    {
        var (button, clicked) = buttonType switch
        {
            GameButtonType.Knock => (viewInterface.knockButton, onKnockButtonClicked),
            GameButtonType.Gin => (viewInterface.ginButton, onKnockButtonClicked),
            GameButtonType.BigGin => (viewInterface.bigGinButton, onKnockButtonClicked),
            GameButtonType.Pass => (viewInterface.passButton, onPassButtonClicked),
            _ => (viewInterface.skipButton, onSkipLayoffButtonClicked),
        };
        viewInterface.playerButton = button;
        var offered = stage.RealTime;
        button.onClick.RemoveAllListeners();
        button.onClick.AddListener(() => (IsMeant() ? clicked : onKnockAnimationTapped).Invoke());
        if (buttonType == GameButtonType.Skip) Show();
        else cardRunnerService.Run(Show);

        // "Skip" comes up where players may still be tapping after their knock. Until they have seen it, they only want to hurry.
        bool IsMeant() => buttonType != GameButtonType.Skip || stage.Pointer.PressTime - offered > stage.Pointer.TimeToSee;

        void Show()
        {
            button.Enable();
            button.Show();
        }
    }

    public void HidePlayerButton()
    {
        if (viewInterface.playerButton is not { } button) return;
        button.Disable();
        cardRunnerService.Run(() =>
        {
            button.Hide();
            if (viewInterface.playerButton == button) viewInterface.playerButton = null;
        });
    }

    /// <summary>Says what has just happened, once the cards have shown it. Nothing waits for the message.</summary>
    public void ShowFeedback(string reason) => cardRunnerService.RunAsync(() =>
    {
        if (reason == "draw") viewInterface.player.Object.PlaySound("draw");
        return viewInterface.feedback.Show(reason);
    });

    public void ShowPlayerStartTurn() => cardRunnerService.Run(() => viewInterface.ShowTurn(Player.LocalPlayer));
    public void ShowOpponentStartTurn() => cardRunnerService.Run(() => viewInterface.ShowTurn(Player.Opponent));
    public void ShowLastTurnOver() => cardRunnerService.Run(() => viewInterface.ShowTurn(null));
}
