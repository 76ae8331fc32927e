namespace GinRummy.Server;

public enum Rank { Ace, Two, Three, Four, Five, Six, Seven, Eight, Nine, Ten, Jack, Queen, King }

public enum Suit { Diamonds, Spades, Hearts, Clubs }

/// <summary>One of the 52 cards. Cards sort by rank, and within a rank by suit.</summary>
public readonly record struct Card(Rank Rank, Suit Suit) : IComparable<Card>
{
    /// <summary>What the card counts when it is in no meld.</summary>
    public int Points => Math.Min((int)Rank + 1, 10);

    public static IEnumerable<Card> Deck => Enumerable.Range(0, 52).Select(At);

    internal ulong Bit => 1ul << Index;

    int Index => (int)Rank * 4 + (int)Suit;

    internal static Card At(int index) => new((Rank)(index / 4), (Suit)(index % 4));

    public int CompareTo(Card other) => Index.CompareTo(other.Index);

    public override string ToString() => $"{"A23456789TJQK"[(int)Rank]}{"♦♠♥♣"[(int)Suit]}";
}
