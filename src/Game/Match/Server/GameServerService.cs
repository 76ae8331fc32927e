using System.Text.Json;
using R3;

namespace GinRummy.Game;

/// <summary>The way to the player's seat at a card table.</summary>
/// <param name="endpoint">The server's address, as given by the lobby, like <paramref name="frontend"/>.</param>
/// <param name="slot">The player's seat.</param>
sealed record GameServerRequest(string? endpoint, string? tableId, string? slot, string? frontend, string playerName)
{
    public bool IsValid() => endpoint != null && tableId != null && slot != null && frontend != null;
}

/// <summary>The connection is open, and the server is waiting for the player to be ready.</summary>
sealed record GameConnectedAction : Action;

/// <summary>The connection was lost, or couldn't be opened.</summary>
sealed record GameErrorAction(string error) : Action;

/// <summary>
/// The player's place at a table, and the connection to the server that runs it. The server's messages arrive as actions; see
/// <see cref="Protocol"/>.
/// </summary>
interface IGameServerService
{
    void Connect(GameServerRequest request);

    /// <summary>Closes the connection, but keeps the player's place.</summary>
    void Suspend();

    /// <summary>Opens the connection again, unless it is open or being opened.</summary>
    void Reconnect();

    /// <summary>Leaves the table for good, even if the connection is still being opened.</summary>
    void Disconnect();

    bool HasLeft { get; }

    /// <summary>Messages that can't be sent now are sent when the connection is back.</summary>
    void Send(string message);

    /// <summary>Sends the player's move. It counts once, and only in this turn, whatever happens to the connection.</summary>
    void SendMove(string message);
}

/// <summary>
/// A real server. It numbers its messages across all connections, so repeated ones are dropped, missing ones are requested, and the match
/// continues where it was.
/// </summary>
sealed class GameServerService(Func<IAtmosphereWebSocket> sockets, IBackendService backend, NetworkQualityService quality,
    IEventStreamDispatcher events)
    : IGameServerService, IDisposable
{
    readonly Queue<string> outboundMessageQueue = [];
    GameServerRequest? request;

    /// <summary>The connection, from the first attempt to open it until it is lost.</summary>
    IAtmosphereWebSocket? socket;

    /// <summary>The id by which the server recognises the player on a new connection.</summary>
    string? trackingId;

    int lastMessageId;
    bool isReady;

    /// <summary>The player's last move, until the server has acknowledged it.</summary>
    string? move;

    /// <summary>The move may have been lost with the connection.</summary>
    bool isMoveInDoubt;

    /// <summary>A ping has been sent over this connection.</summary>
    bool hasPinged;

    /// <summary>The current frame contains the answer to a ping.</summary>
    bool isAnswered;

    public bool HasLeft { get; private set; }

    public void Connect(GameServerRequest request)
    {
        if (!request.IsValid()) Log.Error("The lobby didn't say where the table is");
        else this.request = request;
        Reconnect();
    }

    public void Reconnect()
    {
        if (request != null && socket == null && !HasLeft) Open(request).Forget();
    }

    public void Suspend()
    {
        isMoveInDoubt = true;
        Close();
    }

    public void Disconnect()
    {
        if (HasLeft) return;
        HasLeft = true;
        Close();
        if (trackingId != null) SendLeaveNotice().Forget();
    }

    public void Dispose() => Disconnect();

    public void Send(string message)
    {
        var isSent = isReady && socket!.Send(message);
        // A ping isn't kept for later: it only checks the connection as it is now.
        if (message == Protocol.Ping) hasPinged = isSent;
        else if (!isSent) outboundMessageQueue.Enqueue(message);
    }

    public void SendMove(string message)
    {
        move = message;
        isMoveInDoubt = !isReady || !socket!.Send(message);
    }

    async Task Open(GameServerRequest request)
    {
        var line = socket = sockets();
        line.WhenReceived.Subscribe(Receive, end => Lose(line, end.Exception!));
        quality.SetMainMonitor(line);
        try { await line.Connect(Describe(request)); }
        catch (IOException error)
        {
            Lose(line, error);
            return;
        }
        isReady = true;
        for (var waiting = outboundMessageQueue.Count; waiting > 0; waiting--) Send(outboundMessageQueue.Dequeue());
        // Until the server has said something, it may not know that the player is ready. This makes the game say so, again if need be.
        if (lastMessageId == 0) events.Enqueue(new GameConnectedAction());
    }

    ConnectionConfig Describe(GameServerRequest request)
    {
        var seat =
            new { index = request.slot, gameserver = request.endpoint, request.tableId, observer = false, name = request.playerName };
        return new(
            $"{request.endpoint}/vl/atmosphere/gameserver/table/{request.tableId}",
            [
                ("CMD", "OPEN_GAME_CONNECTION"),
                ("X-Join-Table", JsonSerializer.Serialize(seat)),
                ("X-Fixed-FE", request.frontend!),
                ("X-Atmosphere-tracking-id", trackingId ?? "0"),
            ],
            quality.PingInterval);
    }

    void Lose(IAtmosphereWebSocket line, Exception error)
    {
        if (socket != line) return;
        Suspend();
        events.Enqueue(new GameErrorAction(error.Message));
    }

    void Close()
    {
        isReady = hasPinged = false;
        if (socket == null) return;
        socket.Dispose();
        socket = null;
        quality.ClearMainMonitor();
    }

    /// <summary>
    /// Tells the server that the player has left, so that nobody waits for them. Without a connection this is tried for a minute, since the
    /// server wouldn't wait longer.
    /// </summary>
    async Task SendLeaveNotice()
    {
        var notice = new Request("vl/gameserver/rest-dev/generic/leaveGame")
        {
            body = Protocol.Write("leaveGame", new { uuid = trackingId }),
            parameters = new() { ["X-Fixed-FE"] = request!.frontend },
            retries = 10,
        };
        try { await backend.MakeRequest(notice); }
        catch (ResponseException error) { error.Log(); }
    }

    /// <summary>
    /// A frame is the length of a text, "|", and the text. The first one is a greeting: our id on the server, and its time.
    /// </summary>
    void Receive(string frame)
    {
        isAnswered = false;
        if (frame.Split('|', 2) is not [var head, var payload]) Log.Warn($"received data has no pipe: {frame}");
        else if (payload.Length < head.Length) trackingId = head;
        else
            try
            {
                using var json = JsonDocument.Parse(payload);
                if (json.RootElement.ValueKind != JsonValueKind.Array) Take(json.RootElement);
                else _ = json.RootElement.EnumerateArray().All(Take);
            }
            catch (Exception error) when (error is JsonException or InvalidOperationException)
            {
                Log.Error($"The game server's frame can't be read ({error.Message}): {frame}");
            }
        // What has become of the move may come after the answer.
        if (isAnswered) RepeatMove();
    }

    /// <returns>False if the remaining messages in the frame are of no use: one before them is missing, or the match is over for
    /// us.</returns>
    bool Take(JsonElement message)
    {
        var id = message.TryGetProperty("id", out var number) && int.TryParse(number.ToString(), out var parsed) ? parsed : 0;
        var key = message.TryGetProperty("key", out var name) ? name.ToString() : "";
        if (id <= lastMessageId) return true;
        if (id == lastMessageId + 1) lastMessageId = id;
        else
        {
            Log.Warn($"Missing GameServer message, expected message {lastMessageId + 1} but got {id}");
            // A server that no longer knows the match doesn't know its numbers either.
            if (key != "error")
            {
                Send(Protocol.RequestMissedMessages(lastMessageId));
                return false;
            }
        }
        if (key == "pong") isAnswered = true;
        else if (key != "chatMessage") move = null;
        if (Protocol.Read(key, message.GetRawText()) is { } action) events.Enqueue(action);
        return !HasLeft;
    }

    /// <summary>
    /// By the time the server answers a ping on a new connection, it has sent everything that we missed. If the move isn't part of that, it
    /// never arrived. But what we missed may contain the answer to an earlier ping. Then the server is asked again.
    /// </summary>
    void RepeatMove()
    {
        if (move == null || !isMoveInDoubt) return;
        if (hasPinged) SendMove(move);
        else Send(Protocol.Ping);
    }
}
