using System.Net;
using System.Security.Cryptography;
using System.Text;

namespace GinRummy.Framework.Tests;

/// <summary>A server that repeats a frame without ever pausing. It reads nothing until it is told to.</summary>
sealed class Flood(byte[] frame, int count = int.MaxValue) : HttpMessageHandler
{
    readonly Connection connection = new(frame, count);

    /// <summary>Done when it has sent everything.</summary>
    public Task Over => connection.Over.Task;

    /// <summary>How many of the client's frames have reached it.</summary>
    public int Heard => connection.Heard;

    public void Listen() => connection.Listening.SetResult();

    protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellation)
    {
        var key = request.Headers.GetValues("Sec-WebSocket-Key").Single();
        var response = new HttpResponseMessage(HttpStatusCode.SwitchingProtocols) { Content = new Content(connection) };
        response.Headers.Add("Upgrade", "websocket");
        response.Headers.Add("Connection", "Upgrade");
        response.Headers.Add("Sec-WebSocket-Accept",
            Convert.ToBase64String(SHA1.HashData(Encoding.ASCII.GetBytes(key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11"))));
        return Task.FromResult(response);
    }

    sealed class Connection(byte[] frame, int count) : MemoryStream
    {
        int position;

        public TaskCompletionSource Over { get; } = new();
        public TaskCompletionSource Listening { get; } = new();
        public int Heard { get; private set; }

        public override async ValueTask<int> ReadAsync(Memory<byte> buffer, CancellationToken cancellation = default)
        {
            cancellation.ThrowIfCancellationRequested();
            if (count == 0)
            {
                Over.TrySetResult();
                await Task.Delay(-1, cancellation);
            }
            var length = Math.Min(buffer.Length, frame.Length - position);
            frame.AsMemory(position, length).CopyTo(buffer);
            position = (position + length) % frame.Length;
            if (position == 0) count--;
            return length;
        }

        public override async ValueTask WriteAsync(ReadOnlyMemory<byte> buffer, CancellationToken cancellation = default)
        {
            await Listening.Task;
            Heard++;
        }
    }

    sealed class Content(Stream stream) : HttpContent
    {
        protected override Task<Stream> CreateContentReadStreamAsync() => Task.FromResult(stream);
        protected override Task SerializeToStreamAsync(Stream target, TransportContext? context) => throw new NotSupportedException();
        protected override bool TryComputeLength(out long length) => (length = 0) > 0;
    }
}
