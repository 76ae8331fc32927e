using System.Collections.Concurrent;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>Lets each player make a few calls at a time. The others wait, and nobody else has to wait for all of them.</summary>
sealed class CallLimit(World world)
{
    const int AtATime = 4;

    readonly ConcurrentDictionary<long, SemaphoreSlim> players = [];

    public async Task Pass(HttpContext context, RequestDelegate next)
    {
        // Sockets stay open. How many a player may have is counted by Connections.
        if (context.WebSockets.IsWebSocketRequest || world.Tokens.Read(Tokens.In(context.Request), world.Now) is not var (player, _))
        {
            await next(context);
            return;
        }
        var free = players.GetOrAdd(player, _ => new(AtATime));
        await free.WaitAsync(context.RequestAborted);
        try { await next(context); }
        finally { free.Release(); }
    }
}
