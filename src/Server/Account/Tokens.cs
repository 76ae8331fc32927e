using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>Tokens say who they belong to and how long they are valid. They are signed, so nobody else can make or change one.</summary>
sealed class Tokens(byte[] secret)
{
    const string Issuer = "gin-rummy-local";

    /// <summary>Tokens of an earlier generation are refused.</summary>
    int generation;

    /// <summary>The token that comes with a request; empty if there is none.</summary>
    public static string In(HttpRequest request) =>
        request.Headers.Authorization.ToString().Split(' ') is ["Bearer", var token] ? token : "";

    /// <param name="device">The digest of the id of the device on which the player has signed in.</param>
    public string Write(long player, string device, long now, TimeSpan lifetime)
    {
        var claims = JsonSerializer.Serialize(new
        {
            prn = Text(player),
            dev = device,
            iss = Issuer,
            iat = Text(now),
            exp = Text(now + (long)lifetime.TotalSeconds),
            rle = "player",
            fid = "",
            gen = Text(generation),
        });
        var body = $"gin.{Convert.ToBase64String(Encoding.UTF8.GetBytes(claims)).TrimEnd('=')}";
        return $"{body}.{Sign(body)}";
    }

    /// <summary>The player that a valid token belongs to, and the device that it was given to.</summary>
    public (long Player, string? Device)? Read(string token, long now)
    {
        var end = token.LastIndexOf('.');
        if (end < 0 || !CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(token[(end + 1)..]),
            Encoding.UTF8.GetBytes(Sign(token[..end]))))
            return null;
        var claims = token[..end].Split('.')[1];
        using var json = JsonDocument.Parse(Convert.FromBase64String(claims.PadRight((claims.Length + 3) / 4 * 4, '=')));
        var device = json.RootElement.TryGetProperty("dev", out var known) ? known.GetString() : null;
        return Number("exp") > now && Number("gen") >= generation ? (Number("prn"), device) : null;

        long Number(string name) => long.Parse(json.RootElement.GetProperty(name).GetString()!, CultureInfo.InvariantCulture);
    }

    /// <summary>What the records have in place of a secret, such as the id of a device.</summary>
    public static string Digest(string secret) => Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(secret)));

    public void RefuseAll() => Interlocked.Increment(ref generation);

    string Sign(string text) => Convert.ToHexStringLower(HMACSHA256.HashData(secret, Encoding.UTF8.GetBytes(text)));

    static string Text(long number) => number.ToString(CultureInfo.InvariantCulture);
}
