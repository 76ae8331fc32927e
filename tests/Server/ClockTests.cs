using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

/// <summary>The clock of this machine was wrong for an evening and is right again, or it changes with the season.</summary>
public sealed class ClockTests
{
    static readonly DateTimeOffset Today = new(2026, 3, 4, 12, 0, 0, TimeSpan.Zero);

    [Fact]
    public async Task A_machine_that_has_forgotten_the_time_ends_nothing()
    {
        var monday = new DateTimeOffset(2026, 3, 9, 1, 0, 0, TimeSpan.Zero);
        var options = new ServerOptions { DataFolder = Directory.CreateTempSubdirectory("gin-clock").FullName };
        var before = await Play(monday, isFirst: true);
        Assert.Equal(before, await Play(new(2015, 1, 1, 0, 5, 0, TimeSpan.Zero)));
        Assert.Equal(before, await Play(monday.AddHours(1)));
        Directory.Delete(options.DataFolder, true);

        async Task<string> Play(DateTimeOffset now, bool isFirst = false)
        {
            await using var test = await TestServer.Start(options with { Time = new FakeTimeProvider(now) });
            var world = test.World;
            using var marta = await test.SignIn("marta");
            if (isFirst) world.Transact(() => world.Players.Find("1")!.Level = 10);
            await marta.UserId();
            if (isFirst) world.Transact(() => Begin(world, world.Players.Find("1")!));
            return world.Transact(() =>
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
            player.Items["joker_gold"] = player.Missions.All[0].Progress = 1;
            player.Quest.Points = 50;
            (player.DailyBonus.Day, player.DailyBonus.Granted) = (4, [new("chips", 300)]);
            world.WinTrophies(player, 10);
            world.Membership.Found(player, new("Marta", "", "English", ClubCard.Public, new("ruby", "shield", "heart")));
            var paul = world.Players.Add("paul", world.Players.NewGuest());
            paul.Level = 10;
            world.Membership.Invite(player, paul);
        }
    }

    /// <summary>Both entered their league on an evening when the clock was a week ahead. Paul only comes back in that season.</summary>
    [Fact]
    public async Task Nobody_stays_in_a_league_that_is_over()
    {
        var time = new FakeTimeProvider(Today.AddDays(7));
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(1000) });
        var world = test.World;
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        foreach (var id in new[] { await marta.UserId(), await paul.UserId() })
            world.Transact(() =>
            {
                var player = world.Players.Find(id)!;
                player.Level = 10;
                world.WinTrophies(player, 10);
            });
        for (var day = 0; day <= 7; day++)
        {
            time.AdjustTime(Today.AddDays(day));
            await marta.UserId();
        }
        await paul.UserId();
        Assert.Equal(world.Settings.Leagues.SeasonAt(world.Now), world.Leagues.GroupOf(world.Players.Find("2")!)!.Season);
    }

    [Fact]
    public async Task Nobody_waits_because_a_clock_was_a_year_ahead()
    {
        var options = new ServerOptions
        {
            DataFolder = Directory.CreateTempSubdirectory("gin-clock").FullName,
            TokenLifetime = TimeSpan.FromDays(1000)
        };
        await Play(Today);
        await Play(Today.AddYears(1));
        await Play(Today.AddMinutes(10));
        await Play(Today.AddDays(7));
        Directory.Delete(options.DataFolder, true);

        async Task Play(DateTimeOffset now)
        {
            await using var test = await TestServer.Start(options with { Time = new FakeTimeProvider(now) });
            var world = test.World;
            using var marta = await test.SignIn("marta");
            world.Transact(() => world.Players.Find("1")!.Level = 10);
            await marta.Ask("{me {userId}}");
            world.Transact(() =>
            {
                var player = world.Players.Find("1")!;
                var day = now.ToUnixTimeSeconds() + World.Day;
                Assert.InRange(player.Missions.EndTs, world.Now, day);
                Assert.InRange(player.Quest.EndTs, world.Now, now.AddDays(7).ToUnixTimeSeconds());
                Assert.All(player.NextBonuses.Values, next => Assert.InRange(next, 0, day));
                Assert.InRange(player.Album!.ExpireTs, world.Now, now.AddDays(world.Settings.Albums.Days).ToUnixTimeSeconds());
                Assert.InRange(world.Records.The<ClubHouse>().Until, 0, world.Now);
                world.WinTrophies(player, 10);
                Assert.Equal(world.Settings.Leagues.SeasonAt(world.Now), world.Records.Find<LeagueGroup>(player.League.Group)!.Season);
            });
            await marta.Ask("""mutation {claimActivityBonusOfType(type:"common") {nextClaimingTsInSec}}""");
        }
    }

    /// <summary>In Sydney, summer time ends on the first Sunday in April, and begins on the first one in October.</summary>
    [Theory]
    [InlineData("2026-04-05T00:00+11:00", "2026-04-06T00:00+10:00"), InlineData("2026-10-04T00:00+10:00", "2026-10-05T00:00+11:00")]
    public async Task A_day_lasts_from_midnight_to_midnight_even_when_the_clocks_change(string begin, string end)
    {
        var (night, zone) = (new DateTime(1, 1, 1, 2, 0, 0), TimeSpan.FromHours(10));
        var summer = TimeZoneInfo.AdjustmentRule.CreateAdjustmentRule(DateTime.MinValue, DateTime.MaxValue.Date, TimeSpan.FromHours(1),
            TimeZoneInfo.TransitionTime.CreateFloatingDateRule(night, 10, 1, DayOfWeek.Sunday),
            TimeZoneInfo.TransitionTime.CreateFloatingDateRule(night.AddHours(1), 4, 1, DayOfWeek.Sunday));
        var time = new FakeTimeProvider(DateTimeOffset.Parse(begin));
        time.SetLocalTimeZone(TimeZoneInfo.CreateCustomTimeZone("Sydney", zone, null, null, null, [summer]));
        await using var test = await TestServer.Start(new() { Time = time });
        var (world, today) = (test.World, test.World.Today);
        Assert.Equal((DateTimeOffset.Parse(begin), DateTimeOffset.Parse(end)),
            (DateTimeOffset.FromUnixTimeSeconds(world.BeginOf(today)), DateTimeOffset.FromUnixTimeSeconds(world.BeginOf(today + 1))));
        time.Advance(DateTimeOffset.Parse(end) - DateTimeOffset.Parse(begin) - TimeSpan.FromSeconds(1));
        Assert.Equal(today, world.Today);
    }
}
