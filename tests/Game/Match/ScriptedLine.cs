using R3;

namespace GinRummy.Game.Tests;

/// <summary>A connection with the test at the other end.</summary>
sealed class ScriptedLine : IAtmosphereWebSocket
{
    readonly Subject<string> received = new();
    readonly TaskCompletionSource connected = new();

    public ConnectionConfig Config { get; private set; } = null!;
    public bool IsOpen => connected.Task.IsCompletedSuccessfully && !IsClosed;
    public bool IsClosed { get; private set; }

    /// <summary>What the game has sent, until the test takes it.</summary>
    public List<string> Sent { get; } = [];

    public void Accept() => connected.TrySetResult();
    public void Refuse() => connected.TrySetException(new IOException("refused"));
    public void Say(string frame) => received.OnNext(frame);

    public void Break()
    {
        if (!IsClosed) received.OnCompleted(Result.Failure(new IOException("broken")));
    }

    public string[] TakeSent()
    {
        var sent = Sent.ToArray();
        Sent.Clear();
        return sent;
    }

    public Observable<string> WhenReceived => received;
    public Task WhenConnected => connected.Task;
    public TimeSpan AveragePingTime => default;
    public TimeSpan LastPingTime => default;

    public Task Connect(ConnectionConfig config)
    {
        Config = config;
        return connected.Task;
    }

    public bool Send(string text)
    {
        if (IsOpen) Sent.Add(text);
        return IsOpen;
    }

    public void Suspend() => throw new NotSupportedException();
    public void Close() => throw new NotSupportedException();

    public void Dispose()
    {
        IsClosed = true;
        connected.TrySetCanceled();
        received.Dispose(callOnCompleted: false);
    }
}
