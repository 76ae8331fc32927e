using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class MissionTests : IAsyncDisposable
{
    const string
        Goods = "goodsUpdates {changeAmount item {amount name}}",
        Claim = "mutation($id:String){claimMission(id:$id){id status currentMissions {id claimed} " + Goods
            + " questUpdate {newQuest status info {endTs step stepPoints totalPoints allRewardsCollected} rewardsInfo {status grantedRewardsPerStep {step " + Goods + "}}}}}",
        ClaimExtra = "mutation { missionClaimRewardForReachingFinishedMissionsAmount { status rewardsPerGoal { goal goodsUpdates { changeAmount item { name } } } } }",
        Skip = "mutation($id:String){skipMission(id:$id){status missions {id difficulty progress} skipRemaining}}";

    readonly FakeTimeProvider time = new(new(2026, 3, 4, 20, 0, 0, TimeSpan.Zero));
    World world = null!;
    TestServer test = null!;
    Client marta = null!;

    Player Player => world.Players.Find("1")!;

    public async ValueTask DisposeAsync()
    {
        marta.Dispose();
        await test.DisposeAsync();
    }

    async Task Start(params Mission[] set)
    {
        test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(90) });
        world = test.World;
        marta = await test.SignIn("marta");
        await marta.UserId();
        world.Transact(() =>
        {
            Player.Level = 3;
            if (set.Length > 0) Player.Missions.All = [.. set];
        });
    }

    [Fact]
    public async Task What_is_done_in_matches_counts()
    {
        await Start(
            [.. new[] { "taken out", "play", "win", "round", "points", "bestRound", "knock", "gin", "undercut", "quick", "oklahoma" }.Select(
                id => new Mission(id, 0, 100))]);
        using var socket = await marta.Listen();
        Play(isWon: true, new(1, RoundResult.Knock, 12), new(1, RoundResult.Gin, 40), new(1, RoundResult.BigGin, 60));
        // The opponent wins a round with a gin.
        Play(isWon: false, new(1, RoundResult.Undercut, 30), new(0, RoundResult.Gin, 70), new(1, RoundResult.Knock, 5));
        Assert.Equal("taken out 0, play 2, win 1, round 5, points 100, bestRound 60, knock 2, gin 2, undercut 1, quick 1, oklahoma 0",
            string.Join(", ", Player.Missions.All.Select(mission => $"{mission.Id} {mission.Progress}")));
        Assert.Equal(1, Player.Missions.Finished);

        // The client hears of each step, but nothing of finished missions.
        var told = JsonNode.Parse((await socket.Receive())!)!;
        Assert.Equal(("missions", "play", "1"),
            ((string?)told["type"], (string?)told["value"]!["status"]!["missionId"], (string?)told["value"]!["status"]!["progress"]));
        var before = Player.LastPush;
        world.Transact(() => Player.Missions.All = [new("win", 0, 1) { Progress = 1 }, new("undercut", 0, 1)]);
        Play(isWon: true);
        Assert.Equal(before, Player.LastPush);
        // Players who haven't got that far have no missions yet.
        world.Transact(() => (Player.Level, Player.Missions.All) = (2, [new("win", 0, 2)]));
        Play(isWon: true);
        Assert.Equal(0, Player.Missions.All[0].Progress);
    }

    [Fact]
    public async Task A_finished_mission_pays_once_and_its_points_climb_the_weekly_quest()
    {
        await Start(new("win", 0, 1) { Progress = 1 }, new("gin", 2, 1) { Progress = 1 }, new("play", 1, 4));
        Assert.Null(await Ask(Claim, "play"));
        Assert.Null(await Ask(Claim, "fly"));
        var before = await marta.Chips();
        var first = await Ask(Claim, "win");
        Assert.Equal(("SUCCESS", "chips", "NO_REWARDS", 10), ((string?)first["status"],
            (string?)first["goodsUpdates"]![0]!["item"]!["name"], Rewards(first), (int)first["questUpdate"]!["info"]!["stepPoints"]!));
        var again = await Ask(Claim, "win");
        Assert.Equal(("SUCCESS", 0, true, 10), ((string?)again["status"], again["goodsUpdates"]!.AsArray().Count,
            (bool)again["currentMissions"]![0]!["claimed"]!, Player.Quest.Points));
        Assert.Equal(before + 400, await marta.Chips());

        // 25 more points reach the first step.
        var second = await Ask(Claim, "gin");
        Assert.Equal(("REWARDS_GRANTED", 1, 5),
            (Rewards(second), (int)second["questUpdate"]!["info"]!["step"]!, (int)second["questUpdate"]!["info"]!["stepPoints"]!));
        Assert.Equal(500, (int)second["questUpdate"]!["rewardsInfo"]!["grantedRewardsPerStep"]![0]!["goodsUpdates"]![0]!["changeAmount"]!);
        Assert.Equal(before + 900, await marta.Chips());

        // Two steps at once. After the last there is an encore, and the points that are left over count for it.
        world.Transact(() => (Player.Quest.Points, Player.Missions.All) =
            (119, [.. new[] { "win", "gin", "play" }.Select(id => new Mission(id, 2, 1) { Progress = 1 })]));
        world.Settings.Missions.Worth[2] = world.Settings.Missions.Worth[2] with { Points = 65 };
        Assert.Equal("3 4", Steps(await Ask(Claim, "win")));
        Assert.Equal("", Steps(await Ask(Claim, "gin")));
        var last = await Ask(Claim, "play");
        Assert.Equal(("5 1", true, 24), (Steps(last), (bool)last["questUpdate"]!["newQuest"]!,
            (int)last["questUpdate"]!["info"]!["stepPoints"]!));

        static string? Rewards(JsonNode claimed) => (string?)claimed["questUpdate"]!["rewardsInfo"]!["status"];
        static string Steps(JsonNode claimed) =>
            string.Join(' ',
                claimed["questUpdate"]!["rewardsInfo"]!["grantedRewardsPerStep"]!.AsArray().Select(step => (int)step!["step"]!));
    }

    [Fact]
    public async Task Every_day_brings_new_missions_and_nobody_loses_what_they_forgot_to_collect()
    {
        await Start(new("win", 0, 1) { Progress = 1 }, new("gin", 2, 1));
        var before = await marta.Chips();
        time.Advance(TimeSpan.FromHours(4));
        Assert.Equal((before + 400, 10), (await marta.Chips(), Player.Quest.Points));
        Assert.Equal([0, 0, 1], Player.Missions.All.Select(mission => mission.Difficulty));
        Assert.Equal(time.GetUtcNow().ToUnixTimeSeconds() + World.Day, Player.Missions.EndTs);
        Assert.Single(Player.Inbox, message => message.MessageId == "mission:new:dailyreset");

        // The quest ends with the week.
        time.Sleep(days: 3);
        await marta.Chips();
        Assert.Equal(10, Player.Quest.Points);
        time.Sleep(days: 1);
        await marta.Chips();
        Assert.Equal((0, DayOfWeek.Monday), (Player.Quest.Points, DateTimeOffset.FromUnixTimeSeconds(Player.Quest.EndTs).DayOfWeek));
        Assert.Equal(7 * World.Day, Player.Quest.EndTs - time.GetUtcNow().ToUnixTimeSeconds());

        var skipped = Player.Missions.All[2].Id;
        var (next, kept) = (await Ask(Skip, skipped), Player.Missions.All[0].Id);
        Assert.Equal((1, kept, 1),
            ((int)next["skipRemaining"]!, (string?)next["missions"]![0]!["id"], (int)next["missions"]![2]!["difficulty"]!));
        Assert.DoesNotContain(Player.Missions.All, mission => mission.Id == skipped);
        world.Transact(() => Player.Missions.All[0].Progress = Player.Missions.All[0].Goal);
        Assert.Null(await Ask(Skip, kept));
        var other = Player.Missions.All[1].Id;
        await Ask(Skip, other);
        Assert.DoesNotContain(Player.Missions.All, mission => mission.Id == skipped || mission.Id == other);
        Assert.Null(await Ask(Skip, Player.Missions.All[1].Id));

        // Neither these nor those that took their place are among tomorrow's.
        string[] old = [skipped, other, .. Player.Missions.All.Select(mission => mission.Id)];
        time.Sleep(days: 1);
        await marta.Chips();
        Assert.DoesNotContain(Player.Missions.All, mission => old.Contains(mission.Id));

        // Subscribers have more of them, from the first moment on, and none of yesterday's either.
        world.Transact(() =>
            (Player.Subscription, Player.SubscribedUntil) = ("vip_7", time.GetUtcNow().ToUnixTimeSeconds() + 7 * World.Day));
        for (var day = 0; day < 2; day++, time.Sleep(days: 1))
        {
            await marta.Chips();
            Assert.Equal(5, Player.Missions.All.DistinctBy(mission => mission.Id).Count());
            Assert.DoesNotContain(Player.Missions.All, mission => old.Contains(mission.Id));
            old = [.. Player.Missions.All.Select(mission => mission.Id)];
        }
    }

    [Fact]
    public async Task Where_others_are_switched_off_players_have_only_the_missions_that_there_are()
    {
        await Start();
        var goals = world.Settings.Missions.Goals;
        foreach (var mission in goals.Keys) goals[mission] = mission == "gin" ? [1, 1, 1] : [0, 0, 0];
        time.Sleep(days: 1);
        await marta.Chips();
        Assert.Equal("gin", Assert.Single(Player.Missions.All).Id);
        Assert.Null(await Ask(Skip, "gin"));
        Assert.Equal(2, Player.Missions.Skips);
    }

    [Fact]
    public async Task Many_finished_missions_bring_something_extra_once()
    {
        await Start(new Mission("win", 0, 1));
        world.Transact(() => Player.Missions.Finished = 9);
        Assert.Equal("NOTHING", (string?)(await Ask(ClaimExtra))["status"]);
        Play(isWon: true);
        var extra = await Ask(ClaimExtra);
        Assert.Equal((10, "box_uncommon"),
            ((int)extra["rewardsPerGoal"]![0]!["goal"]!, (string?)extra["rewardsPerGoal"]![0]!["goodsUpdates"]![0]!["item"]!["name"]));
        Assert.Equal("NOTHING", (string?)(await Ask(ClaimExtra))["status"]);
        Assert.Equal(1, Player.Has("box_uncommon"));
    }

    Task<JsonNode> Ask(string query, string? id = null) => marta.Get<JsonNode>(query, new { id });

    void Play(bool isWon, params WonRound[] rounds) =>
        world.Transact(() => world.Missions.MatchFinished(Results.Of(Player, Player, world.Settings.Tables[1], isWon, rounds)));
}
