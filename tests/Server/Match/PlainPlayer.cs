namespace GinRummy.Server.Tests;

/// <summary>
/// An average player, to measure others by: takes a card if it makes a meld, throws away the highest that leads to none, and knocks with
/// seven or less.
/// </summary>
sealed class PlainPlayer(Match match, int seat, Random random, ITable table) : Opponent(match, seat, random, table, [1, 2])
{
    protected override string ChooseDraw(string[] options, out double doubt)
    {
        doubt = 0;
        if (!options.Contains(Move.Pile)) return options[0];
        var taken = MeldSearch.CardsOf(Memory.Top)[0];
        var sorted = Arrangement.Of([.. MeldSearch.CardsOf(Memory.Hand), taken], taken);
        return sorted.Points < Deadwood.Of(Memory.Hand) && !sorted.Deadwood.Contains(taken)
            ? Move.Pile : options.First(option => option != Move.Pile);
    }

    protected override Card? ChooseDiscard(Card? open, Arrangement sorted, bool canKnock, out double doubt)
    {
        doubt = 0;
        if (canKnock && sorted.Points <= Math.Min(Limit, 7)) return null;
        var cards = sorted.Deadwood.Where(card => card != open).ToArray();
        if (cards.Length == 0) return MeldSearch.CardsOf(Memory.Hand).Where(card => card != open).Max();
        return cards.Where(card => !cards.Any(other => other != card && Fit(card, other))).DefaultIfEmpty(cards.Max()).Max();
    }

    static bool Fit(Card one, Card other) => one.Rank == other.Rank || (one.Suit == other.Suit && Math.Abs(one.Rank - other.Rank) == 1);
}
