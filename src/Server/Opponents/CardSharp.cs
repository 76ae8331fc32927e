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

    /// <summary>What it costs, in points, to give the other player a meld.</summary>
    const double Fear = 8;

    /// <summary>
    /// How many more points a card from the pile must save than one from the stock, and how many fewer if it lets the player knock.
    /// </summary>
    const double Reluctance = 2, Haste = 6;

    /// <summary>By how many points somebody without any skill may misjudge a discard.</summary>
    const double Carelessness = 80;

    const int UsualWin = 15;

    /// <summary>
    /// The turn from which even the most patient knock at once, and how many cards would have to complete a gin for the least patient to
    /// wait.
    /// </summary>
    const double LateTurn = 24, EnoughForGin = 5;

    /// <summary>How badly discards are judged, from 0 to 1. A little skill already helps a lot.</summary>
    readonly double blindness = Math.Pow(1 - skill, 3);

    /// <summary>
    /// The card taken from the pile in the last turn. It is kept for one more turn: nobody likes to be seen throwing it away so soon.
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
    /// Whether to put off knocking: for fewer points if it is patient, or for gin if several cards would complete it. It only waits early
    /// in the round, and not when this round may end the match.
    /// </summary>
    bool Waits(Arrangement sorted)
    {
        if (sorted.Points == 0 || Memory.Turns > LateTurn * patience
            || Math.Max(Score.Own, Score.Other) + UsualWin + RoundBonus >= TargetScore) return false;
        if (sorted.Points > 2 * (1 - patience) * Limit) return true;
        var hand = Memory.Hand & ~sorted.Discard!.Value.Bit;
        var enough = 0;
        for (var cards = Deadwood.Completing(hand) & Memory.Unseen; cards != 0; cards &= cards - 1)
            if (LeastAfterDiscard(hand | Lowest(cards), kept: 0) == 0) enough++;
        return enough >= EnoughForGin - (EnoughForGin - 1) * patience;
    }

    /// <param name="kept">The cards that may not be thrown away.</param>
    /// <returns>The card, its cost, and how much better it is than the second best.</returns>
    (ulong Card, double Cost, double Lead) BestDiscard(ulong hand, ulong kept)
    {
        var (best, cost, second) = (0ul, double.MaxValue, double.MaxValue);
        var deadwood = Deadwood.Of(hand);
        for (var cards = hand & ~kept; cards != 0; cards &= cards - 1)
        {
            var card = Lowest(cards);
            // Even a beginner sees what belongs to a meld, and keeps it.
            var mistake = Deadwood.Of(hand & ~card) > deadwood ? 1 : Random.NextDouble();
            var price = Cost(hand & ~card) + skill * Fear * Memory.WantedByOther(card) + blindness * Carelessness * mistake;
            if (price < cost) (best, cost, second) = (card, price, cost);
            else if (price < second) second = price;
        }
        return (best, cost, second - cost);
    }

    /// <summary>The deadwood, less what the cards still to come may save.</summary>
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
