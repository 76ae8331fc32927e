using System.Net;
using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class AccountTests
{
    static readonly ServerOptions Open = new() { SettingsFile = TestServer.Extra("accounts") };

    static async Task<string> Enter(Client client, string password = "open sesame")
    {
        var answer = await client.Http.PostAsJsonAsync("/accounts/sign-in", new { name = "Ada", password }, TestServer.Cancel);
        return answer.StatusCode == HttpStatusCode.OK
            ? (string)(await answer.Content.ReadFromJsonAsync<JsonNode>(TestServer.Cancel))!["token"]! : $"{answer.StatusCode}";
    }

    /// <returns>Who is signed in then, or why nobody is.</returns>
    static async Task<string> SignIn(Client client, string device, string token, bool force = false)
    {
        var request =
            new { env = "ANDROID", deviceId = device, thirdPartyProvider = "FB", thirdPartyToken = token, forceThirdPartyAccount = force };
        var answer = (await (await client.Post("/auth/v1", request)).Content.ReadFromJsonAsync<JsonNode>(TestServer.Cancel))!;
        if ((string)answer["status"]! is not "SUCCESS" and var status) return status;
        client.Http.DefaultRequestHeaders.Authorization = new("Bearer", (string)answer["token"]!["accessToken"]!);
        return await client.UserId();
    }

    [Fact]
    public async Task An_account_belongs_to_one_player_and_opens_only_with_its_password()
    {
        var time = new FakeTimeProvider();
        await using var test = await TestServer.Start(Open with { Time = time });
        using var phone = await test.SignIn("phone");
        using var tablet = await test.SignIn("tablet");
        var (first, second) = (await phone.UserId(), await tablet.UserId());
        var token = await Enter(phone);
        Assert.Equal("Forbidden", await Enter(tablet, "a guess"));
        Assert.Equal("FORBIDDEN", await SignIn(tablet, "tablet", token[..^1] + "x", force: true));

        Assert.Equal(first, await SignIn(phone, "phone", token));
        Assert.Equal("ACCOUNTS_NOT_LINKABLE", await SignIn(tablet, "tablet", await Enter(tablet)));
        Assert.Equal(second, await tablet.UserId());
        Assert.Equal(first, await SignIn(tablet, "tablet", await Enter(tablet), force: true));
        await tablet.SignIn("tablet");
        Assert.Equal(first, await tablet.UserId());

        time.Sleep(days: 61);
        Assert.Equal("FORBIDDEN", await SignIn(phone, "phone", token));
    }

    [Fact]
    public async Task Players_who_guess_passwords_have_to_wait_and_without_accounts_there_is_nowhere_to_sign_in()
    {
        var time = new FakeTimeProvider();
        await using (var test = await TestServer.Start(Open with { Time = time }))
        {
            using var phone = await test.SignIn("phone");
            await Enter(phone);
            for (var guess = 0; guess < 5; guess++) Assert.Equal("Forbidden", await Enter(phone, $"guess {guess}"));
            Assert.Equal("TooManyRequests", await Enter(phone));
            time.Advance(TimeSpan.FromMinutes(1));
            Assert.Contains(".", await Enter(phone));
        }
        await using var closed = await TestServer.Start();
        using var tablet = await closed.SignIn("tablet");
        Assert.Equal("NotFound", await Enter(tablet));
    }

    [Fact]
    public async Task An_account_that_is_unlinked_can_be_linked_by_another_player()
    {
        await using var test = await TestServer.Start(Open);
        using var phone = await test.SignIn("phone");
        using var tablet = await test.SignIn("tablet");
        var token = await Enter(phone);
        await SignIn(phone, "phone", token);
        var account = token[..16];
        Assert.Equal("NOT_LINKED", await Unlink(tablet));
        Assert.Equal("SUCCESS", await Unlink(phone));
        Assert.Equal(await tablet.UserId(), await SignIn(tablet, "tablet", token));

        async Task<string?> Unlink(Client client) =>
            (string?)(await Client.Read(
                await client.Post("/auth/unlinkThirdPartyAccount", new { thirdPartyProvider = "FB", thirdPartyUid = account })))["status"];
    }

    [Fact]
    public async Task A_deleted_player_is_gone_for_everybody()
    {
        await using var test = await TestServer.Start(Open);
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        var (m, p) = (await marta.UserId(), await paul.UserId());
        await marta.Ask("mutation ($id:String) {sendBuddyInvitation(userId:$id) {resultCode}}", new { id = p });
        await paul.Ask("mutation ($id:String) {acceptBuddyInvitation(userId:$id) {resultCode}}", new { id = m });
        await marta.Ask("""mutation {updateUserProfile(name:"Marta", avatarURL:"", isFacebookConnectData:false) {name}}""");
        test.World.Transact(() => test.World.Players.Find(p)!.LastOpponents.Add(long.Parse(m, null)));
        var token = await Enter(marta);
        await SignIn(marta, "marta", token);

        Assert.Equal("SUCCESS", await marta.Get<string>("mutation {deleteUser }"));
        Assert.Equal(HttpStatusCode.Unauthorized, (await marta.Post("/graphql", new { query = "{me {userId}}" })).StatusCode);
        Assert.Equal("""{"me":{"buddies":[],"opponentHistory":[]},"user":{"profile":{"name":""}}}""",
            (await paul.Get<JsonNode>("query ($id:String!) {me {buddies(offset:0, limit:9) {userId} opponentHistory {userId}} user(userId:$id) {profile {name}}}",
                new { id = m })).ToJsonString());
        Assert.Equal("INVALID_BUDDY_ID", await paul.Change("sendBuddyInvitation", m));
        await marta.SignIn("marta");
        var anew = await marta.UserId();
        Assert.NotEqual(m, anew);
        Assert.Equal(anew, await SignIn(marta, "marta", token));
    }

    [Fact]
    public async Task A_friend_who_stays_brings_a_reward_and_each_device_counts_once()
    {
        await using var test = await TestServer.Start();
        var world = test.World;
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        var (m, p) = (await marta.UserId(), await paul.UserId());
        Assert.Equal("ERROR", await Register(marta, m));
        Assert.Equal("SUCCESS", await Register(paul, m));
        Assert.Equal("NOT_NEW", await Register(paul, m));
        Assert.Equal("NOT_NEW", await Register(marta, p));
        Play(p, matches: 2);
        // A match that was given up doesn't count.
        world.Play(world.Players.Find(p)!, table: null, isWon: false);
        Assert.Null(await Collect(marta));
        Play(p, matches: 2);
        Assert.Equal("box_rare", await Collect(marta));
        Assert.Null(await Collect(marta));

        await paul.Ask("mutation {deleteUser }");
        await paul.SignIn("paul");
        Assert.Equal("NOT_NEW", await Register(paul, m));

        // Only ten friends bring a reward.
        for (var friend = 0; friend < 12; friend++)
        {
            using var other = await test.SignIn($"friend {friend}");
            Assert.Equal("SUCCESS", await Register(other, m));
            Play(await other.UserId(), matches: 3);
        }
        Assert.Equal(9, world.Transact(() => world.Players.Find(m)!.FriendRewards.Count));
        Assert.True(await marta.Get<bool>("{me {referral {isRewardBlocked}}}"));

        void Play(string id, int matches)
        {
            for (var match = 0; match < matches; match++) world.Play(world.Players.Find(id)!, table: null, isWon: true);
        }

        static Task<string> Register(Client client, string from) =>
            client.Get<string>("mutation ($id:String) {registerReferral(invitationSenderUid:$id) {status}}", new { id = from });
        static async Task<string?> Collect(Client client) =>
            (await client.Get<string[]?>("mutation {collectReferralReward {goodsUpdates {item {name}}}}"))?[0];
    }
}
