using static System.Numerics.BitOperations;

namespace GinRummy.Server;

/// <summary>
/// Plays well: keeps what is likely to grow, discards what the other player can't use, and knocks or waits for gin depending on the score.
/// The weights were found by letting it play against itself and others; see bench/Matches.
/// </summary>
/// <param name="skill">From 0, for a player who plays whatever comes, to 1, for one who misses nothing.</param>
/// <param name="patience">From 0, for a player who knocks as soon as they may, to 1, for one who always hopes for gin.</param>
sealed class CardSharp(Match match, int seat, Random random, ITable table, double[] thinking, double skill, double patience = 0.5)
    : Opponent(match, seat, random, table, thinking)
{
    /// <summary>How many more draws a hand can hope for, on average, before the round ends.</summary>
    const double Hope = 4;

    /// <summary>The same for somebody without any skill, who tears apart what is most likely to grow.</summary>
    const double BeginnersHope = -40;

    /// <summary>By how many points somebody without any skill may misjudge a card.</summary>
    const double Carelessness = 5;

    /// <summary>
    /// A card that goes with nothing is thrown before those that count so much less. Only beginners and the best make such exceptions: the
    /// former don't see the difference, the latter have their reasons.
    /// </summary>
    const double Oversight = 3.5;

    /// <summary>What it costs, in points, to give the other player a meld. Beginners even like to throw what the other collects.</summary>
    const double Fear = 8, BeginnersFear = -30;

    /// <summary>What part of the points with which they may knock is too much for somebody without any skill, who hopes for gin.</summary>
    const double Ambition = 0.5;

    const int UsualWin = 15;

    /// <summary>
    /// The turn from which even the most patient knock at once, and how many cards would have to complete a gin for the least patient to
    /// wait.
    /// </summary>
    const double LateTurn = 14, EnoughForGin = 5;

    /// <summary>How badly hands are judged, from 0 to 1. The best only differ in how well they watch the other player.</summary>
    readonly double blindness = Math.Max(0, 1 - Math.Pow(1.88 * skill, 1.5));

    /// <summary>Takes a card from the pile only if it joins a meld or lets the player knock.</summary>
    protected override string ChooseDraw(string[] options, out double doubt)
    {
        doubt = 0;
        if (!options.Contains(Move.Pile)) return options[0];
        var (hand, all) = (Memory.Hand, Memory.Hand | Memory.Top);
        var rest = AfterDiscard(all, kept: Memory.Top);
        var saved = Deadwood.Of(hand) - Deadwood.Of(rest);
        var isWanted = saved > 0 && (Deadwood.Of(all) <= Deadwood.Of(hand) || Knocks(rest));
        doubt = Math.Clamp(saved / 8.0, 0, 1);
        if (isWanted) doubt = 1 - doubt;
        return isWanted ? Move.Pile : options.First(option => option != Move.Pile);
    }

    protected override Card? ChooseDiscard(Card? open, Arrangement sorted, bool canKnock, out double doubt)
    {
        doubt = 0;
        // Whoever waits for a better hand than this one keeps it together meanwhile.
        if (canKnock) return Knocks(Memory.Hand & ~(sorted.Discard?.Bit ?? 0)) ? null : sorted.Discard;
        var single = sorted.Deadwood.Where(card => card != open && IsSingle(card, Card.Bits(sorted.Deadwood)));
        var least = single.Select(card => card.Points).DefaultIfEmpty().Max()
            - Math.Max(blindness, skill) * Oversight - blindness * Random.NextDouble();
        (double Cost, Card Card)[] loose =
            [.. sorted.Deadwood.Where(card => card != open && card.Points >= least).Select(card => (CostWithout(card), card)).Order()];
        if (loose.Length > 1) doubt = Math.Clamp(1 - (loose[1].Cost - loose[0].Cost) / 5, 0, 1);
        return loose[0].Card;
    }

    /// <summary>
    /// Whether to lay the hand open. The patient wait for fewer points, as do beginners, or for gin if several cards would complete it. They
    /// only wait early in the round, and not when this round may end the match.
    /// </summary>
    bool Knocks(ulong hand)
    {
        var points = Deadwood.Of(hand);
        if (points > Limit || (points > (1 - Ambition * blindness) * Limit && Memory.Turns < LateTurn)) return false;
        if (points == 0 || Memory.Turns > LateTurn * patience
            || Math.Max(Score.Own, Score.Other) + UsualWin + RoundBonus >= TargetScore) return true;
        if (points > 2 * (1 - patience) * Limit) return false;
        var enough = 0;
        for (var cards = Deadwood.Completing(hand) & Memory.Unseen; cards != 0; cards &= cards - 1)
            if (Deadwood.Of(AfterDiscard(hand | Lowest(cards), kept: 0)) == 0) enough++;
        return enough < EnoughForGin - (EnoughForGin - 1) * patience;
    }

    /// <summary>
    /// What the hand is worth without the card: its deadwood, less what the cards still to come may save, and more if the other player
    /// wants the card.
    /// </summary>
    double CostWithout(Card card)
    {
        var hand = Memory.Hand & ~card.Bit;
        var (deadwood, saved) = (Deadwood.Of(hand), 0.0);
        for (var cards = Deadwood.Completing(hand) & Memory.Unseen; cards != 0; cards &= cards - 1)
            saved += deadwood - Deadwood.Of(hand | Lowest(cards));
        return deadwood - double.Lerp(Hope, BeginnersHope, blindness) * saved / Math.Max(PopCount(Memory.Unseen), 10)
            + double.Lerp(Fear, BeginnersFear, blindness) * Memory.WantedByOther(card.Bit) + blindness * Carelessness * Random.NextDouble();
    }

    /// <summary>Whether none of the others could be in a meld of three with the card.</summary>
    static bool IsSingle(Card card, ulong others)
    {
        var (bit, rank) = (card.Bit, MeldSearch.OneRank << (TrailingZeroCount(card.Bit) & ~3));
        return (others & ~bit & (rank | bit << 4 | bit << 8 | bit >> 4 | bit >> 8)) == 0;
    }

    /// <summary>What is left of a hand after the discard that leaves the least deadwood.</summary>
    /// <param name="kept">The card that may not be thrown away, or 0.</param>
    static ulong AfterDiscard(ulong hand, ulong kept)
    {
        var (best, least) = (0ul, int.MaxValue);
        for (var cards = hand & ~kept; cards != 0; cards &= cards - 1)
        {
            var rest = hand & ~Lowest(cards);
            var points = Deadwood.Of(rest);
            if (points < least) (best, least) = (rest, points);
        }
        return best;
    }

    static ulong Lowest(ulong cards) => cards & ~(cards - 1);
}
