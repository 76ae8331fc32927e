namespace GinRummy.Game;

/// <summary>The line has been lost for so long that the match is too.</summary>
sealed record ReconnectFailedAction : Action;

/// <summary>
/// Brings back a lost line: tries every second to open it, and asks the server whether it is there. Its answer is the end of it, or a
/// minute without one.
/// </summary>
sealed class ReconnectGameServerProcess(
    IGameServerService server, GinGameService game, INetworkStatusService network, IEventStreamDispatcher events, Stage stage) : IDisposable
{
    const int Patience = 60;

    CancellationTokenSource? running;

    /// <summary>Does nothing if it is at it already, so that failed attempts don't prolong it.</summary>
    public void Execute()
    {
        if (running == null) Run((running = new()).Token).Forget();
    }

    async Task Run(CancellationToken stop)
    {
        for (var seconds = 0; seconds < Patience; seconds++)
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
