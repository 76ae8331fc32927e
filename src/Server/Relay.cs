using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;

namespace GinRummy.Server;

/// <summary>
/// A port that belongs to this program for as long as it runs, and leads to the server in another one. That program may end at any time, and
/// a stranger's may take its port. So the server first proves itself, on each connection: only it knows the key that lies in the players'
/// folder, where no other user of this machine can read it.
/// </summary>
sealed class Relay : IAsyncDisposable
{
    /// <summary>The path at which the server answers a question with its signature.</summary>
    public const string Proof = "/proof";

    const int BufferSize = 8 * 1024;

    /// <summary>How long calls wait for another program to take over the server.</summary>
    static readonly TimeSpan Patience = TimeSpan.FromSeconds(5);

    static readonly TimeSpan Pause = TimeSpan.FromMilliseconds(50);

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

    /// <param name="port">
    /// Where the server listens. A stranger could ask it our question, but would get an answer for another port than their own.
    /// </param>
    public static byte[] Sign(string key, int port, string? question) => Encoding.ASCII.GetBytes(
        Convert.ToHexStringLower(HMACSHA256.HashData(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes($"{port}{question}"))));

    async Task Listen()
    {
        var lines = new List<Task>();
        while (!end.IsCancellationRequested)
            try
            {
                lines.Add(Connect(await listener.AcceptSocketAsync(end.Token)));
                lines.RemoveAll(line => line.IsCompleted);
            }
            catch (SocketException) { await Task.Delay(Pause); }
            catch (OperationCanceledException) { }
        await Task.WhenAll(lines);
    }

    async Task Connect(Socket caller)
    {
        try
        {
            using var game = new NetworkStream(caller, ownsSocket: true);
            using var server = await Reach();
            using var over = CancellationTokenSource.CreateLinkedTokenSource(end.Token);
            await Task.WhenAll(Carry(game, server, over), Carry(server, game, over));
        }
        catch (Exception error) when (error is IOException or SocketException or OperationCanceledException) { }
    }

    /// <summary>Passes on what one side says. If the connection breaks on one side, it ends on the other too.</summary>
    static async Task Carry(NetworkStream from, NetworkStream to, CancellationTokenSource over)
    {
        try
        {
            to.Socket.NoDelay = true;
            await from.CopyToAsync(to, BufferSize, over.Token);
            to.Socket.Shutdown(SocketShutdown.Send);
        }
        catch
        {
            await over.CancelAsync();
            throw;
        }
    }

    /// <summary>Connects to the server, as soon as there is one that proves itself.</summary>
    async Task<NetworkStream> Reach()
    {
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(end.Token);
        limit.CancelAfter(Patience);
        while (true)
        {
            try
            {
                if (dataLock.Server is var (address, key) && await Reach(new(address), key, limit.Token) is { } server) return server;
            }
            catch (Exception error) when (error is IOException or SocketException) { }
            await Task.Delay(Pause, limit.Token);
        }
    }

    static async Task<NetworkStream?> Reach(Uri address, string key, CancellationToken cancel)
    {
        var socket = new Socket(SocketType.Stream, ProtocolType.Tcp);
        try
        {
            await socket.ConnectAsync(IPAddress.Loopback, address.Port, cancel);
            var line = new NetworkStream(socket, ownsSocket: true);
            if (await IsGenuine(line, address, key, cancel)) return line;
        }
        catch
        {
            socket.Dispose();
            throw;
        }
        socket.Dispose();
        return null;
    }

    static async Task<bool> IsGenuine(NetworkStream line, Uri address, string key, CancellationToken cancel)
    {
        var question = $"/{Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(32))}";
        await line.WriteAsync(Encoding.ASCII.GetBytes($"GET {Proof}{question} HTTP/1.1\r\nHost: {address.Authority}\r\n\r\n"), cancel);
        var (signature, answer, length) = (Sign(key, address.Port, question), new byte[1000], 0);
        // The signature ends the answer: the server says no more before the game has spoken.
        while (!answer.AsSpan(0, length).EndsWith(signature))
        {
            var count = await line.ReadAsync(answer.AsMemory(length), cancel);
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
    }
}
