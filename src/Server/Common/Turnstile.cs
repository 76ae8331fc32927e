using System.Collections.Concurrent;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;

namespace GinRummy.Server;

/// <summary>
/// Lets each player make a few calls at a time. The others wait, and nobody else has to wait for all of them. Calls without a valid token,
/// such as those for signing in, are short, so that thousands of them need little memory.
/// </summary>
sealed class Turnstile(World world)
{
    const int AtATime = 4, MaxStranger = 16 * 1024;

    readonly ConcurrentDictionary<long, SemaphoreSlim> players = [];

    public async Task Pass(HttpContext context, RequestDelegate next)
    {
        // Sockets stay open. How many a player may have is counted by Connections.
        if (context.WebSockets.IsWebSocketRequest)
        {
            await next(context);
            return;
        }
        if (world.Tokens.Read(Tokens.In(context.Request), world.Now) is not var (player, _))
        {
            context.Features.Get<IHttpMaxRequestBodySizeFeature>()!.MaxRequestBodySize = MaxStranger;
            await next(context);
            return;
        }
        var free = players.GetOrAdd(player, _ => new(AtATime));
        await free.WaitAsync(context.RequestAborted);
        try { await next(context); }
        finally { free.Release(); }
    }
}
