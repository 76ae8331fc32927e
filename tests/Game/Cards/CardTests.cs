namespace GinRummy.Game.Tests;

public class CardTests
{
    const string Sortings = """
        [[{"type":"SET","cards":[{"rank":"SEVEN","suit":"CLUBS"},{"rank":"SEVEN","suit":"HEARTS"}]},
          {"type":"DEADWOOD_RANK","cards":[{"rank":"ACE","suit":"SPADES"}]},
          {"type":"SEQUENCE","cards":[{"rank":"TWO","suit":"CLUBS"}]},
          {"type":"DEADWOOD","cards":[{"rank":"KING","suit":"DIAMONDS"}]},
          {"type":"SET"}, {"type":"PAIR","cards":[{"rank":"TEN","suit":"CLUBS"}]}],
         [{"type":"SET","cards":[{"rank":"NINE","suit":"CLUBS"}]}]]
        """;

    static Card Of(CardRank rank, CardSuit suit) => new(rank, suit);

    [Fact]
    public void The_servers_words_are_read_in_upper_or_lower_case_and_other_words_are_unknown()
    {
        Assert.Equal(Of(CardRank.Queen, CardSuit.Clubs), Json.Read<Card>("""{"rank":"queen","suit":"Clubs"}"""));
        Assert.All(["10", " ACE", "UNKNOWN", ""],
            text => Assert.Equal(Of(CardRank.Unknown, CardSuit.Hearts), Json.Read<Card>($$"""{"rank":"{{text}}","suit":"HEARTS"}""")));
        Assert.Equal(Of(CardRank.Unknown, CardSuit.Unknown), Json.Read<Card>("""{"rank":null}"""));
        Assert.Equal(RoundResult.BigGin, Json.Read<DiscardResponseValue>("""{"result":"BIG_GIN"}""")!.result);
    }

    [Fact]
    public void Cards_count_for_ten_at_most() =>
        Assert.Equal([1, 10, 10, 10, 0],
            new[] { CardRank.Ace, CardRank.Ten, CardRank.Jack, CardRank.King, CardRank.Unknown }.Select(
                rank => Of(rank, CardSuit.Clubs).points));

    [Fact]
    public void Only_the_first_sorting_of_a_hand_counts()
    {
        var sortings = Json.Read<Meld[][]>(Sortings);
        var hand = SortedHand.From(sortings);
        Assert.Equal([2, 1, 0], hand.melds.Select(meld => meld.Count));
        Assert.Equal([Of(CardRank.Ace, CardSuit.Spades)], hand.deadwood);
        Assert.Equal([Of(CardRank.King, CardSuit.Diamonds)], SortedHand.From(sortings![0], MeldType.Deadwood).deadwood);
        Assert.Equal([CardRank.Ace, CardRank.Seven, CardRank.Seven, CardRank.Two], hand.cards.Select(card => card.rank));
        Assert.Empty(SortedHand.From(sortings: null).cards);
    }

    [Theory]
    [InlineData(1, "Knock", true), InlineData(1, "Undercut", false), InlineData(0, "Gin", false), InlineData(0, "Undercut", true)]
    public void The_knocker_wins_unless_undercut(int knocker, string result, bool isWon)
    {
        var response =
            new DiscardResponseValue { responder = knocker, result = Enum.Parse<RoundResult>(result), score = [12, 0], total = [40, 75] };
        var data = KnockData.From(response, localPlayerIndex: 1, playerScore: 75, opponentScore: 28, new());
        Assert.Equal((isWon ? Player.LocalPlayer : Player.Opponent, 12), (data.winner, data.winnerRoundScore));
        Assert.Equal(isWon ? (75, 75) : (28, 40), (data.winnerOldScore, data.winnerGameScore));
    }

    [Fact]
    public void A_hand_fills_its_area_with_ten_or_eleven_cards()
    {
        using var test = new TestStage();
        var hand = test.Canvas.Add("Hand").Size(1000, 40);
        var straight = HandLayout.Straight(hand, new(100, 140), 1, 0.9f);
        Assert.Equal((56, 944), (straight.Deadwood.GetPosition(0).X, straight.Deadwood.GetPosition(9).X));
        straight.Deadwood.SetTotalCards(11);
        Assert.Equal(56 + 88.8f, straight.Deadwood.GetPosition(1).X, 0.01f);
        Assert.Equal(944, straight.Deadwood.GetPosition(10).X, 0.01f);
        Assert.Equal((-5.2f, 0.9f), (MathF.Round(straight.Melds.GetPosition(3).Y, 2), straight.Melds.GetPosition(3).Scale));

        var arch = HandLayout.Arch(new Curve((0, 0), (0.5f, 1), (1, 0)), hand, new(100, 140), 1, 1).Deadwood;
        var (first, last) = (arch.GetPosition(0), arch.GetPosition(9));
        Assert.Equal(1000, first.X + last.X, 0.01f);
        Assert.Equal(first.Y, last.Y, 0.01f);
        Assert.True(first.Rotation > 0);
        Assert.Equal(-first.Rotation, last.Rotation, 0.01f);
    }

    [Fact]
    public void An_animation_waits_for_the_one_before_it_unless_that_is_asynchronous()
    {
        using var test = new TestStage();
        var runner = new CardAnimationRunnerService(test.Canvas);
        var log = new List<string>();
        runner.onAnimationsDone.AddListener(() => log.Add("done"));
        test.Stage.Post(() =>
        {
            runner.Run(() => Show("draw", 0.2f));
            runner.RunAsync(() => Show("glow", 1));
            runner.Run(() => Show("discard", 0.2f));
        });
        test.Play(0.5);
        Assert.Equal(["draw", "discard", "done"], log);
        test.Play(1);
        Assert.Equal("glow", log[^1]);

        async Task Show(string name, float seconds)
        {
            await runner.Wait(seconds);
            log.Add(name);
        }
    }
}
