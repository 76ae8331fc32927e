using System.Net;
using System.Net.Sockets;
using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

/// <summary>What people might try with a client that they have changed.</summary>
public sealed class ChangedClientTests
{
    readonly FakeTimeProvider time = new(TestServer.Evening);
    World world = null!;

    async Task<TestServer> Start()
    {
        var test = await TestServer.Start(new() { Time = time });
        world = test.World;
        return test;
    }

    [Fact]
    public async Task Nobody_plays_at_two_tables()
    {
        await using var test = await Start();
        var clients = new List<PlainClient>();
        for (var i = 0; i < 10; i++) clients.Add(await PlainClient.SignIn(test, i % 2 == 0 ? "marta" : "otto"));
        var searches = clients.ConvertAll(client => client.Search("quick"));
        await test.Pass(time, Task.WhenAll(searches));
        Assert.InRange(MatchesOfMarta().Length, 0, 1);

        // Players who search again have lost the match that they had.
        await test.Pass(time, clients[0].Search("quick"));
        var before = Assert.Single(MatchesOfMarta());
        await test.Pass(time, clients[0].Search("quick"));
        Assert.NotEqual(before, Assert.Single(MatchesOfMarta()));
        // Players who search twice while their match is being booked don't meet themselves.
        clients[0].Preamble = """{"key":"automatch","value":{"variant":"quick","tableConfigId":"2"}}""";
        await test.Pass(time, clients[0].Search("quick"));
        Assert.NotEqual("1", clients[0].Opponent);
        clients.ForEach(client => client.Dispose());

        string[] MatchesOfMarta() => world.Transact(() =>
            world.Records.All<RunningMatch>().Where(match => Array.Exists(match.Entrants, entrant => entrant.Player == 1))
                .Select(match => match.Id).ToArray());
    }

    [Fact]
    public async Task A_match_that_is_called_off_brings_no_pack()
    {
        await using var test = await Start();
        using var marta = await PlainClient.SignIn(test, "marta");
        test.Backstage.SetBalance("chips", 1_000_000);
        var table = world.Transact(() =>
        {
            world.Players.Find("1")!.Level = 50;
            return world.Settings.Tables.Single(table => world.Albums.IsLucky(table.Id, world.Players.Find("1")!)).Id;
        });
        foreach (var packs in new[] { 0, 1 })
        {
            await test.Pass(time, marta.Search("quick", table));
            await marta.Account.Ask("mutation ($match:String) {tryGrantCollectionsPack(tableId:2, competitionId:$match) {status}}",
                new { match = marta.TableId });
            if (packs == 1)
            {
                await marta.Connect();
                await test.Pass(time, marta.Play());
            }
            Assert.Equal(packs, world.Transact(() => world.Settings.Albums.Packs.Keys.Sum(world.Players.Find("1")!.Has)));
            // The lucky pack of the day can still be won.
            Assert.Equal(packs == 0, world.Transact(() => world.Albums.IsLucky(table, world.Players.Find("1")!)));
        }
    }

    [Fact]
    public async Task Players_who_come_back_to_a_match_hear_all_of_it_however_much_the_other_has_chatted()
    {
        await using var test = await Start();
        using var marta = await PlainClient.SignIn(test, "marta");
        await test.Pass(time, marta.Search("quick"));
        await marta.Connect();
        world.Transact(() =>
        {
            for (var message = 0; message < 8000; message++)
                world.CardRoom.Find(marta.TableId)!.Tell(int.Parse(marta.Seat, null), "chatMessage", new ChatMessage(1, new('x', 200)));
        });
        await marta.Connect();
        while (marta.Heard.Count < 8000) await marta.Hear();
    }

    [Theory]
    // A name is a single line with something visible in it.
    [InlineData("Marta", "Marta"), InlineData(" Ünal 7 ", "Ünal 7"), InlineData("🦊", "🦊")]
    [InlineData("two\nlines"), InlineData("\u200b\u2800"), InlineData("\u3164"), InlineData("\u202Eatram")]
    public async Task Names_that_confuse_others_are_refused(string name, string shown = "")
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        Assert.Equal(shown, await marta.Get<string>("mutation ($name:String) {updateUserProfile(name:$name) {name}}", new { name }));
        world.Transact(() => world.Players.Find("1")!.Level = 10);
        if (name.Length < 3) return;
        const string Found =
            """mutation ($name:String) {clubsPrepareCreate(clubName:$name, description:"", emblemColor:"ruby", emblemShape:"shield", emblemSymbol:"spade", language:"English", type:"PUBLIC") {status}}""";
        Assert.Equal(shown == "" ? "ERROR" : "SUCCESS", await marta.Get<string>(Found, new { name }));
    }

    [Theory]
    [InlineData("DEFAULT:2", true), InlineData("https://example.org/me.png", true)]
    [InlineData("DEFAULT:999"), InlineData("http://example.org/me.png"), InlineData("file:///etc/passwd")]
    public async Task Nobody_has_a_face_that_is_not_theirs(string face, bool mayHave = false)
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        Assert.Equal(mayHave, await Show(face) == face);
        var bought = world.Catalogue.Of("avatarImg").Where(item => world.Players.Find("1")!.Has(item.Name) == 0)
            .Select(item => item.ClientConfig.GetValueOrDefault("legacyAvatarUrl")).First(address => address != null);
        Assert.NotEqual(bought, await Show(bought));

        Task<string> Show(string? face) =>
            marta.Get<string>("mutation ($face:String) {updateUserProfile(avatarURL:$face) {avatarURL}}", new { face });
    }

    [Theory]
    [InlineData("/shop/v4/purchase", "[null]", "not_available"), InlineData("/shop/v4/purchase", "[{}]", "not_available")]
    [InlineData("/shop/v3/consume", "[null]", "rejected"), InlineData("/shop/v3/consume", """[{"amount":1}]""", "rejected")]
    [InlineData("/graphql", """{"query":"{me{userId{chars}}}"}""", "has no fields"),
        InlineData("/graphql", """{"query":"{me{buddies(offset:\"x\", limit:1){userId}}}"}""", "can't be")]
    [InlineData("/graphql", """{"query":"{a:me{userId} b:me{userId}}"}""", "requested twice"),
        InlineData("/graphql", """{"query":"{user(userId:{a:1, a:2}){userId}}"}""", "not supported"),
        InlineData("/graphql", """{"query":"mutation{grantLandingRewards(actions:[null]){status}}"}""",
            """{"data":{"grantLandingRewards":[]}}""")]
    [InlineData("/graphql", """{"query":"{me{NAME:userId}}"}""", "too long"),
        InlineData("/graphql", """{"query":"mutation($list:[String]){addOnboardingFlags(names:$list)}","variables":{"list":LIST}}""", "too long")]
    [InlineData("/graphql", """{"query":"{users(userIds:[\"1\",\"1\",\"1\"]){userId}}"}""", """{"data":{"users":[{"userId":"1"}]}}""")]
    public async Task Requests_that_cannot_be_met_are_answered_and_not_failures(string path, string request, string answer)
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        request = request.Replace("NAME", new('a', 1000)).Replace("LIST", $"[{string.Join(',', new int[5000])}]");
        using var content = new StringContent(request, System.Text.Encoding.UTF8, "application/json");
        var response = await marta.Http.PostAsync("/social/rest/gin" + path, content, TestServer.Cancel);
        Assert.Equal(HttpStatusCode.OK, response.StatusCode);
        var text = JsonNode.Parse(await response.Content.ReadAsStringAsync(TestServer.Cancel))!.ToJsonString(Json.Options);
        Assert.Contains(answer, text);
        Assert.DoesNotContain("System.", text);
        test.Errors.Clear();
    }

    [Fact]
    public async Task Deleted_players_do_nothing_more_and_can_be_removed_from_a_club()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        var club = world.Transact(() =>
        {
            foreach (var player in world.Players.All) player.Level = 10;
            return world.Membership.Found(world.Players.Find("1")!,
                new("Marta's", "", "English", ClubCard.Public, new("ruby", "shield", "spade"))).Id;
        });
        await paul.Ask("mutation ($club:String) {deleteUser clubsJoinPublicClub(clubId:$club) {status}}", new { club });
        Assert.Single(world.Transact(() => world.Membership.Find(club)!.Members));

        // Older clubs may have members whose own records don't name the club.
        world.Transact(() => world.Membership.Find(club)!.Members.Add(new() { Player = 2 }));
        Assert.Equal("SUCCESS", await marta.Get<string>("""mutation {clubsKickMember(toBeRemovedMemberId:"2")}"""));
        Assert.Single(world.Transact(() => world.Membership.Find(club)!.Members));
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public async Task Messages_waiting_for_a_player_are_not_pushed_out_by_somebody_who_calls_again_and_again(bool isFriend)
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        using var otto = await PlainClient.SignIn(test, "otto");
        if (isFriend) world.Transact(() => world.Players.Find("2")!.Friends.Add(1));
        test.Backstage.Push("something", userId: "1");
        for (var call = 0; call < 210; call++)
        {
            world.Transact(() => world.Relations.Invite(world.Players.Find("2")!, world.Players.Find("1")));
            world.Transact(() => world.Relations.Revoke(world.Players.Find("2")!, world.Players.Find("1")));
        }
        for (var call = 0; call < 5; call++)
            await test.Pass(time, otto.Join("""{"key":"createDC","value":{"variant":"quick","opponentsList":"1"}}"""));
        Assert.Equal("something", world.Transact(() => world.Players.Find("1")!.Unseen[0].Key));
        Assert.InRange(world.Transact(() => world.Players.Find("1")!.Unseen.Count), 1, 5);
    }

    [Fact]
    public async Task Guests_who_want_to_be_friends_do_not_keep_a_real_friend_out()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        using var otto = await test.SignIn("otto");
        world.Transact(() =>
        {
            for (var guest = 0; guest < 60; guest++)
                world.Relations.Invite(world.Players.Add($"guest {guest}", world.Players.NewGuest()), world.Players.Find("1"));
        });
        Assert.Equal("SUCCESS", await otto.Change("sendBuddyInvitation", "1"));
        Assert.Equal(50, world.Transact(() => world.Players.Find("1")!.Invitations.Count));
        Assert.Equal("SUCCESS", await marta.Change("acceptBuddyInvitation", "2"));
    }

    [Fact]
    public async Task A_player_has_some_connections_and_not_thousands()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        var sockets = new List<Socket>();
        for (var socket = 0; socket < 25; socket++) sockets.Add(await marta.Listen());
        foreach (var old in sockets.Take(5)) Assert.Null(await old.Receive());
        test.Backstage.Push("news");
        foreach (var young in sockets.Skip(5)) Assert.Contains("news", await young.Receive());
        sockets.ForEach(socket => socket.Dispose());
    }

    [Fact]
    public async Task Nobody_keeps_players_out_by_holding_all_connections()
    {
        await using var test = await TestServer.Start(new() { MostConnections = 50 });
        string[] crowd = ["marta", "paul", "lena"];
        foreach (var name in crowd) (await test.SignIn(name)).Dispose();
        using var marta = await test.SignIn("marta");
        using var listening = await marta.Listen();
        var strangers = new List<TcpClient>();
        for (var stranger = 0; stranger < 100; stranger++)
        {
            strangers.Add(new());
            await strangers[^1].ConnectAsync(IPEndPoint.Parse(test.Server.Address["http://".Length..]), TestServer.Cancel);
        }
        using var otto = await test.SignIn("otto");
        Assert.Equal(("1", "4"), (await marta.UserId(), await otto.UserId()));

        // The others were here first, but that doesn't give them more room than they need.
        using var ottoListens = await otto.Listen();
        var more = new List<Client>();
        for (var client = 0; client < 60; client++)
        {
            more.Add(await test.SignIn(crowd[client % crowd.Length]));
            await more[^1].UserId();
        }
        test.Backstage.Push("news");
        Assert.Contains("news", await ottoListens.Receive());
        strangers.ForEach(stranger => stranger.Dispose());
        more.ForEach(client => client.Dispose());
    }

    [Fact]
    public async Task A_crowd_with_a_connection_each_does_not_cut_a_player_who_needs_more()
    {
        await using var test = await TestServer.Start(new() { MostConnections = 50 });
        using var marta = await test.SignIn("marta");
        var lines = new List<Socket>();
        for (var line = 0; line < 5; line++) lines.Add(await marta.Listen());
        test.World.NewGuestLimit.Expect(60);
        var crowd = new List<Client>();
        for (var guest = 0; guest < 60; guest++)
        {
            crowd.Add(await test.SignIn($"guest {guest}"));
            await crowd[^1].UserId();
        }
        test.Backstage.Push("news", userId: "1");
        foreach (var line in lines) Assert.Contains("news", await line.Receive());
        crowd.ForEach(guest => guest.Dispose());
        lines.ForEach(line => line.Dispose());
    }

    [Fact]
    public async Task A_crowd_of_new_guests_comes_slowly_and_players_who_come_back_do_not_wait_for_it()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        var crowd = Enumerable.Range(0, 100).Select(_ => new Client(test.Server.Address)).ToArray();
        var coming = crowd.Select((client, guest) => client.SignIn($"guest {guest}")).ToArray();
        foreach (var _ in coming.Take(20)) await Task.WhenAny(coming.Where(guest => !guest.IsCompleted));
        await Task.Delay(1000, TestServer.Cancel);
        await marta.SignIn("marta");
        Assert.Equal("1", await marta.UserId());
        Assert.InRange(coming.Count(guest => guest.IsCompletedSuccessfully), 20, 90);
        foreach (var client in crowd) client.Dispose();
        await Task.WhenAll(coming).ContinueWith(_ => { }, TaskScheduler.Default);
    }

    [Fact]
    public async Task An_invitation_to_a_club_stays_that_of_the_member_who_sent_it()
    {
        await using var test = await Start();
        world.Transact(() =>
        {
            var (club, all) = (world.Membership, Enumerable.Range(0, 4).Select(guest => world.Players.Add($"{guest}", world.Players.NewGuest())).ToArray());
            foreach (var player in all) player.Level = 10;
            var (founder, member, other, invited) = (all[0], all[1], all[2], all[3]);
            var ours = club.Found(founder, new("Marta's", "", "English", ClubCard.Public, new("ruby", "shield", "spade")));
            foreach (var player in new[] { member, other }) club.Join(player, ours);
            foreach (var player in new[] { member, other }) Assert.Equal("SUCCESS", club.Invite(player, invited));
            Assert.Equal("ERROR", club.EndInvitation(other, ours, invited.Id));
            Assert.Equal("SUCCESS", club.EndInvitation(member, ours, invited.Id));
        });
    }

    [Theory]
    [InlineData("Host", "example.org"), InlineData("Origin", "http://example.org")]
    public async Task Web_pages_cannot_use_the_server(string header, string value)
    {
        await using var test = await Start();
        using var page = new Client(test.Server.Address);
        page.Http.DefaultRequestHeaders.Add(header, value);
        foreach (var path in new[] { "/gen_204", "/media/", "/social/ws/gin/lobby" })
            Assert.Equal(HttpStatusCode.Forbidden, (await page.Http.GetAsync(path, TestServer.Cancel)).StatusCode);
        Assert.Equal(HttpStatusCode.Forbidden, (await page.Post("/auth/v1", new { deviceId = "marta" })).StatusCode);
    }

    [Fact]
    public async Task Nobody_can_challenge_themselves()
    {
        await using var test = await Start();
        using var marta = await PlainClient.SignIn(test, "marta");
        Assert.Equal("ERROR-1", await marta.Join("""{"key":"createDC","value":{"variant":"quick","opponentsList":"1"}}"""));
    }

    [Fact]
    public async Task Clients_that_do_not_listen_are_cut_off_before_much_waits_for_them()
    {
        await using var test = await Start();
        using var marta = await test.SignIn("marta");
        using var socket = await marta.Listen();
        test.Backstage.Push("news", new string('x', 1_000_000));
        var heard = 0;
        await Assert.ThrowsAnyAsync<System.Net.WebSockets.WebSocketException>(async () =>
        {
            // On a busy machine, this may already be too much.
            for (var call = 0; call < 30; call++) await socket.AskForReplay();
            while (world.Transact(() => world.Pushes.Reaches(world.Players.Find("1")!))) await Task.Delay(10, TestServer.Cancel);
            while (heard < 30_000_000 && await socket.Receive() is { } part) heard += part.Length;
        });
    }
}
