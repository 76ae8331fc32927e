namespace GinRummy.Game.Tests;

public class CardTests
{
    const string Message = """
        {"eventName":"roundSetup","value":{"sortings":[
          [{"type":"SET","cards":[{"rank":"SEVEN","suit":"CLUBS"},{"rank":"SEVEN","suit":"HEARTS"}]},
           {"type":"DEADWOOD_RANK","cards":[{"rank":"ACE","suit":"SPADES"}]},
           {"type":"SEQUENCE","cards":[{"rank":"TWO","suit":"CLUBS"}]},
           {"type":"DEADWOOD","cards":[{"rank":"KING","suit":"DIAMONDS"}]}],
          [{"type":"SET","cards":[]}], 5]}}
        """;

    static Card Of(CardRank rank, CardSuit suit) => new(rank, suit);

    [Fact]
    public void The_servers_words_are_read_in_any_case_and_strange_ones_are_unknown()
    {
        Assert.Equal((CardRank.Queen, CardSuit.Clubs), (CardHelper.ToRank("queen"), CardHelper.ToSuit("Clubs")));
        Assert.All(["10", " ACE", "UNKNOWN", "", null], text => Assert.Equal(CardRank.Unknown, CardHelper.ToRank(text)));
        Assert.Equal(RoundResult.BigGin, RoundResultHelper.ToRoundResult("big_gin"));
        Assert.Equal(RoundResult.Unknown, RoundResultHelper.ToRoundResult("BIGGIN"));
        Assert.Equal(("DEADWOOD_RANK", "", "TEN"),
            (MeldHelper.Stringify(MeldType.DeadwoodRank), CardHelper.Stringify(CardSuit.Unknown), CardHelper.Stringify(CardRank.Ten)));
    }

    [Fact]
    public void Cards_sort_by_rank_then_suit_and_count_ten_at_most()
    {
        List<Card> cards = [Of(CardRank.King, CardSuit.Hearts), Of(CardRank.Two, CardSuit.Clubs), Of(CardRank.Ace, CardSuit.Spades), Of(CardRank.Two, CardSuit.Diamonds)];
        cards.Sort(CardHelper.SortCards);
        Assert.Equal("Card(Spades Ace) Card(Diamonds Two) Card(Clubs Two) Card(Hearts King)", string.Join(' ', cards));
        Assert.Equal([1, 10, 10, 10, 0], new[] { CardRank.Ace, CardRank.Ten, CardRank.Jack, CardRank.King, CardRank.Unknown }.Select(CardHelper.ToDeadwoodValue));
    }

    [Fact]
    public void Only_the_first_sorting_of_a_hand_counts()
    {
        var sortings = GameServerSortingsHelper.ToSortings(Message);
        var hand = SortedHand.From(sortings);
        Assert.Equal([2, 1], hand.melds.Select(meld => meld.Count));
        Assert.Equal([Of(CardRank.Ace, CardSuit.Spades)], hand.deadwood);
        Assert.Equal([Of(CardRank.King, CardSuit.Diamonds)], SortedHand.From(sortings, MeldType.Deadwood).deadwood);
        Assert.Equal([CardRank.Ace, CardRank.Seven, CardRank.Seven, CardRank.Two], hand.cards.Select(card => card.rank));
        Assert.Equal((3, null), (sortings!.Length, sortings[2]));
        Assert.All(["", "no json", "[]", """{"value":{}}""", """{"value":{"sortings":{}}}"""], text => Assert.Null(GameServerSortingsHelper.ToSortings(text)));
        Assert.Empty(SortedHand.From(null).cards);
    }

    [Theory]
    [InlineData(1, "KNOCK", true), InlineData(1, "UNDERCUT", false), InlineData(0, "GIN", false), InlineData(0, "UNDERCUT", true)]
    public void The_knocker_wins_unless_undercut(int knocker, string result, bool isWon)
    {
        var response = new DiscardResponseValue { responder = knocker, result = result, score = [12, 0], total = [40, 75] };
        var data = KnockDataHelper.CreateKnockData(response, localPlayerIndex: 1, playerScore: 75, opponentScore: 28, new());
        Assert.Equal((isWon ? Player.LocalPlayer : Player.Opponent, 12), (data.winner, data.winnerRoundScore));
        Assert.Equal(isWon ? (75, 75) : (28, 40), (data.winnerOldScore, data.winnerGameScore));
    }

    [Fact]
    public void A_hand_fills_its_place_with_ten_cards_or_eleven()
    {
        var straight = HandLayout.Straight(new(1000, 40), new(100, 140), 1, 0.9f);
        Assert.Equal((56, 944), (straight.Deadwood.GetPosition(0).X, straight.Deadwood.GetPosition(9).X));
        straight.Deadwood.SetTotalCards(11);
        Assert.Equal(56 + 88.8f, straight.Deadwood.GetPosition(1).X, 0.01f);
        Assert.Equal(944, straight.Deadwood.GetPosition(10).X, 0.01f);
        Assert.Equal((-5.2f, 0.9f), (MathF.Round(straight.Melds.GetPosition(3).Y, 2), straight.Melds.GetPosition(3).Scale));

        var arch = HandLayout.Arch(new Curve((0, 0), (0.5f, 1), (1, 0)), new(1000, 200), new(100, 140), 1, 1).Deadwood;
        var (first, last) = (arch.GetPosition(0), arch.GetPosition(9));
        Assert.Equal(1000, first.X + last.X, 0.01f);
        Assert.Equal(first.Y, last.Y, 0.01f);
        Assert.True(first.Rotation > 0);
        Assert.Equal(-first.Rotation, last.Rotation, 0.01f);
    }
}
