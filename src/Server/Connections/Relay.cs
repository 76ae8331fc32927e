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
    readonly int room;
    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    readonly CancellationTokenSource end = new();
    readonly Task listening;

    /// <param name="room">How many connections the program has room for. See <see cref="ConnectionLimit"/>.</param>
    public Relay(DataLock dataLock, int room)
    {
        (this.dataLock, this.room) = (dataLock, room);
        listener.Start();
        listening = Listen();
    }

    public string Address => $"http://{listener.LocalEndpoint}";

    /// <param name="port">
    /// Where the server listens. A stranger could ask it our question, but would get an answer for another port than their own.
    /// </param>
    public static byte[] Sign(string key, int port, string? question) => Encoding.ASCII.GetBytes(
        Convert.ToHexStringLower(HMACSHA256.HashData(Encoding.UTF8.GetBytes(key), Encoding.UTF8.GetBytes($"{port}{question}"))));

    /// <summary>
    /// Strangers can call too. When there is no room left, the line that has carried the least ends. Each line is two connections.
    /// </summary>
    async Task Listen()
    {
        var lines = new List<Line>();
        while (!end.IsCancellationRequested)
            try
            {
                var caller = await listener.AcceptSocketAsync(end.Token);
                lines.RemoveAll(line => line.Running.IsCompleted);
                if (lines.Count >= room / 2)
                {
                    var idle = lines.MinBy(line => line.Carried)!;
                    lines.Remove(idle);
                    await idle.Over.CancelAsync();
                }
                var line = new Line();
                line.Running = Connect(caller, line);
                lines.Add(line);
            }
            catch (SocketException) { await Task.Delay(Pause); }
            catch (OperationCanceledException) { }
        foreach (var line in lines) await line.Over.CancelAsync();
        await Task.WhenAll(lines.Select(line => line.Running));
    }

    async Task Connect(Socket caller, Line line)
    {
        try
        {
            using var game = new NetworkStream(caller, ownsSocket: true);
            using var server = await Reach(line.Over.Token);
            await Task.WhenAll(Carry(game, server, line), Carry(server, game, line));
        }
        catch (Exception error) when (error is IOException or SocketException or OperationCanceledException) { }
    }

    /// <summary>Passes on what one side says. If the connection breaks on one side, it ends on the other too.</summary>
    static async Task Carry(NetworkStream from, NetworkStream to, Line line)
    {
        try
        {
            to.Socket.NoDelay = true;
            var buffer = new byte[BufferSize];
            while (await from.ReadAsync(buffer, line.Over.Token) is > 0 and var length)
            {
                await to.WriteAsync(buffer.AsMemory(0, length), line.Over.Token);
                line.Carried += length;
            }
            to.Socket.Shutdown(SocketShutdown.Send);
        }
        catch
        {
            await line.Over.CancelAsync();
            throw;
        }
    }

    /// <summary>Connects to the server, as soon as there is one that proves itself.</summary>
    async Task<NetworkStream> Reach(CancellationToken cancel)
    {
        using var limit = CancellationTokenSource.CreateLinkedTokenSource(cancel);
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

    /// <summary>A connection between a caller and the server.</summary>
    sealed class Line
    {
        public CancellationTokenSource Over { get; } = new();
        public Task Running { get; set; } = Task.CompletedTask;

        /// <summary>In bytes.</summary>
        public long Carried { get; set; }
    }
}
