using System.Text.Json.Serialization;
using static System.Numerics.BitOperations;

namespace GinRummy.Server;

public enum Rank { Ace, Two, Three, Four, Five, Six, Seven, Eight, Nine, Ten, Jack, Queen, King }

public enum Suit { Diamonds, Spades, Hearts, Clubs }

/// <summary>One of the 52 cards. Cards sort by rank, and within a rank by suit.</summary>
[JsonConverter(typeof(CardJson))]
public readonly record struct Card(Rank Rank, Suit Suit) : IComparable<Card>
{
    /// <summary>For each binary digit, the cards whose points have that digit set.</summary>
    static readonly ulong[] Worth = [.. Enumerable.Range(0, 4).Select(digit => Bits(Deck.Where(card => (card.Points >> digit & 1) == 1)))];

    /// <summary>What the card counts when it is in no meld.</summary>
    public int Points => Math.Min((int)Rank + 1, 10);

    public static IEnumerable<Card> Deck => Enumerable.Range(0, 52).Select(At);

    internal const ulong All = (1ul << 52) - 1;

    internal ulong Bit => 1ul << Index;

    internal static ulong Bits(IEnumerable<Card> cards) => cards.Aggregate(0ul, (all, card) => all | card.Bit);

    internal static ulong Lowest(ulong cards) => cards & ~(cards - 1);

    /// <summary>What loose cards count in total.</summary>
    internal static int PointsOf(ulong cards) =>
        PopCount(cards & Worth[0]) + 2 * PopCount(cards & Worth[1]) + 4 * PopCount(cards & Worth[2]) + 8 * PopCount(cards & Worth[3]);

    int Index => (int)Rank * 4 + (int)Suit;

    internal static Card At(int index) => new((Rank)(index / 4), (Suit)(index % 4));

    public int CompareTo(Card other) => Index.CompareTo(other.Index);

    public override string ToString() => $"{"A23456789TJQK"[(int)Rank]}{"♦♠♥♣"[(int)Suit]}";
}
