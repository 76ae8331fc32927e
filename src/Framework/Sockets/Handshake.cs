using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;

namespace GinRummy.Framework;

/// <summary>How a socket begins: with an HTTP request, to which the server answers by switching protocols.</summary>
static class Handshake
{
    /// <summary>The server appends this to the client's key and hashes both, which proves that it speaks the protocol.</summary>
    const string Salt = "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";

    /// <returns>The connection, and this machine's address on it.</returns>
    /// <exception cref="HttpRequestException">There is no server, or it doesn't speak the protocol.</exception>
    public static async Task<(Stream Stream, IPAddress? Own)> Shake(string address, string? subProtocol, HttpMessageHandler? carrier,
        CancellationToken cancellation)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var url)) throw new HttpRequestException("The socket's address isn't a URL");
        if (url.Scheme is not ("ws" or "wss")) throw new HttpRequestException($"Unsupported protocol: {url.Scheme}");
        if (url is { Scheme: "ws", IsLoopback: false })
            throw new HttpRequestException("An unencrypted socket is only allowed on this machine");
        IPAddress? own = null;
        using var client = new HttpMessageInvoker(carrier ?? new SocketsHttpHandler
        {
            AllowAutoRedirect = false,
            UseCookies = false,
            UseProxy = !url.IsLoopback,
            ConnectCallback = Connect,
        }, disposeHandler: carrier == null);
        var key = Convert.ToBase64String(RandomNumberGenerator.GetBytes(16));
        using var request = new HttpRequestMessage(HttpMethod.Get, url);
        request.Headers.TryAddWithoutValidation("Connection", "Upgrade");
        request.Headers.TryAddWithoutValidation("Upgrade", "websocket");
        request.Headers.TryAddWithoutValidation("Sec-WebSocket-Version", "13");
        request.Headers.TryAddWithoutValidation("Sec-WebSocket-Key", key);
        if (subProtocol != null) request.Headers.TryAddWithoutValidation("Sec-WebSocket-Protocol", subProtocol);
        var response = await client.SendAsync(request, cancellation).ConfigureAwait(false);
        try
        {
            Check(response, key, subProtocol);
            return (await response.Content.ReadAsStreamAsync(cancellation).ConfigureAwait(false), own);
        }
        catch
        {
            response.Dispose();
            throw;
        }

        async ValueTask<Stream> Connect(SocketsHttpConnectionContext context, CancellationToken cancellation)
        {
            var socket = new Socket(SocketType.Stream, ProtocolType.Tcp) { NoDelay = true };
            try { await socket.ConnectAsync(context.DnsEndPoint, cancellation).ConfigureAwait(false); }
            catch
            {
                socket.Dispose();
                throw;
            }
            own = (socket.LocalEndPoint as IPEndPoint)?.Address;
            if (own?.IsIPv4MappedToIPv6 == true) own = own.MapToIPv4();
            return new NetworkStream(socket, ownsSocket: true);
        }
    }

    static void Check(HttpResponseMessage response, string key, string? subProtocol)
    {
        var accept = Convert.ToBase64String(SHA1.HashData(Encoding.ASCII.GetBytes(key + Salt)));
        if (response.StatusCode != HttpStatusCode.SwitchingProtocols) Refuse($"answered {(int)response.StatusCode}", response.StatusCode);
        if (!Says("Upgrade", "websocket") || !Says("Connection", "upgrade")) Refuse("changed to another protocol");
        if (Find("Sec-WebSocket-Accept") != accept) Refuse("sent a wrong Sec-WebSocket-Accept");
        if (Find("Sec-WebSocket-Extensions") != null || Find("Sec-WebSocket-Protocol") is { } chosen && chosen != subProtocol)
            Refuse("chose an extension or a protocol that it wasn't offered");

        string? Find(string header) => response.Headers.TryGetValues(header, out var values) ? string.Join(", ", values) : null;
        bool Says(string header, string value) =>
            Find(header)?.Split(',', StringSplitOptions.TrimEntries).Contains(value, StringComparer.OrdinalIgnoreCase) == true;
        static void Refuse(string what, HttpStatusCode? status = null) =>
            throw new HttpRequestException($"The server {what}", null, status);
    }
}
