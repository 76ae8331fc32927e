using System.Numerics;

namespace GinRummy.Game;

// The opponent's moves. A drawn card joins the hand on the left, a discarded one leaves it on the right.
sealed partial class CardAnimationService
{
    const int DrawnCardHandIndex = 0, DiscardedCardIndex = 10;

    /// <summary>
    /// The seconds that one of the opponent's cards takes to move 100 units, which is also the shortest time for any move.
    /// </summary>
    const float CardHandTime = 0.2f;

    public Task OpponentDrawsFromStock()
    {
        order.SortOpponentDrawsStockCard();
        var card = table.Cards.CreateCardView(view.stock.Object);
        card.Object.WorldPosition = view.stock.Top;
        stock.DecrementCounter();
        return OpponentTakesIn(card, card.TriggerPickupStockStart());
    }

    public Task OpponentDrawsFromDiscardPile()
    {
        order.SortOpponentDrawsDiscardedCard();
        if (discard.RemoveTopCard() is { } card) return OpponentTakesIn(card, card.TriggerPickupDiscardPile());
        Log.Warn("Top card from discard pile could not be removed!");
        return Task.CompletedTask;
    }

    /// <summary>The card moves to the middle, turns face down if it was open, and joins the hand, which has made room for it.</summary>
    async Task OpponentTakesIn(CardView card, Task pickup)
    {
        opponent.AddCardAt(card, DrawnCardHandIndex);
        card.SetDarkener(false);
        await runner.Until(FlyToPickup(card), pickup, MakeRoomForOpponentsCard());
        card.ClearFace();
        opponent.Sort();
        await runner.Until(card.TriggerSortStart(), CloseOpponentHand(0.33f));
        _ = card.TriggerSortEnd();
    }

    Task FlyToPickup(CardView card)
    {
        card.TurnTo(0, 0.33f);
        card.ScaleTo(1 / opponent.CardContainer.Scale.X, 0.33f);
        return Arrive(card, card.MoveTo(view.opponentPickupPosition.WorldPosition, 0.33f).Ease(Easing.InOutSine));
    }

    /// <summary>All cards between the new one and the last one move to the right.</summary>
    Task MakeRoomForOpponentsCard()
    {
        var moves = new List<Task>();
        for (var i = 1; i < opponent.Cards.Count - 1; i++)
        {
            var (node, x) = (opponent.Cards[i].CardObject, opponent.GetPosition(i).X + PlayerCardSpace);
            moves.Add(node.SlideXTo(x, GetHandTime(node, node.LocalPosition with { X = x })).Ease(Easing.InOutSine).Task);
        }
        return runner.Until(moves);
    }

    /// <param name="seconds">Without a value, cards that move further take longer.</param>
    Task CloseOpponentHand(float? seconds = null) =>
        runner.Until(opponent.Cards.Select((card, i) =>
        {
            var place = opponent.GetPosition(i);
            return Glide(card.View, place, seconds ?? GetHandTime(card.CardObject, place.Point), Easing.InOutSine);
        }));

    static float GetHandTime(SceneObject card, Vector2 to)
    {
        var way = Vector2.Abs(to - card.LocalPosition);
        return Math.Max(CardHandTime, Math.Max(way.X, way.Y) / 100 * CardHandTime);
    }

    /// <summary>A card leaves the opponent's hand, turns over on its way and lies down on the discard pile.</summary>
    public async Task OpponentDiscards(Card face)
    {
        order.SortOpponentDiscardsCard();
        if (opponent.RemoveCardAt(DiscardedCardIndex) is { View: var card })
        {
            var place = discard.AddCard(card);
            card.SetFace(face);
            await runner.Until(Glide(card, place, ThrowTime, Easing.InOutSine), card.Throw(ThrowTime));
        }
        await runner.Until(CloseOpponentHand());
    }

    /// <summary>The opponent's hand steps back while it is the player's turn.</summary>
    public Task MoveOpponentHandOut() => MoveOpponentHand("HandWaiting", "Waiting", isDark: true);

    public Task MoveOpponentHandIn() => MoveOpponentHand("HandActive", "Active", isDark: false);

    Task MoveOpponentHand(string trigger, string state, bool isDark)
    {
        foreach (var card in opponent.Cards) card.View.SetDarkener(isDark);
        return runner.Until(view.opponentHandAnimator.Play(trigger, state));
    }
}
