using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

/// <summary>The clock of this machine was wrong for an evening, and is right again.</summary>
public sealed class ClockTests
{
    static readonly DateTimeOffset Today = new(2026, 3, 4, 12, 0, 0, TimeSpan.Zero);

    /// <param name="wrong">Eight hours earlier there was another day, week and season.</param>
    [Theory]
    [InlineData("2015-01-01T00:05:00Z"), InlineData("2026-03-08T17:00:00Z"), InlineData("2026-03-02T01:00:00Z")]
    [InlineData("2026-02-09T01:00:00Z"), InlineData("2025-12-09T01:00:00Z"), InlineData("2025-04-13T01:00:00Z")]
    public async Task A_clock_that_was_behind_ends_nothing(string wrong)
    {
        var monday = new DateTimeOffset(2026, 3, 9, 1, 0, 0, TimeSpan.Zero);
        var options = new ServerOptions { DataFolder = Directory.CreateTempSubdirectory("gin-clock").FullName };
        var before = await Play(monday, isFirst: true);
        Assert.Equal(before, await Play(DateTimeOffset.Parse(wrong, null)));
        Assert.Equal(before, await Play(monday.AddHours(1)));
        Directory.Delete(options.DataFolder, true);

        async Task<string> Play(DateTimeOffset now, bool isFirst = false)
        {
            await using var test = await TestServer.Start(options with { Time = new FakeTimeProvider(now) });
            var world = test.World;
            using var marta = await test.SignIn("marta");
            if (isFirst) world.Turn(() => world.Players.Find("1")!.Level = 10);
            await marta.UserId();
            if (isFirst) world.Turn(() => Begin(world, world.Players.Find("1")!));
            return world.Turn(() =>
            {
                world.Clubs.CatchUp();
                var player = world.Players.Find("1")!;
                var club = world.Membership.ClubOf(player)!;
                return $"album {player.Album!.Id}, {player.Has("joker_gold")} joker, mission {player.Missions.All[0]}, "
                    + $"quest {player.Quest.Points}, bonus {player.DailyBonus.Day}, league {player.League.Results.Count} "
                    + $"{world.Records.Find<LeagueGroup>(player.League.Group)!.Members.Find(member => member.Player == 1)!.Points}, "
                    + $"club {club.Find(1)!.Score} {club.Invitations.Count}";
            });
        }

        static void Begin(World world, Player player)
        {
            (player.Items["joker_gold"], player.Missions.All[0].Progress, player.Quest.Points) = (1, 1, 50);
            (player.DailyBonus.Day, player.DailyBonus.Granted) = (4, [new("chips", 300)]);
            var outcomes = new GameOutcomes { TrophyOutcome = new(10, 10, false) };
            world.Leagues.MatchFinished(new(player, player, world.Settings.Tables[3], "quick", true, outcomes));
            var club = world.Membership.Found(player, new("Marta", "", "English", ClubCard.Public, new("ruby", "shield", "heart")));
            club.Members[0].Score = 7;
            var paul = world.Players.Add("paul", world.Players.NewGuest());
            paul.Level = 10;
            world.Membership.Invite(player, paul);
        }
    }

    /// <summary>The clock could also have been ahead since the holiday, and be right now.</summary>
    [Fact]
    public async Task A_clock_that_was_put_back_to_a_day_in_the_holiday_takes_no_cards()
    {
        var options = new ServerOptions { DataFolder = Directory.CreateTempSubdirectory("gin-clock").FullName };
        await Play(0);
        var before = await Play(40, player => (player.Album!.Found, player.Items["joker_gold"]) = (["ace"], 2));
        Assert.Contains("album 2 ace, 2 jokers", before);
        foreach (var day in new[] { 33, 20, 5 })
        {
            await Play(day);
            Assert.Equal(before, await Play(40.1));
        }
        Directory.Delete(options.DataFolder, true);

        async Task<string> Play(double day, Action<Player>? act = null)
        {
            await using var test = await TestServer.Start(options with { Time = new FakeTimeProvider(Today.AddDays(day)) });
            using var marta = await test.SignIn("marta");
            test.World.Turn(() => test.World.Players.Find("1")!.Level = 10);
            await marta.UserId();
            if (act != null) test.World.Turn(() => act(test.World.Players.Find("1")!));
            await marta.UserId();
            var player = test.World.Players.Find("1")!;
            return $"album {player.Album!.Id} {string.Join(' ', player.Album.Found)}, {player.Has("joker_gold")} jokers, "
                + $"until {player.Album.ExpireTs} {player.JokersUntil.GetValueOrDefault("joker_gold")}";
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
        await Play(Today, world =>
        {
            var player = world.Players.Find("1")!;
            player.Items["joker_gold"] = 2;
            (player.DailyBonus.Day, player.DailyBonus.Granted) = (4, [new("chips", 300)]);
        });
        await Play(Today.AddYears(1), world => Assert.Equal((0, 0), Left(world)));
        await Play(Today.AddMinutes(10), world => Assert.Equal((2, 4), Left(world)));
        await Play(Today.AddDays(7));
        Directory.Delete(options.DataFolder, true);

        static (long, int) Left(World world) =>
            (world.Players.Find("1")!.Has("joker_gold"), world.Players.Find("1")!.DailyBonus.Day);

        async Task Play(DateTimeOffset now, Action<World>? look = null)
        {
            await using var test = await TestServer.Start(options with { Time = new FakeTimeProvider(now) });
            var world = test.World;
            using var marta = await test.SignIn("marta");
            world.Turn(() => world.Players.Find("1")!.Level = 10);
            await marta.Ask("{me {userId}}");
            if (look != null) world.Turn(() => look(world));
            await marta.Ask("{me {userId}}");
            world.Turn(() =>
            {
                var player = world.Players.Find("1")!;
                var day = now.ToUnixTimeSeconds() + World.Day;
                Assert.InRange(player.Missions.EndTs, world.Now, day);
                Assert.InRange(player.Quest.EndTs, world.Now, now.AddDays(7).ToUnixTimeSeconds());
                Assert.All(player.NextBonuses.Values, next => Assert.InRange(next, 0, day));
                Assert.InRange(player.Album!.ExpireTs, world.Now, now.AddDays(world.Settings.Albums.Days).ToUnixTimeSeconds());
                Assert.Equal(now.Year == Today.Year ? 1 : 2, player.Album.Id);
                Assert.InRange(world.Records.The<ClubHouse>().Until, 0, world.Now);
                var outcomes = new GameOutcomes { TrophyOutcome = new(10, 10, false) };
                world.Leagues.MatchFinished(new(player, player, world.Settings.Tables[3], "quick", true, outcomes));
                Assert.Equal(world.Settings.Leagues.SeasonAt(world.Now), world.Records.Find<LeagueGroup>(player.League.Group)!.Season);
            });
            await marta.Ask("""mutation {claimActivityBonusOfType(type:"common") {nextClaimingTsInSec}}""");
        }
    }
}
