using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>
/// Hands out tokens. An unknown device id creates a new guest. Players who bring the login of an outside account link it, or get back the
/// player that it belongs to.
/// </summary>
/// <param name="key">Only who knows it can become a guest, which keeps out other users of this machine. Null lets in everybody.</param>
sealed class SignIn(World world, string? key)
{
    /// <summary>
    /// Only a few sign in at a time, so that nobody who is playing has to wait for a crowd. New guests take longest, since they are written
    /// to the disk. So they have a queue of their own, and players who come back don't wait for them.
    /// </summary>
    readonly SemaphoreSlim players = new(4), guests = new(1);

    public async Task Answer(HttpContext context)
    {
        var request = await JsonSerializer.DeserializeAsync<Request>(context.Request.Body, Json.Options, context.RequestAborted);
        if (string.IsNullOrWhiteSpace(request?.DeviceId)) throw new JsonException("There is no device id.");
        var known = await Transact(players, () => world.Players.FindByDevice(request.DeviceId)?.Id, context.RequestAborted);
        if (known == null && !HasKey(context.Request))
        {
            await context.Answer(StatusCodes.Status403Forbidden);
            return;
        }
        if (known != null) ConnectionLimit.Recognise(context, known.Value);
        else await world.NewGuestLimit.Admit(context.RequestAborted);
        var (status, player) = await Transact(known != null ? players : guests, () => Find(request), context.RequestAborted);
        var answer = status == "SUCCESS" ? Welcome(context, player, request.DeviceId) : new { status };
        await context.Answer(JsonSerializer.SerializeToUtf8Bytes(answer, Json.Options));
    }

    bool HasKey(HttpRequest request) => key == null || CryptographicOperations.FixedTimeEquals(
        Encoding.UTF8.GetBytes(request.Headers["X-Server-Key"].ToString()), Encoding.UTF8.GetBytes(key));

    async Task<T> Transact<T>(SemaphoreSlim queue, Func<T> act, CancellationToken cancel)
    {
        await queue.WaitAsync(cancel);
        try { return world.Transact(act); }
        finally { queue.Release(); }
    }

    (string Status, long Player) Find(Request request)
    {
        var own = world.Players.FindByDevice(request.DeviceId!) ?? world.Players.Add(request.DeviceId!, world.Players.NewGuest());
        if (request.ThirdPartyProvider is null or "" or "NONE") return ("SUCCESS", own.Id);
        if (world.OuterAccounts.Find(request.ThirdPartyToken) is not { } account) return ("FORBIDDEN", 0);
        if (account.Player is not { } owner || owner == own.Id || world.Players.Find(owner) is not { IsGone: false })
        {
            account.Player = own.Id;
            return ("SUCCESS", own.Id);
        }
        if (!request.ForceThirdPartyAccount) return ("ACCOUNTS_NOT_LINKABLE", 0);
        world.Players.GiveDevice(request.DeviceId!, owner);
        return ("SUCCESS", owner);
    }

    object Welcome(HttpContext context, long player, string device)
    {
        context.Note($"player {player}");
        return new
        {
            status = "SUCCESS",
            token = new
            {
                expiresIn = world.TokenLifetime.TotalSeconds,
                tokenType = "Bearer",
                accessToken = world.Tokens.Write(player, Tokens.Digest(device), world.Now, world.TokenLifetime),
            },
        };
    }

    /// <param name="ForceThirdPartyAccount">The device switches to the player that the account belongs to.</param>
    sealed record Request(string? DeviceId, string? ThirdPartyProvider, string? ThirdPartyToken, bool ForceThirdPartyAccount);
}
