using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class FriendTests
{
    const string Lists = """
        {me {buddyInvitations {receivedInvitations {user {userId}} sentInvitations {user {userId}}} buddies(offset:0, limit:9) {userId}}}
        """;

    [Fact]
    public async Task Both_sides_always_say_the_same()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        var (m, p) = (await marta.UserId(), await paul.UserId());
        using var news = await paul.Listen();

        Assert.Equal("SUCCESS", await marta.Change("sendBuddyInvitation", p));
        Assert.Equal($$"""{"userId":"{{m}}"}""", await Invitation());
        Assert.Equal("ALREADY_INVITATION_SENT", await marta.Change("sendBuddyInvitation", p));
        Assert.Equal(("INVITATION_SENT", "INVITATION_RECEIVED"), (await StatusOf(marta, p), await StatusOf(paul, m)));

        Assert.Equal("SUCCESS", await marta.Change("revokeBuddyInvitation", p));
        Assert.Contains("buddy_invitation_revoked", await news.Receive());
        Assert.Equal("INVITATION_NOT_FOUND", await paul.Change("acceptBuddyInvitation", m));
        Assert.Equal("NO_RELATION", await StatusOf(paul, m));

        await marta.Change("sendBuddyInvitation", p);
        await Invitation();
        Assert.Equal("SUCCESS", await paul.Change("rejectBuddyInvitation", m));
        Assert.Equal((await ListsOf(marta)).Replace(p, "?"), (await ListsOf(paul)).Replace(m, "?"));

        // Paul may change his mind.
        Assert.Equal("SUCCESS", await marta.Change("sendBuddyInvitation", p));
        Assert.Equal("SUCCESS", await paul.Change("acceptBuddyInvitation", m));
        foreach (var late in new[] { "acceptBuddyInvitation", "rejectBuddyInvitation", "revokeBuddyInvitation" })
            Assert.Equal("ALREADY_BUDDIES", await paul.Change(late, m));
        Assert.Equal(("FRIEND", "FRIEND"), (await StatusOf(marta, p), await StatusOf(paul, m)));
        var message = (await marta.Get<JsonArray>("{me {inbox {messageId type attributes {name value}}}}"))[0]!;
        Assert.Equal(("buddy:friendship:added", p), ((string?)message["type"], (string?)message["attributes"]![0]!["value"]));
        // Marta has seen him on her list by now, and doesn't hear of him later.
        await marta.Ask("mutation($ids:[String]){deleteInboxMessages(messagesIds:$ids)}",
            new { ids = new[] { (string)message["messageId"]! } });
        Assert.DoesNotContain(test.World.Players.Find(m)!.Unseen, push => push.Key == "buddy_invitation_accepted");

        Assert.Equal(["SUCCESS", "SUCCESS"], [await marta.Change("removeBuddy", p), await paul.Change("removeBuddy", m)]);
        Assert.Equal(("NO_RELATION", "NO_RELATION"), (await StatusOf(marta, p), await StatusOf(paul, m)));
        Assert.Equal("INVALID_BUDDY_ID", await marta.Change("sendBuddyInvitation", m));

        async Task<string> Invitation()
        {
            while (true)
                if (JsonNode.Parse((await news.Receive())!) is var push && (string?)push!["key"] == "buddy_invitation_request")
                    return push["value"]!.ToJsonString();
        }

        static async Task<string> ListsOf(Client client) => (await client.Get<JsonNode>(Lists)).ToJsonString();
        static Task<string> StatusOf(Client client, string other) =>
            client.Get<string>("query ($id:String!) {user(userId:$id) {buddyStatus}}", new { id = other });
    }

    [Fact]
    public async Task Two_players_who_invite_each_other_in_the_same_moment_are_friends()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        var (m, p) = (await marta.UserId(), await paul.UserId());
        using var martasNews = await marta.Listen();
        using var paulsNews = await paul.Listen();
        Assert.Equal(["SUCCESS", "SUCCESS"], await Task.WhenAll(marta.Change("sendBuddyInvitation", p), paul.Change("sendBuddyInvitation", m)));
        foreach (var news in new[] { martasNews, paulsNews })
            while (!(await news.Receive())!.Contains("buddy_invitation_accepted", StringComparison.Ordinal)) ;
        foreach (var (client, friend) in new[] { (marta, p), (paul, m) })
            Assert.Equal($$"""{"buddyInvitations":{"receivedInvitations":[],"sentInvitations":[]},"buddies":[{"userId":"{{friend}}"}]}""",
                (await client.Get<JsonNode>(Lists)).ToJsonString());
    }

    [Fact]
    public async Task Friends_are_told_when_one_comes_or_goes_until_they_no_longer_care()
    {
        var time = new FakeTimeProvider();
        await using var test = await TestServer.Start(new() { Time = time });
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        var p = await paul.UserId();
        await marta.Change("sendBuddyInvitation", p);
        await paul.Change("acceptBuddyInvitation", await marta.UserId());
        using var news = await marta.Listen();
        Assert.Equal("OFFLINE", (string?)(await Watch())["onlineStatus"]);

        using (await paul.Listen())
        {
            time.Advance(TimeSpan.FromSeconds(3));
            Assert.Contains($$"""{"{{p}}":"ONLINE"}""", await news.Receive());
        }
        while (await marta.Get<string>("query ($id:String!) {user(userId:$id) {onlineStatus}}", new { id = p }) == "ONLINE") ;
        time.Advance(TimeSpan.FromSeconds(3));
        Assert.Contains($$"""{"{{p}}":"OFFLINE"}""", await news.Receive());

        await marta.Ask("mutation {disableRealtimeStatusUpdates }");
        using var back = await paul.Listen();
        time.Advance(TimeSpan.FromSeconds(5));
        test.Backstage.Push("seasonEnded");
        Assert.Contains("seasonEnded", await news.Receive());

        // Whoever ends the friendship seems to leave, too.
        Assert.Equal("ONLINE", (string?)(await Watch())["onlineStatus"]);
        await paul.Change("removeBuddy", await marta.UserId());
        time.Advance(TimeSpan.FromSeconds(3));
        Assert.Contains($$"""{"{{p}}":"OFFLINE"}""", await news.Receive());

        async Task<JsonNode> Watch() =>
            (await marta.Get<JsonArray>("{me {filteredBuddies(online:true,busy:true,offline:true) {userId onlineStatus}}}"))[0]!;
    }

    [Fact]
    public async Task Nobody_waits_for_a_friend_who_has_closed_the_game()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using var test = await TestServer.Start(new() { Time = time });
        var world = test.World;
        using var marta = await PlainClient.SignIn(test, "marta");
        using var paul = await test.SignIn("paul");
        var p = await paul.UserId();
        await marta.Account.Change("sendBuddyInvitation", p);
        await paul.Change("acceptBuddyInvitation", await marta.Account.UserId());
        Task<string?> match;
        using (var news = await paul.Listen())
        {
            match = marta.Join($$$"""{"key":"createDC","value":{"variant":"quick","opponentsList":"{{{p}}}"}}""");
            Assert.Contains("challenge", await news.Receive());
            time.Advance(TimeSpan.FromSeconds(9));
            Assert.True(world.Transact(() => world.Lobby.IsWaiting(world.Players.Find("1")!)));
        }
        while (world.Transact(() => world.Pushes.Reaches(world.Players.Find(p)!))) await Task.Delay(10, TestServer.Cancel);
        time.Advance(TimeSpan.FromSeconds(4));
        Assert.EndsWith("\"timeout\":true}", await match);
    }

    [Fact]
    public async Task Players_have_room_for_so_many_friends_and_see_a_page_at_a_time()
    {
        await using var test = await TestServer.Start();
        var world = test.World;
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        world.Transact(() => world.Players.Find(1)!.Friends.AddRange(
            Enumerable.Range(0, world.Settings.Social.MaxFriends).Select(number => world.Players.Add($"{number}", world.Players.NewGuest()).Id)));
        // The record of one of them was lost. Others take their place on the page, or it would look like the last one.
        world.Transact(() => world.Players.Find(4)!.IsGone = true);
        Assert.Equal(21, (await marta.Get<string[]>("{me {buddies(offset:0, limit:100000) {userId}}}")).Length);
        await marta.Change("sendBuddyInvitation", "2");
        Assert.Equal("ERROR", await paul.Change("acceptBuddyInvitation", "1"));
        await marta.Change("removeBuddy", "3");
        Assert.Equal("SUCCESS", await paul.Change("acceptBuddyInvitation", "1"));
    }

    [Fact]
    public async Task Players_hear_of_friends_on_later_pages_too()
    {
        var time = new FakeTimeProvider();
        await using var test = await TestServer.Start(new() { Time = time });
        using var marta = await test.SignIn("marta");
        using var news = await marta.Listen();
        var friends = test.World.Transact(() =>
        {
            test.World.Players.Find(1)!.Friends.AddRange(test.World.Computers.All.Take(30).Select(computer => computer.Id));
            return test.World.Players.Find(1)!.Friends.Select(id => test.World.Players.Find(id)!.UserId).ToArray();
        });
        await marta.Ask("{me {filteredBuddies(online:true,busy:true,offline:true) {userId}}}");
        time.Advance(TimeSpan.FromSeconds(3));
        var told = JsonNode.Parse((await news.Receive())!)!["value"]!.AsObject();
        Assert.Subset(told.Select(friend => friend.Key).ToHashSet(), friends[21..].ToHashSet());
    }

    [Fact]
    public async Task Whoever_asks_again_after_weeks_still_waits_once_the_other_one_is_back()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(99) });
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        await marta.UserId();
        var p = await paul.UserId();
        await marta.Change("sendBuddyInvitation", p);
        time.Sleep(days: 15);
        Assert.Equal("SUCCESS", await marta.Change("sendBuddyInvitation", p));
        await paul.UserId();
        Assert.Equal("ALREADY_INVITATION_SENT", await marta.Change("sendBuddyInvitation", p));
    }

    [Fact]
    public async Task Whoever_has_waited_longest_takes_an_invitation_back_for_a_new_one()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(9), Seed = 1 });
        var world = test.World;
        using var marta = await test.SignIn("marta");
        await marta.UserId();
        var computers = world.Transact(() => world.Computers.All.Take(60).ToArray());
        world.Transact(() => Marta().MatchesPlayed = 9);
        using var paul = await test.SignIn("paul");
        await paul.Change("sendBuddyInvitation", "1");
        PlayAll();
        Assert.Equal(computers[^1].Id, Marta().LastOpponents[0]);
        // Whoever has just played stays for a while.
        Assert.All(computers[^9..], computer => Assert.Equal("ONLINE", world.Transact(() => world.Friends.StatusOf(computer))));
        var first = Waiting();
        Assert.Equal(3, first.Length);
        PlayAll();
        Assert.Equal(first, Waiting());
        time.Sleep(days: 1);
        PlayAll();
        Assert.Equal(3, Waiting().Length);
        // Only people insist.
        Assert.Equal([first[0]], Waiting().Intersect(first));
        // Once it is over, nobody seems to wait for an answer any more.
        time.Sleep(days: 14);
        Assert.False(world.Transact(() =>
        {
            world.Friends.CatchUp(Marta());
            return world.Computers.All.Any(computer => computer.Invited.Contains(1));
        }));

        Player Marta() => world.Players.Find(1)!;

        void PlayAll()
        {
            foreach (var computer in computers)
            {
                world.Transact(() => world.Friends.MatchFinished(Results.Of(Marta(), computer, null, isWon: true)));
                time.Advance(TimeSpan.FromSeconds(25));
            }
        }

        Invitation[] Waiting() => world.Transact(() => Marta().Invitations.ToArray());
    }

    [Fact]
    public async Task Computer_players_accept_or_decline_in_their_own_time()
    {
        var time = new FakeTimeProvider();
        await using var test = await TestServer.Start(new() { Time = time, Seed = 4 });
        var world = test.World;
        using var marta = await test.SignIn("marta");
        var computers = world.Transact(() => world.Computers.All.Take(18).Select(computer => computer.UserId).ToArray());
        foreach (var computer in computers) Assert.Equal("SUCCESS", await marta.Change("sendBuddyInvitation", computer));
        Assert.Equal(0, Friends());

        // Computer players who are offline answer when they are back.
        time.Advance(TimeSpan.FromSeconds(25));
        Assert.InRange(Friends(), 2, computers.Length - 2);
        for (var minute = 0; minute < 120; minute++) time.Advance(TimeSpan.FromMinutes(1));
        Assert.InRange(Friends(), computers.Length / 2, computers.Length - 1);
        Assert.Equal(0, world.Transact(() => world.Players.Find(1)!.Invited.Count));

        int Friends() => world.Transact(() => world.Players.Find(1)!.Friends.Count);
    }

    [Fact]
    public async Task Computer_players_who_are_friends_ask_for_a_match_now_and_then()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using var test = await TestServer.Start(new() { Time = time, Seed = 1 });
        using var marta = await test.SignIn("marta");
        using var news = await marta.Listen();
        var (world, friend) = (test.World, test.World.Computers.All[0]);
        world.Transact(() =>
        {
            world.Players.Find(1)!.Friends.Add(friend.Id);
            friend.Friends.Add(1);
        });
        for (var minute = 0; minute < 240; minute++) time.Advance(TimeSpan.FromMinutes(1));
        // By now it is over, since she hasn't answered.
        Assert.Contains(world.Transact(() => world.Players.Find(1)!.Unseen.ToArray()),
            push => push.Key == "challengeAborted" && (string?)push.Value?["invitingId"] == friend.UserId);
    }
}

static class FriendCalls
{
    public static async Task<string?> Change(this Client client, string call, string userId)
    {
        var answer =
            await client.Get<JsonNode>($"mutation($userId:String) {{{call}(userId:$userId) {{resultCode userId }}}}", new { userId });
        Assert.Equal(userId, (string?)answer["userId"]);
        return (string?)answer["resultCode"];
    }
}
