using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class MannersTests
{
    static readonly string[] Teasing = ["laugh", "wink", "angry", "sleepy"];

    /// <summary>Plays one match against a computer player on a server of its own.</summary>
    /// <param name="played">How many matches the player has behind them.</param>
    /// <param name="act">Called with all that the player is told, and with a way to talk.</param>
    static (Verdict Verdict, List<(double Time, object Message)> Heard) Play(
        string opponent, int seed, int played = 20, bool areFriends = false, Action<object?, Action<string>>? act = null)
    {
        using var world = new World(new() { Time = new FakeTimeProvider(), Seed = seed });
        return world.Transact(() =>
        {
            var player = world.Players.Add("marta", world.Players.NewGuest());
            player.MatchesPlayed = player.MatchesWon = player.WinsInARow = played;
            var computer = world.Computers.All.First(computer => computer.Name == opponent);
            if (areFriends) player.Friends.Add(computer.Id);
            var table = new JumpingTable("target", world.Settings.Rules["target"], world.Settings.Waits, seed);
            table.Seat(0, (match, random) => new CardSharp(match, 0, random, table, [1, 1], skill: 0.7));
            table.Seat(1, (match, _) => world.Computers.Seat(computer, player, match, 1, table));
            var (heard, play) = (new List<(double, object)>(), table.Players[0]);
            table.Players[0] = (key, message) =>
            {
                if (message != null) heard.Add((table.Time, message));
                play(key, message);
                act?.Invoke(message, sticker => table.Match.Chat(0, sticker));
            };
            return (table.Play(), heard);
        });
    }

    static IEnumerable<string> SaidBy(int seat, List<(double, object Message)> heard) =>
        heard.Select(entry => entry.Message).OfType<ChatMessage>().Where(said => said.SrcUserIndex == seat).Select(said => said.Message);

    [Fact]
    public void Opponents_talk_now_and_then_but_never_in_the_players_turn_and_they_tease_no_beginners()
    {
        var said = new List<string>();
        foreach (var opponent in new[] { "Rosalind", "Casper", "Kofi", "Magnus", "Tomasz" })
            for (var seed = 0; seed < 20; seed++)
            {
                var isBeginner = seed % 2 == 0;
                var heard = Play(opponent, seed, played: isBeginner ? 5 : 20).Heard;
                var stickers = SaidBy(1, heard).ToArray();
                Assert.InRange(stickers.Length, 0, 2);
                if (isBeginner) Assert.Empty(stickers.Intersect(Teasing));
                said.AddRange(stickers);
                foreach (var (i, (_, message)) in heard.Index())
                    if (message is ChatMessage) Assert.True(heard[i - 1].Message is DrawRequest { Responder: 1 } or RoundEnded);
            }
        Assert.InRange(said.Count, 50, 150);
        Assert.InRange(said.Distinct().Count(), 7, 15);
    }

    [Fact]
    public void Whatever_players_say_the_same_cards_are_played_and_whoever_is_told_to_hurry_apologises_and_does()
    {
        var (quiet, loud) = (Play("Bo", 3, areFriends: true), Play("Bo", 3, areFriends: true, act: (message, say) =>
        {
            if (message is RoundSetup) say("hurry");
        }));
        Assert.Equal(Moves(quiet.Heard), Moves(loud.Heard));
        Assert.Contains("oops", SaidBy(1, loud.Heard));
        Assert.InRange(loud.Heard[^1].Time / quiet.Heard[^1].Time, 0.5, 0.9);

        static string[] Moves(List<(double, object Message)> heard) =>
            [.. heard.Select(entry => entry.Message).OfType<DiscardResponse>().Select(move => $"{move.Responder} {move.DiscardedCard}")];
    }

    [Fact]
    public void Grumpy_players_often_leave_a_match_that_is_lost_but_no_friends_and_no_beginners()
    {
        Assert.InRange(Left(), 2, 20);
        Assert.Equal((0, 0), (Left(areFriends: true), Left(played: 5)));

        static int Left(int played = 20, bool areFriends = false) => Enumerable.Range(0, 40)
            .Count(seed => Play("Magnus", seed, played, areFriends).Verdict is { Winner: 0 } verdict && verdict.Scores[0] < 100);
    }
}
