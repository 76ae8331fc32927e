using System.Buffers.Binary;
using System.Net;
using System.Net.WebSockets;
using System.Threading.Channels;

namespace GinRummy.Framework;

/// <summary>
/// A connection that carries texts, and measures how long they take. It can be connected once; when it is lost, a new one is needed. It
/// belongs to the main thread, though the network is read on others.
/// </summary>
/// <param name="carrier">Carries the handshake instead of the network.</param>
sealed class WebSocket(TimeProvider time, INetworkTester network, HttpMessageHandler? carrier = null) : INetworkQualityMonitor, IDisposable
{
    const int PingAverageCount = 3, MaxMissingPongs = 3, MaxWaitingText = 64 << 20;

    const string NoAnswer = "The server doesn't answer";

    static readonly TimeSpan ConnectTimeout = TimeSpan.FromSeconds(15), PingMaxWaitTime = TimeSpan.FromSeconds(5),
        Farewell = TimeSpan.FromSeconds(1), LongSleep = TimeSpan.FromMinutes(5);

    readonly Channel<string> receiveBuffer = Channel.CreateUnbounded<string>();
    readonly CircularQueue<TimeSpan> pingTimes = new(PingAverageCount);
    readonly CancellationTokenSource end = new();
    readonly TaskCompletionSource<(string Reason, int Code)> ended = new(TaskCreationOptions.RunContinuationsAsynchronously);
    FrameStream? frames;
    long waitingText;
    bool isMeasured;
    IPAddress? localAddress;
    short pingData;
    volatile PingAnswer? ping;

    /// <summary>Why there is no connection, or no longer one.</summary>
    public string? Error => HasEnded ? ended.Task.Result.Reason : null;

    /// <summary>The server's reason for ending the connection, as a number; 0 if it gave none.</summary>
    public int CloseCode => HasEnded ? ended.Task.Result.Code : 0;

    public Task WhenEnded => ended.Task;

    /// <summary>When something last arrived from the server, by this machine's clock.</summary>
    public DateTime LastHeard { get; private set; }

    /// <summary>The server doesn't accept the player's token.</summary>
    public bool IsRefused => CloseCode == (int)WebSocketCloseStatus.PolicyViolation || Error == "Closed User not authenticated";

    /// <summary>In whole milliseconds, and at least one, because 0 means that there is no connection.</summary>
    public TimeSpan AveragePingTime => HasEnded || pingTimes.Count == 0
        ? TimeSpan.Zero
        : TimeSpan.FromMilliseconds(Math.Max(1, Math.Round(pingTimes.Average(ping => ping.TotalMilliseconds))));

    public TimeSpan LastPingTime => HasEnded ? TimeSpan.Zero : pingTimes.LastOrDefault();

    bool HasEnded => ended.Task.IsCompleted;
    DateTime Now => time.GetUtcNow().UtcDateTime;

    /// <summary><see cref="Error"/> tells whether it succeeded.</summary>
    /// <param name="url">May contain a token, so it is never logged.</param>
    /// <param name="pingInterval">The pause between two measurements; 0 for none.</param>
    public async Task Connect(string url, TimeSpan pingInterval = default, string? subProtocol = null)
    {
        try
        {
            using var limit = new CancellationTokenSource(ConnectTimeout, time);
            using var either = CancellationTokenSource.CreateLinkedTokenSource(limit.Token, end.Token);
            (var stream, localAddress) = await Handshake.Shake(url, subProtocol, carrier, either.Token);
            frames = new(stream);
            LastHeard = Now;
            isMeasured = pingInterval > TimeSpan.Zero;
        }
        catch (Exception error) when (error is HttpRequestException or IOException or OperationCanceledException)
        {
            var isUnauthorized = error is HttpRequestException { StatusCode: HttpStatusCode.Unauthorized };
            End(error is OperationCanceledException ? NoAnswer : error.Message,
                isUnauthorized ? (int)WebSocketCloseStatus.PolicyViolation : 0);
            return;
        }
        network.Changed += CheckAddress;
        Read(frames).Forget();
        // A server that refuses the player does so after the handshake, but before it answers the first ping.
        if (await Ping() is { } first && isMeasured) Measure(first, pingInterval).Forget();
    }

    /// <summary>A text that can't be sent is lost.</summary>
    public void Send(string text) => frames?.Send(text);

    /// <summary>The text that has been waiting longest, if there is one.</summary>
    public string? Receive()
    {
        if (!receiveBuffer.Reader.TryRead(out var text)) return null;
        Interlocked.Add(ref waitingText, -text.Length);
        return text;
    }

    /// <summary>Done when a text is waiting. False if there will be no more.</summary>
    public ValueTask<bool> WaitForText(CancellationToken cancellation = default) => receiveBuffer.Reader.WaitToReadAsync(cancellation);

    public void Close()
    {
        End("Closed");
        frames?.Close(WebSocketCloseStatus.NormalClosure);
        // The server gets a moment to close the connection too.
        end.CancelAfter(frames == null ? TimeSpan.Zero : Farewell);
    }

    public void Dispose() => Close();

    async Task Read(FrameStream frames)
    {
        try
        {
            while (true)
            {
                var (kind, data) = await frames.Receive(end.Token).ConfigureAwait(false);
                var isAwake = Hear();
                switch (kind)
                {
                    case FrameKind.Text: Keep(FrameStream.Decode(data.Span)); break;
                    case FrameKind.Binary: Log.Warn("Binary message not supported"); break;
                    case FrameKind.Pong: ping?.Take(data.Span, time.GetTimestamp()); break;
                    case FrameKind.Close:
                        var (code, reason) = FrameStream.ReadClose(data.Span);
                        End($"Closed {reason}", code);
                        frames.Send(FrameKind.Close, data.Span);
                        return;
                }
                if (isAwake) continue;
                End(NoAnswer);
                return;
            }
        }
        catch (FrameException error)
        {
            End(error.Message);
            frames.Close(error.Status);
        }
        catch (Exception error) when (error is IOException or ObjectDisposedException or OperationCanceledException)
        {
            End("Connection lost");
        }
        finally
        {
            network.Changed -= CheckAddress;
            await end.CancelAsync().ConfigureAwait(false);
            await Task.WhenAny(frames.Flush(), Task.Delay(Farewell)).ConfigureAwait(false);
            frames.Dispose();
        }
    }

    /// <summary>Something has arrived. If it is the first thing after a sleep, it mustn't hide that.</summary>
    /// <returns>False after a sleep.</returns>
    bool Hear()
    {
        var now = Now;
        if (HasSlept(now)) return false;
        LastHeard = now;
        return true;
    }

    /// <summary>While the machine is awake, a connection that is measured is never silent for so long.</summary>
    bool HasSlept(DateTime now) => isMeasured && now - LastHeard > LongSleep;

    void Keep(string text)
    {
        if (Interlocked.Add(ref waitingText, text.Length) > MaxWaitingText)
            throw new FrameException("messages faster than the game reads them", WebSocketCloseStatus.MessageTooBig);
        receiveBuffer.Writer.TryWrite(text);
    }

    void End(string reason, int code = 0)
    {
        ended.TrySetResult((reason, code));
        receiveBuffer.Writer.TryComplete();
    }

    /// <summary>A connection from an address that this machine has lost is dead, but nothing reports that.</summary>
    void CheckAddress()
    {
        if (localAddress == null || network.HasAddress(localAddress)) return;
        End("Network changed");
        end.Cancel();
    }

    /// <summary>
    /// A connection can be dead without any error. It only shows in unanswered pings. One that has slept with the machine is given up too,
    /// since much may have happened in the meantime.
    /// </summary>
    async Task Measure(TimeSpan first, TimeSpan interval)
    {
        var missing = 0;
        for (TimeSpan? ping = first; ping != null; ping = await Ping())
        {
            missing = ping == PingMaxWaitTime ? missing + 1 : 0;
            if (missing == MaxMissingPongs) break;
            pingTimes.Enqueue(ping.Value);
            await Task.Delay(interval, time, end.Token);
            if (HasSlept(Now)) break;
        }
        End(NoAnswer);
        await end.CancelAsync();
    }

    /// <summary>How long the server takes to answer, up to the time that we wait for it; null if the connection ends first.</summary>
    async Task<TimeSpan?> Ping()
    {
        var (number, start) = (new byte[2], time.GetTimestamp());
        BinaryPrimitives.WriteInt16LittleEndian(number, ++pingData);
        ping = new(number);
        frames!.Send(FrameKind.Ping, number);
        try { return time.GetElapsedTime(start, await ping.Task.WaitAsync(PingMaxWaitTime, time, end.Token)); }
        catch (TimeoutException) { return PingMaxWaitTime; }
        catch (OperationCanceledException) { return null; }
    }

    /// <summary>Done as soon as the answer with its number arrives; answers to earlier pings are ignored.</summary>
    sealed class PingAnswer(byte[] number) : TaskCompletionSource<long>
    {
        public void Take(ReadOnlySpan<byte> data, long moment)
        {
            if (data.SequenceEqual(number)) TrySetResult(moment);
        }
    }
}
