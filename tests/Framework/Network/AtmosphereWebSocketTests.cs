using System.Collections.Concurrent;
using System.Net.WebSockets;
using Microsoft.AspNetCore.Http;
using R3;

namespace GinRummy.Framework.Tests;

public sealed class AtmosphereWebSocketTests : IDisposable
{
    readonly Client client = new();
    readonly IAtmosphereWebSocket socket;
    readonly List<string> heard = [];
    readonly List<double> frames = [];
    readonly ConcurrentQueue<(string Query, double Seconds)> connects = new();

    /// <summary>How many connections are refused at first.</summary>
    int refusals;

    public AtmosphereWebSocketTests()
    {
        socket = client.Get<IAtmosphereWebSocket>();
        socket.WhenReceived.Subscribe(
            text =>
            {
                heard.Add(text);
                frames.Add(client.Now);
            },
            result => heard.Add(result.IsFailure ? "! " + result.Exception.Message : "!"));
    }

    public void Dispose() => client.Dispose();

    [Fact]
    public void Connects_on_behalf_of_the_player_and_delivers_one_text_per_frame()
    {
        using var server = new SocketServer(Serve);
        Assert.False(socket.Send("too early"));
        var connecting =
            socket.Connect(new(server.Url + "/table/7", [("CMD", "OPEN"), (" ", "x"), ("X-Join-Table", "{\"name\": \"a&b=c#d +♠\"}")],
                TimeSpan.FromSeconds(5)));
        Assert.IsType<InvalidOperationException>(socket.Connect(new(server.Url)).Exception?.InnerException);
        client.PlayUntil(() => connecting.IsCompletedSuccessfully);
        Assert.StartsWith("?Authorization=Bearer%20gin.", connects.Single().Query);
        Assert.EndsWith(
            "&X-mode=FULL&X-playertype=money&X-Atmosphere-Framework=2.1.7&X-Atmosphere-tracking-id=0&X-Atmosphere-Transport=websocket" +
            "&X-Atmosphere-TrackMessageSize=true&X-Cache-Date=0&X-atmo-protocol=true" +
            "&CMD=OPEN&X-Join-Table=%7B%22name%22%3A%20%22a%26b%3Dc%23d%20%2B%E2%99%A0%22%7D", connects.Single().Query);

        client.Play(1);
        Assert.True(socket.Send("hello"));
        client.PlayUntil(() => heard.Count == 11);
        Assert.Equal([.. Enumerable.Range(0, 10).Select(i => $"{i}"), "hello"], heard);
        Assert.Equal(11, frames.Distinct().Count());

        socket.Send("bye");
        client.PlayUntil(() => heard.Count == 12);
        Assert.Equal("! Closed good bye", heard[^1]);
        Assert.False(socket.Send("too late"));
    }

    [Fact]
    public void A_refused_player_comes_back_with_a_new_token()
    {
        refusals = 4;
        using var server = new SocketServer(Serve);
        var connecting = socket.Connect(new(server.Url));
        client.PlayUntil(() => connecting.IsCompletedSuccessfully);
        Assert.Equal((5, 5), (connects.Count, client.Wire.CallsOf("/auth/v1").Length));
        // The first new token is tried at once, the next ones after 2, 3 and 4 seconds.
        var pauses = connects.Skip(1).Zip(connects.Skip(2), (first, second) => second.Seconds - first.Seconds).ToArray();
        Assert.All(pauses.Index(), pause => Assert.InRange(pause.Item, 2 + pause.Index, 60));
    }

    [Theory]
    [InlineData("close", "Unexpected closure")]
    [InlineData("suspend", "Unexpected closure", "! Unexpected closure")]
    [InlineData("dispose", null)]
    public void Can_be_ended_in_different_ways(string how, string? failure, params string[] expected)
    {
        using var server = new SocketServer(Serve);
        var open = client.Get<IAtmosphereWebSocket>();
        foreach (var connection in new[] { socket, open })
        {
            var connecting = connection.Connect(new(server.Url));
            if (connection == open) client.PlayUntil(() => connecting.IsCompleted);
            if (how == "close") connection.Close();
            if (how == "suspend") connection.Suspend();
            if (how == "dispose") connection.Dispose();
            client.Play(1);
            Assert.False(connection.Send("late"));
            if (connection == socket) Assert.Equal(failure, connecting.Exception?.InnerException?.Message);
        }
        Assert.Equal(expected, heard);
    }

    [Fact]
    public void Without_a_server_there_is_no_connection()
    {
        var connecting = socket.Connect(new("ws://127.0.0.1:1"));
        client.PlayUntil(() => connecting.IsFaulted);
        Assert.Empty(heard);
    }

    async Task Serve(HttpContext context, System.Net.WebSockets.WebSocket socket)
    {
        connects.Enqueue((context.Request.QueryString.Value!, client.Now));
        if (connects.Count <= refusals)
        {
            await socket.CloseAsync(WebSocketCloseStatus.PolicyViolation, "", default);
            return;
        }
        for (var i = 0; i < 10; i++) await socket.SendAsync(new[] { (byte)('0' + i) }, WebSocketMessageType.Text, true, default);
        var buffer = new byte[100];
        while (await socket.ReceiveAsync(buffer, default) is { MessageType: WebSocketMessageType.Text, Count: 5 } part)
            await socket.SendAsync(buffer.AsMemory(0, part.Count), WebSocketMessageType.Text, true, default);
        await socket.CloseAsync(WebSocketCloseStatus.NormalClosure, "good bye", default);
    }
}
