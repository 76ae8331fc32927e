using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class OpponentTests : IDisposable
{
    readonly World world = new(new() { Time = new FakeTimeProvider(new(2026, 3, 4, 20, 0, 0, TimeSpan.Zero)), Seed = 4 });

    /// <summary>The time spent at the tables, in seconds.</summary>
    double time;

    public void Dispose() => world.Dispose();

    /// <param name="skill">The player's skill, measured like a computer player's.</param>
    [Theory]
    [InlineData(0.3), InlineData(0.5), InlineData(0.7)]
    public void Players_win_most_of_their_first_matches_and_then_about_half(double skill) => world.Transact(() =>
    {
        var newcomers = Enumerable.Range(0, 10).SelectMany(number => Play($"newcomer {number}", 10 * number, 10, skill));
        Assert.InRange(newcomers.Count(isWon => isWon), 55, 100);
        Assert.InRange(Play("marta", 0, 200, skill)[60..].Count(isWon => isWon) / 140.0, 0.42, 0.62);
    });

    /// <returns>Which matches the player has won.</returns>
    bool[] Play(string name, int firstSeed, int matches, double skill)
    {
        var player = world.Players.Add(name, world.Players.NewGuest());
        return [.. Enumerable.Range(firstSeed, matches).Select(seed => Play(player, world.Computers.ChooseFor(player), skill, seed).Winner == 0)];
    }

    /// <param name="there">How many others are there. All the rest are playing.</param>
    /// <param name="apart">How many opponents look different from each other.</param>
    [Theory]
    [InlineData(16, 5), InlineData(7, 2), InlineData(5, 2)]
    public void A_new_match_is_one_with_somebody_else(int there, int apart) => world.Transact(() =>
    {
        var player = world.Players.Add("marta", world.Players.NewGuest());
        foreach (var computer in world.Computers.All[..there]) computer.LastMatch = world.Now;
        foreach (var computer in world.Computers.All[there..]) world.Matches.Begin(null, "quick", [new(computer.Id, null, [])]);
        var faces = new List<string>();
        for (var matches = 0; matches < 20; matches++)
        {
            var opponent = world.Computers.ChooseFor(player);
            Assert.DoesNotContain(opponent.AvatarUrl, faces.TakeLast(apart - 1));
            faces.Add(opponent.AvatarUrl);
            player.LastOpponents.Insert(0, opponent.Id);
        }
    });

    Verdict Play(Player player, Player computer, double skill, int seed, string variant = "target")
    {
        var running = world.Matches.Begin(null, variant, [new(player.Id, null, []), new(computer.Id, null, [])]);
        var table = new JumpingTable(variant, world.Settings.Rules[variant], world.Settings.Waits, seed);
        table.Seat(0, (match, random) => new CardSharp(match, 0, random, table, [1, 1], skill));
        table.Seat(1, (match, _) => world.Computers.Seat(computer, player, match, 1, table));
        var verdict = table.Play();
        world.Matches.Finish(running, verdict, []);
        time += table.Time;
        return verdict;
    }

    [Fact]
    public void Computer_players_can_be_told_apart_by_how_they_play() => world.Transact(() =>
    {
        var player = world.Players.Add("marta", world.Players.NewGuest());
        player.MatchesWon = 20;
        var (hasty, slow) = (Watch("Knock Knock"), Watch("Grandpa Joe"));
        Assert.True(slow.Seconds > 1.5 * hasty.Seconds, $"{slow.Seconds} and {hasty.Seconds} s a round");
        Assert.True(slow.Gins > 2 * hasty.Gins, $"{slow.Gins:p0} and {hasty.Gins:p0} gins");

        (double Seconds, double Gins) Watch(string name)
        {
            time = 0;
            var computer = world.Computers.All.First(computer => computer.Name == name);
            var rounds = Enumerable.Range(0, 100).SelectMany(seed => Play(player, computer, 0.4, seed).Rounds).ToArray();
            var own = rounds.Where(round => round.Winner == 1).ToArray();
            return (time / rounds.Length, own.Count(round => round.Result is RoundResult.Gin or RoundResult.BigGin) / (double)own.Length);
        }
    });

    [Fact]
    public void In_a_single_round_nobody_waits_for_a_gin() => world.Transact(() =>
    {
        var player = world.Players.Add("marta", world.Players.NewGuest());
        player.MatchesWon = 20;
        var patient = world.Computers.All.First(computer => computer.Name == "Ludovic");
        var won = Enumerable.Range(0, 40).SelectMany(seed => Play(player, patient, 0.4, seed, "quick").Rounds)
            .Where(round => round.Winner == 1).ToArray();
        Assert.InRange(won.Count(round => round.Result == RoundResult.Knock), won.Length / 2, won.Length);
    });

    /// <summary>bench/Matches watches thousands.</summary>
    [Theory]
    [InlineData(0), InlineData(0.25), InlineData(0.5), InlineData(1)]
    public void Whoever_plays_badly_still_plays_like_a_person(double skill)
    {
        var players = new List<Onlooker>();
        for (var seed = 0; seed < 60; seed++)
            Duel(world.Settings.Variants[seed % 3], seed, skill, skill, table => players.AddRange([new(table, 0), new(table, 1)]));
        var rounds = players.Sum(player => player.Rounds);
        Assert.InRange(players.Sum(player => player.Missed), 0, players.Sum(player => player.Offered) / 20);
        Assert.InRange(players.Sum(player => player.Overlooked), 0, rounds / 10);
        Assert.InRange(players.Sum(player => player.ThrownBack), 0, rounds / 50);
        Assert.InRange(players.Sum(player => player.LowThrown), 0, rounds / 10);
        Assert.InRange(players.Sum(player => player.PairsTorn), 0, rounds / 10);
        Assert.InRange(players.Sum(player => player.Fed), 0, rounds / 10);
    }

    [Theory]
    [InlineData(0, 0.4), InlineData(0.3, 0.7), InlineData(0.6, 1)]
    public void The_better_player_wins_more_often_even_against_a_patient_one(double patient, double better)
    {
        var won = Enumerable.Range(0, 200).Count(seed => Duel("target", seed, patient, better).Winner == 1);
        Assert.InRange(won, 110, 160);
    }

    [Fact]
    public void Even_beginners_keep_their_melds_together()
    {
        var (discards, mistakes) = (0, 0);
        for (var seed = 0; seed < 30; seed++)
        {
            Duel("target", seed, 0, 0, table =>
            {
                var hear = table.Players[0];
                table.Players[0] = (key, value) =>
                {
                    if (value is DiscardResponse { Responder: 0 } own)
                    {
                        var hand = Card.Bits(table.Match.Cards[0]);
                        discards++;
                        if (Deadwood.Of(hand) > Deadwood.Of(hand | own.DiscardedCard.Bit)) mistakes++;
                    }
                    hear(key, value);
                };
            });
        }
        Assert.InRange(mistakes, 0, discards / 200);
    }

    /// <param name="patient">The skill of a player who likes to wait for gin.</param>
    Verdict Duel(string variant, int seed, double patient, double other, Action<JumpingTable>? watch = null)
    {
        var table = new JumpingTable(variant, world.Settings.Rules[variant], world.Settings.Waits, seed);
        table.Seat(0, (match, random) => new CardSharp(match, 0, random, table, [1, 1], patient, patience: 0.9));
        table.Seat(1, (match, random) => new CardSharp(match, 1, random, table, [1, 1], other));
        watch?.Invoke(table);
        return table.Play();
    }
}
