using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace GinRummy.Server.Tests;

/// <summary>Settings that don't fit, clients that misbehave.</summary>
public sealed class TroubleTests : IDisposable
{
    readonly ServerOptions options = new() { DataFolder = Directory.CreateTempSubdirectory("gin-trouble").FullName };

    public void Dispose() => Directory.Delete(options.DataFolder!, true);

    [Theory]
    [InlineData("""{ "effects": { "nap": { "boosters": [] } } }""", "hours")]
    [InlineData("""{ "levelSteps": [100, 0] }""", "levelSteps")]
    [InlineData("""{ "missions": { "every": 0 } }""", "missions.every")]
    [InlineData("""{ "missions": { "goals": { "fly": [1, 2, 3] } } }""", "mission 'fly'")]
    [InlineData("""{ "leagues": { "days": -7 } }""", "leagues.days")]
    [InlineData("""{ "clubs": { "season": { "days": 0 } } }""", "clubs.season.days")]
    [InlineData("""{ "dailyBonus": { "days": [] } }""", "dailyBonus.days")]
    [InlineData("""{ "dailyBonus": { "days": [{ "tier": 0, "item": "chips", "cards": [] }] } }""", "dailyBonus.days.cards")]
    [InlineData("""{ "shop": { "sections": { "SEATS": [{ "id": "seat", "price": -1, "goods": {}, "look": {} }] } } }""", "price of seat")]
    [InlineData("""{ "shop": { "sections": { "SEATS": [{ "id": "gems_1", "price": 1, "goods": {}, "look": {} }] } } }""", "id gems_1")]
    [InlineData("""{ "shop": { "sections": { "CLUBS": null } } }""", "section CLUBS")]
    [InlineData("""{ "leagues": { "table": { "stake": { "id": "3" } } } }""", "tables with the id 3")]
    [InlineData("""{ "rematchSeconds": 15, "rematchSeconds": 20 }""", "Key: rematchSeconds")]
    [InlineData("""{ }, "settings": { }""", "Key: settings")]
    [InlineData("""{ "waits": { "serch": 1 } }""", "settings.waits.serch")]
    [InlineData("""{ }, "setings": { }""", "setings")]
    [InlineData("""{ "events": null }""", "settings.events")]
    [InlineData("""{ "computers": [{ "name": "Bo", "avatar": "avatar_no", "frame": "af_gold", "level": 1, "skill": 0 }] }""", "avatar_no")]
    [InlineData("""{ "guest": { "avatars": ["avatar_no"] } }""", "avatar_no")]
    [InlineData("""{ "guest": { "items": { "chip": 9000 } } }""", "'chip'")]
    [InlineData("""{ "guest": { "inUse": ["cardback_no"] } }""", "cardback_no")]
    public async Task A_setting_that_is_missing_or_impossible_is_named_at_the_start(string changed, string name)
    {
        var settings = Path.Combine(options.DataFolder!, "settings.json");
        File.WriteAllText(settings, $$"""{ "settings": {{changed}} }""");
        var error = await Assert.ThrowsAsync<InvalidDataException>(() => TestServer.Start(options with { SettingsFile = settings }));
        Assert.Contains(name, error.Message);
    }

    [Fact]
    public async Task A_product_may_stand_in_two_sections_of_the_shop()
    {
        var settings = Path.Combine(options.DataFolder!, "settings.json");
        var (today, always, longAgo) = (Sale(every: 1), Sale(every: 1000, days: 1000), Sale(every: 100_000));
        File.WriteAllText(settings,
            $$"""{ "settings": { "shop": { "sections": { "SHOP_OFFER": {{longAgo}}, "TODAY": {{today}}, "HOME": {{always}} } } } }""");
        await using var test = await TestServer.Start(options with { SettingsFile = settings });
        using var marta = await test.SignIn("marta");
        Assert.Equal((2, 2), (await CountSections("handful"), await CountSections("bundle")));
        var answer = await marta.Post("/shop/v4/purchase", new[] { new { productId = "handful" } });
        Assert.Contains("accepted", await answer.Content.ReadAsStringAsync(TestServer.Cancel));
        await marta.Post("/store/purchase", new { productId = "bundle", transactionId = "one" });
        Assert.Equal(0, await CountSections("bundle"));

        static string Sale(int every, int days = 1) => $$"""
            [
              {
                "id": "handful", "price": 20, "goods": { "chips": 2500 }, "look": {},
                "sale": { "every": {{every}}, "days": {{days}}, "from": 0 }
              },
              {
                "id": "bundle", "currency": "MOBILE_CUR", "price": 2, "limit": 1, "goods": { "gems": 200 }, "look": {},
                "sale": { "every": {{every}}, "days": {{days}}, "from": 0 }
              },
            ]
            """;

        async Task<int> CountSections(string product) => (await marta.Get<JsonArray>("{me {shop {shopPackages {packageName}}}}"))
            .Count(section => section!.ToJsonString().Contains($"\"{product}\""));
    }

    [Fact]
    public async Task A_missing_comma_is_found_in_its_line()
    {
        var settings = Path.Combine(options.DataFolder!, "settings.json");
        File.WriteAllText(settings, """
            {
              "settings": { "rematchSeconds": 15 "defaultTable": "2" },
            }
            """);
        var error = await Assert.ThrowsAsync<InvalidDataException>(() => TestServer.Start(options with { SettingsFile = settings }));
        Assert.StartsWith($"{settings}, line 2: ", error.Message);
    }

    [Fact]
    public async Task Players_can_play_on_when_the_server_can_not_write_to_the_terminal()
    {
        await using var server = await LocalServer.Start(options with
        {
            Requests = _ => throw new IOException("No space left on device"),
            Errors = _ => throw new UnauthorizedAccessException("Bad file descriptor"),
        });
        server.Backstage!.World.Log.Error("The players' file can't be copied");
        using var marta = new Client(server.Address);
        await marta.SignIn("marta", server.Key);
    }

    [Fact]
    public async Task Players_can_play_on_when_the_settings_hold_less_than_before()
    {
        var settings = Path.Combine(options.DataFolder!, "settings.json");
        await using (var test = await TestServer.Start(options))
        {
            using var marta = await test.SignIn("marta");
            var world = test.World;
            world.Transact(() =>
            {
                var (player, computer) = (world.Players.Find(1)!, world.Computers.All.Last(computer => computer.Club != null));
                player.Friends.Add(computer.Id);
                computer.Friends.Add(player.Id);
                player.Level = 10;
                player.DailyBonus = new() { Date = world.Today, Day = 6, Card = 5 };
                player.Climbs[1] = new() { Wins = 5, Rewarded = 5 };
                player.Album = new() { Id = 1, Route = 2, ExpireTs = world.Now + World.Day };
                player.League.Division = world.Settings.Leagues.Divisions.Length + 1;
                world.Leagues.MatchFinished(Results.Of(player, computer, world.Settings.Tables[0], isWon: true));
            });
            File.WriteAllText(settings, JsonSerializer.Serialize(new
            {
                settings = new
                {
                    computers = world.Settings.Computers[..5],
                    dailyBonus = new { days = world.Settings.DailyBonus.Days[..3] },
                    events = world.Settings.Events.Select(
                        tower => tower with { Modes = [.. tower.Modes.Select(mode => mode with { Floors = mode.Floors[..2] })] }),
                    albums = new { list = world.Settings.Albums.List.Select(album => album with { Routes = [] }) },
                    leagues = new { divisions = world.Settings.Leagues.Divisions[..3] },
                },
            }, Json.Options));
        }
        await using (var test = await TestServer.Start(options with { SettingsFile = settings }))
        {
            using var marta = await test.SignIn("marta");
            var me = await marta.Get<JsonNode>("""
                {me {
                    buddies(offset:0, limit:9) {statistics {category} collections {currentAlbumOverview}}
                    consecutiveActivityBonus {status} leagues {ranking {points}} collections {currentAlbum {id}}
                }}
                """);
            Assert.Single(me["buddies"]!.AsArray());
            test.World.Transact(() =>
            {
                test.World.Records.The<ClubHouse>().Until -= World.Day;
                test.World.Clubs.CatchUp();
                // After the season the player is in a division that still exists.
                var player = test.World.Players.Find(1)!;
                player.League.Season--;
                test.World.Leagues.CatchUp(player);
                Assert.Equal(3, player.League.Division);
            });
        }
    }

    [Fact]
    public async Task A_player_who_cannot_be_saved_keeps_nobody_else_from_playing()
    {
        World? world = null;
        await using var test = await TestServer.Start(options with { Features = made => { world = made; return []; } });
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        Assert.ThrowsAny<Exception>(() =>
            world!.Transact(() => world.Players.Find(1)!.Unseen.Add(new(1, "", "", System.Text.Json.Nodes.JsonValue.Create(double.NaN)))));
        test.Backstage.SetBalance("chips", 4500);
        Assert.Equal((4500, 4500), (await marta.Chips(), await paul.Chips()));
    }

    [Fact]
    public async Task Clients_that_send_nothing_but_nonsense_are_soon_ignored_and_then_cut_off()
    {
        await using var test = await TestServer.Start();
        using var client = await test.SignIn("marta");
        using var socket = await client.Listen();
        for (var i = 0; i < 20; i++) await socket.Send("nonsense");
        Assert.Null(await socket.Receive());
        Assert.Equal(WebSocketCloseStatus.PolicyViolation, socket.CloseStatus);
        Assert.Equal(3, test.Errors.Count);
        test.Errors.Clear();
        await client.Ask($"{{me {{{string.Concat(Enumerable.Range(0, 1000).Select(i => $"a{i} "))}}}}}");
        Assert.Single(test.Errors);
        test.Errors.Clear();
    }

    [Fact]
    public async Task A_socket_with_nobody_left_at_the_other_end_is_closed()
    {
        await using var test = await TestServer.Start(new() { SocketPatience = TimeSpan.FromSeconds(2) });
        using var client = await test.SignIn("marta");
        using var alive = await client.Listen();
        var hearing = alive.Receive();

        using var silent = new TcpClient();
        await silent.ConnectAsync(IPEndPoint.Parse(test.Server.Address["http://".Length..]), TestServer.Cancel);
        await silent.GetStream().WriteAsync(Encoding.ASCII.GetBytes($"""
            GET /social/ws/gin/v2/notification/x?Authorization=Bearer%20{client.Token} HTTP/1.1
            Host: localhost
            Connection: Upgrade
            Upgrade: websocket
            Sec-WebSocket-Version: 13
            Sec-WebSocket-Key: dGhlIHNhbXBsZSBub25jZQ==


            """.ReplaceLineEndings("\r\n")), TestServer.Cancel);
        using var patience = CancellationTokenSource.CreateLinkedTokenSource(TestServer.Cancel);
        patience.CancelAfter(TimeSpan.FromSeconds(60));
        try { while (await silent.GetStream().ReadAsync(new byte[1000], patience.Token) > 0) { } }
        catch (IOException) { }

        Assert.False(hearing.IsCompleted);
        test.Backstage.Push("seasonEnded");
        Assert.Contains("seasonEnded", await hearing);
    }

    [Fact]
    public async Task Calls_that_break_off_are_no_errors_of_the_server()
    {
        var answered = new TaskCompletionSource();
        await using var test = await TestServer.Start(new() { Requests = _ => answered.TrySetResult() });
        // On a busy machine, a call may break off before the server has heard any of it.
        while (!answered.Task.IsCompleted)
        {
            using var client = new TcpClient { LingerState = new(true, 0) };
            await client.ConnectAsync(IPEndPoint.Parse(test.Server.Address["http://".Length..]), TestServer.Cancel);
            await client.GetStream().WriteAsync(
                "POST /social/rest/gin/auth/v1 HTTP/1.1\r\nHost: localhost\r\nContent-Length: 100\r\n\r\n{"u8.ToArray(), TestServer.Cancel);
            await Task.WhenAny(answered.Task, Task.Delay(100, TestServer.Cancel));
            client.Close();
            await Task.WhenAny(answered.Task, Task.Delay(100, TestServer.Cancel));
        }
    }

    [Fact]
    public async Task No_page_in_a_browser_gets_backstage()
    {
        await using var test = await TestServer.Start();
        using var http = new HttpClient();
        Assert.Equal(HttpStatusCode.OK, await Ask(HttpMethod.Post));
        Assert.Equal(HttpStatusCode.MethodNotAllowed, await Ask(HttpMethod.Get));
        Assert.Equal(HttpStatusCode.Forbidden, await Ask(HttpMethod.Post, "Origin", "http://elsewhere.example"));
        Assert.Equal(HttpStatusCode.Forbidden, await Ask(HttpMethod.Post, "Host", "elsewhere.example"));

        async Task<HttpStatusCode> Ask(HttpMethod method, string header = "X-Nothing", string value = "")
        {
            using var request = new HttpRequestMessage(method, test.Server.Address + "/backstage/heal") { Headers = { { header, value } } };
            return (await http.SendAsync(request, TestServer.Cancel)).StatusCode;
        }
    }
}
