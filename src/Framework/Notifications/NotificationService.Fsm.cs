using R3;

namespace GinRummy.Framework;

/// <summary>
/// A lost socket is replaced at once. If it never connected, or not for long, the next attempt comes after a growing pause, so that a
/// struggling server isn't flooded.
/// </summary>
partial class NotificationService
{
    const int WebSocketReadBatchLimit = 100;

    static readonly TimeSpan
        WebSocketReadFrequency = TimeSpan.FromSeconds(0.5), WebSocketPingInterval = TimeSpan.FromSeconds(5),
        ShortConnection = TimeSpan.FromSeconds(5), LongOutageThreshold = TimeSpan.FromMinutes(5);

    readonly FsmEvent
        evAppBackground = new(nameof(evAppBackground)), evAppForeground = new(nameof(evAppForeground)),
        evOnline = new(nameof(evOnline)), evOffline = new(nameof(evOffline)),
        evUserIdChanged = new(nameof(evUserIdChanged)), evMessage = new(nameof(evMessage));

    readonly RequestDelay reconnectDelay = new(minDelay: 2, maxDelay: 10, delayIncrement: 1);
    WebSocket? webSocket;

    /// <summary>When the connection began. Without one, when the server was last heard, or when the game was started.</summary>
    DateTime lastOperationTime;
    bool hasBeenConnected, isReconnectDelayed;

    public override void DefineFsm(FsmEditor fsm)
    {
        var isInFocus = fsm.Choice("In focus?");
        var (active, background) = (fsm.State("Active"), fsm.State("Background"));
        fsm.Initial().Transition().Target(isInFocus);
        isInFocus.Transition().Condition(() => lifeCycle.InFocus).Target(active);
        isInFocus.Transition().Target(background);
        active.Event(evAppBackground).Target(background);
        active.Event(evMessage).Defer();
        background.Event(evAppForeground).Target(active);
        background.Event(evMessage).Defer();

        var region = active.Nest();
        var isOnline = region.Choice("Is online?");
        var (offline, online) = (region.State("Offline"), region.State("Online").Exit(CloseWebSocket));
        var pausing = region.State("Reconnect Delay").Do(WaitReconnectDelay);
        region.Initial().Transition().Target(isOnline);
        isOnline.Transition().Condition(() => network.Status.Value.IsOnline).Target(online);
        isOnline.Transition().Target(offline);
        offline.Event(evOnline).Target(online);
        online.Event(evOffline).Target(offline);
        pausing.Transition().Target(isOnline);

        region = online.Nest();
        var connecting = region.State("Connecting").Do(ConnectWebSocket);
        var isConnected = region.Choice("Is connected?");
        var processing = region.State("Processing").Entry(BeginProcessing).Do(ProcessWebSocket).Exit(EndProcessing);
        var hasWorked = region.Choice("Has worked?");
        region.Initial().Transition().Target(connecting);
        online.Event(evUserIdChanged).Target(connecting);
        connecting.Transition().Target(isConnected);
        isConnected.Transition().Condition(() => webSocket!.Error == null).Target(processing);
        isConnected.Transition().Effect(LogDisconnection).Target(pausing);
        processing.Event(evMessage).Effect(args => SendText(args.Data<object>()!));
        processing.Transition().Effect(LogDisconnection).Target(hasWorked);
        hasWorked.Transition().Condition(() => isReconnectDelayed).Target(pausing);
        hasWorked.Transition().Target(connecting);
    }

    async Task ConnectWebSocket(CancellationToken cancellation)
    {
        CloseWebSocket();
        webSocket = await sockets.Open(token => config.RemoteUrl!.Replace("{tokenData}", token.Data), WebSocketPingInterval,
            cancellation: cancellation);
    }

    void CloseWebSocket() => webSocket?.Close();

    Task WaitReconnectDelay(CancellationToken cancellation) =>
        Task.Delay(TimeSpan.FromSeconds(reconnectDelay.Delay()), stage.Time, cancellation);

    void LogDisconnection() =>
        Log.Info($"WebSocket error: '{webSocket!.Error}', closeCode: {webSocket.CloseCode}, url: '{new Uri(config.RemoteUrl!).Authority}'");

    void BeginProcessing()
    {
        // The first time, nothing can have been missed, since the game has only just asked for everything it needs.
        if (hasBeenConnected) SendText(new { type = "notification", key = "replay", value = new { condition = "NOT_ACKED" } });
        if (clock.UtcNow - lastOperationTime > LongOutageThreshold) longOutages.OnNext(Unit.Default);
        (lastOperationTime, hasBeenConnected) = (clock.UtcNow, true);
        isConnected.OnNext(true);
    }

    async Task ProcessWebSocket(CancellationToken cancellation)
    {
        do
        {
            for (var i = 0; i < WebSocketReadBatchLimit && TakeMessage(); i++) { }
            OnHealthy();
            await Task.Delay(WebSocketReadFrequency, stage.Time, cancellation);
        }
        while (await webSocket!.WaitForText(cancellation));
    }

    void EndProcessing()
    {
        isReconnectDelayed = webSocket!.IsRefused || clock.UtcNow - lastOperationTime < ShortConnection;
        if (!isReconnectDelayed) reconnectDelay.Reset();
        lastOperationTime = webSocket.LastHeard;
        isConnected.OnNext(false);
    }
}
