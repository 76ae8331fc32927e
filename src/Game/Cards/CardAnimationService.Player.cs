namespace GinRummy.Game;

// The player's own cards.
sealed partial class CardAnimationService
{
    /// <summary>The seconds that it takes to lift the selected card or put it back.</summary>
    const float LiftTime = 0.15f;

    /// <summary>How much the selected card grows.</summary>
    const float SelectedCardScale = 0.1f;

    /// <summary>How far cards move apart to let another one in between.</summary>
    const float PlayerCardSpace = 15;

    /// <summary>Lifts the drawn card before the server has said which one it is.</summary>
    public void LiftStockCard()
    {
        order.SortPlayerDrawsCardFromStock();
        if (hand.HasPendingCard()) return;
        var card = stock.TopCard;
        hand.SetPendingCard(card);
        card.View.TriggerPickupStockStart();
    }

    /// <summary>The tapped stock card shows its face and goes into the hand.</summary>
    public async Task PlayerDrawsFromStock(Card drawn, SortedHand sorted)
    {
        LiftStockCard();
        hand.ReOrder(sorted);
        hand.SetAsTopPlayerCard(drawn);
        stock.DecrementCounter();
        await TakeIn(drawn, card => card.TriggerPickupStockEnd(), ReorderTime, closing: 0.33f);
        NotifyDrawAnimationFinished();
    }

    /// <summary>The stock card shows its face under the finger.</summary>
    public async Task NameDraggedStockCard(Card drawn, SortedHand sorted)
    {
        hand.ReOrder(sorted);
        hand.SetAsTopPlayerCard(drawn);
        stock.DecrementCounter();
        if (hand.GetCard(drawn) is { } card) await runner.Until(card.View.TriggerPickupStockEnd());
        else Log.Warn($"Can't find players card! '{drawn}'");
    }

    public async Task MoveDraggedStockCardToHand(Card drawn)
    {
        await TakeIn(drawn, pickup: null, ReorderTime, closing: ReorderTime);
        NotifyDrawAnimationFinished();
    }

    /// <summary>
    /// Moves a stock card on after its drag was cut short: to the hand if its face is known, otherwise back to the stock.
    /// </summary>
    public async Task TakeStockCardBack(Card? drawn)
    {
        if (drawn != null) await MoveDraggedStockCardToHand(drawn);
        else await Arrive(stock.TopCard.View, stock.TopCard.View.MoveTo(view.stock.Top, ReorderTime));
    }

    public Task PlayerDragsDiscardedCard()
    {
        order.SortPlayerDragsDiscardPileCard();
        if (discard.TopCard is not { } card)
        {
            Log.Warn("No discardpile card found!");
            return Task.CompletedTask;
        }
        card.TurnTo(0, 0.3f);
        return runner.Until(card.TriggerPickupDiscardPile());
    }

    /// <summary>Moves the discarded card that was dropped on the hand to its place in it.</summary>
    public Task MoveDraggedDiscardedCardToHand(Card drawn, SortedHand sorted)
    {
        TakeDiscardedCard(drawn, sorted);
        return TakeIn(drawn, pickup: null, ReorderTime, closing: 0.33f);
    }

    public Task PlayerDrawsFromDiscardPile(Card drawn, SortedHand sorted)
    {
        TakeDiscardedCard(drawn, sorted);
        return TakeIn(drawn, card => card.TriggerPickupDiscardPile(), 0.5f, closing: 0.5f);
    }

    void TakeDiscardedCard(Card drawn, SortedHand sorted)
    {
        order.SortPlayerDrawsCardFromDiscardPile();
        if (discard.RemoveTopCard() is { } card) hand.AddCard(card, drawn);
        else Log.Warn("Top discardpile card could not be removed!");
        hand.ReOrder(sorted);
        hand.SetAsTopPlayerCard(drawn);
    }

    /// <summary>
    /// Moves a new card into its place. The others make room for it, then close up. The player may already choose a card while they do.
    /// </summary>
    async Task TakeIn(Card drawn, Func<CardView, Task>? pickup, float seconds, float closing)
    {
        hand.DrawnCard = hand.GetCard(drawn);
        HideMeldGroups();
        await runner.Until(MoveHand(seconds, roomFor: drawn), MoveMeldProtectionButton(ReorderTime, Easing.InOutSine), PickUp());
        Land(drawn);
        var end = runner.Play(() => MoveHand(closing));
        ShowMelds();
        // The first game labels the cards where they lie.
        if (IsTutorial) await runner.Until(end);

        async Task PickUp()
        {
            if (hand.GetCard(drawn)?.View is not { } card) return;
            if (pickup != null) await runner.Until(pickup(card));
            await runner.Until(card.TriggerSortStart());
        }
    }

    /// <summary>Puts down a card that has reached its place, and restores the order in which the cards overlap.</summary>
    void Land(Card face)
    {
        if (hand.GetCard(face) is not { } card)
        {
            Log.Warn($"Can't find players card! '{face}'");
            return;
        }
        card.IsMoving = false;
        _ = card.View.TriggerSortEnd();
        hand.PutTopCardDown();
        hand.Sort();
        CalmHand();
    }

    /// <summary>Moves all cards of the hand to their places.</summary>
    /// <param name="roomFor">A card that is about to join the hand. The cards beside its place leave some room.</param>
    Task MoveHand(float seconds, Card? roomFor = null)
    {
        var cards = hand.GetCards();
        var gap = roomFor == null ? -1 : cards.FindIndex(card => card.CardFace == roomFor);
        Task[] moves = [.. cards.Select((card, i) => Glide(card.View, PlaceOf(i), seconds, gap >= 0 ? Easing.InOutSine : null))];
        SortWhileMoving(seconds);
        return runner.Until(moves);

        CardPosition PlaceOf(int i)
        {
            var place = hand.GetPosition(i);
            var isFixed = gap < 0 || i == gap || i == 0 || i == cards.Count - 1;
            return isFixed ? place : place with { X = place.X + (i < gap ? -PlayerCardSpace : PlayerCardSpace) };
        }
    }

    void SortWhileMoving(float seconds) => hand.CardContainer.Stage.Tweens.Value(0, 1, seconds, _ => hand.Sort(), hand.CardContainer);

    public Task SelectPlayerCard(Card face)
    {
        if (hand.GetCard(face) is not { } card)
        {
            Log.Warn($"No playercard with face ({face}) found! Can't select this card.");
            return Task.CompletedTask;
        }
        card.IsSelected = card.View.IsRaised = true;
        var place = hand.GetPosition(hand.GetIndex(card));
        DisturbNeighbours(card);
        var lift = CardPictures.Size.Y * place.Scale * CardView.RaisedBy;
        return Glide(card.View, place with { Y = place.Y + lift, Scale = place.Scale + SelectedCardScale }, LiftTime,
            Easing.OutSine);
    }

    public Task DeselectPlayerCards()
    {
        if (hand.GetSelectedCard() is not { } card) return Task.CompletedTask;
        card.IsSelected = card.View.IsRaised = false;
        _ = Glide(card.View, hand.GetPosition(hand.GetIndex(card)), LiftTime, Easing.OutSine);
        CalmHand();
        return Task.CompletedTask;
    }

    /// <summary>Picks a card out of the hand with the finger. Its neighbours lean away and come back.</summary>
    public async Task PlayerDragsHandCard(Card face)
    {
        await DeselectPlayerCards();
        order.SortPlayerDragsPlayerHandCard();
        if (hand.GetCard(face) is not { } card)
        {
            Log.Warn($"Card ({face})could not be found in players cards! ");
            return;
        }
        card.IsSelected = true;
        if (card == hand.DrawnCard) hand.DrawnCard = null;
        hand.SetAsTopPlayerCard(face);
        _ = card.CardObject.TurnTo(0, LiftTime);
        foreach (var other in hand.GetMeldList(face) ?? []) other.View.TriggerGroupOff();
        DisturbNeighbours(card);
        await runner.Until(card.View.TriggerPickupHand(), runner.Wait(0.3f));
        CalmHand();
    }

    /// <summary>A card that wasn't dropped on a pile glides back to its place.</summary>
    public async Task MoveDraggedHandCardBack(Card face)
    {
        if (hand.GetCard(face) is { } card)
        {
            var place = hand.GetPosition(hand.GetIndex(card));
            await runner.Until(Glide(card.View, place, ReorderTime, Easing.InOutSine), card.View.TriggerSortStart());
            Land(face);
            card.IsSelected = false;
        }
        else Log.Warn($"Could not find card! '{face}'");
        ShowMelds(0.3f);
    }

    /// <summary>A card that was dropped on the discard pile settles there, and the hand closes up.</summary>
    public Task PlayerDiscardsDraggedCard(Card face, SortedHand sorted) =>
        Discard(face, sorted, isInHand: false);

    /// <summary>The selected card flies from the hand to the discard pile.</summary>
    public async Task PlayerDiscardsCard(Card face, SortedHand sorted)
    {
        if (hand.GetSelectedCard()?.CardFace != face)
        {
            await DeselectPlayerCards();
            await SelectPlayerCard(face);
        }
        await Discard(face, sorted, isInHand: true);
    }

    async Task Discard(Card face, SortedHand sorted, bool isInHand)
    {
        order.SortPlayerDiscardsCard();
        CalmHand();
        var landing = hand.GetCard(face) is { } card ? PutOnDiscardPile(card.View, isInHand) : Task.CompletedTask;
        hand.DrawnCard = null;
        hand.ReOrder(sorted);
        HideMeldGroups();
        await runner.Until(landing, MoveHand(ReorderTime), MoveMeldProtectionButton(ReorderTime));
        ShowMelds();
    }

    async Task PutOnDiscardPile(CardView card, bool isInHand)
    {
        card.IsRaised = false;
        card.SetMeldLock(false);
        card.SetDarkener(false);
        card.TriggerGroupOff();
        var place = discard.AddCard(card);
        await runner.Until(Glide(card, place, ThrowTime, Easing.InOutSine), isInHand ? card.Throw(ThrowTime) : card.TriggerDiscard());
    }

    public async Task MoveDraggedDiscardedCardBack()
    {
        if (discard.TopCard is not { } card) return;
        await runner.Until(Glide(card, discard.TopPosition, ThrowTime, Easing.InOutSine), card.TriggerDiscard());
    }

    /// <summary>Moves the cards to the layout that the player has just chosen.</summary>
    public async Task ChangeLayout()
    {
        await DeselectPlayerCards();
        UpdateMeldProtectionButton();
        if (hand.ApplyPendingLayout() && hand.IsHandDealt) await runner.Until(MoveHand(0.3f), MoveMeldProtectionButton(0.3f));
    }

    /// <summary>Spreads the cards over the window, whose size has changed.</summary>
    public async Task FitHand()
    {
        view.FitPlayerHand();
        if (!hand.IsHandDealt) return;
        await DeselectPlayerCards();
        await runner.Until(MoveHand(0), MoveMeldProtectionButton(0));
    }

    /// <summary>The cards on both sides lean away.</summary>
    void DisturbNeighbours(HandCard card)
    {
        var index = hand.GetIndex(card);
        hand.GetCard(index - 1)?.View.SetDisturbUpLeft();
        hand.GetCard(index + 1)?.View.SetDisturbUpRight();
    }

    void CalmHand()
    {
        foreach (var card in hand.GetCards()) card.View.SetDisturbNormal();
    }

    /// <summary>Frames the melds, and shows which cards can be touched now.</summary>
    void ShowMelds(float seconds = ReorderTime)
    {
        for (var i = 0; i < hand.Melds.Count; i++)
            foreach (var card in hand.Melds[i]) card.View.TriggerGroup(i, hand.Melds.Count);
        _ = MoveMeldProtectionButton(seconds);
        UpdateMeldLock();
    }

    /// <summary>Removes the frame from cards that are no longer in a meld.</summary>
    void HideMeldGroups()
    {
        foreach (var card in hand.Deadwoods) card.View.TriggerGroupOff();
    }
}
