using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.DependencyInjection;

namespace GinRummy.Framework.Tests;

/// <summary>A web server that follows the protocol.</summary>
sealed class SocketServer : IDisposable
{
    readonly WebApplication app;

    public SocketServer(Func<HttpContext, System.Net.WebSockets.WebSocket, Task> talk, string? subProtocol = null)
    {
        var builder = WebApplication.CreateEmptyBuilder(new());
        builder.WebHost.UseKestrelCore().ConfigureKestrel(kestrel => kestrel.Listen(IPAddress.Loopback, 0));
        builder.Services.AddRoutingCore();
        app = builder.Build();
        app.UseWebSockets();
        app.Run(async context =>
        {
            using var socket = await context.WebSockets.AcceptWebSocketAsync(new WebSocketAcceptContext
            {
                SubProtocol = subProtocol,
                KeepAliveInterval = TimeSpan.FromMilliseconds(20),
                KeepAliveTimeout = TimeSpan.FromSeconds(30),
            });
            await talk(context, socket);
        });
        // Not on the test's thread, which may be the one that moves the stage.
        Task.Run(() => app.StartAsync()).Wait();
    }

    public string Url => app.Urls.First().Replace("http", "ws");

    public void Dispose() => Task.Run(async () => await app.DisposeAsync()).Wait();
}

/// <summary>A server for one connection that sends whatever bytes the test wants.</summary>
sealed class RawServer : IDisposable
{
    readonly TcpListener listener = new(IPAddress.Loopback, 0);

    public RawServer() => listener.Start();

    public string Url => $"ws://{listener.LocalEndpoint}/";

    public Task<TcpClient> AcceptClient() => listener.AcceptTcpClientAsync();

    /// <param name="answer">
    /// The answer to the handshake; "{accept}" stands for the correct proof. If empty, the handshake never ends.
    /// </param>
    public async Task<NetworkStream> Accept(string answer =
        "101 Switching\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: {accept}")
    {
        var client = await AcceptClient();
        var (request, buffer) = ("", new byte[1000]);
        while (!request.EndsWith("\r\n\r\n")) request += Encoding.ASCII.GetString(buffer, 0, await client.GetStream().ReadAsync(buffer));
        var key = Regex.Match(request, "Sec-WebSocket-Key: (.*)\r").Groups[1].Value;
        var accept = Convert.ToBase64String(SHA1.HashData(Encoding.ASCII.GetBytes(key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11")));
        await client.GetStream()
            .WriteAsync(Encoding.ASCII.GetBytes($"HTTP/1.1 {answer.Replace("{accept}", accept)}{(answer == "" ? "" : "\r\n\r\n")}"));
        return client.GetStream();
    }

    public void Dispose() => listener.Dispose();
}
