using static System.Numerics.BitOperations;

namespace GinRummy.Server;

/// <summary>
/// Tries every way to sort a hand and keeps the best. Cards are bits, four for each rank, and are decided from the lowest up: the
/// lowest one left starts a meld or is deadwood. Nothing gets better on the way, so a try ends once it can't beat the best.
/// </summary>
/// <param name="discards">Whether the hand has one card too many, which will be thrown away.</param>
/// <param name="kept">The card that may not be thrown away, or 0.</param>
/// <param name="laysOpen">Whether the other player may then lay off cards on the melds.</param>
/// <param name="lying">The melds that the player has in front of them.</param>
sealed class MeldSearch(ulong hand, bool discards, ulong kept, bool laysOpen, ulong[] lying)
{
    public const ulong OneRank = 0b1111, OneSuit = 0x1_1111_1111_1111;

    readonly ulong[] melds = new ulong[3];
    ulong[] best = [];
    int bestScore = int.MaxValue;

    public Arrangement Run()
    {
        Try(hand, meldCount: 0, deadwood: 0, points: 0, highest: 0);
        var rest = best.Aggregate(hand, (cards, meld) => cards & ~meld);
        return new()
        {
            Melds = [.. best.Select(ToMeld)],
            Deadwood = CardsOf(rest),
            Discard = discards && rest != 0 ? CardsOf(rest & ~kept)[^1] : null,
        };
    }

    void Try(ulong rest, int meldCount, ulong deadwood, int points, int highest)
    {
        // First what counts after the discard, then what counts before it, then few loose cards, then few melds, in a hand that is laid open
        // few cards that fit them, and last that few melds are broken up.
        var score = ((((points - highest) * 128 + points) * 16 + PopCount(deadwood)) * 4 + meldCount) * 32;
        if (score >= bestScore) return;
        if (rest == 0)
        {
            if (discards && deadwood != 0 && (deadwood & ~kept) == 0) return;
            if (laysOpen)
                foreach (var meld in melds.AsSpan(0, meldCount)) score += PopCount(Fitting(meld) & ~hand) * 4;
            score += CountBroken(lying, hand, melds.AsSpan(0, meldCount));
            if (score < bestScore) (best, bestScore) = (melds[..meldCount], score);
            return;
        }
        Span<ulong> found = stackalloc ulong[16];
        foreach (var meld in found[..FindMelds(rest, found)])
        {
            melds[meldCount] = meld;
            Try(rest & ~meld, meldCount + 1, deadwood, points, highest);
        }
        var card = Card.Lowest(rest);
        var value = Card.At(TrailingZeroCount(card)).Points;
        Try(rest & ~card, meldCount, deadwood | card, points + value, discards && card != kept ? Math.Max(highest, value) : highest);
    }

    /// <summary>How many of the melds that the player has in front of them are broken up, apart from cards thrown away.</summary>
    public static int CountBroken(ulong[] lying, ulong hand, ReadOnlySpan<ulong> melds)
    {
        var count = 0;
        foreach (var cards in lying)
            if (!IsTogether(cards & hand, melds)) count++;
        return count;
    }

    static bool IsTogether(ulong cards, ReadOnlySpan<ulong> melds)
    {
        foreach (var meld in melds)
            if ((cards & ~meld) == 0) return true;
        return false;
    }

    /// <summary>All melds that begin with the lowest card.</summary>
    public static int FindMelds(ulong cards, Span<ulong> found)
    {
        var count = 0;
        var index = TrailingZeroCount(cards);
        var lowest = 1ul << index;

        var suit = cards & (OneSuit << (index & 3));
        var run = lowest;
        for (var next = lowest << 4; (suit & next) != 0; next <<= 4)
            if (PopCount(run |= next) >= 3) found[count++] = run;

        var set = cards & (OneRank << (index & ~3));
        if (PopCount(set) >= 3) found[count++] = set;
        if (PopCount(set) == 4)
            for (var card = lowest << 1; (set & card) != 0; card <<= 1) found[count++] = set & ~card;
        return count;
    }

    /// <summary>The cards that can be laid off on a meld.</summary>
    public static ulong Fitting(ulong meld) =>
        (IsSet(meld) ? OneRank << (TrailingZeroCount(meld) & ~3) : meld << 4 | meld >> 4) & ~meld & Card.All;

    public static Meld ToMeld(ulong meld) => new(IsSet(meld) ? MeldKind.Set : MeldKind.Sequence, CardsOf(meld));

    public static bool IsSet(ulong meld) => (meld & ~(OneRank << (TrailingZeroCount(meld) & ~3))) == 0;

    public static Card[] CardsOf(ulong cards)
    {
        var list = new Card[PopCount(cards)];
        for (var i = 0; i < list.Length; i++, cards &= cards - 1) list[i] = Card.At(TrailingZeroCount(cards));
        return list;
    }
}
