using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class EffectTests
{
    readonly FakeTimeProvider time = new(new DateTimeOffset(2026, 1, 12, 12, 0, 0, TimeSpan.Zero));

    static readonly ServerOptions Hurry = new() { SettingsFile = TestServer.Extra("hurry") };

    ServerOptions Options => new() { Time = time, TokenLifetime = TimeSpan.FromDays(60) };

    [Fact]
    public async Task An_hour_of_free_boosters_begins_when_it_is_used_and_two_of_them_last_two()
    {
        await using var test = await TestServer.Start(Options);
        using var marta = await test.SignIn("marta");
        Assert.Empty(await Effects(marta));
        test.Backstage.SetBalance("xp_hour", 2);
        for (var i = 0; i < 2; i++) Assert.Equal("""[{"state":"accepted"}]""", await Consume(marta));
        Assert.Equal("""[{"state":"rejected"}]""", await Consume(marta));
        var effect = Assert.Single(await Effects(marta))!;
        Assert.Equal(("xp_hour", time.GetUtcNow().ToUnixTimeSeconds() + 7200),
            ((string?)effect["effectData"]!["bonusId"], (long)effect["expireTs"]!));
        time.Advance(TimeSpan.FromHours(2));
        Assert.Empty(await Effects(marta));
    }

    /// <param name="isHour">Boosters are free for an hour. Otherwise the player has chosen their own.</param>
    [Theory]
    [InlineData(true, true, 50, 50, 3), InlineData(false, true, 50, 50, 2)]
    // The player leaves at once.
    [InlineData(true, false, 50, 50, 3), InlineData(false, false, 20, 20, 2)]
    // There is nothing to save.
    [InlineData(false, true, 0, 0, 3)]
    public void Boosters_save_the_trophies_of_a_lost_match_and_are_kept_if_there_are_none(
        bool isHour, bool hasRound, long before, long after, long left)
    {
        using var world = new World(new());
        world.Transact(() =>
        {
            var (player, table) = (world.Players.Add("marta", world.Players.NewGuest()), world.Settings.Tables[0]);
            player.Trophies[table.Id] = before;
            if (isHour) world.Effects.Use(player, new("trophy_hour", 1));
            var match = world.Matches.Begin(table, "quick",
                [new(player.Id, null, isHour ? [] : ["trophy_boost"]), new(world.Computers.All[0].Id, null, [])]);
            world.Matches.Finish(match, new(1, [0, 0], []) { HasRound = hasRound }, world.Features);
            Assert.Equal((after, left), (player.Trophies[table.Id], player.Has("trophy_boost")));
        });
    }

    [Fact]
    public async Task An_hour_of_double_experience_counts_in_every_match_even_if_no_booster_was_chosen()
    {
        await using var test = await TestServer.Start(Hurry);
        using var marta = await PlainClient.SignIn(test, "marta");
        test.Backstage.SetBalance("xp_hour", 1);
        await Consume(marta.Account);
        await marta.Search("quick", "1");
        await marta.Connect();
        await marta.Play();
        var outcome = await marta.Account.Ask("query($id:String!){me{gameOutcomes(competitionId:$id){xpOutcome{increments{detail{id}}}}}}",
            new { id = marta.TableId });
        Assert.Contains("xpBoostMultiplier", outcome.ToJsonString());
    }

    [Theory]
    [InlineData("an hour", 1 / 24.0)]
    [InlineData("VIP", 7)]
    public async Task A_free_booster_stays_free_while_its_player_waits_for_an_opponent(string gift, double days)
    {
        await using var test = await TestServer.Start(Options);
        using var marta = await PlainClient.SignIn(test, "marta");
        test.Backstage.SetBalance("xp_boost", 1);
        if (gift == "VIP") await marta.Account.Post("/store/purchase", new { productId = "vip_week", transactionId = "payment" });
        else
        {
            test.Backstage.SetBalance("xp_hour", 1);
            await Consume(marta.Account);
        }
        var (world, player) = (test.World, test.World.Transact(() => test.World.Players.Find("1")!));
        time.Sleep(days);
        // The lobby hears of the player's choice a moment later, and then they close the lid.
        time.Advance(TimeSpan.FromSeconds(5));
        var search = marta.Search("quick", "1", ",\"booster\":\"xp_boost\"");
        while (!world.Transact(() => world.Lobby.IsWaiting(player))) await Task.Delay(10, TestServer.Cancel);
        time.Sleep(days: 0.3);
        await test.Pass(time, search);
        await marta.Connect();
        await test.Pass(time, marta.Play((_, _) =>
        {
            test.Backstage.SendComputersAway();
            return Task.CompletedTask;
        }));
        Assert.Equal((1, 1), world.Transact(() => (player.MatchesWon, player.Has("xp_boost"))));
    }

    [Fact]
    public async Task Presents_come_one_a_day_and_no_more_than_were_bought()
    {
        await using var test = await TestServer.Start(Options);
        using var marta = await test.SignIn("marta");
        await marta.Post("/store/purchase", new { productId = "offer_gem_week", transactionId = "payment" });
        var got = new List<long>();
        while (await Effects(marta) is [{ } effect])
        {
            // A game that is running only hears of a later end at midnight.
            Assert.True((long)effect["expireTs"]! > test.World.Now + World.Day);
            var announced = (long)effect["effectData"]!["item"]!["amount"]!;
            var claimed = await Claim(marta);
            Assert.Equal(announced, (long)claimed!["grantedItem"]!["changeAmount"]!);
            got.Add(announced);
            Assert.Null(await Claim(marta));
            // They wait for players who are away.
            time.Sleep(days: got.Count switch { 2 => 12.5, 3 => 30, _ => 1 });
        }
        Assert.Equal([20, 20, 25, 25, 30, 30, 60], got);
        Assert.Null(await Claim(marta));
        Assert.Equal(50 + got.Sum(), await marta.Gems());
    }

    [Fact]
    public async Task A_new_item_is_announced_until_the_player_has_seen_it_and_a_new_face_is_on_the_profile()
    {
        await using var test = await TestServer.Start(Options);
        using var marta = await test.SignIn("marta");
        test.Backstage.SetBalance("gems", 40);
        await marta.Post("/shop/v4/purchase", new[] { new { productId = "avatar_frog", consume = "False" } });
        var message = Assert.Single(await marta.Get<JsonArray>("{me {inbox {messageId attributes {name value}}}}"))!;
        Assert.Equal("avatar_frog", (string?)message["attributes"]![0]!["value"]);
        await marta.Ask("mutation($ids:[String]){deleteInboxMessages(messagesIds:$ids)}",
            new { ids = new[] { (string)message["messageId"]! } });
        Assert.Empty(await marta.Get<string[]>("{me {inbox {messageId}}}"));

        await marta.Ask("mutation($name:String){activateItem(name:$name){status activated {amount name type }}}",
            new { name = "avatar_frog" });
        var me = await marta.Get<JsonNode>("{me {profile {avatarURL} inventory {inventoryCategories {items {name active {status}}}}}}");
        Assert.Equal("DEFAULT:25", (string?)me["profile"]!["avatarURL"]);
        Assert.Single(me["inventory"]!["inventoryCategories"]!.AsArray().SelectMany(category => category!["items"]!.AsArray()),
            item => item!["active"] != null && ((string)item["name"]!).StartsWith("avatar_", StringComparison.Ordinal));
    }

    [Fact]
    public async Task A_ticket_pays_for_its_table_once_and_for_no_other()
    {
        await using var test = await TestServer.Start(Hurry);
        using var marta = await PlainClient.SignIn(test, "marta");
        test.Backstage.SetBalance("chips", 1200);
        test.Backstage.SetBalance("ticket_3", 2);
        const string Ticket = ""","freeEntryFeeTicket":"ticket_3" """;
        await marta.Search("quick", "3", Ticket);
        Assert.Equal(1200, await marta.Account.Chips());
        await marta.Connect();
        await marta.Play();
        test.Backstage.SetBalance("chips", 0);
        Assert.Equal("ERROR-5", await marta.Search("quick", "2", Ticket));
        Assert.Null(await marta.Search("quick", "3", Ticket));
        await marta.Connect();
        await marta.Play();
        test.Backstage.SetBalance("chips", 0);
        Assert.Equal("ERROR-5", await marta.Search("quick", "3", Ticket));
    }

    static Task<JsonArray> Effects(Client client) => client.Get<JsonArray>("{me {activeEffects { effectData effectType expireTs } }}");

    static async Task<string> Consume(Client client) =>
        await (await client.Post("/shop/v3/consume", new[] { new { name = "xp_hour", amount = 1 } })).Content.ReadAsStringAsync(
            TestServer.Cancel);

    static Task<JsonNode?> Claim(Client client) => client.Get<JsonNode?>(
        "mutation($bonusId:String!) { claimLimitedConsecutiveBonus(bonusId:$bonusId) { bonusId grantedItem { changeAmount item { amount name type }} nextBonus {bonusId item { amount name } nextClaimingTs } } }",
        new { bonusId = "gem_week" });
}
