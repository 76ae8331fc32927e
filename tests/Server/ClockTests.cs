using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

/// <summary>The clock of this machine was wrong for an evening, and is right again.</summary>
public sealed class ClockTests
{
    static readonly DateTimeOffset today = new(2026, 3, 4, 12, 0, 0, TimeSpan.Zero);

    [Fact]
    public async Task A_clock_without_a_battery_ends_nothing()
    {
        var options = new ServerOptions { DataFolder = Directory.CreateTempSubdirectory("gin-clock").FullName };
        var before = await Play(today, player =>
        {
            (player.Level, player.Quest.Points, player.Items["joker_gold"]) = (10, 50, 1);
            player.DailyBonus = new() { Date = today.ToUnixTimeSeconds() / World.Day, Day = 4, Granted = [new("chips", 300)] };
        });
        Assert.Equal(before, await Play(new(2015, 1, 1, 0, 5, 0, TimeSpan.Zero)));
        Assert.Equal(before, await Play(today.AddHours(1)));
        Directory.Delete(options.DataFolder, true);

        async Task<string> Play(DateTimeOffset now, Action<Player>? prepare = null)
        {
            await using var test = await TestServer.Start(options with { Time = new FakeTimeProvider(now) });
            var world = test.World;
            using var marta = await test.SignIn("marta");
            if (prepare != null) world.Turn(() => prepare(world.Players.Find("1")!));
            await marta.UserId();
            return world.Turn(() =>
            {
                var player = world.Players.Find("1")!;
                if (prepare != null)
                    world.Leagues.MatchFinished(new(player, world.Computers.All[0], world.Settings.Tables[3], "quick", true, new()));
                return $"album {player.Album!.Id}, {player.Has("joker_gold")} joker, quest {player.Quest.Points}, bonus {player.DailyBonus.Day}, "
                    + $"season {player.League.Season}";
            });
        }
    }

    [Fact]
    public async Task A_clock_that_was_a_year_ahead_takes_nothing_from_a_player()
    {
        var options = new ServerOptions
        {
            DataFolder = Directory.CreateTempSubdirectory("gin-clock").FullName,
            TokenLifetime = TimeSpan.FromDays(1000)
        };
        await Play(today);
        await Play(today.AddYears(1));
        await Play(today.AddMinutes(10));
        Directory.Delete(options.DataFolder, true);

        async Task Play(DateTimeOffset now)
        {
            await using var test = await TestServer.Start(options with { Time = new FakeTimeProvider(now) });
            var world = test.World;
            using var marta = await test.SignIn("marta");
            world.Turn(() => world.Players.Find("1")!.Level = 10);
            await marta.Ask("{me {userId}}");
            world.Turn(() =>
            {
                var player = world.Players.Find("1")!;
                var day = now.ToUnixTimeSeconds() + World.Day;
                Assert.InRange(player.Missions.EndTs, world.Now, day);
                Assert.InRange(player.Quest.EndTs, world.Now, now.AddDays(7).ToUnixTimeSeconds());
                Assert.All(player.NextBonuses.Values, next => Assert.InRange(next, 0, day));
                Assert.InRange(player.Album!.ExpireTs, world.Now, now.AddDays(world.Settings.Albums.Days).ToUnixTimeSeconds());
                Assert.InRange(world.Records.The<ClubHouse>().Until, 0, world.Now);
                var outcomes = new GameOutcomes { TrophyOutcome = new(10, 10, false) };
                world.Leagues.MatchFinished(new(player, player, world.Settings.Tables[3], "quick", true, outcomes));
                Assert.Equal(world.Settings.Leagues.SeasonAt(world.Now), world.Records.Find<LeagueGroup>(player.League.Group)!.Season);
            });
            await marta.Ask("""mutation {claimActivityBonusOfType(type:"common") {nextClaimingTsInSec}}""");
        }
    }
}
