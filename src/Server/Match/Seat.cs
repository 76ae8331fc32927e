using System.Globalization;
using System.Net.WebSockets;
using System.Text.Json;
using System.Text.Json.Serialization;

namespace GinRummy.Server;

/// <summary>
/// A player's place at a table, and the connection to it. Everything that the player is told is numbered and kept, so that a new connection
/// carries on where the last one broke.
/// </summary>
sealed class Seat(World world, Match match, int index, long player)
{
    const int MaxChat = 200, MaxChatsPerSecond = 3, MaxCalls = 20_000, MaxComplaints = 3;

    static readonly JsonSerializerOptions Format = new(Json.Options) { DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull };

    readonly List<string> told = [];
    int sent;
    Connection? line;
    IDisposable? away;
    int calls, chats, complaints;
    long chatSecond;

    public long Player => player;

    /// <summary>The client refers to its seat by this id.</summary>
    public string Id { get; } = Guid.NewGuid().ToString();

    /// <summary>Whether the player is connected.</summary>
    public bool IsThere => line != null;

    /// <summary>While this is true, messages wait: players hear of the end of a match only once it is booked.</summary>
    public bool IsHeldBack { get; set; }

    public void Tell(string key, object? value)
    {
        told.Add(JsonSerializer.Serialize(new { id = told.Count + 1, key, value }, Format));
        world.AfterSave(Flush);
    }

    /// <summary>Messages from one transaction are sent together.</summary>
    public void Flush()
    {
        if (line == null || IsHeldBack || sent == told.Count) return;
        var news = told[sent..];
        line.Send(Frame.Of(news is [var only] ? only : $"[{string.Join(',', news)}]"));
        sent = told.Count;
    }

    /// <summary>
    /// A new connection replaces the previous one. Everything is sent once more, since only the client knows what has arrived.
    /// </summary>
    public void Connect(Connection connection)
    {
        away?.Dispose();
        line?.Close(WebSocketCloseStatus.NormalClosure, "There is a new line");
        (line, sent) = (connection, 0);
        connection.Send(Frame.Greeting(Id, world));
        Flush();
    }

    public void Disconnect(Connection connection)
    {
        if (line != connection) return;
        line = null;
        away = world.Timers.Set(TimeSpan.FromSeconds(world.Settings.Waits.Away), () => match.Leave(index));
    }

    public void Leave() => match.Leave(index);

    public void Receive(string text)
    {
        // No match takes this many calls.
        if (++calls > MaxCalls) return;
        Call? call;
        try { call = JsonSerializer.Deserialize<Call>(text, Json.Options); }
        catch (JsonException) { return; }
        var properties = call?.EventProperties;
        switch (call?.EventName)
        {
            case "loaded": match.Ready(index); break;
            case "drawResponse": match.Draw(index, properties?.Response); break;
            case "discardResponse" when properties?.Response == Move.Knock: match.Knock(index); break;
            case "discardResponse": match.Discard(index, properties?.DiscardedCard); break;
            case "clientTurnTimeout": match.TimeOut(index); break;
            case "skip": match.Skip(index); break;
            case "sendChatMessage"
                when properties?.Msg is { Length: > 0 and <= MaxChat } message && MayChat():
                match.Chat(index, message); break;
            case "leaveGame" when call.SlotIndex == index: match.Leave(index); break;
            case "ping": Tell("pong", new { tableState = "" }); break;
            case "cachedMessages" when int.TryParse(properties?.LastMessageId, CultureInfo.InvariantCulture, out var last):
                sent = Math.Clamp(last, 0, told.Count);
                Flush();
                break;
            // The game says more than a table needs to know, and some of it only counts at times.
            case "sendChatMessage" or "leaveGame" or "cachedMessages" or "appFocusChange" or "drawFromStockPileComplete"
                or "tutorialConfirm" or "knockAnimationPaused" or "pretermGameFinish":
                break;
            case { } name when complaints++ < MaxComplaints:
                world.Log.Error($"A client sent an unknown message to the table: \"{name[..Math.Min(name.Length, 200)]}\"");
                break;
        }
    }

    /// <summary>Whether there is time for another chat message: nobody can read more than a few in a second.</summary>
    bool MayChat()
    {
        if (world.Now != chatSecond) (chatSecond, chats) = (world.Now, 0);
        return ++chats <= MaxChatsPerSecond;
    }

    sealed record Call(string? EventName, int? SlotIndex, Properties? EventProperties);

    sealed record Properties(string? Response, Card? DiscardedCard, string? Msg, string? LastMessageId);
}
