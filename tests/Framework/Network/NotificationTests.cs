using System.Net.WebSockets;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using R3;

namespace GinRummy.Framework.Tests;

public sealed class NotificationTests : IDisposable
{
    const string Socket = "/social/ws/gin/v2/notification";

    readonly Client client;
    readonly List<string> received = [], errors = [];
    readonly List<double> connects = [];
    readonly string folder = Directory.CreateTempSubdirectory("gin-test").FullName;

    public NotificationTests() =>
        client = new(options => options with { DataFolder = folder, Errors = errors.Add, Requests = Note });

    public void Dispose()
    {
        client.Dispose();
        Directory.Delete(folder, true);
    }

    INotificationService Service => client.Get<INotificationService>();

    [Fact]
    public void Every_notification_arrives_once_even_if_the_server_goes_away()
    {
        Connect();
        client.Server.Push("a");
        client.Server.Push("b");
        client.PlayUntil(() => received.Count == 2);
        client.Play(1);
        client.Server.DropSockets();
        client.Server.Push("c");
        client.PlayUntil(() => received.Count == 3);
        client.RestartServer(30);
        client.PlayUntil(() => Service.IsConnected.Value);
        client.Server.DropSockets();
        client.Play(5);
        Assert.Equal(["1 a", "2 b", "3 c"], received);

        // All of them have been acknowledged, so even a new client doesn't get them again.
        client.Restart();
        Connect();
        client.Server.DropSockets();
        client.Server.Push("d");
        client.PlayUntil(() => received.Count == 4);
        Assert.Equal("4 d", received[^1]);
        Assert.Empty(errors);
    }

    /// <summary>
    /// The server restarts its numbering several times, repeats itself, and sends nonsense at the end. It repeats what it thinks nobody has
    /// heard, so that is acknowledged, too.
    /// </summary>
    [Fact]
    public void Only_repetitions_are_dropped()
    {
        var acknowledged = new List<string>();
        using var server = new SocketServer(async (_, socket) =>
        {
            foreach (var (id, key) in new[] { (5, "a"), (6, "b"), (5, "anew"), (1, "c"), (5, "a"), (1, "c"), (5, "a"), (0, "d"),
                (0, "d"), (7, "e") })
                await socket.SendAsync(JsonSerializer.SerializeToUtf8Bytes(new { id, key }), WebSocketMessageType.Text, true, default);
            foreach (var text in new[] { "", "null", "[1]", """{"id": 8, "id": 9}""", """{"id": "\ud800"}""", """{"\ud800": 1}""",
                """{"id": 8, "value": {"name": "\ud800"}}""", """{"id": 8, "value": {"a": 1, "a": 2}}""" })
                await socket.SendAsync(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text, true, default);
            await socket.SendAsync("{\"key\": \"end\"}"u8.ToArray(), WebSocketMessageType.Text, true, default);
            var buffer = new byte[1000];
            while (await socket.ReceiveAsync(buffer, default) is { MessageType: WebSocketMessageType.Text } part)
                acknowledged.Add(
                    JsonDocument.Parse(buffer.AsMemory(0, part.Count)).RootElement.GetProperty("value").GetProperty("id").GetString()!);
        });
        using var client = new Client(install: bindings => bindings.Instance(new NotificationConfig(server.Url, default)));
        client.Get<INotificationService>().WhenNotificationReceived.Subscribe(
            message => received.Add($"{message.Id}{message.Value["key"]}"));
        client.PlayUntil(() => received.Contains("0end") && acknowledged.Count == 8);
        Assert.Equal(["5a", "6b", "1c", "5a", "0d", "0d", "7e", "0end"], received);
        Assert.Equal(["5", "6", "5", "1", "5", "1", "5", "7"], acknowledged);
    }

    [Theory]
    [InlineData("down")]
    [InlineData("refuses")]
    [InlineData("breaks off")]
    public void A_struggling_server_is_not_flooded(string trouble)
    {
        Connect();
        client.Play(10);
        connects.Clear();
        if (trouble == "down") client.Server.Fail(new(Socket) { Status = 503, Times = 1000 });
        var end = client.Now + 60;
        client.Server.DropSockets();
        while (client.Now < end)
        {
            if (trouble == "refuses") client.Server.RefuseTokens();
            if (trouble == "breaks off") client.Server.DropSockets();
            client.Play(0.1);
        }
        // One at once, and then after 2, 3, 4… seconds.
        Assert.InRange(connects.Count, 2, 12);
        if (trouble == "down") client.Server.Heal();
        client.PlayUntil(() => Service.IsConnected.Value);
    }

    [Fact]
    public void Messages_sent_offline_leave_later_in_order()
    {
        client.Server.Fail(new(Socket) { Status = 503, Times = 2 });
        foreach (var text in new[] { "one", "two" }) Service.Send(new { text });
        Service.Send(new Words { text = "three" });
        client.PlayUntil(() => errors.Count == 3);
        Assert.Equal(["one", "two", "three"], errors.Select(error => JsonNode.Parse(error[error.IndexOf('{')..])!["text"]!.ToString()));
    }

    sealed class Words
    {
        public string text = "";
    }

    [Fact]
    public void A_token_that_the_handshake_refuses_is_replaced()
    {
        client.Ask("{me {userId}}");
        client.Wire.Forget();
        client.Server.Fail(new(Socket) { Status = 401 });
        Connect();
        Assert.Single(client.Wire.CallsOf("/auth/v1"));
    }

    [Fact]
    public void In_the_background_there_is_no_connection()
    {
        Connect();
        var outages = 0;
        Service.WhenLongServiceOutage.Subscribe(_ => outages++);
        foreach (var minutes in new[] { 4, 6 })
        {
            client.Minimise();
            client.Play(1);
            Assert.False(Service.IsConnected.Value);
            client.Server.Push("missed");
            client.Play(minutes * 60);
            client.Restore();
            client.PlayUntil(() => Service.IsConnected.Value);
            Assert.Equal(minutes == 6 ? 1 : 0, outages);
        }
        client.PlayUntil(() => received.Count == 2);

        Service.DisableSuspend(TimeSpan.FromSeconds(60));
        client.Minimise();
        client.Play(5);
        Assert.True(Service.IsConnected.Value);
    }

    [Theory]
    [InlineData(4, "cut", 0)]
    [InlineData(6, "cut", 1)]
    [InlineData(6, "push", 1)]
    [InlineData(6, "", 1)]
    public void The_machine_may_sleep_so_long_that_the_data_are_out_of_date(int minutes, string first, int expected)
    {
        Connect();
        var outages = 0;
        Service.WhenLongServiceOutage.Subscribe(_ => outages++);
        client.Play(7).Sleep(TimeSpan.FromMinutes(minutes));
        if (first == "cut") client.Server.DropSockets();
        if (first == "push") client.Server.Push("news");
        client.Play(10);
        Assert.Equal((true, expected, first == "push" ? 1 : 0), (Service.IsConnected.Value, outages, received.Count));
    }

    [Fact]
    public void The_machine_may_sleep_before_there_is_a_first_connection()
    {
        client.Server.Fail(new(Socket) { Status = 503, Times = 1000 });
        var outages = 0;
        Service.WhenLongServiceOutage.Subscribe(_ => outages++);
        client.Play(7).Sleep(TimeSpan.FromMinutes(6));
        client.Server.Heal();
        client.PlayUntil(() => Service.IsConnected.Value);
        Assert.Equal(1, outages);
    }

    [Fact]
    public void Late_subscribers_get_the_latest_notifications()
    {
        Connect();
        foreach (var key in new[] { "a", "b" })
        {
            client.Server.Push(key);
            client.PlayUntil(() => received.Exists(message => message.EndsWith(key)));
            client.Play(6);
        }
        received.Clear();
        Listen();
        Assert.Equal(["2 b"], received);
    }

    void Listen() => Service.WhenNotificationReceived.Subscribe(message => received.Add($"{message.Id} {message.Value["key"]}"));

    void Connect()
    {
        Listen();
        client.PlayUntil(() => Service.IsConnected.Value);
    }

    void Note(string request)
    {
        if (request.Contains(Socket)) connects.Add(client.Now);
    }
}
