using System.Net.Http.Json;
using System.Text.Json.Nodes;

namespace GinRummy.Server.Tests;

public sealed class MigrationTests
{
    [Fact]
    public async Task An_account_of_the_other_game_comes_along_once_and_only_with_its_code()
    {
        await using var test = await TestServer.Start(new() { SettingsFile = TestServer.Extra("movers") });
        using var wilma = await test.SignIn("wilma");
        using var thief = await test.SignIn("thief");
        var before = await wilma.Chips();

        await Reach(wilma, "registered");
        Assert.Equal("NO_MIGRATION_DATA_FOUND", await Move(wilma));
        // There is nothing to go on with at the next start.
        Assert.Equal(("NOT_NEEDED", null, null), await Look(wilma));
        Assert.Equal("USER_NOT_FOUND", await Register(thief, "wilma"));
        Assert.Equal("NOT_NEEDED", await Register(wilma, "1234567890"));
        Assert.Equal("NOT_NEEDED", await Register(thief, "1234567890"));

        // Asked twice, as if the first answer had been lost.
        foreach (var _ in new int[2]) Assert.Equal("MIGRATED", await Move(wilma));
        Assert.Equal(before + 25000, await wilma.Chips());
        Assert.Equal("Wilma", await wilma.Get<string>("{ me { profile { name } } }"));
        await Reach(thief, "registered");
        Assert.Equal("ALREADY_MIGRATED", await Move(thief));
        Assert.Equal(before, await thief.Chips());
        Assert.Equal(("NOT_NEEDED", null, null), await Look(thief));

        await Reach(wilma, "reward:cardback_koi");
        Assert.Equal(("MIGRATED", "reward:cardback_koi", null), await Look(wilma));

        static Task Reach(Client client, string progress) =>
            client.Ask($$"""mutation { updateMigrationProgress(value: "{{progress}}") { status } }""");

        static async Task<(string?, string?, string?)> Look(Client client)
        {
            var status = await client.Get<JsonNode>("{ me { userMigrationStatus { status progress kelVlUid } } }");
            return ((string?)status["status"], (string?)status["progress"], (string?)status["kelVlUid"]);
        }
    }

    [Fact]
    public async Task A_known_player_is_reminded_of_their_account_until_they_have_decided()
    {
        await using var test = await TestServer.Start(new() { SettingsFile = TestServer.Extra("movers") });
        using var fred = await test.SignIn("fred");
        Assert.Null(await Known(fred));
        // The id of an account alone proves nothing.
        Assert.Equal("USER_NOT_FOUND", await Register(fred, "fred"));

        var login =
            await Client.Read(
                await fred.Http.PostAsJsonAsync("/accounts/sign-in", new { name = "Fred", password = "yabba" }, TestServer.Cancel));
        await fred.Post("/auth/v1", new { deviceId = "fred", thirdPartyProvider = "FB", thirdPartyToken = (string?)login["token"] });
        Assert.Equal("fred", await Known(fred));
        Assert.Equal("NOT_NEEDED", await Register(fred, "fred"));
        Assert.Equal("fred", await Known(fred));

        await fred.Ask("mutation { skipMigration { status } }");
        Assert.Null(await Known(fred));
        await Register(fred, "0987654321");
        Assert.Equal("fred", await Known(fred));
        Assert.Equal("MIGRATED", await Move(fred));
        Assert.Null(await Known(fred));
    }

    static Task<string?> Known(Client client) => client.Get<string?>("{ me { userMigrationStatus { kelVlUid } } }");

    static Task<string> Register(Client client, string code) =>
        client.Get<string>($$"""mutation { registerMigration(kelUserId: "{{code}}", kelUserIdSource: "deeplink") { status } }""");

    static async Task<string?> Move(Client client) =>
        (string?)(await client.Get<JsonNode>("mutation { migrateData { status goodsUpdates { item { name type } } } }"))["status"];
}
