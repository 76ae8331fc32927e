namespace GinRummy.Server;

/// <summary>How a round has ended.</summary>
public enum RoundResult { Knock, Gin, BigGin, Undercut }

/// <summary>The end of a round: both hands are laid open, and the other player lays off cards on the knocker's melds.</summary>
public sealed class Showdown
{
    public RoundResult Result { get; }

    /// <summary>The difference between what both players have left. The winner gets it.</summary>
    public int Points { get; }

    public int KnockersDeadwood { get; }

    public IReadOnlyList<Meld> OthersMelds { get; }

    /// <summary>All the other player's cards in no meld of their own, those laid off included.</summary>
    public IReadOnlyList<Card> OthersLoose { get; }

    /// <summary>The knocker's melds with the cards laid off on them, in the knocker's order.</summary>
    public IReadOnlyList<Meld> Table { get; }

    /// <param name="knocker">The hand that has just drawn.</param>
    /// <param name="lying">The melds that the other player has in front of them. They are only broken up for something better.</param>
    public Showdown(Arrangement knocker, IEnumerable<Card> other, IReadOnlyList<Meld>? lying = null)
    {
        KnockersDeadwood = knocker.Points;
        var ending = knocker.EndingWithin(int.MaxValue);
        var search = new LayoffSearch(Card.Bits(other), ending == Ending.Knock ? BitsOf(knocker.Melds) : [], BitsOf(lying ?? []));
        search.Run();
        Result = ending switch
        {
            Ending.BigGin => RoundResult.BigGin,
            Ending.Gin => RoundResult.Gin,
            _ => search.Rest <= KnockersDeadwood ? RoundResult.Undercut : RoundResult.Knock,
        };
        Points = Math.Abs(search.Rest - KnockersDeadwood);
        OthersMelds = [.. search.Melds.Select(MeldSearch.ToMeld)];
        OthersLoose = MeldSearch.CardsOf(search.Loose);
        Table = ending == Ending.Knock ? [.. search.Table.Select(MeldSearch.ToMeld)] : knocker.Melds;

        static ulong[] BitsOf(IReadOnlyList<Meld> melds) => [.. melds.Select(meld => Card.Bits(meld.Cards))];
    }

    /// <summary>Tries every way to sort the hand, since a meld may save less than laying off some of its cards.</summary>
    sealed class LayoffSearch(ulong hand, ulong[] table, ulong[] lying)
    {
        readonly ulong[] melds = new ulong[3];
        int bestScore = int.MaxValue;

        public ulong[] Melds { get; private set; } = [];
        public ulong Loose { get; private set; }
        public ulong[] Table { get; private set; } = [];

        /// <summary>What counts against the player in the end.</summary>
        public int Rest { get; private set; }

        public void Run() => Try(hand, meldCount: 0, loose: 0);

        void Try(ulong rest, int meldCount, ulong loose)
        {
            if (rest == 0)
            {
                Weigh(meldCount, loose);
                return;
            }
            Span<ulong> found = stackalloc ulong[16];
            foreach (var meld in found[..MeldSearch.FindMelds(rest, found)])
            {
                melds[meldCount] = meld;
                Try(rest & ~meld, meldCount + 1, loose);
            }
            var card = Card.Lowest(rest);
            Try(rest & ~card, meldCount, loose | card);
        }

        /// <summary>
        /// Keeps this way if it is the best so far. If several are equally good, it keeps the one that lays off least, then the one with
        /// the fewest melds, and then the one that breaks up the fewest.
        /// </summary>
        void Weigh(int meldCount, ulong loose)
        {
            var (laid, left) = LayOff(loose);
            var points = Card.PointsOf(left);
            var score = ((points * 128 + Card.PointsOf(loose)) * 4 + meldCount) * 4
                + MeldSearch.CountBroken(lying, hand, melds.AsSpan(0, meldCount));
            if (score >= bestScore) return;
            (bestScore, Melds, Loose, Table, Rest) = (score, melds[..meldCount], loose, laid, points);
        }

        /// <summary>First on sequences, where one card makes room for the next.</summary>
        (ulong[] Table, ulong Left) LayOff(ulong loose)
        {
            var laid = table.ToArray();
            foreach (var i in Enumerable.Range(0, laid.Length).OrderBy(i => MeldSearch.IsSet(laid[i])))
                for (ulong cards; (cards = loose & MeldSearch.Fitting(laid[i])) != 0; loose &= ~cards) laid[i] |= cards;
            return (laid, loose);
        }
    }
}
