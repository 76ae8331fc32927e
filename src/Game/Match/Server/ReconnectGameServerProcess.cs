namespace GinRummy.Game;

/// <summary>The connection has been gone for so long that the match is lost.</summary>
sealed record ReconnectFailedAction : Action;

/// <summary>
/// Restores a lost connection: tries every second to open it, and pings the server. It stops when the server answers, or after a minute
/// without an answer.
/// </summary>
sealed class ReconnectGameServerProcess(
    IGameServerService server, GinGameService game, INetworkStatusService network, IEventStreamDispatcher events, Stage stage) : IDisposable
{
    const int MostSeconds = 60;

    CancellationTokenSource? running;

    /// <summary>Does nothing if it is already running, so that failed attempts don't prolong it.</summary>
    public void Execute()
    {
        if (running == null) Run((running = new()).Token).Forget();
    }

    async Task Run(CancellationToken stop)
    {
        for (var seconds = 0; seconds < MostSeconds; seconds++)
        {
            await stage.Delay(1, stop);
            if (server.HasLeft) return;
            if (!network.Status.Value.IsOnline) continue;
            server.Reconnect();
            game.PingGameServer();
        }
        running = null;
        events.Enqueue(new ReconnectFailedAction());
    }

    public void Stop()
    {
        running?.Cancel();
        running = null;
    }

    public void Dispose() => Stop();
}
