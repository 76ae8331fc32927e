using System.Buffers;
using System.Diagnostics;
using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>All open sockets, whichever feature they belong to.</summary>
sealed class Connections(World world)
{
    public const string NotAuthenticated = "User not authenticated";

    readonly HashSet<Connection> open = [];

    /// <summary>Runs a socket for the player whose token is in its address. Each call is made in a transaction.</summary>
    public async Task Serve(
        HttpContext context, Action<Player, Connection> begin, Action<Player, Connection, string> receive, Action<Connection> end)
    {
        if (!context.WebSockets.IsWebSocketRequest) throw new BadHttpRequestException("This path only accepts web sockets.");
        using var connection = Open(context.Request);
        if (world.Identify(context, TokenOf(context.Request)) is not { } player)
        {
            await connection.Refuse(context);
            return;
        }
        Admit(connection, player);
        try
        {
            world.Transact(() => begin(world.Players.Find(player)!, connection));
            await connection.Run(context, text => world.Transact(() =>
            {
                if (world.Players.Find(player) is { IsGone: false } person) receive(person, connection, text);
                else connection.Close(WebSocketCloseStatus.PolicyViolation, NotAuthenticated);
            }));
        }
        finally { world.Transact(() => end(connection)); }
    }

    /// <summary>Cuts all connections, as if the network had failed.</summary>
    public void Drop() => ForEach(connection => connection.Drop());

    public void Close() => ForEach(connection => connection.Close(WebSocketCloseStatus.EndpointUnavailable, "The server stops"));

    /// <summary>Parsed by hand, since reading it as a query would turn the plus signs of a token into spaces.</summary>
    static string TokenOf(HttpRequest request)
    {
        const string Start = "Authorization=";
        var value =
            request.QueryString.Value!.TrimStart('?').Split('&').FirstOrDefault(pair => pair.StartsWith(Start, StringComparison.Ordinal));
        return value == null ? "" : Uri.UnescapeDataString(value[Start.Length..]).Split(' ')[^1];
    }

    Connection Open(HttpRequest request)
    {
        var connection = new Connection(world, request, Forget);
        lock (open) open.Add(connection);
        return connection;
    }

    /// <summary>
    /// A player needs a few connections, and on a bad network some old ones that are dead. A new one beyond that takes the place of the
    /// oldest.
    /// </summary>
    void Admit(Connection connection, long player)
    {
        Connection? oldest;
        lock (open)
        {
            connection.Player = player;
            var all = open.Where(other => other.Player == player).ToArray();
            oldest = all.Length > ConnectionLimit.MaxPerPlayer ? all.MinBy(other => other.Begin) : null;
            oldest?.Player = null;
        }
        oldest?.Close(WebSocketCloseStatus.PolicyViolation, "There are too many connections");
    }

    void Forget(Connection connection)
    {
        lock (open) open.Remove(connection);
    }

    void ForEach(Action<Connection> act)
    {
        Connection[] all;
        lock (open) all = [.. open];
        foreach (var connection in all) act(connection);
    }
}

/// <summary>
/// A socket that carries text. Sending never waits: what is sent before the socket is open goes out once it is, and a client that doesn't
/// keep up is cut off.
/// </summary>
sealed class Connection(World world, HttpRequest request, Action<Connection> forget) : IDisposable
{
    const int MaxWaiting = 1024 * 1024, MaxLength = 64 * 1024, MaxPerSecond = 50;

    static readonly TimeSpan Farewell = TimeSpan.FromMilliseconds(300);

    readonly Channel<string> waiting = Channel.CreateUnbounded<string>(new() { SingleReader = true });
    readonly CancellationTokenSource end = new();
    (WebSocketCloseStatus Status, string? Reason) goodbye = (WebSocketCloseStatus.NormalClosure, null);
    WebSocket? socket;
    bool closing;
    int heard;

    /// <summary>How many characters are waiting to be sent.</summary>
    int unsent;

    long since = Stopwatch.GetTimestamp();

    public long Begin { get; } = Stopwatch.GetTimestamp();

    /// <summary>Whose connection it is. Null before that is known, and once it has to make room for a newer one.</summary>
    public long? Player { get; set; }

    /// <summary>The request with which the client opened the socket.</summary>
    public HttpRequest Request => request;

    /// <summary>Nothing reaches the client any more.</summary>
    public bool IsOver { get; private set; }

    /// <summary>How many messages from the client made no sense.</summary>
    public int Nonsense { get; set; }

    /// <summary>
    /// Sends the text once the transaction is saved. Only what is already waiting counts towards the limit, since a single text may be
    /// long: players who come back to a match are sent all of it at once.
    /// </summary>
    public void Send(string text) => world.AfterSave(() =>
    {
        if (closing) return;
        var before = Interlocked.Add(ref unsent, text.Length) - text.Length;
        if (before > MaxWaiting || !waiting.Writer.TryWrite(text)) Drop();
    });

    /// <summary>
    /// Closes the connection once everything that is waiting has been sent, or after a moment if the client doesn't take it.
    /// </summary>
    public void Close(WebSocketCloseStatus status, string? reason) => world.AfterSave(() =>
    {
        (goodbye, closing) = ((status, reason), true);
        if (waiting.Writer.TryComplete()) end.CancelAfter(Farewell);
    });

    /// <summary>Cuts the connection. Whatever follows from that happens later, not within this call.</summary>
    public void Drop() => _ = end.CancelAsync();

    /// <summary>Tells the client that its token isn't valid.</summary>
    public Task Refuse(HttpContext context)
    {
        Close(WebSocketCloseStatus.PolicyViolation, Connections.NotAuthenticated);
        return Run(context, _ => { });
    }

    /// <summary>Passes on what the client says, until one side ends the connection.</summary>
    public async Task Run(HttpContext context, Action<string> receive)
    {
        socket = await context.WebSockets.AcceptWebSocketAsync();
        var sending = SendAll(socket);
        try
        {
            while (await Receive(socket) is { } text)
            {
                receive(text);
                await Listen();
            }
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException) { }
        finally
        {
            IsOver = true;
            waiting.Writer.TryComplete();
            await sending;
        }
    }

    /// <summary>Slows down a client that sends too much, so that the others are heard too.</summary>
    async Task Listen()
    {
        if (++heard < MaxPerSecond) return;
        var left = TimeSpan.FromSeconds(1) - Stopwatch.GetElapsedTime(since);
        if (left > TimeSpan.Zero) await Task.Delay(left, end.Token);
        (heard, since) = (0, Stopwatch.GetTimestamp());
    }

    async Task SendAll(WebSocket socket)
    {
        try
        {
            await foreach (var text in waiting.Reader.ReadAllAsync(end.Token))
            {
                await socket.SendAsync(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text, true, end.Token);
                Interlocked.Add(ref unsent, -text.Length);
            }
            if (socket.State is WebSocketState.Open or WebSocketState.CloseReceived)
                await socket.CloseOutputAsync(goodbye.Status, goodbye.Reason, end.Token);
        }
        catch (Exception error) when (error is WebSocketException or OperationCanceledException) { socket.Abort(); }
    }

    /// <summary>The next text, or null once the client has closed the connection.</summary>
    async Task<string?> Receive(WebSocket socket)
    {
        var message = new ArrayBufferWriter<byte>();
        while (true)
        {
            var part = await socket.ReceiveAsync(message.GetMemory(256), end.Token);
            if (part.MessageType == WebSocketMessageType.Close) return null;
            message.Advance(part.Count);
            if (message.WrittenCount > MaxLength)
            {
                Close(WebSocketCloseStatus.MessageTooBig, null);
                return null;
            }
            if (!part.EndOfMessage) continue;
            if (part.MessageType == WebSocketMessageType.Text) return Encoding.UTF8.GetString(message.WrittenSpan);
            message.ResetWrittenCount();
        }
    }

    public void Dispose()
    {
        forget(this);
        socket?.Dispose();
    }
}
