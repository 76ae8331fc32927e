using static System.Numerics.BitOperations;

namespace GinRummy.Server;

/// <summary>
/// What one player can know about a round: their own hand, the cards that lay open, and those that the other player took or left. Cards are
/// bits.
/// </summary>
sealed class Memory
{
    readonly Stack<ulong> pile = new();

    public ulong Hand { get; set; }

    /// <summary>Cards that the other player has taken from the pile and still holds.</summary>
    public ulong Taken { get; private set; }

    /// <summary>Cards that the other player didn't want.</summary>
    public ulong Refused { get; private set; }

    /// <summary>Cards that can be in the stock or in the other player's hand.</summary>
    public ulong Unseen { get; private set; } = Card.All;

    public int Turns { get; private set; }

    public ulong Top => pile.Peek();

    public void Begin(ulong hand, Card upcard)
    {
        pile.Clear();
        Hand = hand;
        Unseen = Card.All & ~hand;
        Taken = Refused = 0;
        Turns = 0;
        Put(upcard);
    }

    public void Put(Card card)
    {
        pile.Push(card.Bit);
        Unseen &= ~card.Bit;
        Taken &= ~card.Bit;
    }

    public void Draw(Card card, string from)
    {
        Turns++;
        if (from == Move.Pile) pile.Pop();
        Hand |= card.Bit;
        Unseen &= ~card.Bit;
    }

    public void OtherDraws(string from)
    {
        if (from == Move.Pile) Taken |= pile.Pop();
        else Refused |= Top;
    }

    /// <summary>
    /// How likely it is that the other player can make a meld with the card: the sum over all pairs that would go with it.
    /// </summary>
    public double WantedByOther(ulong card)
    {
        var held = (10.0 - PopCount(Taken)) / Math.Max(PopCount(Unseen), 10);
        var wanted = 0.0;
        var index = TrailingZeroCount(card);
        var rank = MeldSearch.OneRank << (index & ~3) & ~card;
        for (var missing = rank; missing != 0; missing &= missing - 1) Add(rank & ~Card.Lowest(missing));
        Add(card << 4 | card << 8);
        Add(card >> 4 | card >> 8);
        Add(card << 4 | card >> 4);
        return wanted;

        void Add(ulong pair)
        {
            if (PopCount(pair & Card.All) < 2 || (pair & ~(Unseen | Taken)) != 0) return;
            // If the other player held this pair, they would have taken a card that they left. So they probably don't.
            var doubt = (Deadwood.Completing(pair) & Refused) == 0 ? 1 : 0.3;
            wanted += doubt * PopCount(pair & Taken) switch { 0 => held * held, 1 => held, _ => 1 };
        }
    }
}
