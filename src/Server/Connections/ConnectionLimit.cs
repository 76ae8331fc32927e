using System.Net;
using System.Runtime.InteropServices;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;

namespace GinRummy.Server;

/// <summary>
/// Lets in as many connections as there is room for: a program that has no file handle left is ended by .NET. When the server is full, a new
/// connection takes the place of an older one, so nobody keeps players out by holding them all. Those of strangers go first, and then those
/// of the players who hold the most. A quarter of the room is left for strangers, since everybody is one until their first call has
/// arrived.
/// </summary>
/// <param name="room">How many connections it lets in.</param>
sealed partial class ConnectionLimit(int room) : IConnectionListenerFactory
{
    /// <summary>How many connections of a player count as theirs. Beyond that, the oldest are treated like a stranger's.</summary>
    public const int MaxPerPlayer = 20;

    readonly SocketTransportFactory sockets = new(Options.Create(new SocketTransportOptions()), NullLoggerFactory.Instance);

    /// <summary>Oldest first.</summary>
    readonly List<Caller> inside = [];

    /// <summary>
    /// Half of the files that the system lets a program open, since the game needs some too. Where there is no such limit, or a high one,
    /// this is enough for a thousand players.
    /// </summary>
    public static int DefaultRoom { get; } = (int)Math.Min(2000, MostFiles() / 2);

    public async ValueTask<IConnectionListener> BindAsync(EndPoint endpoint, CancellationToken cancel = default) =>
        new Listener(this, await sockets.BindAsync(endpoint, cancel));

    /// <summary>The connection over which this call has come belongs to the player.</summary>
    public static void Recognise(HttpContext context, long player) => context.Features.Get<Caller>()?.Recognise(player);

    /// <summary>Runs a connection until it ends.</summary>
    public async Task Serve(ConnectionContext line, ConnectionDelegate next)
    {
        try { await next(line); }
        finally
        {
            lock (inside) inside.Remove(line.Features.Get<Caller>()!);
        }
    }

    void Admit(ConnectionContext line)
    {
        Caller? leaving = null;
        lock (inside)
        {
            if (inside.Count >= room) inside.Remove(leaving = ChooseWhoLeaves());
            var caller = new Caller(this, line);
            line.Features.Set(caller);
            inside.Add(caller);
        }
        leaving?.Line.Abort(new("The server is full."));
    }

    Caller ChooseWhoLeaves()
    {
        var strangers = inside.FindAll(caller => caller.Player == null);
        if (strangers.Count > room / 4) return strangers[0];
        // A game needs up to five, so nobody leaves for having a few more than others. Among equals, it is the newest player.
        return inside.Where(caller => caller.Player != null).GroupBy(caller => caller.Player)
            .MaxBy(player => (Math.Max(player.Count(), 8), player.Key))!.First();
    }

    static long MostFiles() => OperatingSystem.IsWindows() || getrlimit(OperatingSystem.IsLinux() ? 7 : 8, out var limit) != 0
        ? long.MaxValue : (long)Math.Min(limit.Current, long.MaxValue);

    [LibraryImport("libc")]
    private static partial int getrlimit(int resource, out FileLimit limit);

    struct FileLimit
    {
        public ulong Current, Most;
    }

    /// <summary>A connection, and who speaks over it.</summary>
    sealed class Caller(ConnectionLimit limit, ConnectionContext line)
    {
        public ConnectionContext Line => line;

        /// <summary>Null for a stranger.</summary>
        public long? Player { get; private set; }

        public void Recognise(long player)
        {
            if (Player == player) return;
            lock (limit.inside)
            {
                Player = player;
                var all = limit.inside.FindAll(caller => caller.Player == player);
                if (all.Count > MaxPerPlayer) all[0].Player = null;
            }
        }
    }

    sealed class Listener(ConnectionLimit limit, IConnectionListener listener) : IConnectionListener
    {
        public EndPoint EndPoint => listener.EndPoint;

        public async ValueTask<ConnectionContext?> AcceptAsync(CancellationToken cancel = default)
        {
            var line = await listener.AcceptAsync(cancel);
            if (line != null) limit.Admit(line);
            return line;
        }

        public ValueTask UnbindAsync(CancellationToken cancel = default) => listener.UnbindAsync(cancel);
        public ValueTask DisposeAsync() => listener.DisposeAsync();
    }
}
