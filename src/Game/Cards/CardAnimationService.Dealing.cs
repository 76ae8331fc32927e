namespace GinRummy.Game;

// Dealing and collecting the cards.
sealed partial class CardAnimationService
{
    /// <summary>The name of the label below the card that sets the limit for a knock.</summary>
    const string Sign = "Sign";

    /// <summary>Deals both hands, card by card. The player's cards aren't sorted yet.</summary>
    public async Task Deal(IEnumerable<Card> cards, Func<Task> showDeadwood)
    {
        var dealt = cards.ToArray();
        Random.Shared.Shuffle(dealt);
        order.SortTransferCardsFromPlayerToOpponent();
        stock.Reset();
        stock.FormPile();
        await runner.Wait(0.3f);
        var last = Task.CompletedTask;
        foreach (var face in dealt)
        {
            _ = DealToPlayer(face);
            await runner.Wait(view.cardDealDelay);
            last = DealToOpponent();
            await runner.Wait(view.cardDealDelay);
        }
        await runner.Until(last);
        hand.IsHandDealt = true;
        _ = showDeadwood();
    }

    Task DealToPlayer(Card face)
    {
        var card = TakeFromStock();
        card.SetFace(face);
        return FlyFromStock(card, hand.AddCard(card, face));
    }

    Task DealToOpponent()
    {
        // It falls further away. So twenty cards in a row sound like a deal, and not like a clock.
        var card = TakeFromStock(volume: 0.6f);
        return FlyFromStock(card, opponent.AddCard(card));
    }

    CardView TakeFromStock(float volume = 1)
    {
        var card = table.Cards.CreateCardView(view.stock.Object);
        card.Object.WorldPosition = view.stock.Top;
        _ = card.TriggerDeal();
        card.PlaySound("card-deal", volume);
        CountDown().Forget();
        return card;

        async Task CountDown()
        {
            await runner.Wait(0.1f);
            stock.DecrementCounter();
        }
    }

    /// <summary>The card comes down in a curve: towards the discard pile, and then aside to its place in the hand.</summary>
    Task FlyFromStock(CardView card, CardPosition to)
    {
        var (node, draw, move, ease) = (card.Object, view.dealDrawTimeX, view.dealMoveTimeX, view.dealEasing);
        node.SlideYTo(to.Y, draw + move).Ease(ease);
        node.ScaleTo(to.Scale, draw + move).Ease(ease);
        node.MoveXTo(view.discardPile.WorldPosition.X, draw).Ease(ease);
        node.TurnTo(to.Rotation, move).After(draw).Ease(ease);
        return Arrive(card, node.SlideXTo(to.X, move).After(draw).Ease(ease));
    }

    /// <summary>Turns up the first card of the discard pile while sorting the hand.</summary>
    /// <param name="showShadowCard">Leaves a copy of the card beside the pile, for variants in which it sets the limit for a knock.</param>
    public async Task DealDiscardCardAndSortHand(Card face, bool showShadowCard, SortedHand sorted)
    {
        hand.ReOrder(sorted);
        await runner.Until(TurnUp(), SortHand(), MoveMeldProtectionButton(0.3f));
        ShowMelds();

        async Task TurnUp()
        {
            var card = TakeFromStock();
            card.SetFace(face);
            order.SortPlayerDiscardsCard();
            await runner.Until(Glide(card, discard.AddCard(card), 0.5f, Easing.InOutSine));
            if (showShadowCard) LeaveShadow(card);
        }
    }

    /// <summary>The cards close up and then fan out in their new order.</summary>
    async Task SortHand()
    {
        var cards = hand.GetCards();
        var middle = hand.CardContainer.Width / 2;
        SortWhileMoving(0.22f);
        await runner.Until(cards.Select((card, i) =>
            Glide(card.View, new(middle + i, hand.GetPosition(0).Y, 1, 2 * (i - 4.5f)), 0.22f, Easing.InOutSine)));
        await MoveHand(ReorderTime);
    }

    void LeaveShadow(CardView card)
    {
        var shadow = table.Cards.CloneCard(card);
        shadow.SetDarkener(true);
        shadow.Object.MoveTo(view.oklahomaShadowCard);
        _ = Glide(shadow, new(0, 0, view.shadowCardScale), 0.5f, Easing.InOutSine);
        // The player may hold the same card later, so this one says what it is there for.
        var sign = view.oklahomaShadowCard.Add(Sign).Size(74, 40).At(0, -CardPictures.Size.Y * view.shadowCardScale / 2 - 24);
        sign.AddText("table.knockLimit", Look.Note with { Colour = Look.QuietOnFelt }, Corner.Top).Fill().Fit = new(Shrinks: true);
        sign.Opacity = 0;
        sign.FadeTo(1, 0.2f).After(0.5f);
    }

    /// <summary>Moves all cards back to the stock, before they are dealt again.</summary>
    public async Task CollectAllCards()
    {
        var cards = view.playerHand.Parent!.All<CardView>(inactiveToo: false).ToArray();
        view.stock.pileAnimator.SetTrigger("FadeOutDisable");
        view.stock.Object.PlaySound("swipe");
        for (var i = 0; i < cards.Length; i++) Collect(cards[i], i * 0.01f);
        view.oklahomaShadowCard.Child(Sign)?.FadeTo(0, 0.15f);
        await runner.Wait(0.5f + cards.Length * 0.01f);
        hand.IsHandDealt = false;
        ClearTable();
        view.opponentHandAnimator.SetTrigger("HandActive");
        stock.Reset();
        view.discardPileAnimator.SetTrigger("FadeOutDisable");
    }

    void Collect(CardView card, float delay)
    {
        card.SetDarkener(false);
        card.SetMeldLock(false);
        card.TriggerGroupOff();
        card.ClearFace();
        var stockScale = 1 / card.Object.Parent!.WorldScale.X;
        card.ScaleTo(stockScale, 0.4f);
        card.TurnTo(0, 0.4f);
        card.MoveTo(view.stock.Top, 0.5f).After(delay).Ease(Easing.OutCubic);
        card.FadeTo(0, 0.2f).After(delay + 0.3f).Ease(Easing.InQuint);
    }

    /// <summary>Takes every card off the table at once.</summary>
    public void ClearTable()
    {
        foreach (var handler in new[] { hand.CardDragHandler, stock.CardDragHandler, discard.CardDragHandler }) handler.Clear();
        hand.ClearHand();
        opponent.ClearHand();
        discard.ClearPile();
        stock.ClearPile();
        foreach (var place in new[] { view.oklahomaShadowCard, view.playerLayoff, view.opponentLayoff }) place.DestroyChildren();
    }
}
