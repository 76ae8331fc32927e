using System.Text.RegularExpressions;

namespace GinRummy.Server.Tests;

public sealed class MatchTests
{
    static readonly Settings Settings =
        new SettingsFiles(Path.Combine(AppContext.BaseDirectory, "assets", "server"), null).Read<Settings>("settings");

    /// <summary>bench/Matches plays ten thousand more.</summary>
    [Theory]
    [InlineData("target"), InlineData("quick"), InlineData("oklahoma")]
    public void Matches_between_computer_players_keep_to_the_rules(string variant)
    {
        for (var seed = 0; seed < 15; seed++)
        {
            var table = new JumpingTable(variant, Settings.Rules[variant], Settings.Waits, seed);
            table.Seat(0, (match, random) => new CardSharp(match, 0, random, table, Settings.Waits.Thinking, skill: 0.9));
            table.Seat(1, (match, random) => new CardSharp(match, 1, random, table, Settings.Waits.Thinking, skill: 0.1));
            var referee = new Referee(table, Settings.Rules[variant]);
            referee.CheckEnd(table.Play(referee.CheckCards));
        }
    }

    [Fact]
    public void Players_who_run_out_of_time_with_a_big_gin_keep_a_gin()
    {
        var table = Deal("A♠ 2♠ 3♠ 4♠ 5♦ 6♦ 7♦ J♣ Q♣ K♣", new(Rank.Eight, Suit.Diamonds));
        var match = table.Match;
        DrawFromStock(match);
        table.Pass(Settings.Waits.ShownTurn);
        match.TimeOut(0);
        Assert.Equal((10, 0), (match.Cards[0].Count, Arrangement.Of(match.Cards[0]).Points));
    }

    [Fact]
    public void A_drawn_card_breaks_up_no_meld_for_another_one_that_is_worth_the_same()
    {
        var table = Deal("J♦ J♣ 3♣ 4♣ 5♣ 6♣ 7♣ Q♦ Q♠ Q♣", new(Rank.King, Suit.Clubs));
        Group[] shown = [];
        table.Players[0] = (_, message) => shown = (message as DiscardRequest)?.Sortings[0] ?? shown;
        DrawFromStock(table.Match);
        Assert.Contains(shown, group => group.Type == "SET");
    }

    [Fact]
    public void The_next_cards_wait_for_whoever_is_still_looking_at_the_end_of_a_round()
    {
        var table = Deal("A♠ 2♠ 3♠ 4♠ 5♦ 6♦ 7♦ J♣ Q♣ K♣", new(Rank.Eight, Suit.Diamonds));
        var (match, rounds) = (table.Match, 0);
        table.Players[0] = (_, message) => rounds += message is RoundSetup ? 1 : 0;
        DrawFromStock(match);
        match.Knock(0);
        match.Skip(0);
        match.Skip(0);
        Assert.Equal(1, rounds);
        match.Skip(1);
        table.Pass(2 * Settings.Waits.Result);
        Assert.Equal(2, rounds);
    }

    [Fact]
    public void A_card_from_the_discard_pile_does_not_go_back_there_in_the_same_turn()
    {
        var match = Deal("", new(Rank.Eight, Suit.Diamonds)).Match;
        match.Ready(0);
        match.Ready(1);
        match.Draw(0, Move.Pile);
        match.Discard(0, match.Cards[0][^1]);
        Assert.Equal(11, match.Cards[0].Count);
        match.Discard(0, match.Cards[0][0]);
        Assert.Equal(10, match.Cards[0].Count);
    }

    /// <param name="first">The card that the player draws first from the stock.</param>
    static JumpingTable Deal(string hand, Card first) => new("target", Settings.Rules["target"], Settings.Waits, 0,
        new StackedDeck([.. Card.Deck.Where(card => hand.Contains($"{card}"))], first));

    /// <summary>Nobody wants the open card.</summary>
    static void DrawFromStock(Match match)
    {
        match.Ready(0);
        match.Ready(1);
        match.Draw(0, Move.Pass);
        match.Draw(1, Move.Pass);
        match.Draw(0, Move.Stock);
    }

    [Fact]
    public void Whoever_runs_out_of_time_once_loses_no_other_turn_if_a_bad_connection_says_it_twice()
    {
        var table = new JumpingTable("target", Settings.Rules["target"], Settings.Waits, 0, new StackedDeck([], new(Rank.Eight, Suit.Diamonds)));
        var match = table.Match;
        match.Ready(0);
        match.Ready(1);
        // The player's clock is a moment ahead.
        table.Pass(Settings.Waits.ShownTurn - 0.1);
        match.TimeOut(0);
        match.Draw(1, Move.Pass);
        match.TimeOut(0);
        match.Draw(0, Move.Stock);
        Assert.Equal((false, 11), (match.IsOver, match.Cards[0].Count));
    }

    [Fact]
    public void The_help_counts_points_as_the_server_does()
    {
        var help = File.ReadAllText(Path.Combine(AppContext.BaseDirectory, "assets", "media", "help.html"));
        var (classic, quick, oklahoma) = (Settings.Rules["target"], Settings.Rules["quick"], Settings.Rules["oklahoma"]);
        Assert.All([classic, quick, oklahoma], rules => Assert.Equal(
            [rules.GinBonus, rules.BigGinBonus, rules.UndercutBonus], [.. Row("Gin"), .. Row("Big Gin"), .. Row("Undercut")]));
        Assert.Equal([classic.TargetScore, oklahoma.TargetScore], Row("Points to win"));
        Assert.Equal([classic.KnockLimit!.Value, quick.KnockLimit!.Value], Row("Most deadwood to knock"));
        Assert.Equal([oklahoma.RoundBonus], Row("Bonus for each round won"));

        int[] Row(string head) =>
            [.. Regex.Matches(Regex.Match(help, $"<th>{head}</th>.*").Value, @"\d+").Select(number => int.Parse(number.Value))];
    }

    /// <summary>Deals a hand to the first player, who also begins, and puts a card on top of the stock.</summary>
    sealed class StackedDeck(Card[] hand, Card top) : Random
    {
        readonly Card[] wanted = [.. hand, .. Card.Deck.Except([.. hand, top]), top];
        readonly List<Card> cards = [.. Card.Deck];

        public override int Next(int maxValue) => 0;

        /// <summary>Names the card that changes places with the one at an index.</summary>
        public override int Next(int index, int count)
        {
            var other = cards.IndexOf(wanted[index]);
            (cards[index], cards[other]) = (cards[other], cards[index]);
            return other;
        }
    }
}
