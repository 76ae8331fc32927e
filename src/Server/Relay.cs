using System.Globalization;
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;

namespace GinRummy.Server;

/// <summary>
/// A port that belongs to this program for as long as it runs, and leads to the server in another one. That server may end at any time, and
/// any program may then take its port. So each connection asks first for a proof: only the server knows the key in the players' folder,
/// which nobody else on this machine can read.
/// </summary>
sealed class Relay : IAsyncDisposable
{
    /// <summary>The address of the proof. What the server has to sign follows.</summary>
    public const string Proof = "/proof";

    /// <summary>How long players wait for another program to take over the server before they have no connection.</summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(5), pause = TimeSpan.FromMilliseconds(50);

    readonly DataLock dataLock;
    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    readonly CancellationTokenSource end = new();
    readonly Task listening;

    public Relay(DataLock dataLock)
    {
        this.dataLock = dataLock;
        listener.Start();
        listening = Listen();
    }

    public string Address => $"http://{listener.LocalEndpoint}";

    /// <param name="port">Another program could pass the question on to the server, but it can't listen at the server's port.</param>
    public static string Sign(string key, int port, string question) => Convert.ToHexStringLower(
        HMACSHA256.HashData(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes(string.Create(CultureInfo.InvariantCulture, $"{port}{question}"))));

    async Task Listen()
    {
        var lines = new List<Task>();
        try
        {
            while (true)
            {
                var game = await listener.AcceptTcpClientAsync(end.Token);
                lines.RemoveAll(line => line.IsCompleted);
                lines.Add(Connect(game));
            }
        }
        catch (OperationCanceledException) { await Task.WhenAll(lines); }
    }

    async Task Connect(TcpClient game)
    {
        using (game)
            try
            {
                using var server = await Reach();
                game.NoDelay = server.NoDelay = true;
                using var over = CancellationTokenSource.CreateLinkedTokenSource(end.Token);
                await Task.WhenAll(Carry(game, server, over), Carry(server, game, over));
            }
            catch (Exception error) when (error is IOException or SocketException or OperationCanceledException) { }
    }

    /// <summary>Passes on what one side says. If the connection breaks on one side, it ends on the other too.</summary>
    static async Task Carry(TcpClient from, TcpClient to, CancellationTokenSource over)
    {
        try
        {
            await from.GetStream().CopyToAsync(to.GetStream(), over.Token);
            to.Client.Shutdown(SocketShutdown.Send);
        }
        catch
        {
            await over.CancelAsync();
            throw;
        }
    }

    async Task<TcpClient> Reach()
    {
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(end.Token);
        limit.CancelAfter(patience);
        while (true)
        {
            var server = new TcpClient();
            try
            {
                if (dataLock.Server is var (address, key) && await IsGenuine(server, new(address), key, limit.Token)) return server;
            }
            catch (Exception error) when (error is IOException or SocketException) { }
            catch
            {
                server.Dispose();
                throw;
            }
            server.Dispose();
            await Task.Delay(pause, limit.Token);
        }
    }

    static async Task<bool> IsGenuine(TcpClient server, Uri address, string key, CancellationToken cancel)
    {
        await server.ConnectAsync(IPAddress.Loopback, address.Port, cancel);
        var question = $"/{Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(32))}";
        var request = $"GET {Proof}{question} HTTP/1.1\r\nHost: {address.Authority}\r\n\r\n";
        await server.GetStream().WriteAsync(Encoding.ASCII.GetBytes(request), cancel);
        var (expected, answer, length) = (Encoding.ASCII.GetBytes(Sign(key, address.Port, question)), new byte[1000], 0);
        // The signature is the last thing in the answer, and nothing follows before the game says something.
        while (!answer.AsSpan(0, length).EndsWith(expected))
        {
            var count = await server.GetStream().ReadAsync(answer.AsMemory(length), cancel);
            if (count == 0) return false;
            length += count;
        }
        return true;
    }

    public async ValueTask DisposeAsync()
    {
        await end.CancelAsync();
        await listening;
        listener.Dispose();
        end.Dispose();
    }
}
