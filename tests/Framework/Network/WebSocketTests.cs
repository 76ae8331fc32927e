using System.Net;
using System.Net.Security;
using System.Net.WebSockets;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Framework.Tests;

public sealed class WebSocketTests
{
    static CancellationToken Cancel => TestContext.Current.CancellationToken;

    /// <summary>Stands still, so that the client never gives up waiting, however busy the machine is.</summary>
    static readonly FakeTimeProvider Still = new();

    readonly Network network = new();

    [Fact]
    public async Task Texts_arrive_as_they_were_sent_whatever_their_length()
    {
        using var server = new SocketServer(Echo);
        using var socket = new WebSocket(Still, network);
        await socket.Connect(server.Url);
        Assert.Null(socket.Error);
        string[] texts = ["", "é", new('a', 125), new('b', 126), new('c', 65_535), new('d', 65_536), new('e', 16 << 20)];
        foreach (var text in texts) socket.Send(text);
        foreach (var text in texts)
        {
            await socket.WaitForText(Cancel);
            // Not Assert.Equal, which would print the long texts.
            Assert.True(text == socket.Receive(), socket.Error);
        }
        Assert.Null(socket.Receive());
    }

    [Fact]
    public async Task The_server_ends_the_connection_with_a_reason()
    {
        using var server = new SocketServer(async (_, socket) =>
        {
            await socket.SendAsync(new byte[] { 1, 2, 3 }, WebSocketMessageType.Binary, true, default);
            await socket.SendAsync("last words"u8.ToArray(), WebSocketMessageType.Text, true, default);
            await socket.CloseAsync(WebSocketCloseStatus.PolicyViolation, "User not authenticated", default);
        }, "gin");
        using var socket = new WebSocket(Still, network);
        // The server refuses us only after the handshake, but connecting isn't done until we know.
        await socket.Connect(server.Url, TimeSpan.FromSeconds(1), "gin");
        Assert.Equal((1008, "Closed User not authenticated", true), (socket.CloseCode, socket.Error, socket.IsRefused));
        Assert.Equal("last words", socket.Receive());
        Assert.False(await socket.WaitForText(Cancel));
    }

    [Fact]
    public async Task The_server_is_told_when_we_end_the_connection()
    {
        var status = new TaskCompletionSource<WebSocketCloseStatus?>();
        using var server = new SocketServer(async (_, socket) =>
        {
            await socket.ReceiveAsync(new byte[100], default);
            status.SetResult(socket.CloseStatus);
            await socket.CloseAsync(WebSocketCloseStatus.NormalClosure, null, default);
        });
        var socket = new WebSocket(TimeProvider.System, network);
        await socket.Connect(server.Url, TimeSpan.FromSeconds(1));
        Assert.NotEqual(TimeSpan.Zero, socket.LastPingTime);
        socket.Dispose();
        Assert.Equal(WebSocketCloseStatus.NormalClosure, await status.Task);
        Assert.Equal((TimeSpan.Zero, TimeSpan.Zero), (socket.LastPingTime, socket.AveragePingTime));
        Assert.Null(socket.Receive());
    }

    [Theory]
    [InlineData("200 OK\r\nContent-Length: 0", "The server answered 200")]
    [InlineData("401 No\r\nContent-Length: 0", "The server answered 401", 1008)]
    [InlineData("302 There\r\nLocation: /\r\nContent-Length: 0", "The server answered 302")]
    [InlineData("101 S\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: c2VjcmV0",
        "The server sent a wrong Sec-WebSocket-Accept")]
    [InlineData("101 S\r\nUpgrade: websocket\r\nConnection: Upgrade", "The server sent a wrong Sec-WebSocket-Accept")]
    [InlineData("101 S\r\nUpgrade: h2c\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: {accept}", "The server changed to another protocol")]
    [InlineData("101 S\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: {accept}\r\nSec-WebSocket-Protocol: x",
        "The server chose an extension or a protocol that it wasn't offered")]
    [InlineData("101 S\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: {accept}\r\nSec-WebSocket-Extensions: x",
        "The server chose an extension or a protocol that it wasn't offered")]
    public async Task A_wrong_handshake_does_not_connect(string answer, string error, int code = 0)
    {
        using var server = new RawServer();
        using var socket = new WebSocket(Still, network);
        var connecting = socket.Connect(server.Url);
        using var stream = await server.Accept(answer);
        await connecting;
        Assert.Equal((error, code), (socket.Error, socket.CloseCode));
        Assert.Equal(0, await stream.ReadAsync(new byte[1], Cancel));
    }

    [Fact]
    public async Task A_handshake_that_takes_forever_is_given_up()
    {
        using var server = new RawServer();
        var time = new FakeTimeProvider();
        using var socket = new WebSocket(time, network);
        var connecting = socket.Connect(server.Url);
        using var stream = await server.Accept("");
        time.Advance(TimeSpan.FromSeconds(14));
        Assert.False(connecting.IsCompleted);
        time.Advance(TimeSpan.FromSeconds(1));
        await connecting;
        Assert.Equal("The server doesn't answer", socket.Error);

        var other = new WebSocket(time, network);
        connecting = other.Connect(server.Url);
        other.Close();
        await connecting;
        Assert.Equal("Closed", other.Error);
    }

    /// <summary>Each case: the server's bytes, the error that we report, and the code in our closing frame.</summary>
    [Theory]
    [InlineData("8185 00000000 68656C6C6F", "a masked frame", 1002)]
    [InlineData("C105 68656C6C6F", "a frame of an unknown kind", 1002)]
    [InlineData("8300", "a frame of an unknown kind", 1002)]
    [InlineData("8000", "message parts out of order", 1002)]
    [InlineData("0101 68 8101 68", "message parts out of order", 1002)]
    [InlineData("0900", "a control frame that is too long", 1002)]
    [InlineData("897E 0080", "a control frame that is too long", 1002)]
    [InlineData("817F 7FFFFFFFFFFFFFFF", "a message that is too long", 1009)]
    [InlineData("817F FFFFFFFFFFFFFFFF", "a message that is too long", 1009)]
    [InlineData("0101 68 807F 0000000004000000", "a message that is too long", 1009)]
    [InlineData("8102 C328", "a text that isn't valid UTF-8", 1007)]
    [InlineData("8801 03", "an invalid close code", 1002)]
    [InlineData("8802 03ED", "an invalid close code", 1002)]
    [InlineData("8804 03E8 C328", "a text that isn't valid UTF-8", 1007)]
    public async Task A_connection_ends_if_the_server_breaks_the_rules(string bytes, string error, int code)
    {
        using var server = new RawServer();
        using var socket = new WebSocket(Still, network);
        var connecting = socket.Connect(server.Url);
        using var stream = await server.Accept();
        Assert.Equal((9, "0100"), await Read(stream));
        // First something valid: two halves of a character, with a ping between them.
        await stream.WriteAsync(Convert.FromHexString("0101C3" + "89021234" + "8001A9" + bytes.Replace(" ", "")), Cancel);
        await connecting;
        Assert.Equal(("The server sent " + error, 0), (socket.Error, socket.CloseCode));
        Assert.Equal("é", socket.Receive());
        Assert.False(await socket.WaitForText(Cancel));

        Assert.Equal((10, "1234"), await Read(stream));
        Assert.Equal((8, code.ToString("X4")), await Read(stream));
        Assert.Equal(0, await stream.ReadAsync(new byte[1], Cancel));
    }

    [Fact]
    public async Task A_flood_of_pings_neither_blocks_the_game_nor_fills_its_memory()
    {
        byte[] ping = [0x89, 2, 1, 2];
        using (var endless = new WebSocket(new FakeTimeProvider(), network, new Flood(ping)))
            await Task.Run(() => { endless.Connect("ws://127.0.0.1").Forget(); }, Cancel).WaitAsync(TimeSpan.FromSeconds(20), Cancel);

        var server = new Flood(ping, 100_000);
        var time = new FakeTimeProvider();
        using var socket = new WebSocket(time, network, server);
        var connecting = socket.Connect("ws://127.0.0.1");
        await server.Over;
        server.Listen();
        time.Advance(TimeSpan.FromSeconds(5));
        await connecting;
        // Our own ping, and one answer to all of theirs; their first ping may have been answered before ours was sent.
        Assert.InRange(server.Heard, 2, 3);
    }

    [Fact]
    public async Task Texts_that_nobody_reads_end_the_connection()
    {
        using var socket = new WebSocket(new FakeTimeProvider(), network, new Flood([0x81, 126, 0xFF, 0xFF, .. new byte[0xFFFF]]));
        socket.Connect("ws://127.0.0.1").Forget();
        await socket.WhenEnded;
        Assert.Equal("The server sent messages faster than the game reads them", socket.Error);
    }

    [Fact]
    public void A_connection_that_leaves_three_pings_unanswered_is_dead()
    {
        using var server = new RawServer();
        using var test = new TestStage();
        using var socket = new WebSocket(test.Time, network);
        test.Stage.Post(() => socket.Connect(server.Url, TimeSpan.FromSeconds(5)).Forget());
        using var stream = WaitFor(test, server.Accept());
        var pings = 0;
        for (; socket.Error == null; pings++)
        {
            var (_, number) = WaitFor(test, Read(stream));
            // The second one is answered.
            if (pings == 1)
            {
                stream.Write(Convert.FromHexString("8A02" + number));
                for (; socket.LastPingTime != TimeSpan.Zero; Thread.Sleep(1)) test.Frame(0);
            }
            else test.Frame(5);
            test.Frame(5);
        }
        Assert.Equal((5, "The server doesn't answer"), (pings, socket.Error));
    }

    [Fact]
    public async Task A_server_has_to_prove_who_it_is()
    {
        using var server = new RawServer();
        using var socket = new WebSocket(Still, network);
        var connecting = socket.Connect(server.Url.Replace("ws", "wss"));
        using var key = RSA.Create();
        using var made = new CertificateRequest("CN=localhost", key, HashAlgorithmName.SHA256, RSASignaturePadding.Pkcs1)
            .CreateSelfSigned(DateTimeOffset.Now.AddDays(-1), DateTimeOffset.Now.AddDays(1));
        // A server on Windows only takes a certificate that was loaded.
        using var certificate = X509CertificateLoader.LoadPkcs12(made.Export(X509ContentType.Pkcs12), null);
        using var client = await server.AcceptClient();
        using var stream = new SslStream(client.GetStream());
        var proving = stream.AuthenticateAsServerAsync(certificate);
        await connecting;
        Assert.StartsWith("The SSL connection could not be established", socket.Error);
        await Task.WhenAny(proving);
    }

    [Fact]
    public void Measures_how_long_messages_take()
    {
        using var server = new RawServer();
        using var test = new TestStage();
        using var socket = new WebSocket(test.Time, network);
        test.Stage.Post(() => socket.Connect(server.Url, TimeSpan.FromSeconds(5)).Forget());
        using var stream = WaitFor(test, server.Accept());
        var averages = new List<double>();
        foreach (var seconds in new[] { 0.0004, 0.3, 0.4, 9, 0.5 })
        {
            var (kind, number) = WaitFor(test, Read(stream));
            Assert.Equal((9, $"{averages.Count + 1:X2}00"), (kind, number));
            test.Frame(seconds);
            // The answer to the fourth ping comes too late, and doesn't count for any other.
            stream.Write(Convert.FromHexString("8A02" + number));
            for (; socket.LastPingTime != TimeSpan.FromSeconds(Math.Min(5, seconds)); Thread.Sleep(1)) test.Frame(0);
            averages.Add(socket.AveragePingTime.TotalMilliseconds);
            test.Frame(5);
        }
        Assert.Equal([1, 150, 233, 1900, 1967], averages);
    }

    /// <summary>Lets the client continue without any time passing.</summary>
    static T WaitFor<T>(TestStage test, Task<T> task)
    {
        for (; !task.IsCompleted; Thread.Sleep(1)) test.Frame(0);
        return task.GetAwaiter().GetResult();
    }

    [Fact]
    public async Task A_connection_ends_when_the_machine_loses_its_address()
    {
        using var server = new SocketServer(Echo);
        using var socket = new WebSocket(Still, network);
        await socket.Connect(server.Url);
        network.LoseAddresses();
        Assert.Equal("Network changed", socket.Error);
        Assert.False(await socket.WaitForText(Cancel));
    }

    [Theory]
    [InlineData("ws://example.com", "An unencrypted socket is only allowed on this machine")]
    [InlineData("http://localhost", "Unsupported protocol: http")]
    [InlineData("wss://", "The socket's address isn't a URL")]
    public async Task Some_addresses_are_not_even_tried(string address, string error)
    {
        using var socket = new WebSocket(Still, network);
        await socket.Connect(address);
        Assert.Equal(error, socket.Error);
    }

    /// <summary>The kind and the data of a short frame, which has to be masked.</summary>
    static async Task<(int Kind, string Data)> Read(Stream stream)
    {
        var head = new byte[6];
        await stream.ReadExactlyAsync(head, Cancel);
        Assert.Equal(0x80, head[0] & head[1] & 0x80);
        var data = new byte[head[1] & 0x7F];
        await stream.ReadExactlyAsync(data, Cancel);
        return (head[0] & 0xF, Convert.ToHexString([.. data.Select((value, i) => (byte)(value ^ head[2 + i % 4]))]));
    }

    /// <summary>Sends everything back in small parts, with pings between them.</summary>
    static async Task Echo(Microsoft.AspNetCore.Http.HttpContext context, System.Net.WebSockets.WebSocket socket)
    {
        var buffer = new byte[100_000];
        while (true)
        {
            var part = await socket.ReceiveAsync(buffer, default);
            if (part.MessageType == WebSocketMessageType.Close) break;
            await socket.SendAsync(buffer.AsMemory(0, part.Count / 2), part.MessageType, false, default);
            await socket.SendAsync(buffer.AsMemory(part.Count / 2, part.Count - part.Count / 2), part.MessageType,
                part.EndOfMessage, default);
        }
        await socket.CloseAsync(WebSocketCloseStatus.NormalClosure, null, default);
    }
}

/// <summary>A machine whose addresses the test can take away.</summary>
sealed class Network : INetworkTester
{
    public event Action? Changed;

    public bool HasAddresses { get; private set; } = true;

    public void LoseAddresses()
    {
        HasAddresses = false;
        Changed?.Invoke();
    }

    public NetworkType GetReachability() => NetworkType.ReachableViaLocalAreaNetwork;
    public bool IsReachable() => true;
    public bool HasAddress(IPAddress address) => HasAddresses;
}
