using static System.Numerics.BitOperations;

namespace GinRummy.Server;

/// <summary>
/// Plays well: keeps what is likely to grow, gives away what the other can't use, and knocks when the score asks for it.
/// </summary>
/// <param name="skill">From 0, who plays what comes, to 1, who misses nothing.</param>
sealed class CardSharp(Match match, int seat, Random random, ITable table, double[] thinking, double skill)
    : Opponent(match, seat, random, table, thinking)
{
    public static double Hope = 3, Fear = 8, Greed = 2, Patience = 0, Late = 8, GinTurns = 0, GinOuts = 3, GinDead = 3, TakeToKnock = 0, Slope = 4.5, Base = 40, Caution = -100;

    protected override string ChooseDraw(string[] options, out double doubt)
    {
        doubt = 0;
        if (!options.Contains(Move.Pile)) return options[0];
        var now = Worth(Memory.Hand);
        var top = Memory.Top;
        var taking = BestDiscard(Memory.Hand | top, top).Cost;
        var gain = now - taking - Greed;
        if (TakeToKnock > 0)
        {
            var least = int.MaxValue;
            for (var cards = Memory.Hand; cards != 0; cards &= cards - 1) least = Math.Min(least, Deadwood.Of((Memory.Hand | top) & ~(cards & ~(cards - 1))));
            if (least <= Limit && least < Deadwood.Of(Memory.Hand)) gain += TakeToKnock;
        }
        doubt = Math.Clamp(1 - Math.Abs(gain) / 8, 0, 1);
        return gain > 0 ? Move.Pile : options.First(option => option != Move.Pile);
    }

    protected override Card? ChooseDiscard(Card? taken, Arrangement sorted, bool canKnock, out double doubt)
    {
        doubt = 0;
        if (canKnock && Knocks(sorted)) return null;
        var (card, _, lead) = BestDiscard(Memory.Hand, taken?.Bit ?? 0);
        doubt = Math.Clamp(1 - lead / 5, 0, 1);
        return Card.At(TrailingZeroCount(card));
    }

    bool Knocks(Arrangement sorted)
    {
        if (sorted.Points == 0) return true;
        if (Memory.Turns <= GinTurns && sorted.Points <= GinDead)
        {
            var hand = Memory.Hand & ~sorted.Discard!.Value.Bit;
            var outs = 0;
            for (var missing = Deadwood.Completing(hand) & Memory.Unseen; missing != 0; missing &= missing - 1)
                if (BestLeast(hand | missing & ~(missing - 1)) == 0) outs++;
            if (outs >= GinOuts) return false;
        }
        if (sorted.Points > Math.Max(0, Base - Slope * Memory.Turns) - Caution) return false;
        return sorted.Points <= Limit - Math.Max(0, Memory.Turns - Late) * Patience;
    }

    static int BestLeast(ulong hand)
    {
        var least = int.MaxValue;
        for (var cards = hand; cards != 0; cards &= cards - 1) least = Math.Min(least, Deadwood.Of(hand & ~(cards & ~(cards - 1))));
        return least;
    }

    /// <summary>What a hand will cost by the look of it: its deadwood, less what the cards to come may save.</summary>
    double Worth(ulong hand)
    {
        var deadwood = Deadwood.Of(hand);
        var saved = 0;
        for (var missing = Deadwood.Completing(hand) & Memory.Unseen; missing != 0; missing &= missing - 1)
            saved += deadwood - Deadwood.Of(hand | missing & ~(missing - 1));
        return deadwood - Hope * saved / Math.Max(PopCount(Memory.Unseen), 10);
    }

    (ulong Card, double Cost, double Lead) BestDiscard(ulong hand, ulong taken)
    {
        var (best, cost, second) = (0ul, double.MaxValue, double.MaxValue);
        for (var cards = hand & ~taken; cards != 0; cards &= cards - 1)
        {
            var card = cards & ~(cards - 1);
            var price = Worth(hand & ~card) + skill * Fear * Memory.WantedByOther(card) + (1 - skill) * 8 * Random.NextDouble();
            if (price < cost) (best, cost, second) = (card, price, cost);
            else if (price < second) second = price;
        }
        return (best, cost, second - cost);
    }
}
