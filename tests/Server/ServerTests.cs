using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class ServerTests : IDisposable
{
    readonly ServerOptions options = new() { DataFolder = Directory.CreateTempSubdirectory("gin-server").FullName };

    public void Dispose() => Directory.Delete(options.DataFolder!, true);

    [Fact]
    public async Task A_device_is_the_same_player_after_a_restart()
    {
        string first, token;
        await using (var test = await TestServer.Start(options))
        {
            using var marta = await test.SignIn("marta");
            using var paul = await test.SignIn("paul");
            (first, token) = (await marta.UserId(), marta.Token);
            Assert.NotEqual(first, await paul.UserId());
            await marta.Ask("mutation($name:String){updateUserProfile(name: $name){name}}", new { name = "Marta" });
            test.Backstage.SetBalance("chips", 4500, first);
            Assert.Equal((4500, 5000), (await marta.Chips(), await paul.Chips()));
        }
        await using (var test = await TestServer.Start(options))
        {
            using var marta = await test.SignIn("marta");
            marta.Http.DefaultRequestHeaders.Authorization = new("Bearer", token);
            var me = await marta.Get<JsonNode>("{me {userId profile {name}}}");
            Assert.Equal((first, "Marta", 4500), ((string)me["userId"]!, (string)me["profile"]!["name"]!, await marta.Chips()));
        }
    }

    [Fact]
    public async Task Bad_requests_are_refused_and_the_server_carries_on()
    {
        var time = new FakeTimeProvider(TestServer.Evening);
        await using var test = await TestServer.Start(new() { Time = time });
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");

        Assert.Equal(HttpStatusCode.BadRequest, await Post("/social/rest/gin/graphql", "{\"query\": ", marta.Token));
        Assert.Equal(HttpStatusCode.BadRequest,
            await Post("/social/rest/gin/graphql",
                $$"""{"query":"{{{string.Concat(Enumerable.Range(0, 2000).Select(i => $"a{i}:me {{userId}} "))}}}"}""", marta.Token));
        Assert.Equal(HttpStatusCode.BadRequest, await Post("/social/rest/gin/auth/v1", "[]"));
        Assert.Equal(HttpStatusCode.BadRequest, await Post("/social/rest/gin/auth/v1", "{}"));
        Assert.Equal(HttpStatusCode.RequestEntityTooLarge,
            await Post("/social/rest/gin/graphql", new string(' ', 50_000_000), marta.Token));
        foreach (var path in new[] { "/media/../server/settings.json", "/media/%2e%2e/server/settings.json",
            "/media/..%2fserver%2fsettings.json", "/media/" })
            Assert.Equal(HttpStatusCode.NotFound, (await test.Get(path)).StatusCode);

        // Marta's token with Paul's claims, and the other way round.
        var (hers, his) = (marta.Token.Split('.'), paul.Token.Split('.'));
        foreach (var token in new[] { null, "", "x", "x.y.z", $"{hers[0]}.{his[1]}.{hers[2]}", $"{his[0]}.{his[1]}.{hers[2]}" })
        {
            Assert.Equal(HttpStatusCode.Unauthorized, await Post("/social/rest/gin/graphql", "{\"query\":\"{me {userId}}\"}", token));
            using var socket = await marta.Listen(token ?? "");
            Assert.Null(await socket.Receive());
            Assert.Equal(WebSocketCloseStatus.PolicyViolation, socket.CloseStatus);
        }

        Assert.Equal(5000, await marta.Chips());
        time.Sleep(days: 2);
        await Assert.ThrowsAsync<HttpRequestException>(marta.Chips);

        async Task<HttpStatusCode> Post(string path, string body, string? token = null)
        {
            using var client = new HttpClient();
            using var request = new HttpRequestMessage(HttpMethod.Post,
                test.Server.Address + path)
            { Content = new StringContent(body, Encoding.UTF8, "application/json") };
            if (token != null) request.Headers.TryAddWithoutValidation("Authorization", $"Bearer {token}");
            request.Headers.ExpectContinue = true;
            return (await client.SendAsync(request, TestServer.Cancel)).StatusCode;
        }
    }

    [Fact]
    public async Task Queries_are_answered_with_what_they_ask_for()
    {
        await using var test = await TestServer.Start();
        using var client = await test.SignIn("marta");
        Assert.Equal(
            """{"data":{"player":{"profile":{"name":""},"tablesSelection":{"tables":[{"id":"1"},{"id":"2"},{"id":"3"},{"id":"4"},{"id":"5"},{"id":"6"},{"id":"7"},{"id":"8"}]}}}}""",
            (await client.Ask("query {player: me {profile {name} tablesSelection {tables {id}}}}")).ToJsonString());
        Assert.Equal("""{"data":{"addOnboardingFlags":["Shop"]}}""",
            (await client.Ask("mutation($names:[String]){addOnboardingFlags(names: $names)}",
                new { names = new[] { "Shop", "Shop" } })).ToJsonString());
        Assert.Equal("""{"data":{"addTemporaryUserFlag":["MaxTrophyPopUp"]}}""",
            (await client.Ask("""mutation {addTemporaryUserFlag(name: "MaxTrophyPopUp")}""")).ToJsonString());
        Assert.Empty(test.Errors);

        foreach (var wrong in new[] { "{me {userId}", "{me {userId shoeSize}}", "{me {getType}}" })
        {
            var answer = await client.Ask(wrong);
            Assert.Equal((true, false), (answer["errors"] != null, answer.AsObject().ContainsKey("data")));
        }
        // A call that asks for something unknown changes nothing either.
        await client.Ask("""mutation {addTemporaryUserFlag(name: "Tall") updateUserProfile(name: "Marta") {shoeSize}}""");
        Assert.DoesNotContain("Tall", (await client.Ask("{me {temporaryUserFlags}}")).ToJsonString());
        Assert.Equal(4, test.Errors.Count);
        test.Errors.Clear();
    }

    [Fact]
    public async Task An_item_takes_the_place_of_the_one_in_use()
    {
        await using var test = await TestServer.Start();
        using var client = await test.SignIn("marta");
        const string Use = "mutation($name:String){activateItem(name:$name){status activated {name type amount clientConfig}}}";
        Assert.Contains("SUCCESS", (await client.Ask(Use, new { name = "cardback_emerald" })).ToJsonString());
        foreach (var name in new[] { "cardback_gold", "chips", "nonsense", null })
            Assert.Contains("ERROR", (await client.Ask(Use, new { name })).ToJsonString());
        var categories = await client.Get<JsonArray>("{me {inventory {inventoryCategories {category items {name active {status}}}}}}");
        var cards = categories.Single(category => (string?)category!["category"] == "cardBack")!["items"]!.AsArray();
        Assert.Equal(["cardback_emerald"], cards.Where(card => card!["active"] != null).Select(card => (string)card!["name"]!));
    }

    [Fact]
    public async Task Faults_strike_as_often_as_told()
    {
        await using var test = await TestServer.Start();
        using var client = await test.SignIn("marta");

        test.Backstage.Fail(new("configuration") { Times = 2, Status = 503 });
        const string Document = "{me {userId} configuration {bottom_bar}}";
        foreach (var expected in new[] { 503, 503, 200 })
        {
            Assert.Equal("1", await client.UserId());
            Assert.Equal(expected, (int)(await client.Post("/graphql", new { query = Document })).StatusCode);
        }

        Assert.Equal(HttpStatusCode.OK,
            (await client.Http.PostAsync("/backstage/fail?call=/version&status=404", null, TestServer.Cancel)).StatusCode);
        Assert.Equal(HttpStatusCode.NotFound, (await test.Get("/version/android/2.15.3")).StatusCode);
        Assert.Equal(HttpStatusCode.NoContent, (await test.Get("/version/android/2.15.3")).StatusCode);

        test.Backstage.Fail(new("/gen_204") { Status = 0 });
        await Assert.ThrowsAsync<HttpRequestException>(() => test.Get("/gen_204"));
        test.Backstage.Fail(new("/gen_204") { Delay = Timeout.InfiniteTimeSpan });
        using var impatient = new CancellationTokenSource(100);
        await Assert.ThrowsAnyAsync<OperationCanceledException>(() => client.Http.GetAsync("/gen_204", impatient.Token));

        test.Backstage.Heal();
        test.Backstage.Fail(new("userId") { Delay = Timeout.InfiniteTimeSpan });
        var held = client.UserId();
        while (!test.World.Faults.HaveStruck) await Task.Delay(1, TestServer.Cancel);
        Assert.False(held.IsCompleted);
        test.Backstage.Heal();
        Assert.Equal("1", await held);

        test.Backstage.RefuseTokens();
        await Assert.ThrowsAsync<HttpRequestException>(client.UserId);
        await client.SignIn("marta");
        Assert.Equal("1", await client.UserId());
    }

    [Fact]
    public async Task Programs_share_a_server_and_take_over_when_it_ends()
    {
        var errors = new List<string>();
        var first = await LocalServer.Start(options);
        await using var second = await LocalServer.Start(options with { Errors = Complain });
        Assert.Null(second.Backstage);

        using var client = new Client(second.Address);
        await client.SignIn("marta", second.Key);
        using var socket = await client.Listen();
        first.Backstage!.Push("news");
        Assert.Contains("news", await socket.Receive());

        // At first something is in the way.
        var obstacle = Directory.CreateDirectory(Path.Combine(options.DataFolder!, "server.address.new"));
        await first.DisposeAsync();
        Assert.Null(await socket.Receive());
        Assert.Equal(WebSocketCloseStatus.EndpointUnavailable, socket.CloseStatus);
        while (errors.Count == 0) await Task.Delay(20, TestServer.Cancel);
        obstacle.Delete();

        while (second.Backstage == null) await Task.Delay(20, TestServer.Cancel);
        Assert.Equal("1", await client.UserId());

        void Complain(string text)
        {
            errors.Add(text);
            throw new IOException("The disk is full, and the terminal's output goes there, too.");
        }
    }

    [Fact]
    public async Task Only_who_can_read_the_servers_files_becomes_a_new_player()
    {
        await using var first = await LocalServer.Start(options);
        await using var second = await LocalServer.Start(options);
        foreach (var address in new[] { first.Address, second.Address })
        {
            using var stranger = new Client(address);
            foreach (var key in new[] { null, "a guess" })
                Assert.Equal(HttpStatusCode.Forbidden,
                    (await Assert.ThrowsAsync<HttpRequestException>(() => stranger.SignIn("stranger", key))).StatusCode);
        }
        using var marta = new Client(second.Address);
        await marta.SignIn("marta", second.Key);
        using var again = new Client(first.Address);
        await again.SignIn("marta");
        Assert.Equal("1", await again.UserId());
    }

    [Fact]
    public async Task Strangers_do_not_fill_a_program_that_shares_the_server()
    {
        await using var first = await LocalServer.Start(options);
        await using var second = await LocalServer.Start(options with { MostConnections = 40 });
        using var client = new Client(second.Address);
        await client.SignIn("marta", second.Key);
        using var socket = await client.Listen();
        var strangers = new List<TcpClient>();
        for (var stranger = 0; stranger < 100; stranger++)
        {
            strangers.Add(new());
            await strangers[^1].ConnectAsync(IPEndPoint.Parse(second.Address["http://".Length..]), TestServer.Cancel);
        }
        Assert.Equal("1", await client.UserId());
        first.Backstage!.Push("news");
        Assert.Contains("news", await socket.Receive());
        // The first to come were the first to go.
        Assert.Equal(0, await strangers[0].GetStream().ReadAsync(new byte[1], TestServer.Cancel));
        strangers.ForEach(stranger => stranger.Dispose());
    }

    /// <summary>
    /// A program that ran the server was killed, and a stranger took its port. The game tells them nothing, even if they pass its question on
    /// to a server that knows the answer.
    /// </summary>
    [Theory]
    [InlineData(false), InlineData(true)]
    public async Task Nobody_who_takes_the_port_of_a_server_is_told_a_secret(bool asksServer)
    {
        using var stranger = new TcpListener(IPAddress.Loopback, 0);
        stranger.Start();
        var before = new DataLock(options.DataFolder!);
        Assert.True(before.TryTake());
        var other = options with { DataFolder = Path.Combine(options.DataFolder!, "other") };
        await using var genuine = await LocalServer.Start(other);
        before.Server = ($"http://{stranger.LocalEndpoint}", new DataLock(other.DataFolder).Server!.Value.Key);
        await using var joined = await LocalServer.Start(options);
        using var client = new Client(joined.Address);
        var signingIn = client.SignIn("marta");

        using (var line = await stranger.AcceptTcpClientAsync(TestServer.Cancel))
        using (var talk = line.GetStream())
        {
            var heard = new byte[1000];
            var length = await talk.ReadAsync(heard, TestServer.Cancel);
            Assert.StartsWith("GET /proof/", Encoding.ASCII.GetString(heard, 0, length));
            if (asksServer)
            {
                using var server = new TcpClient("127.0.0.1", new Uri(genuine.Address).Port);
                await server.GetStream().WriteAsync(heard.AsMemory(0, length), TestServer.Cancel);
                length = await server.GetStream().ReadAsync(heard, TestServer.Cancel);
                Assert.StartsWith("HTTP/1.1 200", Encoding.ASCII.GetString(heard, 0, length));
                await talk.WriteAsync(heard.AsMemory(0, length), TestServer.Cancel);
            }
            else await talk.WriteAsync("HTTP/1.1 200 OK\r\n\r\nIt's me"u8.ToArray(), TestServer.Cancel);
            line.Client.Shutdown(SocketShutdown.Send);
            Assert.Equal(0, await talk.ReadAsync(heard, TestServer.Cancel));
        }

        // Once the folder is free the game runs the server itself.
        stranger.Stop();
        before.Dispose();
        while (joined.Backstage == null) await Task.Delay(20, TestServer.Cancel);
        try { await signingIn; }
        catch (HttpRequestException) { await client.SignIn("marta", joined.Key); }
        Assert.Equal("1", await client.UserId());
    }

    [Fact]
    public async Task A_program_that_ends_while_it_starts_leaves_the_server_to_the_next()
    {
        var before = new DataLock(options.DataFolder!);
        Assert.True(before.TryTake());
        var starting = LocalServer.Start(options);
        Assert.False(starting.IsCompleted);
        before.Dispose();
        await using var server = await starting;
        Assert.NotNull(server.Backstage);
    }
}
