using System.Numerics;

namespace GinRummy.Game;

/// <summary>
/// A hand that has been laid open. Each meld is a block of short columns, to be read downwards, and the deadwood is a fan beside them. The
/// player's columns grow upwards with each card, the opponent's downwards, and every rank stays visible.
/// </summary>
sealed class LayoffHand(SceneObject place, Player player)
{
    /// <summary>Between two melds, and the width that a whole hand may take up on the narrowest table.</summary>
    const float Gap = 12, Room = 580;

    /// <summary>How much of a covered card stays visible: enough for its rank, even if that is a ten.</summary>
    static readonly Vector2 Step = CardPictures.Size * new Vector2(0.4f, 1 / 3f);

    readonly Dictionary<Card, CardView> views = [];

    public SortedHand Hand { get; private set; } = new([], []);

    public bool Has(Card card) => views.ContainsKey(card);
    public CardView ViewOf(Card card) => views[card];

    /// <summary>Starts with the cards wherever they are on the table.</summary>
    public void Take(SortedHand hand, Func<Card, CardView> find)
    {
        Hand = hand;
        views.Clear();
        foreach (var card in hand.cards) views[card] = find(card);
    }

    /// <summary>Takes a card from the other hand.</summary>
    public void Take(Card card, LayoffHand from)
    {
        views[card] = from.views[card];
        from.views.Remove(card);
        from.Hand = from.Hand with { deadwood = [.. from.Hand.deadwood.Where(left => left != card)] };
    }

    /// <summary>Meld by meld finds its place. The deadwood comes last, and opens once it is there.</summary>
    /// <returns>The movements of the cards.</returns>
    public IEnumerable<Tween> LayOpen()
    {
        const float Delay = 0.15f, Seconds = 0.35f;
        var places = Places();
        // The cards keep overlapping as in the hand until they are halfway to their columns.
        foreach (var card in Hand.cards) views[card].Object.MoveTo(place);
        place.ToFront();
        for (var i = 0; i < Hand.melds.Count; i++)
        {
            var meld = Hand.melds[i];
            foreach (var card in meld)
            {
                views[card].TriggerGroup(i, Hand.melds.Count);
                yield return Move(card, places[card], Seconds, i * Delay);
            }
            place.After(i * Delay + Seconds / 2, () =>
            {
                foreach (var card in places.Keys.Where(meld.Contains)) views[card].Object.ToFront();
            });
        }
        var start = Hand.melds.Count * Delay;
        place.After(start, () =>
        {
            foreach (var card in Hand.deadwood) views[card].Object.ToFront();
        });
        foreach (var card in Hand.deadwood)
        {
            views[card].TriggerGroupOff();
            Move(card, places[Hand.deadwood[0]], Seconds, start);
            yield return Move(card, places[card], Seconds * 0.6f, start + Seconds);
        }
    }

    /// <summary>Moves the cards to their places in a hand that has changed.</summary>
    public IEnumerable<Tween> Arrange(SortedHand hand, float seconds)
    {
        Hand = hand;
        var places = Places();
        for (var i = 0; i < hand.melds.Count; i++)
            foreach (var card in hand.melds[i]) views[card].TriggerGroup(i, hand.melds.Count);
        foreach (var (card, to) in places)
        {
            views[card].Object.MoveTo(place);
            yield return Move(card, to, seconds);
        }
    }

    Tween Move(Card card, Vector2 to, float seconds, float delay = 0)
    {
        var node = views[card].Object;
        node.TurnTo(0, seconds).After(delay);
        node.ScaleTo(1, seconds).After(delay);
        return node.SlideTo(to, seconds).After(delay).Ease(Easing.InOutSine);
    }

    /// <summary>The position of each card relative to the middle of the hand, in drawing order.</summary>
    OrderedDictionary<Card, Vector2> Places()
    {
        var places = new OrderedDictionary<Card, Vector2>();
        var (x, step) = (0f, ColumnStep());
        foreach (var meld in Hand.melds)
        {
            var rows = RowsOf(meld.Count);
            // Columns of three cards have room to show the suits. In columns of four they are clear anyway: all four, or just one.
            var drop = Math.Min(rows, meld.Count) > 3 ? Step.Y : 1.5f * Step.Y;
            foreach (var column in meld.Chunk(rows))
            {
                foreach (var (row, card) in column.Index())
                    places[card] = new(x, drop * (player == Player.LocalPlayer ? column.Length - 1 - row : -row));
                x += step;
            }
            x += CardPictures.Size.X - step + Gap;
        }
        foreach (var card in Hand.deadwood)
        {
            places[card] = new(x, 0);
            x += Step.X;
        }
        if (Hand.deadwood.Count > 0) x += CardPictures.Size.X - Step.X + Gap;
        var middle = (x - Gap - CardPictures.Size.X) / 2;
        for (var i = 0; i < places.Count; i++) places.SetAt(i, places.GetAt(i).Value - new Vector2(middle, 0));
        return places;
    }

    /// <summary>The columns of a meld lie side by side, and overlap only if the table is too narrow for the whole hand.</summary>
    float ColumnStep()
    {
        var groups = Hand.melds.Count + Math.Min(1, Hand.deadwood.Count);
        var width = groups * (CardPictures.Size.X + Gap) - Gap + Math.Max(0, Hand.deadwood.Count - 1) * Step.X;
        var more = Hand.melds.Sum(meld => (meld.Count - 1) / RowsOf(meld.Count));
        return Math.Clamp((Room - width) / Math.Max(1, more), Step.X, CardPictures.Size.X);
    }

    /// <summary>The number of cards in a column: at most four, chosen so that the columns are as even as possible.</summary>
    static int RowsOf(int cards) => cards is 5 or 6 or 9 ? 3 : 4;
}
