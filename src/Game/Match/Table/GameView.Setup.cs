namespace GinRummy.Game;

// Setting up the table, dealing, and how the hand is laid out.
sealed partial class GameView
{
    /// <summary>Changes the back of every card, in this round and those to come.</summary>
    public void SetCardBack(Picture picture)
    {
        cardViewFactory.Back = picture;
        cards.stock.back.Show(picture);
    }

    public void SetCounterPlate(Picture picture, string color)
    {
        cards.stock.counterImage.Show(picture);
        stock.SetCounterColor(color);
    }

    public void SetDiscardPileSeed(int roundHash) => discardPile.SetDiscardPileSeed(roundHash);

    public void StartDealingAnimation(IEnumerable<Card> dealt) =>
        cardRunnerService.Run(() => cardAnimationService.Deal(dealt, viewInterface.ShowDeadwood));

    /// <summary>Collects the cards of the last round and deals the next one.</summary>
    public void ReshuffleStock(IEnumerable<Card> dealt)
    {
        playerHand.IsHandDealt = false;
        cardRunnerService.RunAsync(() =>
        {
            viewInterface.ShowTurn(null);
            viewInterface.layoff.Close();
            viewInterface.table.ShowTitle(true);
            cardAnimationService.UpdateMeldProtectionButton();
            return viewInterface.HideDeadwood();
        });
        cardRunnerService.Run(cardAnimationService.CollectAllCards);
        StartDealingAnimation(dealt);
    }

    public void DealDiscardCardAndSetPlayerCards(SortedHand sorted, Card discardCard, bool showShadowCard) =>
        cardRunnerService.Run(() => cardAnimationService.DealDiscardCardAndSortHand(discardCard, showShadowCard, sorted));

    public void ActivateOpponentsHand() => cardRunnerService.Run(cardAnimationService.MoveOpponentHandIn);
    public void DeActivateOpponentsHand() => cardRunnerService.RunAsync(cardAnimationService.MoveOpponentHandOut);

    public void SetArchLayout(bool isMeldProtectionEnabled) => SetLayout(GetPlayerArchCardLayout(isMeldProtectionEnabled));
    public void SetStraightLayout(bool isMeldProtectionEnabled) => SetLayout(GetPlayerStraightCardLayout(isMeldProtectionEnabled));

    void SetLayout(HandLayout layout)
    {
        playerHand.UpdateCardLayout(layout);
        playerHand.ApplyPendingLayout();
    }

    public void UpdateToArchLayout(bool isMeldProtectionEnabled) => UpdateLayout(GetPlayerArchCardLayout(isMeldProtectionEnabled));
    public void UpdateToStraightLayout(bool isMeldProtectionEnabled) => UpdateLayout(GetPlayerStraightCardLayout(isMeldProtectionEnabled));

    void UpdateLayout(HandLayout layout)
    {
        playerHand.UpdateCardLayout(layout);
        cardRunnerService.Run(cardAnimationService.ChangeLayout);
    }

    HandLayout GetPlayerStraightCardLayout(bool isMeldProtectionEnabled) => HandLayout.Straight(
        cards.playerHand, CardPictures.Size, cards.plainLayoutDeadwoodScale,
        isMeldProtectionEnabled ? cards.plainLayoutMeldLockedScale : cards.plainLayoutMeldScale);

    HandLayout GetPlayerArchCardLayout(bool isMeldProtectionEnabled) => HandLayout.Arch(
        cards.playerArcCurve, cards.playerHand, CardPictures.Size, cards.archLayoutDeadwoodScale,
        isMeldProtectionEnabled ? cards.archLayoutMeldLockedScale : cards.archLayoutMeldScale);

    /// <summary>The hand follows the width of the window, but doesn't get in the way of what is moving on the table.</summary>
    void FitHand() => cardRunnerService.Run(cardAnimationService.FitHand);

    public void SetMeldProtection(bool isEnabled)
    {
        playerHand.IsMeldProtectionEnabled = isEnabled;
        cardRunnerService.Run(() => cardAnimationService.SetMeldProtection(isEnabled));
    }

    /// <summary>Until locking has been explained, a touch on a meld begins the explanation.</summary>
    public void SetMeldProtectionTutorialEnabled(bool isEnabled) => playerHand.IsMeldProtectionTutorialEnabled = isEnabled;
    public void SetMeldProtectionTutorialRunning(bool isRunning) => playerHand.IsMeldProtectionTutorialRunning = isRunning;

    public void StartMeldProtectionTutorial(HandCard card) => cardRunnerService.Run(() =>
        cardAnimationService.ExplainMeldProtection(card, onMeldProtectionTutorialShown.Invoke, onMeldProtectionTutorialFinished.Invoke));

    /// <summary>Whether it can be read on the table what the lock does.</summary>
    public bool IsExplainingLock => cards.meldBreakNotificationAnimator.Object.Opacity > 0;

    /// <summary>Explains how melds are locked at the first touch on one, once for each table.</summary>
    void OnMeldProtectionTutorialStartTriggered(HandCard card)
    {
        playerHand.onMeldProtectionTutorialStartTriggered.RemoveListener(OnMeldProtectionTutorialStartTriggered);
        onPlayerCardGotSelected.Invoke();
        onMeldProtectionTutorialStartTriggered.Invoke(card);
    }
}
