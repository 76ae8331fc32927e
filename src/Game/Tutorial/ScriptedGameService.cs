using System.Text.Json.Nodes;
using System.Threading.Channels;

namespace GinRummy.Game;

/// <summary>
/// The server of the first game. It reads a server's messages from a script, and goes on when the player has made the move that the script
/// expects. All other moves are ignored, so each step may allow only that one.
/// </summary>
sealed class ScriptedGameService(IAssetManager assets, IEventStreamDispatcher events) : IGameServerService, IDisposable
{
    /// <summary>Who the player is in the script, where they are called PLAYER_ID.</summary>
    const string PlayerId = "8599276142562250";

    readonly Channel<string> outboundMessageQueue = Channel.CreateUnbounded<string>();
    readonly CancellationTokenSource left = new();

    public bool HasLeft => left.IsCancellationRequested;

    public void Connect(GameServerRequest request) => Play().Forget();

    public void Suspend() { }
    public void Reconnect() { }
    public void Disconnect() => left.Cancel();
    public void Dispose() => Disconnect();

    public void Send(string message) => outboundMessageQueue.Writer.TryWrite(message);
    public void SendMove(string message) => Send(message);

    async Task Play()
    {
        var script = JsonNode.Parse(await assets.Get<string>("ftue"))!["script"]!.AsArray();
        events.Enqueue(new GameConnectedAction());
        foreach (var entry in script)
        {
            var (type, message) = ((string)entry!["type"]!, entry["json"]!);
            if (type == "Client") await Expect(message.ToJsonString());
            else if (Protocol.Read((string)message["key"]!, message.ToJsonString().Replace("PLAYER_ID", PlayerId)) is { } action)
                events.Enqueue(action);
            if (HasLeft) return;
        }
    }

    async Task Expect(string expected)
    {
        while (await outboundMessageQueue.Reader.ReadAsync(left.Token) is var message && message != expected)
            if (!message.Contains("sendChatMessage", StringComparison.Ordinal))
                Log.Warn($"wrong message, expected {expected}, but got {message}");
    }
}
