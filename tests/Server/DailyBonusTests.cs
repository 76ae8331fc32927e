using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class DailyBonusTests
{
    const string
        Today = "{me {consecutiveActivityBonus {status featureRewards {name total} bonusDayInformation {bonusDay isCurrentBonusDay randomRewardList {reward {name amount}}}}}}",
        Take =
            "mutation { grantConsecutiveActivityBonus { shopGoodUpdates { changeAmount item { name type } bookingReason { reason } } status } }";

    [Fact]
    public async Task Coming_every_day_brings_ever_better_bonuses_and_each_day_pays_once()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(99) });
        using var marta = await test.SignIn("marta");
        // There is no bonus on the first evening, which brings enough already.
        Assert.Equal((1, "not_collectable"), await Day());

        foreach (var expected in new[] { 1, 2, 3, 4, 5, 6, 7, 1 })
        {
            time.Sleep(days: 1);
            Assert.Equal((expected, "collectable"), await Day());
            Assert.Equal(await Promised(), await Claim());
            var chips = await marta.Chips();
            Assert.Equal(await Promised(), await Claim());
            Assert.Equal((chips, (expected, "not_collectable")), (await marta.Chips(), await Day()));
        }
        // Players who pick a card just after midnight get what they were promised before, as the new day's bonus.
        time.Advance(TimeSpan.FromMinutes(24 * 60 + 239));
        var promise = await Promised();
        time.Advance(TimeSpan.FromMinutes(2));
        Assert.Equal(promise, await Claim());
        Assert.Equal((2, "not_collectable"), await Day());
        time.Sleep(days: 1);
        Assert.Equal((3, "collectable"), await Day());
        // A clock that is put back over midnight brings no second bonus, and the days in a row go on.
        await Claim();
        time.Sleep(days: 1);
        await Claim();
        time.Sleep(days: -1);
        Assert.Equal((4, "not_collectable"), await Day());
        time.Sleep(days: 2);
        Assert.Equal((5, "collectable"), await Day());
        time.Sleep(days: 2);
        Assert.Equal((1, "collectable"), await Day());
        // A day begins at the player's midnight. In New York, that of Greenwich is at seven in the evening.
        time.SetLocalTimeZone(TimeZoneInfo.CreateCustomTimeZone("New York", TimeSpan.FromHours(-5), null, null));
        time.Advance(TimeSpan.FromHours(47.5));
        await Claim();
        time.Advance(TimeSpan.FromHours(25));
        Assert.Equal((2, "collectable"), await Day());
        // Whoever then flies to Sydney, where it is already tomorrow, misses no day.
        await Claim();
        test.World.Play(test.World.Players.Find("1")!, null, isWon: true);
        time.SetLocalTimeZone(TimeZoneInfo.CreateCustomTimeZone("Sydney", TimeSpan.FromHours(11), null, null));
        time.Advance(TimeSpan.FromHours(24));
        Assert.Equal((3, "collectable"), await Day());

        async Task<(int, string?)> Day()
        {
            var bonus = await marta.Get<JsonNode>(Today);
            return ((int)bonus["bonusDayInformation"]!.AsArray().Single(day => (bool)day!["isCurrentBonusDay"]!)!["bonusDay"]!,
                (string?)bonus["status"]);
        }

        // The bonus that the server promises is on one of the cards that the player sees.
        async Task<string> Promised()
        {
            var bonus = await marta.Get<JsonNode>(Today);
            var promised = bonus["featureRewards"]![0]!;
            var cards =
                bonus["bonusDayInformation"]!.AsArray().Single(day => (bool)day!["isCurrentBonusDay"]!)!["randomRewardList"]!.AsArray();
            Assert.Contains(cards, card => (long)card!["reward"]!["amount"]! == (long)promised["total"]!
                && (string?)card["reward"]!["name"] == (string?)promised["name"]);
            return $"granted {promised["name"]} {promised["total"]}";
        }

        async Task<string> Claim()
        {
            var granted = await marta.Get<JsonNode>(Take);
            return $"{granted["status"]} {granted["shopGoodUpdates"]![0]!["item"]!["name"]} {granted["shopGoodUpdates"]![0]!["changeAmount"]}";
        }
    }

    [Theory]
    [InlineData(1, "DEFAULT"), InlineData(5, "DEFAULT LEAGUE")]
    public async Task On_days_with_chips_the_players_division_adds_its_part(int division, string parts)
    {
        var time = new FakeTimeProvider(new DateTimeOffset(2026, 1, 13, 20, 0, 0, TimeSpan.Zero));
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(99) });
        using var marta = await test.SignIn("marta");
        await marta.UserId();
        test.World.Transact(() =>
        {
            var player = test.World.Players.Find("1")!;
            (player.Level, player.League.Division) = (5, division + 1);
            test.World.WinTrophies(player, 5);
        });
        time.Sleep(days: 1);
        var rows = await marta.Get<JsonArray>("{me {consecutiveActivityBonus {featureRewards {featureName baseValue total}}}}");
        Assert.Equal(parts, string.Join(' ', rows.Select(row => row!["featureName"])));
        var promised = rows.Sum(row => (long)row!["total"]!);
        Assert.Equal((long)rows[0]!["total"]! * (100 + test.World.Settings.Leagues[division].Bonus) / 100, promised);
        var before = await marta.Chips();
        await marta.Ask(Take);
        Assert.Equal(before + promised, await marta.Chips());
    }

    [Fact]
    public async Task Without_adverts_there_are_no_videos_and_nothing_for_them()
    {
        const string Block = "{me {advertisement {personalized video {config}}}}",
            Video = "mutation {claimActivityBonusOfType(type:\"chipsForVideo\") {nextClaimingTsInSec}}";
        await using (var test = await TestServer.Start())
        {
            using var marta = await test.SignIn("marta");
            Assert.Equal("", (string?)(await marta.Get<JsonNode>(Block))["personalized"]);
            Assert.Null(await marta.Get<long?>(Video));
        }
        await using (var test = await TestServer.Start(new() { SettingsFile = TestServer.Extra("adverts") }))
        {
            using var marta = await test.SignIn("marta");
            var adverts = await marta.Get<JsonNode>(Block);
            Assert.Equal(("PENDING", "android"), ((string?)adverts["personalized"],
                (string?)adverts["video"]!["config"]!["adUnitTypes"]![0]!["applovinAdUnitIds"]![0]!["platform"]));
            Assert.NotNull(await marta.Get<long?>(Video));
            Assert.Null(await marta.Get<long?>(Video));
            await marta.Ask("mutation { adsUpdatePersonalized(accepted:false)}");
            adverts = await marta.Get<JsonNode>(
                "mutation { adsUpdateDisplayed {personalized interstitials {cooldownUntilTs config }video {config }}}");
            Assert.Equal("FALSE", (string?)adverts["personalized"]);
            Assert.True((long)adverts["interstitials"]!["cooldownUntilTs"]! > 0);
        }
    }
}
