using System.Net.WebSockets;
using System.Text;
using System.Text.Json.Nodes;

namespace GinRummy.Server.Tests;

/// <summary>A player's client as somebody else might write it: it knows the messages, and plays what is allowed.</summary>
sealed class PlainClient(Client account) : IDisposable
{
    ClientWebSocket? line;
    int last;

    public Client Account => account;
    public JsonNode Start { get; private set; } = new JsonObject();
    public string Seat => (string)Start["slot"]!;
    public string TableId => (string)Start["tableId"]!;
    public string Opponent => (string)Start["opponentUserId"]!;

    /// <summary>The id by which the server recognises the client.</summary>
    public string TrackingId { get; private set; } = "0";

    /// <summary>Said to the lobby before the search.</summary>
    public string? Preamble { get; set; }

    /// <summary>What happens before the client asks for a match, when it is already connected.</summary>
    public Func<Task> Delay { get; init; } = () => Task.CompletedTask;

    /// <summary>Leaves the lobby as soon as an opponent is found.</summary>
    public bool LeavesWhenFound { get; init; }

    /// <summary>All messages, each once.</summary>
    public List<JsonNode> Heard { get; } = [];

    public static async Task<PlainClient> SignIn(TestServer server, string device) => new(await server.SignIn(device));

    public Task<string?> Search(string variant = "target", string table = "2", string more = "") =>
        Join($$$"""{"key":"automatch","value":{"variant":"{{{variant}}}","tableConfigId":"{{{table}}}"{{{more}}}}}""");

    /// <summary>Asks the lobby for a match.</summary>
    /// <returns>What went wrong, or nothing.</returns>
    public async Task<string?> Join(string request)
    {
        using var lobby = await Open("/social/ws/gin/lobby?CMD=OPEN_LOBBY_CONNECTION&");
        Assert.Matches("^[0-9a-f-]{36}\\|[0-9]{13}$", await Receive(lobby));
        if (Preamble != null) await Send(lobby, Preamble);
        Preamble = null;
        await Delay();
        await Send(lobby, request);
        while (true)
        {
            var message = Payload(await Receive(lobby) ?? throw new IOException("The lobby hung up."));
            if ((string?)message["key"] == "Error") return (string?)message["value"]!["errorCode"];
            if ((string?)message["key"] == "TableRemoved") return "TableRemoved";
            if ((string?)message["key"] == "DirectChallengeCanceled") return message["value"]!.ToJsonString();
            if (LeavesWhenFound && (string?)message["key"] == "TableCreated")
            {
                await lobby.CloseAsync(WebSocketCloseStatus.NormalClosure, null, TestServer.Cancel);
                return "left";
            }
            if ((string?)message["key"] != "StartGame") continue;
            Start = message["value"]!;
            (last, TrackingId) = (0, "0");
            Heard.Clear();
            await Send(lobby, """{"key":"leaveLobby"}""");
            return null;
        }
    }

    public async Task Connect(string? tableId = null)
    {
        line?.Dispose();
        line = await Open(
            $"/vl/atmosphere/gameserver/table/{tableId ?? TableId}?CMD=OPEN_GAME_CONNECTION&X-Atmosphere-tracking-id={TrackingId}&");
        var greeting = await Receive(line);
        Assert.Matches("^[0-9a-f-]{36}\\|[0-9]{13}$", greeting);
        TrackingId = greeting![..36];
    }

    public void Cut() => line!.Abort();

    /// <summary>Plays until the match is over.</summary>
    /// <param name="act">Called with each message before it is answered.</param>
    public async Task<JsonNode> Play(Func<string, JsonNode, Task>? act = null)
    {
        if (last == 0) await Say("""{"eventName":"loaded","turnBound":false}""");
        else await Answer((string)Heard[^1]["key"]!, Heard[^1]["value"]!);
        while (true)
            foreach (var message in await Hear())
            {
                var (key, value) = ((string)message["key"]!, message["value"]!);
                if (act != null) await act(key, value);
                if (key == "gameEnded") return value;
                await Answer(key, value);
            }

        async Task Answer(string key, JsonNode value)
        {
            if (key == "drawRequest" && $"{value["responder"]}" == Seat) await Draw(value["options"]!.AsArray());
            if (key == "discardRequest") await Discard(value);
        }
    }

    /// <summary>The player's score and the opponent's, as the end of a match tells them.</summary>
    public (int Own, int Other) Scores(JsonNode end)
    {
        var scores = end["accumulatedResults"]!.AsArray().ToDictionary(result => $"{result!["playerIndex"]}", result => (int)result!["score"]!);
        return (scores[Seat], scores.Values.Sum() - scores[Seat]);
    }

    public Task Draw(JsonArray options) =>
        options.Any(option => (string?)option == "PASS")
            ? Say("""{"eventName":"drawResponse","turnBound":true,"eventProperties":{"response":"PASS"}}""")
        : Say("""{"eventName":"drawResponse","turnBound":false,"eventProperties":{"response":"DRAW_STOCK_PILE"}}""");

    public Task Discard(JsonNode request)
    {
        if (request["options"]!.AsArray().Any(option => (string?)option == "KNOCK"))
            return Say("""{"eventName":"discardResponse","turnBound":true,"eventProperties":{"response":"KNOCK"}}""");
        var loose = request["sortings"]![0]![0]!["cards"]!.AsArray();
        return Say(
            $$$"""{"eventName":"discardResponse","turnBound":true,"eventProperties":{"response":"DISCARD","discardedCard":{{{loose[^1]!.ToJsonString()}}}}}""");
    }

    public Task Say(string message) => Send(line!, message);

    /// <summary>The new messages in the next frame.</summary>
    public async Task<JsonNode[]> Hear()
    {
        var payload = Payload(await Receive(line!) ?? throw new IOException("The server hung up."));
        var news =
            (payload is JsonArray all ? all.Select(message => message!) : [payload]).Where(message => (int)message["id"]! > last).ToArray();
        foreach (var message in news)
        {
            if ((string?)message["key"] != "error") Assert.Equal(++last, (int)message["id"]!);
            Heard.Add(message);
        }
        return news;
    }

    static JsonNode Payload(string frame)
    {
        var parts = frame.Split('|');
        Assert.Equal(parts[1].Length, int.Parse(parts[0], null));
        return JsonNode.Parse(parts[1])!;
    }

    async Task<ClientWebSocket> Open(string path)
    {
        var socket = new ClientWebSocket();
        var address = account.Http.BaseAddress!.ToString().TrimEnd('/').Replace("http", "ws", StringComparison.Ordinal);
        await socket.ConnectAsync(new($"{address}{path}Authorization=Bearer%20{account.Token}"), TestServer.Cancel);
        return socket;
    }

    static Task Send(ClientWebSocket socket, string text) =>
        socket.SendAsync(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text, true, TestServer.Cancel);

    static async Task<string?> Receive(ClientWebSocket socket)
    {
        using var text = new MemoryStream();
        var buffer = new byte[16_000];
        while (true)
        {
            var part = await socket.ReceiveAsync(buffer, TestServer.Cancel);
            if (part.MessageType == WebSocketMessageType.Close) return null;
            text.Write(buffer, 0, part.Count);
            if (part.EndOfMessage) return Encoding.UTF8.GetString(text.ToArray());
        }
    }

    public void Dispose()
    {
        line?.Dispose();
        account.Dispose();
    }
}
