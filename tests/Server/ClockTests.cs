using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

/// <summary>The clock of this machine was wrong for an evening and is right again, or it changes with the season.</summary>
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

    /// <summary>The clock could also have been ahead since the holiday, and be right now.</summary>
    [Fact]
    public async Task A_clock_that_was_put_back_to_a_day_in_the_holiday_takes_no_cards()
    {
        var options = new ServerOptions { DataFolder = Directory.CreateTempSubdirectory("gin-clock").FullName };
        await Play(0, player => player.Album!.Found = ["ace"]);
        var before = await Play(40, player => (player.Album!.Found, player.Items["joker_gold"]) = (["ace"], 2));
        Assert.Contains("album 2 ace, 2 jokers", before);
        foreach (var days in new double[][] { [33], [20], [5], [71, 73], [10, 30] })
        {
            foreach (var day in days) await Play(day);
            Assert.Equal(before, await Play(40.1));
        }
        Directory.Delete(options.DataFolder, true);

        async Task<string> Play(double day, Action<Player>? act = null)
        {
            await using var test = await TestServer.Start(options with { Time = new FakeTimeProvider(Today.AddDays(day)) });
            using var marta = await test.SignIn("marta");
            test.World.Transact(() => test.World.Players.Find("1")!.Level = 10);
            await marta.UserId();
            if (act != null) test.World.Transact(() => act(test.World.Players.Find("1")!));
            await marta.UserId();
            var player = test.World.Players.Find("1")!;
            return $"album {player.Album!.Id} {string.Join(' ', player.Album.Found)}, {player.Has("joker_gold")} jokers, "
                + $"until {player.Album.ExpireTs} {player.JokersUntil.GetValueOrDefault("joker_gold")}";
        }
    }

    /// <summary>Paul isn't there on the evenings when the clock is a month ahead.</summary>
    [Fact]
    public async Task A_clock_that_is_put_right_while_the_game_runs_takes_nothing_and_pays_nothing_twice()
    {
        var time = new FakeTimeProvider(Today);
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(1000) });
        var world = test.World;
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        var (one, other) = (world.Players.Find("1")!, world.Players.Find("2")!);
        world.Transact(() => (one.Level, other.Level) = (10, 10));
        await marta.UserId();
        await paul.UserId();
        var tower = world.Settings.Events[1];
        world.Transact(() =>
        {
            one.Items["joker_gold"] = 2;
            one.Album!.Found = ["ace"];
            (one.Missions.All[0].Progress, one.Quest.Points) = (one.Missions.All[0].Goal, 50);
            one.Climbs[tower.Modes[0].Id] = new() { Start = tower.At(world.Now).Start, Wins = 3, Lives = 1 };
            world.Subscriptions.Begin(one, new("vip_7", 2));
            world.WinTrophies(one, 10);
            world.WinTrophies(other, 10);
        });
        await marta.UserId();
        using var socket = await marta.Listen();
        var chips = new List<long>();
        for (var evening = 1; evening <= 3; evening++)
        {
            time.AdjustTime(Today.AddDays(30 + 7 * evening));
            await marta.UserId();
            world.Transact(() =>
            {
                Assert.Equal(2, one.Album!.Id);
                var mutation = new Mutation(new(world, one, ""));
                foreach (var result in one.League.Results.ToArray()) mutation.ConfirmLeaguesResult(result.SeasonId);
                if (evening == 1) world.Subscriptions.Begin(one, new("vip_7", 1));
            });
            time.AdjustTime(Today.AddHours(evening));
            await marta.UserId();
            while ((await socket.Receive())?.Contains("clock_changed") != true) { }
            await paul.UserId();
            world.Transact(() =>
            {
                Assert.Equal((2, 1), (one.Has("joker_gold"), one.Album!.Id));
                Assert.Equal(50 + world.Settings.Missions.Worth[one.Missions.All[0].Difficulty].Points, one.Quest.Points);
                Assert.Equal(Today.AddDays(21).ToUnixTimeSeconds(), one.SubscribedUntil);
                Assert.True(one.Missions.All[0] is { IsFinished: true, IsClaimed: true });
                Assert.Equal((3, 3), (world.SpecialEvents.ClimbOf(one, tower.Modes[0].Id)!.Wins, one.Climbs[tower.Modes[0].Id].Rewarded));
                var group = world.Leagues.GroupOf(one)!;
                Assert.Equal((world.Leagues.GroupOf(other), world.Settings.Leagues.SeasonAt(world.Now), 0),
                    (group, group.Season, group.Gone));
                Assert.All([one, other], player => Assert.Equal(10, group.Members.Find(member => member.Player == player.Id)!.Points));
                chips.Add(one.Has("chips"));
            });
        }
        Assert.Single(chips.Distinct());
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
    public async Task A_feature_that_cannot_go_on_costs_the_others_nothing()
    {
        var time = new FakeTimeProvider(Today);
        await using var test = await TestServer.Start(new()
        {
            Time = time, TokenLifetime = TimeSpan.FromDays(1000), Features = world => [new Clumsy(), .. Feature.All(world)]
        });
        using var marta = await test.SignIn("marta");
        var player = test.World.Players.Find("1")!;
        test.World.Transact(() => (player.Level, player.Items["joker_gold"]) = (10, 2));
        await marta.UserId();
        foreach (var days in new[] { 100, 0 })
        {
            time.AdjustTime(Today.AddDays(days));
            await marta.UserId();
            await marta.UserId();
            Assert.Equal(days > 0 ? 0 : 2, player.Has("joker_gold"));
        }
        // Once for each jump, and twice when players go on: for Marta, and for all.
        Assert.Equal(4, test.Errors.Count);
        Assert.All(test.Errors, error => Assert.Contains(nameof(Clumsy), error));
        test.Errors.Clear();
    }

    sealed class Clumsy : Feature
    {
        public override void Keep(Snapshot snapshot) => throw new InvalidOperationException();
        public override void GiveBack(Player player, Player then) => throw new InvalidOperationException();
        public override void GiveBack(Snapshot snapshot) => throw new InvalidOperationException();
    }

    [Fact]
    public async Task What_is_bought_while_the_clock_has_never_been_right_lasts_its_full_time()
    {
        var time = new FakeTimeProvider(DateTimeOffset.Parse("2015-01-01T00:05:00Z", null));
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(10_000) });
        var world = test.World;
        using var marta = await test.SignIn("marta");
        await marta.UserId();
        var player = world.Players.Find("1")!;
        world.Transact(() =>
        {
            world.Subscriptions.Begin(player, new("vip_7", 1));
            world.Effects.Use(player, new("xp_boost", 1));
        });
        time.AdjustTime(Today);
        await marta.UserId();
        Assert.Equal(Today.AddDays(7).ToUnixTimeSeconds(), player.SubscribedUntil);
        Assert.All(player.Effects.Values, effect => Assert.InRange(effect.Until, world.Now + 60, world.Now + World.Day));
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
            player.Album!.Found = ["ace"];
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
            world.Transact(() => world.Players.Find("1")!.Level = 10);
            await marta.Ask("{me {userId}}");
            if (look != null) world.Transact(() => look(world));
            await marta.Ask("{me {userId}}");
            world.Transact(() =>
            {
                var player = world.Players.Find("1")!;
                var day = now.ToUnixTimeSeconds() + World.Day;
                Assert.InRange(player.Missions.EndTs, world.Now, day);
                Assert.InRange(player.Quest.EndTs, world.Now, now.AddDays(7).ToUnixTimeSeconds());
                Assert.All(player.NextBonuses.Values, next => Assert.InRange(next, 0, day));
                Assert.InRange(player.Album!.ExpireTs, world.Now, now.AddDays(world.Settings.Albums.Days).ToUnixTimeSeconds());
                Assert.Equal(now.Year == Today.Year ? 1 : 2, player.Album.Id);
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
