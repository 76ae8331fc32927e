using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class MarketingTests
{
    [Fact]
    public async Task A_campaign_pays_each_player_once()
    {
        const string Follow = "mutation { grantLandingRewards(actions:[\"welcome\",\"nothing\"]) { actionName status shopGoodUpdate { changeAmount item { name } } } }";
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        var before = await marta.Chips();
        var answer = await marta.Get<JsonArray>(Follow);
        Assert.Equal(("VALID", "UNKNOWN"), ((string?)answer[0]!["status"], (string?)answer[1]!["status"]));
        Assert.Equal(before + (long)answer[0]!["shopGoodUpdate"]!["changeAmount"]!, await marta.Chips());

        Assert.Equal("ALREADY_GRANTED", (string?)(await marta.Get<JsonArray>(Follow))[0]!["status"]);
        Assert.Equal(before + 1000, await marta.Chips());
    }

    [Fact]
    public async Task Letters_come_one_by_one_and_are_thrown_away_for_good()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(99) });
        using var marta = await test.SignIn("marta");
        Assert.Equal("welcome", await Letters(new { }));
        Assert.Equal("welcome (read)", await Letters(new { read = new[] { "welcome", "knock" } }));
        time.Sleep(days: 1);
        Assert.Equal("welcome (read), knock", await Letters(new { }));
        Assert.Equal("knock", await Letters(new { thrownAway = new[] { "welcome" } }));
        // Who was away finds no pile of them.
        time.Sleep(days: 5);
        Assert.Equal("knock, friends", await Letters(new { }));
        time.Sleep(days: 1);
        Assert.Equal("knock, friends, weekend", await Letters(new { }));
        await marta.Ask("mutation { grantLandingRewards(actions:[\"weekend\"]) { status } }");
        Assert.Equal("knock, friends", await Letters(new { }));
        // The towers only open now.
        var player = test.World.Players.Find("1")!;
        test.World.Transact(() => player.Level = 2);
        time.Sleep(days: 1);
        Assert.Equal("knock, friends, towers", await Letters(new { }));
        time.Sleep(days: 4);
        Assert.Equal("knock, friends, towers", await Letters(new { }));
        test.World.Transact(() =>
            (player.Level, player.Subscription, player.SubscribedUntil) = (6, "vip_1", test.World.Now + World.Day / 2));
        Assert.Equal("knock, friends, towers, founder", await Letters(new { }));
        time.Sleep(days: 1);
        Assert.Equal("knock, friends, towers, founder, boost", await Letters(new { }));

        Task<string> Letters(object changes) => LettersOf(marta, changes);
    }

    [Fact]
    public async Task Players_whose_clock_was_ahead_at_first_still_get_letters()
    {
        var time = new FakeTimeProvider(TestServer.Evening.AddYears(1));
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(999) });
        using var marta = await test.SignIn("marta");
        test.World.Transact(() => test.World.Players.Find("1")!.Level = 2);
        for (var day = 0; day <= 4; day++, time.Sleep(days: 1)) await LettersOf(marta, new { });
        time.AdjustTime(TestServer.Evening);
        Assert.Equal("welcome, knock, friends, towers", await LettersOf(marta, new { }));
        // The one about towers stays for a week.
        var towers = (await Client.Read(await marta.Post("/letters", new { })))[3]!;
        Assert.Equal(test.World.Now + 7 * World.Day, (long)towers["expireTs"]!);
        time.Sleep(days: 6);
        Assert.Equal("welcome, knock, friends, towers, weekend", await LettersOf(marta, new { }));
    }

    static async Task<string> LettersOf(Client player, object changes) =>
        string.Join(", ", (await Client.Read(await player.Post("/letters", changes))).AsArray()
            .Select(letter => $"{letter!["id"]}{((bool)letter["isRead"]! ? " (read)" : "")}"));
}
