using System.Numerics;

namespace GinRummy.Game;

// Hints for the player: reminders, the glow of a pile under a dragged card, and the protection of melds.
sealed partial class CardAnimationService
{
    public void StartDiscardPileReminder() => discard.TopCard?.TriggerReminder();

    /// <param name="skipsTop">Leaves the top card as it is, because it is being dragged.</param>
    public void StopDiscardPileReminder(bool skipsTop = false)
    {
        foreach (var card in DiscardedCards(skipsTop)) card.TriggerNormal();
    }

    public void StartDiscardPileFocus(bool skipsTop)
    {
        foreach (var card in DiscardedCards(skipsTop)) card.TriggerFocus();
    }

    IEnumerable<CardView> DiscardedCards(bool skipsTop) => skipsTop ? discard.Cards.SkipLast(1) : discard.Cards;

    /// <summary>
    /// Reminds the player of the cards that they can discard. The tutorial doesn't need this, since the card to be played glows all the
    /// time there.
    /// </summary>
    public void StartPlayerHandReminder()
    {
        if (IsTutorial) return;
        foreach (var card in hand.GetCards().Where(card => !card.IsDeactivated)) card.View.TriggerReminder();
    }

    /// <param name="skipped">The card that is being dragged or has just been dropped, which keeps its look.</param>
    public void StopPlayerHandReminder(Card? skipped = null)
    {
        foreach (var card in HandCardsWithout(skipped)) card.TriggerNormal();
    }

    public void StartPlayerHandFocus(Card? skipped)
    {
        foreach (var card in HandCardsWithout(skipped)) card.TriggerFocus();
    }

    IEnumerable<CardView> HandCardsWithout(Card? skipped) =>
        hand.GetCards().Where(card => skipped == null || card.CardFace != skipped).Select(card => card.View);

    /// <summary>Ends the reminder on cards that have just been locked, since they can't be discarded.</summary>
    public void StopReminderOnLockedMelds()
    {
        if (!hand.IsMeldProtectionEnabled) return;
        foreach (var card in hand.Melds.SelectMany(meld => meld)) card.View.TriggerNormal();
    }

    /// <summary>Shows which cards are locked, once none of them are moving.</summary>
    public void UpdateMeldLock()
    {
        hand.CardsMovingFinished();
        hand.UpdateCardsState();
        UpdateMeldProtectionButton();
    }

    /// <summary>Shows the button that switches the protection off, but only while there is something to protect.</summary>
    public void UpdateMeldProtectionButton()
    {
        var isShown = hand is { Melds.Count: > 0, IsHandDealt: true, IsMeldProtectionEnabled: true };
        view.meldProtectionAnimator.SetBool("isProtectionActive", isShown);
        view.meldProtectionButton.Interactable = view.meldProtectionButton.Object.Touchable = isShown;
    }

    /// <summary>Keeps the button on the corner of the last card in the hand.</summary>
    public Task MoveMeldProtectionButton(float seconds, Func<float, float>? ease = null)
    {
        if (!hand.IsHandDealt || hand.TotalCardCount == 0) return Task.CompletedTask;
        var last = hand.GetPosition(hand.TotalCardCount - 1);
        var offset = CardPictures.Size * hand.Layout.Melds.ScaleFactor
            * new Vector2(view.meldProtectionButtonOffsetX, view.meldProtectionButtonOffsetY);
        var corner = Vector2.Transform(offset, Matrix3x2.CreateRotation(last.Rotation * MathF.PI / 180));
        var button = view.meldProtectionButton.Object;
        var place = button.Parent!.FromWorld(Vector2.Transform(last.Point + corner, hand.CardContainer.ToWorld));
        if (Vector2.DistanceSquared(button.LocalPosition, place) < 0.001f) return Task.CompletedTask;
        button.TurnTo(last.Rotation, seconds);
        return runner.Until(button.SlideTo(place, seconds).Ease(ease ?? Easing.Linear).Task);
    }

    public async Task SetMeldProtection(bool isEnabled)
    {
        if (isEnabled && hand.GetMeldList(hand.GetSelectedCard()?.CardFace) != null) await DeselectPlayerCards();
        UpdateMeldLock();
        _ = MoveMeldProtectionButton(0.3f);
        StopReminderOnLockedMelds();
    }

    /// <summary>Shakes the meld card that the player tried to take, and explains why melds can be locked.</summary>
    /// <param name="shown">Called when the explanation has appeared and the game can go on.</param>
    /// <param name="finished">
    /// Called when the melds can be locked. The explanation is still there then, because it speaks of the lock.
    /// </param>
    public async Task ExplainMeldProtection(HandCard card, System.Action shown, System.Action finished)
    {
        if (card.CardFace is { } face) await SelectPlayerCard(face);
        await runner.Until(view.meldBreakNotificationAnimator.Play("Enter", "Enter"), card.View.SetCardError());
        shown();
        await DeselectPlayerCards();
        finished();
    }
}
