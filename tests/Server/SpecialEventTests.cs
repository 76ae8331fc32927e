using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class SpecialEventTests
{
    const int Lantern = 1;

    static readonly DateTimeOffset Opening = new(2026, 3, 6, 16, 0, 0, TimeSpan.Zero);

    readonly FakeTimeProvider time = new(Opening.AddMinutes(-1));
    World world = null!;
    TestServer test = null!;
    Client marta = null!;

    [Fact]
    public async Task A_tower_is_climbed_by_winning_while_it_is_open()
    {
        await using var server = await Start();
        Assert.Contains("not_available", await Buy("tower_lantern"));
        Assert.Equal("SEWS_NO_RUNNING_EVENT", await Search());

        time.Advance(TimeSpan.FromMinutes(1));
        Assert.Equal("SEWS_NOT_JOINED", await Search());
        var chips = await marta.Chips();
        Assert.Contains("accepted", await Buy("tower_lantern"));
        Assert.Equal("0 of 5, 3 lives", await Climb());
        Assert.Equal("SEWS_GENERIC", await Search("target"));

        Play("wlw");
        Assert.Equal("2 of 5, 2 lives", await Climb());
        Assert.Equal("chips 500", await Claim());
        Assert.Equal("", await Claim());
        Assert.Equal(chips, await marta.Chips());

        // Only players without a life can buy one.
        Assert.Contains("not_available", await Buy("tower_lantern_life"));
        Play("lll");
        Assert.Equal("2 of 5, 0 lives, lost", await Climb());
        Assert.Equal("SEWS_NOT_JOINED", await Search());
        Assert.Contains("accepted", await Buy("tower_lantern_life"));
        Play("wwwww");
        Assert.Equal("5 of 5, 1 lives", await Climb());
        Assert.Equal("box_rare 1, cardback_tower 1, chips 6500, gems 5, tower_ticket 1, xp_boost 1", await Claim());
        Assert.Equal("5 of 5, 1 lives, over", await Climb());
        Assert.Contains("accepted", await Buy("tower_lantern"));
        Assert.Equal("0 of 5, 3 lives", await Climb());

        // Card backs that the player already has aren't given again.
        Play("wwwww");
        Assert.Equal("box_rare 1, chips 7000, gems 5, tower_ticket 1, xp_boost 1", await Claim());
    }

    [Fact]
    public async Task Players_who_give_up_may_start_again_and_keep_what_they_have_won()
    {
        await using var server = await Start();
        time.Advance(TimeSpan.FromMinutes(1));
        await Buy("tower_lantern");
        Play("wwlll");
        var chips = await marta.Chips();
        await marta.Ask("mutation ($modeId: Int!) { specialEventsWinStreakBuyAttemptCancelled(modeId:$modeId) }", new { modeId = Lantern });
        Assert.Equal(("2 of 5, 0 lives, lost, over", chips + 500), (await Climb(), await marta.Chips()));

        // Rewards that were left in the tower are given when the event is gone, and the next event begins on the ground.
        await Buy("tower_lantern");
        Play("ww");
        chips = await marta.Chips();
        time.Sleep(days: 3);
        Assert.Equal("2 of 5, 3 lives", await Climb());
        time.Advance(TimeSpan.FromHours(12));
        Assert.Equal(("", chips + 500), (await Climb(), await marta.Chips()));

        // So is the grand prize.
        time.Sleep(days: 4);
        await Buy("tower_lantern");
        Play("wwwww");
        chips = await marta.Chips();
        var boxes = world.Players.Find("1")!.Has("box_rare");
        time.Sleep(days: 4);
        Assert.Equal((chips + 7000, boxes + 1, 1),
            (await marta.Chips(), world.Players.Find("1")!.Has("box_rare"), world.Players.Find("1")!.Has("cardback_tower")));
    }

    [Fact]
    public async Task Players_with_a_ticket_need_no_chips()
    {
        await using var server = await Start();
        time.Advance(TimeSpan.FromMinutes(1));
        test.Backstage.SetBalance("tower_ticket", 1);
        foreach (var state in new[] { "accepted", "rejected" })
            Assert.Equal(state,
                (string?)(await Client.Read(
                    await marta.Post("/shop/v3/consume", new[] { new { name = "tower_ticket", amount = 1 } })))[0]!["state"]);
        Assert.Equal(0, world.Players.Find("1")!.Has("tower_ticket"));
        Assert.Equal("0 of 8, 3 lives", await Climb(1));
    }

    [Theory]
    [InlineData("2026-03-05T15:59:59Z", "2026-03-06T16:00:00Z")]
    [InlineData("2026-03-09T16:59:59Z", "2026-03-06T16:00:00Z")]
    [InlineData("2026-03-09T17:00:00Z", "2026-03-13T16:00:00Z")]
    [InlineData("2020-01-01T00:00:00Z", "2020-01-03T16:00:00Z")]
    public async Task A_tower_opens_every_week(string now, string opens)
    {
        await using var server = await Start();
        Assert.Equal(DateTimeOffset.Parse(opens).ToUnixTimeSeconds(),
            world.Settings.Events[0].At(DateTimeOffset.Parse(now).ToUnixTimeSeconds()).Start);
    }

    async Task<TestServer> Start()
    {
        test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(30) });
        world = test.World;
        marta = await test.SignIn("marta");
        world.Transact(() => world.Players.Find("1")!.Level = 2);
        return test;
    }

    void Play(string results)
    {
        foreach (var result in results)
            world.Transact(() =>
            {
                var player = world.Players.Find("1")!;
                world.SpecialEvents.MatchFinished(Results.Of(player, player, null, result == 'w') with { Tower = Lantern });
            });
    }

    async Task<string> Buy(string product)
    {
        var answer = await marta.Post("/shop/v4/purchase", new[] { new { productId = product, consume = "True" } });
        return answer.IsSuccessStatusCode ? await answer.Content.ReadAsStringAsync(TestServer.Cancel) : $"{answer.StatusCode}";
    }

    async Task<string?> Search(string variant = "quick")
    {
        using var client = await PlainClient.SignIn(test, "marta");
        return await client.Join(
            $$$"""{"key":"automatch","value":{"variant":"{{{variant}}}","competitionType":"specialEventsWinStreak","specialEventsWinStreakModeId":{{{Lantern}}}}}""");
    }

    async Task<string> Claim()
    {
        var answer = await marta.Get<JsonNode>(
            "mutation ($modeId: Int!) { specialEventsWinStreakClaimReward(modeId: $modeId) { status goodsUpdates { changeAmount item { name amount clientConfig } } } }", new { modeId = Lantern });
        var goods = answer["goodsUpdates"]?.AsArray() ?? [];
        return string.Join(", ", goods.Select(good => $"{good!["item"]!["name"]} {good["changeAmount"]}").Order());
    }

    /// <param name="mode">The tower's place among those of the event.</param>
    async Task<string> Climb(int mode = 0)
    {
        var towers = await marta.Get<JsonArray>(
            "{me {specialEventsWinStreak {events {eventName streakModes {maxAmountOfLevels userEntry {progress remainingAttempts lastGameLost restartPossible}}}}}}");
        var tower = towers.First(tower => (string?)tower!["eventName"] == "night_tower")!["streakModes"]![mode]!;
        return tower["userEntry"] is not JsonObject entry ? ""
            : $"{entry["progress"]} of {tower["maxAmountOfLevels"]}, {entry["remainingAttempts"]} lives{((bool)entry["lastGameLost"]! ? ", lost" : "")}{((bool)entry["restartPossible"]! ? ", over" : "")}";
    }
}
