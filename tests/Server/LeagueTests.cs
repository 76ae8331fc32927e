using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class LeagueTests
{
    const string
        League = "{me {leagues {divisionId seasonId endTs divisionInfo {deltaToPreviousSeason} divisionInstanceInfo {position points promotionNumberOfUsers demotionNumberOfUsers userId} ranking {position points userId rewards {name amount} user {profile {name}}} rewards {seasonId position points rewards {name amount}} consecutiveParticipationInHighestDivInfo {collectable}}}}",
        Confirm = "mutation($id:String) {confirmLeaguesResult(seasonId:$id) {status goodsUpdates {changeAmount item {name amount}}}}";

    readonly FakeTimeProvider time = new(new DateTimeOffset(2026, 3, 4, 12, 0, 0, TimeSpan.Zero));
    World world = null!;

    async Task<TestServer> Start(string? settings = null)
    {
        var test = await TestServer.Start(new() { Time = time, Seed = 5, TokenLifetime = TimeSpan.FromDays(100), SettingsFile = settings });
        world = test.World;
        return test;
    }

    static Task<JsonNode> Ask(Client client) => client.Get<JsonNode>(League);

    static (int Position, int Points) Own(JsonNode league) =>
        ((int)league["divisionInstanceInfo"]!["position"]!, (int)league["divisionInstanceInfo"]!["points"]!);

    GameOutcomes Play(string id, int trophies) => world.Transact(() =>
    {
        var player = world.Players.Find(id)!;
        player.Level = Math.Max(4, player.Level);
        return world.WinTrophies(player, trophies);
    });

    [Fact]
    public async Task A_table_for_the_leagues_is_open_for_a_while_to_players_in_a_league()
    {
        time.SetUtcNow(new(2026, 3, 10, 15, 0, 0, TimeSpan.Zero));
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        Assert.Null(await Find());
        Play("1", 10);
        var table = await Find();
        Assert.Equal((true, time.GetUtcNow().ToUnixTimeSeconds() + 3600), ((bool)table!["leagueEventTable"]!, (long)table["expireTs"]!));
        time.Advance(TimeSpan.FromHours(1));
        Assert.Null(await Find());

        async Task<JsonNode?> Find() =>
            (await marta.Get<JsonArray>("{me {tablesSelection {tables {id leagueEventTable expireTs}}}}"))
            .FirstOrDefault(table => (bool)table!["leagueEventTable"]!);
    }

    [Fact]
    public async Task Players_hear_that_the_table_opens_also_while_another_feature_fails()
    {
        time.SetUtcNow(new(2026, 3, 9, 16, 59, 30, TimeSpan.Zero));
        await using var test = await TestServer.Start(new() { Time = time, Features = world => [world.Tables, new Clumsy()] });
        using var marta = await test.SignIn("marta");
        using var news = await marta.Listen();
        time.Advance(TimeSpan.FromMinutes(1));
        test.Errors.Clear();
        test.Backstage.Push("the end");
        Assert.Contains("table_opened", await news.Receive());
    }

    sealed class Clumsy : Feature
    {
        public override void CatchUp() => throw new InvalidOperationException();
    }

    [Fact]
    public async Task Trophies_move_a_player_up_at_once_while_the_others_take_their_time()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        Assert.Equal("-1", (string?)(await Ask(marta))["divisionId"]);

        var outcome = Play("1", 24).LeaguesOutcome!;
        Assert.Equal(("1", 24), (outcome.DivisionId, outcome.Points));
        Assert.InRange(outcome.CurrentPosition, 1, outcome.PreviousPosition);
        var league = await Ask(marta);
        Assert.Equal((20, 5, 0), (league["ranking"]!.AsArray().Count, (int)league["divisionInstanceInfo"]!["promotionNumberOfUsers"]!,
            (int)league["divisionInstanceInfo"]!["demotionNumberOfUsers"]!));
        Assert.Equal(Enumerable.Range(1, 20), league["ranking"]!.AsArray().Select(row => (int)row!["position"]!));
        Assert.Equal(20, league["ranking"]!.AsArray().Select(row => (string)row!["user"]!["profile"]!["name"]!).Distinct().Count());

        // Computer players win more every day, some of them a lot, most of them little.
        var sums = new List<int>();
        for (var day = 0; day < 4; day++)
        {
            time.Sleep(days: 1);
            sums.Add((await Ask(marta))["ranking"]!.AsArray().Sum(row => (int)row!["points"]!));
        }
        Assert.Equal(sums.Distinct().Order(), sums);
        var (place, points) = Own(await Ask(marta));
        Assert.InRange(place, 3, 18);

        var ahead = (await Ask(marta))["ranking"]![place - 2]!;
        outcome = Play("1", (int)ahead["points"]! - points).LeaguesOutcome!;
        Assert.Equal((place, true), (outcome.PreviousPosition, outcome.CurrentPosition < place));
        // A lost match never takes more than there is. Without a trophy nobody has a rank, and everybody else is ahead.
        outcome = Play("1", -1000).LeaguesOutcome!;
        Assert.Equal((0, 0), (outcome.Points, outcome.CurrentPosition));
        league = await Ask(marta);
        Assert.Equal(((0, 0), "1"), (Own(league), (string?)league["ranking"]![19]!["userId"]));
        outcome = Play("1", 1).LeaguesOutcome!;
        Assert.InRange(outcome.CurrentPosition, 1, outcome.PreviousPosition);
    }

    [Fact]
    public async Task Players_bring_the_trophies_that_they_have_won_this_season_into_their_first_league()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        await marta.UserId();
        // A match in the season before, and then as many as it takes.
        PlayToTheEnd(isWon: true);
        time.Sleep(days: 7);
        await marta.UserId();
        Assert.Equal(0, Won());
        for (var match = 0; world.Players.Find("1")!.League.Group == null; match++) PlayToTheEnd(isWon: match % 3 > 0);
        Assert.InRange(Won(), 10, 100);
        Assert.Equal(Won(), Own(await Ask(marta)).Points);
        PlayToTheEnd(isWon: true);
        Assert.Equal(Won(), Own(await Ask(marta)).Points);

        long Won() => world.Players.Find("1")!.Trophies.Values.Sum();

        void PlayToTheEnd(bool isWon) => world.Play(world.Players.Find("1")!, world.Settings.Tables[0], isWon);
    }

    [Theory]
    [InlineData(1, 4), InlineData(5, 12), InlineData(10, 25)]
    public async Task The_best_of_a_division_are_those_whose_profiles_say_so(int division, int level)
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        world.Transact(() => (world.Players.Find("1")!.Level, world.Players.Find("1")!.League.Division) = (level, division + 1));
        Play("1", 10);
        time.Sleep(days: 3);
        var best = await marta.Get<JsonArray>("{me {leaguesDivisionGlobalRanking(limit:100) {rankingList {points user {userId}}}}}");
        Assert.InRange(best.Count, 20, 40);
        var places = new List<int>();
        foreach (var row in best)
        {
            var league = await marta.Get<JsonNode>(
                "query ($id:String!) {user(userId:$id) {leagues {divisionId divisionInstanceInfo {position}}}}",
                new { id = (string)row!["user"]!["userId"]! });
            Assert.Equal($"{division}", (string?)league["divisionId"]);
            places.Add((int)league["divisionInstanceInfo"]!["position"]!);
        }
        // Those who are in no group win as much for their clubs, but no more this week than in their life.
        Assert.All(world.Records.All<Club>().SelectMany(club => club.Members).Select(member => world.Players.Find(member.Player)!),
            computer => Assert.InRange(world.LeagueGroups.PointsOf(computer, world.Now), 0, world.Legends.Of(computer).Trophies));
        // They come from two groups. Some have no trophy yet, and so no place.
        Assert.All(places.Where(place => place > 0).CountBy(place => place), place => Assert.InRange(place.Value, 1, 2));
    }

    [Fact]
    public async Task Only_the_first_of_a_league_move_up_with_the_player()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        Play("1", 500);
        var before = Rivals();
        time.Sleep(days: 7);
        Assert.Equal("2", (string?)(await Ask(marta))["divisionId"]);
        Assert.InRange(before.Intersect(Rivals()).Count(), 1, 4);

        long[] Rivals() => [.. world.Leagues.GroupOf(world.Players.Find("1")!)!.Members.Where(member => member.IsComputer)
            .Select(member => member.Player)];
    }

    [Fact]
    public async Task Two_people_compete_with_each_other_also_where_there_is_nobody_else()
    {
        await using var test = await Start(TestServer.Extra("alone"));
        using var marta = await test.SignIn("marta");
        using var jonas = await test.SignIn("jonas");
        world.Transact(() => world.Membership.Enter(world.Players.Find(2)!,
            world.Membership.Found(world.Players.Find(1)!, new("Us two", "", "English", ClubCard.Public, new("", "", "")))));
        for (var season = 0; season < 2; season++)
        {
            Play("1", 10);
            Play("2", 20);
            Assert.Equal(["2", "1"], (await Ask(marta))["ranking"]!.AsArray().Select(row => (string?)row!["userId"]));
            time.Sleep(days: 7);
            Assert.Equal(season + 1, (await Ask(marta))["rewards"]!.AsArray().Count(result => (int)result!["position"]! == 2));
        }
        Assert.Equal(2, world.Transact(() => world.Membership.ClubOf(world.Players.Find(1)!)!.SeasonsWon));
    }

    /// <param name="trophies">About how many they win on an evening.</param>
    [Theory]
    [InlineData(12, 2, 4), InlineData(100, 6, 8), InlineData(400, 8, 10)]
    public async Task Everybody_comes_to_a_division_where_they_win_some_seasons_and_are_far_from_it_in_others(
        int trophies, int lowest, int highest)
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        var results = await PlayFor(seasons: 26, _ => trophies);
        var later = results.Skip(12).ToArray();
        Assert.InRange(later.Average(result => int.Parse(result.DivisionId)), lowest, highest);
        Assert.InRange(later.Count(result => result.Position == 1), 1, 10);
        Assert.InRange(later.Count(result => result.Position > 5), 2, 12);
    }

    [Fact]
    public async Task It_is_never_too_late_to_win_a_season()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        var results = await PlayFor(seasons: 12, evening => evening == 7 ? 300 : 50);
        Assert.InRange(results.Count(result => result.Position == 1), 6, 12);
    }

    /// <param name="trophies">For each evening of a season, counted from 1.</param>
    async Task<List<SeasonResult>> PlayFor(int seasons, Func<int, int> trophies)
    {
        const int Matches = 5;
        var (player, random, results) = (world.Players.Find("1")!, new Random(1), new List<SeasonResult>());
        // Seasons end on Sundays at six.
        time.SetUtcNow(new(2026, 3, 8, 20, 0, 0, TimeSpan.Zero));
        for (var day = 0; results.Count < seasons; day++, time.Sleep(days: 1))
        {
            for (var match = 0; match < Matches; match++)
                Play("1", (int)(trophies(1 + day % 7) * (random.NextDouble() * 4 - 1) / Matches));
            results.AddRange(player.League.Results);
            player.League.Results.Clear();
            if (day % 7 < 6) continue;
            // Whoever looks at a rival's profile finds at least as many trophies there.
            var group = world.Leagues.GroupOf(player)!;
            Assert.All(world.LeagueGroups.Rank(group, group.Members).Where(row => row.Member.IsComputer),
                row => Assert.InRange(row.Points, 0, world.Legends.Of(world.Players.Find(row.Member.Player)!).Trophies));
        }
        return results;
    }

    [Fact]
    public async Task A_season_ends_once_for_each_player_and_its_reward_is_booked_once()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        using var jonas = await test.SignIn("jonas");
        // In the last hours nobody follows a leader any more.
        time.Sleep(days: 4);
        Play("1", 10);
        Play("1", 490);
        Play("2", 0);
        var season = (string)(await Ask(marta))["seasonId"]!;
        // Marta and Jonas are in the same group.
        Assert.Equal((1, 20), (Own(await Ask(marta)).Position, (await Ask(jonas))["ranking"]!.AsArray().Count));
        // Paul has never played, and is told too: at the tables, everybody's trophies start again.
        using var paul = await test.SignIn("paul");
        using var socket = await marta.Listen();
        using var other = await paul.Listen();
        time.Sleep(days: 7);
        time.Advance(TimeSpan.FromMinutes(1));
        foreach (var listener in new[] { socket, other })
            while ((await listener.Receive())?.Contains("seasonEnded") == false) { }

        var league = await Ask(marta);
        Assert.Equal(("2", 1, 0),
            ((string?)league["divisionId"], (int)league["divisionInfo"]!["deltaToPreviousSeason"]!, Own(league).Points));
        var result = Assert.Single(league["rewards"]!.AsArray())!;
        Assert.Equal((season, 1, 500), ((string?)result["seasonId"], (int)result["position"]!, (int)result["points"]!));
        Assert.Equal("1", (string?)(await Ask(jonas))["divisionId"]);

        var chips = await marta.Chips();
        var answer = await marta.Get<JsonNode>(Confirm, new { id = season });
        Assert.Equal("SUCCESS", (string?)answer["status"]);
        Assert.Equal("cardback_rose", (string?)answer["goodsUpdates"]![0]!["item"]!["name"]);
        var after = await marta.Chips();
        Assert.InRange(after, chips + 400, chips + 2000);
        // They have played on in the meantime.
        test.Backstage.SetBalance("chips", after += 700, "1");
        var again = await marta.Get<JsonNode>(Confirm, new { id = season });
        var amounts = again["goodsUpdates"]!.AsArray().Where(good => (string?)good!["item"]!["name"] == "chips")
            .Select(good => (long)good!["item"]!["amount"]!);
        Assert.Equal(("ALREADY_BOOKED", answer["goodsUpdates"]!.AsArray().Count, after),
            ((string?)again["status"], again["goodsUpdates"]!.AsArray().Count, Assert.Single(amounts.Distinct())));
        Assert.Equal("INVALID_SEASON", (string?)(await marta.Get<JsonNode>(Confirm, new { id = "7" }))["status"]);
        Assert.Equal(after, await marta.Chips());
        Assert.Empty((await Ask(marta))["rewards"]!.AsArray());
    }

    [Fact]
    public async Task What_the_player_has_bought_by_the_end_of_the_season_is_announced_as_the_chips_that_it_brings()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        // In the last hours nobody follows a leader any more.
        time.Sleep(days: 4);
        Play("1", 10);
        Play("1", 500);
        time.Sleep(days: 7);
        Assert.Equal("cardback_rose 1", await Announced());
        test.Backstage.SetBalance("cardback_rose", 1, "1");
        var announced = await Announced();
        var season = (string)(await Ask(marta))["rewards"]![0]!["seasonId"]!;
        var goods = (await marta.Get<JsonNode>(Confirm, new { id = season }))["goodsUpdates"]!;
        Assert.Equal($"chips {goods[0]!["changeAmount"]}", announced);

        async Task<string> Announced()
        {
            var rewards = (await Ask(marta))["rewards"]![0]!["rewards"]!.AsArray();
            var card = rewards.First(reward => !((string)reward!["name"]!).StartsWith("box_"))!;
            return $"{card["name"]} {card["amount"]}";
        }
    }

    [Fact]
    public async Task A_season_can_end_for_players_whose_box_was_set_to_0()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        world.Settings.Leagues.Divisions[0].Rewards[1] = new() { ["box_rare"] = 0, ["chips"] = 500 };
        // In the last hours nobody follows a leader any more.
        time.Sleep(days: 4);
        Play("1", 10);
        Play("1", 500);
        time.Sleep(days: 7);
        var (chips, season) = (await marta.Chips(), (string)(await Ask(marta))["rewards"]![0]!["seasonId"]!);
        Assert.Equal("SUCCESS", (string?)(await marta.Get<JsonNode>(Confirm, new { id = season }))["status"]);
        Assert.Equal(chips + 500, await marta.Chips());
    }

    [Fact]
    public async Task Players_who_stay_away_keep_their_place_until_they_have_heard_of_the_last_season_and_then_make_room()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        Play("1", 500);
        time.Sleep(days: 30);
        var league = await Ask(marta);
        Assert.Equal(("2", 1), ((string?)league["divisionId"], league["rewards"]!.AsArray().Count));
        await marta.Ask(Confirm, new { id = (string)league["rewards"]![0]!["seasonId"]! });

        time.Sleep(days: 7);
        league = await Ask(marta);
        Assert.Equal(("-1", -1, 0), ((string?)league["divisionId"], (int)league["divisionInfo"]!["deltaToPreviousSeason"]!,
            league["rewards"]![0]!["rewards"]!.AsArray().Count));
        Assert.Equal("1", Play("1", 10).LeaguesOutcome!.DivisionId);
    }

    [Fact]
    public async Task The_highest_division_has_nothing_above_it_but_a_reward_for_players_who_stay()
    {
        const string Claim = "mutation {leaguesClaimRewardForConsecutiveParticipationInHighestDivision {goodsUpdates { changeAmount item { name type } } status } }";
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        world.Transact(() => world.Players.Find("1")!.League.Division = 11);
        for (var season = 0; season < 3; season++)
        {
            Assert.Equal("10", Play("1", 5000).LeaguesOutcome!.DivisionId);
            Assert.Equal("NOT_COLLECTABLE", await Take());
            time.Sleep(days: 7);
        }
        // The reward waits, even if the player stays away for a month, and then for another.
        time.Sleep(days: 30);
        await Ask(marta);
        time.Sleep(days: 30);
        Assert.True((bool)(await Ask(marta))["consecutiveParticipationInHighestDivInfo"]!["collectable"]!);
        Assert.Equal("SUCCESS af_crown 1", await Take());
        Assert.Equal("NOT_COLLECTABLE", await Take());

        // Whoever stays for as long again already has it.
        world.Transact(() => world.Players.Find("1")!.League.SeasonsAtTop = 3);
        var chips = await marta.Chips();
        Assert.Equal("SUCCESS chips 5000", await Take());
        Assert.Equal(chips + 5000, await marta.Chips());

        async Task<string> Take()
        {
            var answer = await marta.Get<JsonNode>(Claim);
            return string.Join(' ', answer["goodsUpdates"]!.AsArray().Select(good => $"{good!["item"]!["name"]} {good["changeAmount"]}")
                .Prepend((string?)answer["status"]));
        }
    }
}
