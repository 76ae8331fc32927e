using System.Text.Json;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>Gives out tokens. A device id that nobody came with before makes a new guest.</summary>
sealed class SignIn(World world)
{
    public async Task Answer(HttpContext context)
    {
        var request = await JsonSerializer.DeserializeAsync<Request>(context.Request.Body, Json.Options, context.RequestAborted);
        if (string.IsNullOrWhiteSpace(request?.DeviceId)) throw new JsonException("There is no device id.");
        // Who comes with a login of another service is sent back to be a guest: no such service is linked here.
        object answer = request.ThirdPartyProvider is null or "" or "NONE" ? Welcome(context, request.DeviceId) : new { status = "FORBIDDEN" };
        await context.Answer(JsonSerializer.SerializeToUtf8Bytes(answer, Json.Options));
    }

    object Welcome(HttpContext context, string deviceId)
    {
        var player = world.Turn(() => (world.Players.FindByDevice(deviceId) ?? world.Players.Add(deviceId, world.NewGuest())).Id);
        context.Note($"player {player}");
        return new
        {
            status = "SUCCESS",
            token = new
            {
                expiresIn = world.TokenLifetime.TotalSeconds,
                tokenType = "Bearer",
                accessToken = world.Tokens.Write(player, world.Now, world.TokenLifetime),
            },
        };
    }

    sealed record Request(string? DeviceId, string? ThirdPartyProvider);
}
