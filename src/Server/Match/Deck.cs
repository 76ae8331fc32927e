namespace GinRummy.Server;

/// <summary>The cards of a round, and where they lie: in both hands, in the stock, or on the discard pile.</summary>
sealed class Deck
{
    const int HandSize = 10;

    readonly List<Card>[] hands = [[], []];
    readonly List<Card> stock = [], pile = [];

    /// <summary>Both hands, the stock, and the discard pile from below.</summary>
    public IReadOnlyList<Card>[] Places => [hands[0], hands[1], stock, pile];

    /// <summary>How many cards are left in the stock.</summary>
    public int Left => stock.Count;

    /// <summary>The card that lies open on the discard pile.</summary>
    public Card? Top => pile.Count > 0 ? pile[^1] : null;

    public IReadOnlyList<Card> HandOf(int player) => hands[player];

    /// <summary>Shuffles and deals.</summary>
    /// <returns>The first card of the discard pile.</returns>
    public Card Deal(Random random)
    {
        var cards = Card.Deck.ToArray();
        random.Shuffle(cards);
        foreach (var place in new[] { hands[0], hands[1], stock, pile }) place.Clear();
        hands[0].AddRange(cards[..HandSize]);
        hands[1].AddRange(cards[HandSize..(2 * HandSize)]);
        pile.Add(cards[2 * HandSize]);
        stock.AddRange(cards[(2 * HandSize + 1)..]);
        return pile[0];
    }

    /// <param name="source"><see cref="Move.Stock"/> or <see cref="Move.Pile"/>.</param>
    public Card Draw(int player, string source)
    {
        var from = source == Move.Stock ? stock : pile;
        var card = from[^1];
        from.RemoveAt(from.Count - 1);
        hands[player].Add(card);
        return card;
    }

    public void Throw(int player, Card card)
    {
        hands[player].Remove(card);
        pile.Add(card);
    }
}
