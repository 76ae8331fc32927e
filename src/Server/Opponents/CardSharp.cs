using static System.Numerics.BitOperations;

namespace GinRummy.Server;

/// <summary>
/// Whoever thinks keeps what is likely to grow, discards what the other player can't use, and knocks or waits for gin depending on the
/// score. Beginners go by their feelings. bench/Matches shows how often each skill wins, and whether it plays like a person.
/// </summary>
/// <param name="skill">How many of the discards are thought over, and how many runs on the pile are noticed, from 0 to 1.</param>
/// <param name="patience">
/// From 0, for a player who knocks as soon as they may, to 1, for one who always hopes for gin. It takes skill to wait.
/// </param>
sealed class CardSharp(Match match, int seat, Random random, ITable table, double[] thinking, double skill, double patience = 0.5)
    : Opponent(match, seat, random, table, thinking)
{
    /// <summary>How many more draws a hand can hope for, on average, before the round ends.</summary>
    const double Hope = 4;

    /// <summary>What it costs, in points, to give the other player a meld.</summary>
    const double Fear = 8;

    /// <summary>By how many points somebody's feelings about a card may change from one turn to the next.</summary>
    const double Whim = 15;

    /// <summary>How much less a beginner likes a loose card with each turn, for each point that it counts.</summary>
    const double Worry = 0.25;

    /// <summary>The most cards that a player draws in a round.</summary>
    const int Draws = 18;

    /// <summary>How many cards must be able to complete a gin for somebody to wait for it.</summary>
    const int EnoughForGin = 2;

    const int UsualWin = 15;

    /// <summary>Takes a card from the pile only if it joins a meld or lets the player knock.</summary>
    protected override string ChooseDraw(string[] options, out double doubt)
    {
        doubt = 0;
        if (!options.Contains(Move.Pile)) return options[0];
        var (hand, all) = (Memory.Hand, Memory.Hand | Memory.Top);
        var rest = AfterDiscard(all, kept: Memory.Top);
        var saved = Deadwood.Of(hand) - Deadwood.Of(rest);
        var isWanted = saved > 0 && (Deadwood.Of(all) <= Deadwood.Of(hand) || Knocks(rest))
            && (IsObvious(Memory.Top) || Random.NextDouble() < skill);
        doubt = Math.Clamp(saved / 8.0, 0, 1);
        if (isWanted) doubt = 1 - doubt;
        return isWanted ? Move.Pile : options.First(option => option != Move.Pile);
    }

    /// <summary>Nobody leaves the third king lying, nor the next card of a run that they have.</summary>
    bool IsObvious(ulong card)
    {
        var runs = Memory.Hand & Memory.Hand >> 4 & Memory.Hand >> 8;
        return PopCount(Memory.Hand & RankOf(card)) > 1 || (card & (runs << 12 | runs >> 4)) != 0;
    }

    protected override Card? ChooseDiscard(Card? open, Arrangement sorted, bool canKnock, out double doubt)
    {
        doubt = 0;
        // Whoever waits for a better hand than this one keeps it together meanwhile.
        if (canKnock) return Knocks(Memory.Hand & ~(sorted.Discard?.Bit ?? 0)) ? null : sorted.Discard;
        var deadwood = Card.Bits(sorted.Deadwood);
        Func<Card, double> judge = Random.NextDouble() < skill ? CostWithout : card => AttachmentTo(card, deadwood & ~card.Bit);
        (double Cost, Card Card)[] loose = [.. sorted.Deadwood.Where(card => card != open).Select(card => (judge(card), card)).Order()];
        if (loose.Length > 1) doubt = Math.Clamp(1 - (loose[1].Cost - loose[0].Cost) / 5, 0, 1);
        return loose[0].Card;
    }

    /// <summary>
    /// Whether to lay the hand open. The patient wait if several cards would complete a gin, but not late in the round, and not when this
    /// round may end the match.
    /// </summary>
    bool Knocks(ulong hand)
    {
        var points = Deadwood.Of(hand);
        if (points > Limit) return false;
        if (points == 0 || Memory.Turns > Draws * patience * skill
            || Math.Max(Score.Own, Score.Other) + UsualWin + RoundBonus >= TargetScore) return true;
        var enough = 0;
        for (var cards = Deadwood.Completing(hand) & Memory.Unseen; cards != 0; cards &= cards - 1)
            if (Deadwood.Of(AfterDiscard(hand | Card.Lowest(cards), kept: 0)) == 0) enough++;
        return enough < EnoughForGin;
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
            saved += deadwood - Deadwood.Of(hand | Card.Lowest(cards));
        return deadwood - Hope * saved / Math.Max(PopCount(Memory.Unseen), 10) + Fear * Memory.WantedByOther(card.Bit);
    }

    /// <summary>
    /// How much a beginner likes a loose card. They hope for runs, above all of face cards, then for sets, and see no use in a high card that
    /// goes with none of the other loose ones. They keep aces and twos, which do no harm, and like high cards less with each turn.
    /// </summary>
    double AttachmentTo(Card card, ulong others)
    {
        var bit = card.Bit;
        var liking = card.Rank <= Rank.Two ? 30
            : IsNearRun(bit, others) ? 3 * card.Points
            : (others & RankOf(bit)) != 0 ? 0
            : -card.Points;
        return liking - Worry * Memory.Turns * card.Points + Whim * Random.NextDouble();
    }

    /// <summary>
    /// Whether a beginner hopes for a run with the card and another one. They give up once a card that would complete it has gone, even if
    /// they have overlooked it themselves.
    /// </summary>
    bool IsNearRun(ulong card, ulong others)
    {
        for (var near = others & (card << 4 | card << 8 | card >> 4 | card >> 8); near != 0; near &= near - 1)
            if ((Deadwood.Completing(card | Card.Lowest(near)) & ~Memory.Unseen) == 0) return true;
        return false;
    }

    /// <summary>All four cards of the same rank.</summary>
    static ulong RankOf(ulong card) => MeldSearch.OneRank << (TrailingZeroCount(card) & ~3);

    /// <summary>What is left of a hand after the discard that leaves the least deadwood.</summary>
    /// <param name="kept">The card that may not be thrown away, or 0.</param>
    static ulong AfterDiscard(ulong hand, ulong kept)
    {
        var (best, least) = (0ul, int.MaxValue);
        for (var cards = hand & ~kept; cards != 0; cards &= cards - 1)
        {
            var rest = hand & ~Card.Lowest(cards);
            var points = Deadwood.Of(rest);
            if (points < least) (best, least) = (rest, points);
        }
        return best;
    }
}
