using static GinRummy.Server.MeldSearch;

namespace GinRummy.Server;

/// <summary>
/// What <see cref="Arrangement"/> finds out about a hand, reduced to the one number that the computer asks for thousands of times.
/// </summary>
static class Deadwood
{
    /// <summary>The fewest points that the loose cards can count.</summary>
    public static int Of(ulong hand) => Card.PointsOf(hand) - Saved(InMelds(hand));

    /// <summary>All cards that would make a meld with two cards from the hand.</summary>
    public static ulong Completing(ulong hand)
    {
        var (above, below) = (hand << 4, hand >> 4);
        return (above & hand << 8 | below & hand >> 8 | above & below | Ranks(hand, 2)) & ~hand & Card.All;
    }

    /// <summary>The cards that are part of at least one meld.</summary>
    static ulong InMelds(ulong hand)
    {
        var first = hand & hand >> 4 & hand >> 8;
        return first | first << 4 | first << 8 | hand & Ranks(hand, 3);
    }

    /// <summary>All cards of the ranks that the hand has at least two or three of.</summary>
    static ulong Ranks(ulong hand, int count)
    {
        var (a, b, c, d) = (hand & OneSuit, hand >> 1 & OneSuit, hand >> 2 & OneSuit, hand >> 3 & OneSuit);
        return (count == 2 ? a & (b | c | d) | b & (c | d) | c & d : a & b & (c | d) | c & d & (a | b)) * OneRank;
    }

    static int Saved(ulong cards)
    {
        if (cards == 0) return 0;
        var lowest = Card.Lowest(cards);
        var most = Saved(InMelds(cards & ~lowest));
        Span<ulong> found = stackalloc ulong[16];
        foreach (var meld in found[..FindMelds(cards, found)])
            most = Math.Max(most, Card.PointsOf(meld) + Saved(InMelds(cards & ~meld)));
        return most;
    }
}
