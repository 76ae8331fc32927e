using System.Net.Http.Headers;
using System.Net.Http.Json;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

/// <summary>A server of its own for a test, and clients for it.</summary>
sealed class TestServer : IAsyncDisposable
{
    /// <summary>When all tests begin that don't name a day: each day has other offers, and at midnight players hear of new ones.</summary>
    public static readonly DateTimeOffset Evening = new(2026, 1, 15, 20, 0, 0, TimeSpan.Zero);

    static readonly SameEvening Clock = new();

    readonly List<string> errors = [];

    LocalServer? server;

    public static CancellationToken Cancel => TestContext.Current.CancellationToken;

    public LocalServer Server => server!;
    public Backstage Backstage => Server.Backstage!;
    public World World => Backstage.World;

    /// <summary>What the server complained about. A test that ends with complaints fails unless it has cleared them.</summary>
    public List<string> Errors => errors;

    /// <summary>The settings of another world, such as "hurry".</summary>
    public static string Extra(string world) => Path.Combine(AppContext.BaseDirectory, "assets", "server", "extra", world + ".json");

    public static async Task<TestServer> Start(ServerOptions? options = null)
    {
        var test = new TestServer();
        options ??= new();
        test.server = await LocalServer.Start(options with
        {
            OpenBackstage = true,
            Errors = test.errors.Add,
            Time = options.Time == TimeProvider.System ? Clock : options.Time,
        });
        FamiliarNumbers.Set(test.World.Settings);
        return test;
    }

    public async Task<Client> SignIn(string device)
    {
        var client = new Client(Server.Address);
        await client.SignIn(device);
        return client;
    }

    /// <summary>Sends the path exactly as it is.</summary>
    public async Task<HttpResponseMessage> Get(string path)
    {
        using var client = new HttpClient();
        return await client.GetAsync(
            new Uri(Server.Address + path, new UriCreationOptions { DangerousDisablePathAndQueryCanonicalization = true }), Cancel);
    }

    /// <summary>Lets time pass on the server until something is done.</summary>
    public async Task Pass(FakeTimeProvider time, Task done)
    {
        while (!done.IsCompleted)
        {
            time.Advance(TimeSpan.FromSeconds(0.5));
            await Task.WhenAny(done, Task.Delay(10, Cancel));
            // On a busy machine the players need longer for their moves, and so does this.
            (await Get("/gen_204")).Dispose();
        }
        await done;
    }

    public async ValueTask DisposeAsync()
    {
        await Server.DisposeAsync();
        Assert.Empty(errors);
    }

    sealed class SameEvening : TimeProvider
    {
        readonly long start = TimeProvider.System.GetTimestamp();

        public override TimeZoneInfo LocalTimeZone => TimeZoneInfo.Utc;
        public override DateTimeOffset GetUtcNow() => Evening + GetElapsedTime(start);
    }
}

sealed class Client(string address) : IDisposable
{
    const string Social = "/social/rest/gin";

    public HttpClient Http { get; } = new() { BaseAddress = new(address) };

    public string Token { get; private set; } = "";

    /// <param name="key">See <see cref="LocalServer.Key"/>. A server with a backstage asks for none.</param>
    public async Task SignIn(string device, string? key = null)
    {
        if (key != null) Http.DefaultRequestHeaders.Add("X-Server-Key", key);
        var answer = await Http.PostAsJsonAsync(Social + "/auth/v1?guest_id=7",
            new { env = "ANDROID", deviceId = device, thirdPartyProvider = "NONE" }, TestServer.Cancel);
        Token = (string)(await Read(answer))["token"]!["accessToken"]!;
        Http.DefaultRequestHeaders.Authorization = new AuthenticationHeaderValue("Bearer", Token);
    }

    public async Task<JsonNode> Ask(string query, object? variables = null) => await Read(await Post("/graphql", new { query, variables }));

    /// <summary>
    /// What a query asks for, without the objects around it that have a single field: "{me {inbox {messageId}}}" brings the ids of all
    /// messages, as a string[].
    /// </summary>
    public async Task<T> Get<T>(string query, object? variables = null)
    {
        return Unwrap((await Ask(query, variables))["data"]!.AsObject()).Deserialize<T>()!;

        static JsonNode? Unwrap(JsonNode? answer) => answer switch
        {
            JsonObject { Count: 1 } wrapper => Unwrap(wrapper.Single().Value),
            JsonArray list => new JsonArray([.. list.Select(entry => Unwrap(entry)?.DeepClone())]),
            _ => answer,
        };
    }

    public Task<HttpResponseMessage> Post(string path, object body) => Http.PostAsJsonAsync(Social + path, body, TestServer.Cancel);

    public Task<long> Chips() => Get<long>("{me {inventory {currencies {chips}}}}");

    public Task<long> Gems() => Get<long>("{me {inventory {currencies {gems}}}}");

    public Task<string> UserId() => Get<string>("{me {userId}}");

    public async Task<Socket> Listen(string? token = null)
    {
        var socket = new ClientWebSocket();
        await socket.ConnectAsync(
            new($"{address.Replace("http", "ws")}/social/ws/gin/v2/notification/some-device?Authorization=Bearer%20{token ?? Token}"),
            TestServer.Cancel);
        return new(socket);
    }

    public static async Task<JsonNode> Read(HttpResponseMessage answer) =>
        JsonNode.Parse(await answer.EnsureSuccessStatusCode().Content.ReadAsStringAsync(TestServer.Cancel))!;

    public void Dispose() => Http.Dispose();
}

sealed class Socket(ClientWebSocket socket) : IDisposable
{
    public WebSocketCloseStatus? CloseStatus => socket.CloseStatus;

    public Task Send(string text) => socket.SendAsync(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text, true, TestServer.Cancel);

    public Task Acknowledge(int id) => Send($$$"""{"type":"notification","key":"ack","value":{"id":"{{{id}}}"}}""");

    public Task AskForReplay() => Send("""{"type":"notification","key":"replay","value":{"condition":"NOT_ACKED"}}""");

    /// <summary>The next text, or null once the server has closed the connection. If nothing comes, the test fails.</summary>
    public async Task<string?> Receive()
    {
        var buffer = new byte[10_000];
        var part = await socket.ReceiveAsync(buffer, TestServer.Cancel).WaitAsync(TimeSpan.FromMinutes(1), TestServer.Cancel);
        return part.MessageType == WebSocketMessageType.Close ? null : Encoding.UTF8.GetString(buffer, 0, part.Count);
    }

    public void Dispose() => socket.Dispose();
}

/// <summary>Matches of which only the result matters.</summary>
static class Results
{
    /// <summary>A whole match against a computer player, from the deal to what it brings.</summary>
    /// <param name="table">Null: it is played in a tower, or among friends.</param>
    public static void Play(this World world, Player player, Stake? table, bool isWon, int? tower = null) => world.Transact(() =>
    {
        var match = world.Matches.Begin(table, "quick",
            [new(player.Id, null, []) { Tower = tower }, new(world.Computers.All[0].Id, null, [])]);
        world.Matches.Finish(match, new(isWon ? 0 : 1, [0, 0], []), world.Features);
    });

    /// <summary>A match that counts for the player's league, and for nothing else.</summary>
    public static GameOutcomes WinTrophies(this World world, Player player, int trophies)
    {
        var outcomes = new GameOutcomes { TrophyOutcome = new(trophies, trophies, false) };
        world.Transact(
            () => world.Leagues.MatchFinished(Of(player, player, world.Settings.Tables[3], trophies > 0) with { Outcomes = outcomes }));
        return outcomes;
    }

    /// <summary>The end of a match, for a single feature. The player has the second seat.</summary>
    public static FinishedMatch Of(Player player, Player opponent, Stake? table, bool isWon, params WonRound[] rounds) =>
        new(player, opponent, table, "quick", new(isWon ? 1 : 0, [0, 0], rounds), Seat: 1, new());
}

static class Night
{
    /// <summary>
    /// The machine sleeps, and the server makes up for it afterwards. Advancing the clock by a day instead would take a second, since a
    /// server that is awake has things to do every minute.
    /// </summary>
    public static void Sleep(this FakeTimeProvider time, double days) => time.AdjustTime(time.GetUtcNow() + TimeSpan.FromDays(days));
}
