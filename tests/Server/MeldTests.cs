namespace GinRummy.Server.Tests;

public class MeldTests
{
    [Theory]
    [InlineData("2♠ 3♦ 4♥ 7♦ 7♥ 7♣ 9♠ T♠ J♠ Q♠", "777 9TJQ", 9)]
    [InlineData("A♠ 2♠ 3♠ 3♦ 3♥ 4♠ 5♠ K♣ K♦ Q♠", "A2345", 36)] // The set would cost more than it saves.
    [InlineData("A♠ 2♠ 3♠ 4♠ 4♦ 4♥ 9♣ 9♦ 9♥ 9♠", "A23 444 9999", 0)]
    [InlineData("Q♠ K♠ A♠ 2♦ 4♦ 6♦ 8♦ T♦ Q♦ 9♣", "", 70)] // No run goes round the corner.
    [InlineData("5♦ 6♦ 7♦ 8♦ 9♦ T♦ A♠ A♥ A♣ 2♣", "AAA 56789T", 2)] // One long run, not two short ones.
    public void Sorts_a_hand(string cards, string melds, int points)
    {
        var hand = Hand(cards);
        var sorted = Arrangement.Of(hand);
        Assert.Equal((melds, points), (Ranks(sorted), sorted.Points));
        Assert.Equal(hand.Order(), sorted.Melds.SelectMany(meld => meld.Cards).Concat(sorted.Deadwood).Order());
    }

    [Theory]
    [InlineData("A♠ 2♠ 3♠ 5♦ 6♦ 7♦ 8♦ 9♣ 9♦ 9♥ 9♠", null, Ending.BigGin, null)]
    [InlineData("A♠ 2♠ 3♠ 5♦ 6♦ 7♦ 9♣ 9♦ 9♥ 9♠ K♠", null, Ending.Gin, "K♠")]
    [InlineData("A♠ 2♠ 3♠ 5♦ 6♦ 7♦ 9♣ 9♦ 9♥ 9♠ 4♣", "4♣", Ending.Knock, "9♠")] // The 4 was just taken and has to stay.
    [InlineData("A♠ 2♠ 3♠ 5♦ 6♦ 7♦ 9♣ 9♦ T♣ 4♣ 2♥", null, Ending.None, "T♣")]
    public void Knows_how_a_round_may_end(string cards, string? taken, Ending ending, string? discard)
    {
        var sorted = Arrangement.Of(Hand(cards), taken == null ? null : Hand(taken)[0]);
        Assert.Equal((ending, discard), (sorted.EndingWithin(10), sorted.Discard?.ToString()));
    }

    [Fact]
    public void A_knocker_shows_melds_where_the_other_player_can_lay_off_little()
    {
        var hand = Hand("7♦ 8♦ 9♦ T♦ 7♠ 7♥ 7♣ A♠ A♥ 2♣");
        // A 6 fits only the longer run. That helps the player before the knock, and the other one after it.
        Assert.Equal(("789T 777", "7777 89T"), (Ranks(Arrangement.Of(hand)), Ranks(Arrangement.Of(hand, laysOpen: true))));
    }

    [Fact]
    public void A_long_run_is_laid_open_in_one_piece()
    {
        var knocker = Arrangement.Of(Hand("A♦ 2♦ 3♦ 7♠ 7♥ 7♣ 9♥ T♥ J♥ A♥ Q♣"));
        var showdown = new Showdown(knocker, Hand("A♣ 2♠ 3♠ 3♥ 4♦ 5♦ 6♦ 7♦ 8♦ 9♦"));
        Assert.Equal((1, 8), (showdown.OthersMelds.Count, showdown.Points));
    }

    [Fact]
    public void Melds_lie_open_as_they_were_held_if_others_save_no_more()
    {
        var knocker = Arrangement.Of(Hand("A♦ 2♦ 3♦ 4♠ 5♠ 6♠ 7♦ 7♥ 7♣ A♥ K♣"));
        var hand = Hand("8♦ 8♣ 9♠ T♣ J♦ J♣ Q♠ Q♥ Q♣ K♦");
        Meld[] ways = [new(MeldKind.Set, Hand("Q♠ Q♥ Q♣")), new(MeldKind.Sequence, Hand("T♣ J♣ Q♣"))];
        Assert.All(ways, held => Assert.Equal(held.Cards, new Showdown(knocker, hand, [held]).OthersMelds.Single().Cards));
    }

    /// <summary>
    /// Compares with a plain search through all subsets, with few ranks and suits, so that many melds compete for the cards.
    /// </summary>
    [Fact]
    public void No_other_arrangement_is_better()
    {
        var random = new Random(7);
        for (var round = 0; round < 300; round++)
        {
            var deck = Card.Deck.Where(card => (int)card.Rank < 4 + round % 10).ToArray();
            random.Shuffle(deck);
            var hand = deck[..(10 + round % 2)];
            var taken = hand[0];
            var sorted = Arrangement.Of(hand, taken);
            Assert.All(sorted.Melds, meld => Assert.True(IsMeld(meld.Cards)));
            var least = LeastPoints(hand);
            if (hand.Length == 11 && least > 0)
            {
                Assert.NotEqual(taken, sorted.Discard);
                least = hand[1..].Min(card => LeastPoints([.. hand.Where(other => other != card)]));
            }
            Assert.Equal(least, sorted.Points);
        }
    }

    /// <summary>Compares with all other ways to keep melds and to lay off what is left, card by card.</summary>
    [Fact]
    public void Nobody_could_have_laid_off_more()
    {
        var random = new Random(7);
        for (var round = 0; round < 300; round++)
        {
            var deck = Card.Deck.Where(card => (int)card.Rank < 6 + round % 8).ToArray();
            random.Shuffle(deck);
            var (knocker, other) = (Arrangement.Of(deck[..11], laysOpen: true), deck[11..21]);
            if (knocker.EndingWithin(100) != Ending.Knock) continue;
            var least = LeastPoints(other, [.. knocker.Melds.Select(meld => meld.Cards)]);
            Assert.Equal(Math.Abs(least - knocker.Points), new Showdown(knocker, other, Arrangement.Of(other).Melds).Points);
        }
    }

    /// <param name="table">The melds on which cards can be laid off.</param>
    static int LeastPoints(Card[] hand, params IReadOnlyList<Card>[] table)
    {
        var melds = Enumerable.Range(0, 1 << hand.Length).Where(subset => IsMeld(Pick(hand, subset))).ToArray();
        return Least(0, 0);

        int Least(int used, int first)
        {
            var least = Left(Pick(hand, ~used), table);
            for (var i = first; i < melds.Length; i++)
                if ((melds[i] & used) == 0) least = Math.Min(least, Least(used | melds[i], i + 1));
            return least;
        }
    }

    static int Left(Card[] loose, IReadOnlyList<Card>[] table) => (
        from card in loose
        from meld in table
        where IsMeld([.. meld, card])
        select Left([.. loose.Where(other => other != card)], [.. table.Select(other => other == meld ? [.. meld, card] : other)]))
        .Append(loose.Sum(card => card.Points)).Min();

    static Card[] Pick(Card[] hand, int subset) => [.. hand.Where((_, i) => (subset >> i & 1) == 1)];

    static bool IsMeld(IReadOnlyList<Card> cards)
    {
        var sorted = cards.Order().ToArray();
        return sorted.Length >= 3
            && (sorted.All(card => card.Rank == sorted[0].Rank)
                || sorted.Index().All(item => item.Item.Suit == sorted[0].Suit && item.Item.Rank == sorted[0].Rank + item.Index));
    }

    static string Ranks(Arrangement sorted) =>
        string.Join(' ', sorted.Melds.Select(meld => string.Concat(meld.Cards.Select(card => card.ToString()[0]))));

    static Card[] Hand(string cards) => [.. cards.Split(' ').Select(text => Card.Deck.Single(card => card.ToString() == text))];
}
