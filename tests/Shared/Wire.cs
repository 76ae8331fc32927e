using System.Collections.Concurrent;
using System.Net;
using System.Text.Json.Nodes;

namespace GinRummy.Tests;

/// <summary>A request and how it ended; without an answer the status is 0.</summary>
public sealed record Call(string Path, string Query, string Headers, string Body, double Seconds, int Status);

/// <summary>
/// Carries a client's requests to real servers, and remembers them. It knows what is on its way, so the test's clock can stand still in the
/// meantime: a client then sees the same times on a busy machine as on a fast one.
/// </summary>
public sealed class Wire(TimeProvider time) : DelegatingHandler(new SocketsHttpHandler { UseCookies = false })
{
    /// <summary>Nothing takes this long, not even on the busiest machine.</summary>
    static readonly TimeSpan Patience = TimeSpan.FromMinutes(1);

    readonly ConcurrentQueue<Call> calls = new();
    readonly DateTimeOffset start = time.GetUtcNow();
    readonly HashSet<object> onTheirWay = [];
    readonly HashSet<WiredSocket> sockets = [];

    /// <summary>
    /// Requests that are sent once time stands still. By that point the client is waiting for their answers, and continues as soon as they
    /// arrive.
    /// </summary>
    readonly Queue<Func<Task>> written = [];

    CancellationTokenSource silence = new();
    volatile bool isHeard;

    /// <summary>Requests whose path ends like this are held back until this changes.</summary>
    public string? Silent
    {
        get;
        set
        {
            field = value;
            Interlocked.Exchange(ref silence, new()).Cancel();
        }
    }

    /// <summary>
    /// Requests that contain this text arrive, but their answers are late by this much. Without a time, the answers get lost.
    /// </summary>
    public (string Call, TimeSpan? Late)? Trouble { get; set; }

    /// <summary>If set, requests and answers are delayed or get lost at random.</summary>
    public Random? Storm { get; set; }

    /// <summary>Changes the servers' answers in JSON before the client gets them.</summary>
    public Action<JsonNode?>? Reword { get; set; }

    public Call[] CallsOf(string path) => [.. calls.Where(call => call.Path.EndsWith(path))];

    public double[] PausesOf(string path)
    {
        var calls = CallsOf(path);
        return [.. calls.Zip(calls.Skip(1), (first, second) => Math.Round(second.Seconds - first.Seconds))];
    }

    public void Forget() => calls.Clear();

    /// <summary>Whether anything has been sent since the last call.</summary>
    public bool TakeNews()
    {
        var news = isHeard;
        isHeard = false;
        return news;
    }

    /// <summary>Waits until the client has received all answers, and the servers everything that was sent through sockets.</summary>
    public void Settle()
    {
        WiredSocket[] all;
        lock (onTheirWay) all = [.. sockets];
        foreach (var socket in all) socket.Ask();
        lock (onTheirWay)
            while (onTheirWay.Count > 0)
                if (written.TryDequeue(out var send)) Task.Run(send);
                else if (!Monitor.Wait(onTheirWay, Patience))
                    throw new TimeoutException(
                        $"Without an answer, though only {nameof(Silent)} holds one back: {string.Join('\n', onTheirWay)}");
    }

    internal void Speaks() => isHeard = true;

    internal void Leaves(object what)
    {
        lock (onTheirWay) onTheirWay.Add(what);
    }

    internal void Arrives(object what)
    {
        lock (onTheirWay)
            if (onTheirWay.Remove(what) && onTheirWay.Count == 0) Monitor.PulseAll(onTheirWay);
    }

    internal void Opened(WiredSocket socket)
    {
        lock (onTheirWay) sockets.Add(socket);
    }

    internal void Closed(WiredSocket socket)
    {
        lock (onTheirWay) sockets.Remove(socket);
        Arrives(socket);
    }

    protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellation)
    {
        // The client continues within the call that sets the result, so it has received the answer before time moves again.
        var result = new TaskCompletionSource<HttpResponseMessage>();
        var call = new Call(request.RequestUri!.AbsolutePath, request.RequestUri.Query, request.Headers.ToString(), "",
            (time.GetUtcNow() - start).TotalSeconds, 0);
        var isHeld = Silent != null && call.Path.EndsWith(Silent);
        var (pause, isLost, isUnheard) = Storm == null ? default
            : (TimeSpan.FromSeconds(Storm.NextDouble() * 5), Storm.Next(5) == 0, Storm.Next(5) == 0);
        Speaks();
        lock (onTheirWay)
        {
            onTheirWay.Add(request);
            written.Enqueue(Send);
            Monitor.PulseAll(onTheirWay);
        }
        return result.Task;

        async Task Send()
        {
            try
            {
                if (request.Content != null) call = call with { Body = await request.Content.ReadAsStringAsync(cancellation) };
                var trouble = Trouble is { } one && (call.Path + call.Body).Contains(one.Call) ? Trouble : null;
                if (isHeld) await Pause(request, Timeout.InfiniteTimeSpan, cancellation);
                if (pause != TimeSpan.Zero) await Pause(request, pause, cancellation);
                if (isLost) throw new HttpRequestException("The request got lost");
                var response = await Carry(request, cancellation);
                call = call with { Status = (int)response.StatusCode };
                if (trouble?.Late is { } late) await Pause(request, late, cancellation);
                if (isUnheard || trouble is { Late: null })
                {
                    response.Dispose();
                    throw new HttpRequestException("The answer got lost");
                }
                calls.Enqueue(call);
                result.SetResult(response);
            }
            catch (Exception error)
            {
                calls.Enqueue(call);
                result.SetException(error);
            }
            finally { Arrives(request); }
        }
    }

    async Task<HttpResponseMessage> Carry(HttpRequestMessage request, CancellationToken cancellation)
    {
        var response = await base.SendAsync(request, cancellation);
        if (response.StatusCode == HttpStatusCode.SwitchingProtocols) response.Content = await WiredSocket.Open(response.Content, this);
        else await response.Content.LoadIntoBufferAsync(cancellation);
        if (Reword != null && response.Content.Headers.ContentType?.MediaType == "application/json")
        {
            var answer = JsonNode.Parse(await response.Content.ReadAsStringAsync(cancellation));
            Reword(answer);
            response.Content = new StringContent(answer?.ToJsonString() ?? "null");
        }
        return response;
    }

    /// <summary>
    /// Lets the test's time pass. As soon as the pause is over, or the client gives up, the request counts as on its way again.
    /// </summary>
    async Task Pause(HttpRequestMessage request, TimeSpan pause, CancellationToken cancellation)
    {
        var (over, isOver) = (new TaskCompletionSource(), false);
        using var timer = time.CreateTimer(_ => GoOn(), null, pause, Timeout.InfiniteTimeSpan);
        using var givenUp = cancellation.Register(GoOn);
        using var released = pause == Timeout.InfiniteTimeSpan ? silence.Token.Register(GoOn) : default;
        lock (onTheirWay)
            if (!isOver) Arrives(request);
        await over.Task;
        cancellation.ThrowIfCancellationRequested();

        void GoOn()
        {
            lock (onTheirWay)
            {
                if (isOver) return;
                isOver = true;
                Leaves(request);
            }
            over.SetResult();
        }
    }
}

/// <summary>
/// A client's end of a socket. It can send the server a ping of its own, which the client doesn't notice. Once the answer arrives, the
/// server has read everything that the client had sent, and the client everything that the server had sent.
/// </summary>
sealed class WiredSocket(Stream stream, Wire wire) : Stream
{
    /// <summary>A ping with one byte, and the beginning of its answer. The client's own pings carry more.</summary>
    static readonly byte[] Question = [0x89, 0x81, 0, 0, 0, 0, 0], Answer = [0x8A, 1];

    readonly SemaphoreSlim writing = new(1);
    ReadOnlyMemory<byte> header;
    long left;
    bool isRead;
    volatile bool isEnding, isOver;

    public static async Task<HttpContent> Open(HttpContent connection, Wire wire) =>
        new Content(new WiredSocket(await connection.ReadAsStreamAsync(), wire));

    /// <summary>Sends the ping. Until the answer arrives or the connection ends, something counts as on its way.</summary>
    public void Ask()
    {
        wire.Leaves(this);
        if (isOver) wire.Arrives(this);
        else if (!isEnding) _ = Write(Question, default);
    }

    public override async ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancellation = default)
    {
        // No ping is sent before the client reads: it would miss the answer, and wait for time to pass.
        if (!isRead) wire.Opened(this);
        isRead = true;
        while (header.IsEmpty && left == 0) await ReadHeader(cancellation).ConfigureAwait(false);
        if (header.IsEmpty)
        {
            var read = await stream.ReadAsync(buffer[..(int)Math.Min(buffer.Length, left)], cancellation).ConfigureAwait(false);
            left -= read;
            return read;
        }
        var count = Math.Min(buffer.Length, header.Length);
        header[..count].CopyTo(buffer);
        header = header[count..];
        return count;
    }

    async Task ReadHeader(CancellationToken cancellation)
    {
        var bytes = new byte[10];
        await stream.ReadExactlyAsync(bytes.AsMemory(0, 2), cancellation).ConfigureAwait(false);
        if (bytes.AsSpan(0, 2).SequenceEqual(Answer))
        {
            await stream.ReadExactlyAsync(bytes.AsMemory(0, 1), cancellation).ConfigureAwait(false);
            wire.Arrives(this);
            return;
        }
        wire.Speaks();
        var size = bytes[1] switch { 126 => 2, 127 => 8, _ => 0 };
        await stream.ReadExactlyAsync(bytes.AsMemory(2, size), cancellation).ConfigureAwait(false);
        header = bytes.AsMemory(0, 2 + size);
        left = size == 0 ? bytes[1] : bytes.Skip(2).Take(size).Aggregate(0L, (length, next) => length << 8 | next);
    }

    public override async ValueTask WriteAsync(ReadOnlyMemory<byte> buffer, CancellationToken cancellation = default)
    {
        // After its closing frame, a client may not send anything.
        isEnding |= buffer.Span[0] == 0x88;
        wire.Speaks();
        await Write(buffer, cancellation).ConfigureAwait(false);
    }

    async Task Write(ReadOnlyMemory<byte> buffer, CancellationToken cancellation)
    {
        await writing.WaitAsync(cancellation).ConfigureAwait(false);
        try { await stream.WriteAsync(buffer, cancellation).ConfigureAwait(false); }
        finally { writing.Release(); }
    }

    protected override void Dispose(bool disposing)
    {
        stream.Dispose();
        isOver = true;
        wire.Closed(this);
    }

    public override bool CanRead => true;
    public override bool CanWrite => true;
    public override bool CanSeek => false;
    public override long Length => throw new NotSupportedException();
    public override long Position { get => throw new NotSupportedException(); set => throw new NotSupportedException(); }
    public override void Flush() { }
    public override int Read(byte[] buffer, int offset, int count) => throw new NotSupportedException();
    public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();
    public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();
    public override void SetLength(long value) => throw new NotSupportedException();

    sealed class Content(Stream stream) : HttpContent
    {
        protected override Task<Stream> CreateContentReadStreamAsync() => Task.FromResult(stream);
        protected override Task SerializeToStreamAsync(Stream target, TransportContext? context) => throw new NotSupportedException();
        protected override bool TryComputeLength(out long length) => (length = 0) > 0;
        protected override void Dispose(bool disposing) => stream.Dispose();
    }
}
