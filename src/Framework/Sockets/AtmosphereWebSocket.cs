using R3;

namespace GinRummy.Framework;

/// <inheritdoc cref="IAtmosphereWebSocket"/>
sealed class AtmosphereWebSocket(SocketFactory sockets, Stage stage) : IAtmosphereWebSocket
{
    /// <summary>
    /// The protocol's parameters: its version, no earlier connection to resume, the length before each text, and a greeting from the server
    /// at the beginning.
    /// </summary>
    const string Protocol =
        "X-mode=FULL&X-playertype=money&X-Atmosphere-Framework=2.1.7&X-Atmosphere-tracking-id=0&X-Atmosphere-Transport=websocket" +
        "&X-Atmosphere-TrackMessageSize=true&X-Cache-Date=0&X-atmo-protocol=true";

    const string UnexpectedClosure = "Unexpected closure";

    readonly Subject<string> received = new();
    readonly TaskCompletionSource connected = new();
    readonly CancellationTokenSource end = new();
    WebSocket? webSocket;
    bool isStarted;

    public Observable<string> WhenReceived => received;
    public Task WhenConnected => connected.Task;
    public TimeSpan AveragePingTime => webSocket?.AveragePingTime ?? default;
    public TimeSpan LastPingTime => webSocket?.LastPingTime ?? default;

    public async Task Connect(ConnectionConfig config)
    {
        ObjectDisposedException.ThrowIf(received.IsDisposed, this);
        if (isStarted) throw new InvalidOperationException("Already connected");
        isStarted = true;
        Run(config).Forget();
        await connected.Task;
    }

    public bool Send(string text)
    {
        if (webSocket == null || end.IsCancellationRequested) return false;
        webSocket.Send(text);
        return true;
    }

    public void Suspend() => End(UnexpectedClosure);
    public void Close() => End();

    /// <summary>Ends the connection. Subscribers aren't told, and receive nothing more.</summary>
    public void Dispose()
    {
        connected.TrySetCanceled();
        received.Dispose(callOnCompleted: false);
        End();
    }

    async Task Run(ConnectionConfig config)
    {
        var socket = await Open(config);
        if (socket.Error != null)
        {
            End();
            return;
        }
        webSocket = socket;
        connected.TrySetResult();
        // One per frame, so that the game can show each one before the next changes everything.
        while (await socket.WaitForText(end.Token) && !end.IsCancellationRequested)
        {
            received.OnNext(socket.Receive()!);
            await stage.NextFrame();
        }
        End(socket.Error);
    }

    /// <summary>
    /// Opens a socket, with a new token each time the server refuses one. From the second refusal on, there is a growing pause between
    /// attempts.
    /// </summary>
    async Task<WebSocket> Open(ConnectionConfig config)
    {
        var delay = new RequestDelay(minDelay: 2, maxDelay: 10, delayIncrement: 1);
        for (var isFirst = true; ; isFirst = false)
        {
            var socket = await sockets.Open(token => Address(config, token), config.pingInterval, config.subProtocol, end.Token);
            if (!socket.IsRefused) return socket;
            if (!isFirst) await Task.Delay(TimeSpan.FromSeconds(delay.Delay()), stage.Time, end.Token);
        }
    }

    static string Address(ConnectionConfig config, IToken token) => string.Join('&',
    [
        $"{(config.url.Contains("://") ? "" : "wss://")}{config.url}?Authorization={token.Authorization}%20{token.Data}",
        Protocol,
        .. from parameter in config.parameters ?? []
           where !string.IsNullOrWhiteSpace(parameter.Name)
           select $"{Uri.EscapeDataString(parameter.Name)}={Uri.EscapeDataString(parameter.Value)}",
    ]);

    /// <param name="error">The error that subscribers get.</param>
    void End(string? error = null)
    {
        if (end.IsCancellationRequested) return;
        end.Cancel();
        webSocket?.Close();
        connected.TrySetException(new IOException(UnexpectedClosure));
        if (error != null) received.OnCompleted(Result.Failure(new IOException(error)));
    }
}
