using static System.Numerics.BitOperations;

namespace GinRummy.Server;

/// <summary>
/// Plays well: keeps what is likely to grow, gives away what the other can't use, and knocks or waits for gin as the score asks. The
/// weights were found by letting it play against itself and others; see bench/Matches.
/// </summary>
/// <param name="skill">From 0, who plays what comes, to 1, who misses nothing.</param>
/// <param name="patience">From 0, who knocks as soon as they may, to 1, who always hopes for gin.</param>
sealed class CardSharp(Match match, int seat, Random random, ITable table, double[] thinking, double skill, double patience = 0.5)
    : Opponent(match, seat, random, table, thinking)
{
    /// <summary>How many more draws a hand can hope for, on average, before the round ends.</summary>
    const double Hope = 4;

    /// <summary>What it costs, in points, to give the other a meld.</summary>
    const double Fear = 8;

    /// <summary>What a card from the pile must bring beyond one from the stock, and how much less if one can knock with it.</summary>
    const double Reluctance = 2, Haste = 6;

    /// <summary>By how many points somebody without any skill may misjudge a discard.</summary>
    const double Carelessness = 60;

    const int UsualWin = 15;

    /// <summary>
    /// The turn from which even the most patient knock at once, and how many cards must complete a gin for the least patient to wait.
    /// </summary>
    const double LateTurn = 24, EnoughForGin = 5;

    /// <summary>How badly discards are judged, from 0 to 1. A little skill already helps a lot.</summary>
    readonly double blindness = Math.Pow(1 - skill, 3);

    /// <summary>
    /// The card taken from the pile in the last turn. It is kept for another one: nobody likes to be seen throwing it away so soon.
    /// </summary>
    ulong taken;

    protected override string ChooseDraw(string[] options, out double doubt)
    {
        doubt = 0;
        if (!options.Contains(Move.Pile)) return options[0];
        var (hand, top) = (Memory.Hand, Memory.Top);
        var gain = Cost(hand) - BestDiscard(hand | top, top).Cost - Reluctance;
        var deadwood = LeastAfterDiscard(hand | top, top);
        if (deadwood <= Limit && deadwood < Deadwood.Of(hand)) gain += Haste;
        doubt = Math.Clamp(1 - Math.Abs(gain) / 8, 0, 1);
        return gain > 0 ? Move.Pile : options.First(option => option != Move.Pile);
    }

    protected override Card? ChooseDiscard(Card? open, Arrangement sorted, bool canKnock, out double doubt)
    {
        doubt = 0;
        if (canKnock && !Waits(sorted)) return null;
        var before = taken;
        taken = open?.Bit ?? 0;
        var (card, _, lead) = BestDiscard(Memory.Hand, taken | before);
        doubt = Math.Clamp(1 - lead / 5, 0, 1);
        return MeldSearch.CardsOf(card)[0];
    }

    /// <summary>
    /// Whether it doesn't knock yet: for fewer points if it is patient, or for gin if several cards would do. It only waits early in the
    /// round, and not when the next round may end a long match.
    /// </summary>
    bool Waits(Arrangement sorted)
    {
        if (sorted.Points == 0 || Memory.Turns > LateTurn * patience
            || (TargetScore > UsualWin && Math.Max(Score.Own, Score.Other) + UsualWin >= TargetScore)) return false;
        if (sorted.Points > 2 * (1 - patience) * Limit) return true;
        var hand = Memory.Hand & ~sorted.Discard!.Value.Bit;
        var enough = 0;
        for (var cards = Deadwood.Completing(hand) & Memory.Unseen; cards != 0; cards &= cards - 1)
            if (LeastAfterDiscard(hand | Lowest(cards), kept: 0) == 0) enough++;
        return enough >= EnoughForGin - (EnoughForGin - 1) * patience;
    }

    /// <param name="kept">May not be thrown away.</param>
    /// <returns>Also by how much it is better than the second best.</returns>
    (ulong Card, double Cost, double Lead) BestDiscard(ulong hand, ulong kept)
    {
        var (best, cost, second) = (0ul, double.MaxValue, double.MaxValue);
        for (var cards = hand & ~kept; cards != 0; cards &= cards - 1)
        {
            var card = Lowest(cards);
            var price = Cost(hand & ~card) + skill * Fear * Memory.WantedByOther(card) + blindness * Carelessness * Random.NextDouble();
            if (price < cost) (best, cost, second) = (card, price, cost);
            else if (price < second) second = price;
        }
        return (best, cost, second - cost);
    }

    /// <summary>The deadwood, less what the cards to come may save of it.</summary>
    double Cost(ulong hand)
    {
        var (deadwood, saved) = (Deadwood.Of(hand), 0);
        for (var cards = Deadwood.Completing(hand) & Memory.Unseen; cards != 0; cards &= cards - 1)
            saved += deadwood - Deadwood.Of(hand | Lowest(cards));
        return deadwood - Hope * saved / Math.Max(PopCount(Memory.Unseen), 10);
    }

    static int LeastAfterDiscard(ulong hand, ulong kept)
    {
        var least = int.MaxValue;
        for (var cards = hand & ~kept; cards != 0; cards &= cards - 1) least = Math.Min(least, Deadwood.Of(hand & ~Lowest(cards)));
        return least;
    }

    static ulong Lowest(ulong cards) => cards & ~(cards - 1);
}
