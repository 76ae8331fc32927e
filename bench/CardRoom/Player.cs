using System.Net.Http.Headers;
using System.Net.Http.Json;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json.Nodes;

namespace GinRummy.CardRoom;

/// <summary>Plays match after match against whoever it is paired with.</summary>
sealed class Player(string device)
{
    const string Table = "1";

    /// <summary>Matches whose end the player has seen, but whose outcome hasn't been requested yet.</summary>
    readonly List<string> ended = [];

    string? running;
    HttpClient http = new();
    string token = "";
    int port;

    public int Moves { get; private set; }
    public bool IsPlaying => running != null;
    public int Finished { get; private set; }

    /// <summary>The chips that the player should have according to the outcomes of their matches.</summary>
    public long ExpectedChips { get; private set; } = 5000;

    /// <summary>Matches whose end the server announced, but whose outcome it then didn't know.</summary>
    public int Forgotten => ended.Count;

    public static async Task<Player> SignIn(int port, string device)
    {
        var player = new Player(device);
        await player.SignIn(port);
        return player;
    }

    public async Task SignIn(int port)
    {
        this.port = port;
        http = new() { BaseAddress = new($"http://127.0.0.1:{port}") };
        var answer = await http.PostAsJsonAsync("/social/rest/gin/auth/v1", new { deviceId = device });
        token = (string)JsonNode.Parse(await answer.Content.ReadAsStringAsync())!["token"]!["accessToken"]!;
        http.DefaultRequestHeaders.Authorization = new AuthenticationHeaderValue("Bearer", token);
    }

    /// <param name="thinking">How long a move takes on average.</param>
    public async Task PlayOn(double thinking, CancellationToken end)
    {
        try
        {
            while (true)
            {
                await PlayMatch(thinking, end);
                await AskForOutcomes();
                // A long streak would earn chips that aren't part of any outcome.
                await Ask("mutation{resetWinStreak}");
            }
        }
        catch (Exception error) when (error is OperationCanceledException or WebSocketException or IOException or HttpRequestException) { }
    }

    public async Task<long> CountChips() => (long)(await Ask("{me{inventory{currencies{chips}}}}"))!["inventory"]!["currencies"]!["chips"]!;

    /// <summary>
    /// To be called repeatedly, since an outcome takes a moment, and the server keeps only the latest ones. The last match may have been
    /// recorded even though its end never arrived.
    /// </summary>
    public async Task AskForOutcomes()
    {
        foreach (var match in running == null ? [.. ended] : ended.Append(running).ToArray())
        {
            var outcome =
                (await Ask("{me{gameOutcomes(competitionId:\"" + match
                    + "\"){currencyOutcome{entryFee winnings} firstGameOutcome{refundedChips} xpOutcome{rewards{consumables{name amount}}}}}}"))!["gameOutcomes"];
            if (outcome == null) continue;
            ExpectedChips += (long)outcome["currencyOutcome"]!["winnings"]! - (long)outcome["currencyOutcome"]!["entryFee"]!;
            ExpectedChips += (long?)outcome["firstGameOutcome"]?["refundedChips"] ?? 0;
            ExpectedChips += outcome["xpOutcome"]!["rewards"]!.AsArray().SelectMany(reward => reward!["consumables"]!.AsArray())
                .Where(good => (string?)good!["name"] == "chips").Sum(good => (long)good!["amount"]!);
            if (!ended.Remove(match)) running = null;
        }
    }

    async Task<JsonNode?> Ask(string query)
    {
        var answer = await http.PostAsJsonAsync("/social/rest/gin/graphql", new { query });
        return JsonNode.Parse(await answer.Content.ReadAsStringAsync())!["data"]!["me"];
    }

    async Task PlayMatch(double thinking, CancellationToken end)
    {
        var start = await Search(end);
        var match = (string)start["tableId"]!;
        running = match;
        using var line = await Open($"/vl/atmosphere/gameserver/table/{match}", end);
        await Send(line, """{"eventName":"loaded","turnBound":false}""", end);
        await Receive(line, end);
        while (true)
        {
            var frame = Payload(await Receive(line, end));
            foreach (var message in frame is JsonArray all ? [.. all] : new JsonNode?[] { frame })
            {
                var (key, value) = ((string?)message!["key"], message["value"]);
                if (key == "gameEnded")
                {
                    ended.Add(match);
                    Finished++;
                    running = null;
                    return;
                }
                var move = key switch
                {
                    "drawRequest" when $"{value!["responder"]}" == (string?)start["slot"] => Draw(value["options"]!.AsArray()),
                    "discardRequest" => Discard(value!),
                    _ => null,
                };
                if (move == null) continue;
                await Task.Delay(TimeSpan.FromSeconds(thinking * (0.5 + Random.Shared.NextDouble())), end);
                await Send(line, move, end);
                Moves++;
            }
        }
    }

    async Task<JsonNode> Search(CancellationToken end)
    {
        using var lobby = await Open("/social/ws/gin/lobby", end);
        await Receive(lobby, end);
        await Send(lobby, $$$"""{"key":"automatch","value":{"variant":"target","tableConfigId":"{{{Table}}}"}}""", end);
        while (true)
        {
            var message = Payload(await Receive(lobby, end));
            if ((string?)message["key"] == "StartGame") return message["value"]!;
            if ((string?)message["key"] == "Error") throw new IOException($"{message}");
        }
    }

    static string Draw(JsonArray options)
    {
        var response = options.Any(option => (string?)option == "PASS") ? "PASS" : "DRAW_STOCK_PILE";
        return $$$"""{"eventName":"drawResponse","turnBound":false,"eventProperties":{"response":"{{{response}}}"}}""";
    }

    static string Discard(JsonNode request) => request["options"]!.AsArray().Count == 2
        ? """{"eventName":"discardResponse","turnBound":true,"eventProperties":{"response":"KNOCK"}}"""
        : $$$"""{"eventName":"discardResponse","turnBound":true,"eventProperties":{"response":"DISCARD","discardedCard":{{{request["sortings"]![0]![0]!["cards"]!.AsArray()[^1]!.ToJsonString()}}}}}""";

    static JsonNode Payload(string frame) => JsonNode.Parse(frame[(frame.IndexOf('|', StringComparison.Ordinal) + 1)..])!;

    async Task<ClientWebSocket> Open(string path, CancellationToken end)
    {
        var socket = new ClientWebSocket();
        await socket.ConnectAsync(new($"ws://127.0.0.1:{port}{path}?Authorization=Bearer%20{token}"), end);
        return socket;
    }

    static Task Send(ClientWebSocket socket, string text, CancellationToken end) =>
        socket.SendAsync(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text, true, end);

    static async Task<string> Receive(ClientWebSocket socket, CancellationToken end)
    {
        var text = new MemoryStream();
        var buffer = new byte[4096];
        while (true)
        {
            var part = await socket.ReceiveAsync(buffer, end);
            if (part.MessageType == WebSocketMessageType.Close) throw new IOException("The server hung up.");
            text.Write(buffer, 0, part.Count);
            if (part.EndOfMessage) return Encoding.UTF8.GetString(text.ToArray());
        }
    }
}
