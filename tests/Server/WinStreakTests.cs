using System.Text.Json.Nodes;

namespace GinRummy.Server.Tests;

public sealed class WinStreakTests
{
    const string Claim =
        "mutation {claimWinStreakReward {status goodsUpdates {item {amount name } changeAmount bookingReason {item reason }}}}";

    [Fact]
    public async Task Wins_in_a_row_bring_rewards_and_a_lost_streak_can_be_saved()
    {
        await using var test = await TestServer.Start();
        var world = test.World;
        using var marta = await test.SignIn("marta");

        Play("www");
        Assert.Equal("3 won, 0 rewarded, 150 chips", await Streak());
        var claimed = await marta.Get<JsonNode>(Claim);
        Assert.Equal(("granted", "box_common"), ((string?)claimed["status"], (string?)claimed["goodsUpdates"]![0]!["item"]!["name"]));
        Assert.Equal("nothing", (string?)(await marta.Get<JsonNode>(Claim))["status"]);

        // The player saves a broken streak, and lets the next one go.
        Play("l");
        Assert.Equal("3 won, lost, 3 rewarded, 150 chips", await Streak());
        Assert.Contains("accepted", await Save());
        Assert.Contains("not_available", await Save());
        Assert.Equal("3 won, 3 rewarded, 150 chips", await Streak());
        Assert.Equal(3, world.Transact(() => world.Players.Find("1")!.WinsInARow));
        Play("ww");
        Assert.Equal("5 won, 3 rewarded, 250 chips", await Streak());
        var before = await marta.Chips();
        await marta.Ask(Claim);
        Assert.Equal(before + 250, await marta.Chips());
        Assert.Equal("0 won, 0 rewarded, 0 chips", await Streak());
        Play("wwlw");
        Assert.Equal("1 won, 0 rewarded, 50 chips", await Streak());
        Play("l");
        Assert.Equal("1 won, lost, 0 rewarded, 50 chips", await Streak());
        Assert.Contains("not_available", await Save());
        Play("w");
        Assert.Equal("1 won, 0 rewarded, 50 chips", await Streak());
        Play("ll");
        Assert.Equal("0 won, 0 rewarded, 0 chips", await Streak());

        // What was won and couldn't be collected isn't lost with the streak.
        var boxes = Boxes();
        Play("wwwlw");
        Assert.Equal(boxes + 1, Boxes());
        Play("wwl");
        await marta.Ask("mutation {resetWinStreak }");
        Assert.Equal(boxes + 2, Boxes());

        // The same message, which was on its way for long, doesn't end the next streak.
        Play("w");
        await marta.Ask("mutation {resetWinStreak }");
        Assert.Equal("1 won, 0 rewarded, 50 chips", await Streak());

        long Boxes() => world.Transact(() => world.Players.Find("1")!.Has("box_common"));

        void Play(string results)
        {
            foreach (var result in results)
                world.Transact(() =>
                {
                    var player = world.Players.Find("1")!;
                    world.WinStreaks.MatchFinished(Results.Of(player, player, world.Settings.Tables[1], result == 'w'));
                });
        }

        async Task<string> Streak()
        {
            var streak = await marta.Get<JsonNode>(
                "{me {winStreak {currentProgress lastGameLost lastRewardedTier piggyBankContent {amount}}}}");
            var lost = (bool)streak["lastGameLost"]! ? ", lost" : "";
            var chips = streak["piggyBankContent"]!.AsArray().FirstOrDefault()?["amount"] ?? 0;
            return $"{streak["currentProgress"]} won{lost}, {streak["lastRewardedTier"]} rewarded, {chips} chips";
        }

        async Task<string> Save()
        {
            var answer = await marta.Post("/shop/v4/purchase", new[] { new { productId = "win_streak_save", consume = "True" } });
            return await answer.EnsureSuccessStatusCode().Content.ReadAsStringAsync(TestServer.Cancel);
        }
    }
}
