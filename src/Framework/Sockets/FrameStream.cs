using System.Buffers;
using System.Buffers.Binary;
using System.Net.WebSockets;
using System.Security.Cryptography;
using System.Text;

namespace GinRummy.Framework;

/// <summary>
/// What a frame contains. The kinds from <see cref="Close"/> on concern the connection, and may arrive between the parts of a message.
/// </summary>
enum FrameKind { Part, Text, Binary, Close = 8, Ping, Pong }

/// <summary>
/// The WebSocket protocol as a client speaks it. Receiving fails with an <see cref="IOException"/> when the connection is lost, and with
/// a <see cref="FrameException"/> when the server breaks the rules. .NET's own client can't take its place: it doesn't tell when a ping is
/// answered, which is how the game knows how good the connection is.
/// </summary>
sealed class FrameStream(Stream stream) : IDisposable
{
    const int MaxMessage = 64 << 20, MaxControl = 125, FirstLength = 256, Longest = 64 << 10;

    static readonly UTF8Encoding Utf8 = new(false, throwOnInvalidBytes: true);

    readonly byte[] header = new byte[8];
    ArrayBufferWriter<byte> message = new();
    FrameKind messageKind;
    Task writing = Task.CompletedTask;
    byte[]? pong;
    bool hasSaidGoodbye;

    /// <summary>Sends in the order of the calls, and never waits. If that fails, receiving fails too.</summary>
    public void Send(FrameKind kind, ReadOnlySpan<byte> data)
    {
        var frame = Pack(kind, data);
        lock (header)
        {
            if (hasSaidGoodbye) return;
            hasSaidGoodbye = kind == FrameKind.Close;
            writing = Write(writing, () => frame);
        }
    }

    public void Send(string text) => Send(FrameKind.Text, Encoding.UTF8.GetBytes(text));

    /// <summary>Sends the closing frame. Nothing can be sent after it.</summary>
    public void Close(WebSocketCloseStatus status)
    {
        Span<byte> code = stackalloc byte[2];
        BinaryPrimitives.WriteUInt16BigEndian(code, (ushort)status);
        Send(FrameKind.Close, code);
    }

    /// <summary>Done when everything has been sent.</summary>
    public Task Flush()
    {
        lock (header) return writing;
    }

    /// <summary>
    /// Answers a ping. An earlier answer that still waits to be sent is replaced, so that they can't pile up if the server doesn't read.
    /// </summary>
    void Answer(byte[] ping)
    {
        lock (header)
        {
            if (hasSaidGoodbye) return;
            var isWaiting = pong != null;
            pong = ping;
            if (!isWaiting) writing = Write(writing, TakePong);
        }
    }

    byte[] TakePong()
    {
        lock (header)
        {
            var frame = Pack(FrameKind.Pong, pong);
            pong = null;
            return frame;
        }
    }

    async Task Write(Task before, Func<byte[]> frame)
    {
        await before.ConfigureAwait(false);
        try { await stream.WriteAsync(frame()).ConfigureAwait(false); }
        catch (Exception error) when (error is IOException or ObjectDisposedException) { Dispose(); }
    }

    /// <summary>
    /// Clients mask every frame with fresh random bits, so that nobody can make them send text that a proxy would take for a request.
    /// </summary>
    static byte[] Pack(FrameKind kind, ReadOnlySpan<byte> data)
    {
        var lengthSize = data.Length < 126 ? 0 : data.Length <= ushort.MaxValue ? 2 : 8;
        var start = 2 + lengthSize + 4;
        var frame = new byte[start + data.Length];
        frame[0] = (byte)(0x80 | (int)kind);
        frame[1] = (byte)(0x80 | lengthSize switch { 0 => data.Length, 2 => 126, _ => 127 });
        if (lengthSize == 2) BinaryPrimitives.WriteUInt16BigEndian(frame.AsSpan(2), (ushort)data.Length);
        if (lengthSize == 8) BinaryPrimitives.WriteInt64BigEndian(frame.AsSpan(2), data.Length);
        var mask = frame.AsSpan(start - 4, 4);
        RandomNumberGenerator.Fill(mask);
        for (var i = 0; i < data.Length; i++) frame[start + i] = (byte)(data[i] ^ mask[i & 3]);
        return frame;
    }

    /// <summary>The next message, or a frame that concerns the connection. Pings are answered here.</summary>
    public async Task<(FrameKind Kind, ReadOnlyMemory<byte> Data)> Receive(CancellationToken cancellation)
    {
        if (messageKind == FrameKind.Part) message = new();
        while (true)
        {
            var (kind, isLast, length) = await ReadHeader(cancellation).ConfigureAwait(false);
            if (kind >= FrameKind.Close)
            {
                var data = new byte[length];
                await stream.ReadExactlyAsync(data, cancellation).ConfigureAwait(false);
                if (kind != FrameKind.Ping) return (kind, data);
                Answer(data);
                continue;
            }
            if (kind != FrameKind.Part) messageKind = kind;
            await ReadPart(length, cancellation).ConfigureAwait(false);
            if (!isLast) continue;
            (kind, messageKind) = (messageKind, FrameKind.Part);
            return (kind, message.WrittenMemory);
        }
    }

    async ValueTask<(FrameKind Kind, bool IsLast, int Length)> ReadHeader(CancellationToken cancellation)
    {
        // Continues on another thread even if the bytes have already arrived: a server that never pauses would block the main thread
        // forever.
        await stream.ReadExactlyAsync(header.AsMemory(0, 2), cancellation).AsTask().ConfigureAwait(ConfigureAwaitOptions.ForceYielding);
        var (kind, isLast) = ((FrameKind)(header[0] & 0xF), (header[0] & 0x80) != 0);
        Demand((header[0] & 0x70) == 0 && Enum.IsDefined(kind), "a frame of an unknown kind");
        Demand((header[1] & 0x80) == 0, "a masked frame");
        long length = header[1];
        if (kind >= FrameKind.Close) Demand(isLast && length <= MaxControl, "a control frame that is too long");
        else Demand(kind == FrameKind.Part == (messageKind != FrameKind.Part), "message parts out of order");
        if (length > MaxControl)
        {
            var size = length == 126 ? 2 : 8;
            await stream.ReadExactlyAsync(header.AsMemory(0, size), cancellation).ConfigureAwait(false);
            length = size == 2 ? BinaryPrimitives.ReadUInt16BigEndian(header) : BinaryPrimitives.ReadInt64BigEndian(header);
        }
        Demand(length >= 0 && length <= MaxMessage - message.WrittenCount, "a message that is too long",
            WebSocketCloseStatus.MessageTooBig);
        return (kind, isLast, (int)length);
    }

    /// <summary>Allocates memory only for what has arrived, whatever length was announced.</summary>
    async Task ReadPart(int length, CancellationToken cancellation)
    {
        while (length > 0)
        {
            var room = message.GetMemory(Math.Min(length, message.WrittenCount == 0 ? FirstLength : Longest));
            var count = await stream.ReadAsync(room[..Math.Min(room.Length, length)], cancellation).ConfigureAwait(false);
            if (count == 0) throw new EndOfStreamException();
            message.Advance(count);
            length -= count;
        }
    }

    public static string Decode(ReadOnlySpan<byte> text)
    {
        try { return Utf8.GetString(text); }
        catch (DecoderFallbackException)
        {
            throw new FrameException("a text that isn't valid UTF-8", WebSocketCloseStatus.InvalidPayloadData);
        }
    }

    /// <summary>The code and the reason in the server's closing frame.</summary>
    public static (int Code, string Reason) ReadClose(ReadOnlySpan<byte> data)
    {
        if (data.Length == 0) return ((int)WebSocketCloseStatus.Empty, "");
        var code = data.Length == 1 ? 0 : BinaryPrimitives.ReadUInt16BigEndian(data);
        Demand(code is >= 1000 and <= 1014 and not (1004 or 1005 or 1006) or >= 3000 and < 5000,
            "an invalid close code");
        return (code, Decode(data[2..]));
    }

    static void Demand(bool isMet, string otherwise, WebSocketCloseStatus status = WebSocketCloseStatus.ProtocolError)
    {
        if (!isMet) throw new FrameException(otherwise, status);
    }

    public void Dispose() => stream.Dispose();
}

/// <summary>The server sent something that breaks the protocol.</summary>
/// <param name="status">The status to close the connection with.</param>
sealed class FrameException(string what, WebSocketCloseStatus status) : Exception($"The server sent {what}")
{
    public WebSocketCloseStatus Status => status;
}
