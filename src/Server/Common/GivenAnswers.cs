using System.Text;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>
/// The answers to a player's latest calls. A client that got no answer asks again with the same "X-Request-ID", and is told what happened
/// the first time instead of paying twice.
/// </summary>
sealed class GivenAnswers
{
    const int Kept = 30, MaxLength = 200_000, MaxIdLength = 100;

    /// <summary>
    /// For how many seconds answers are kept even if there are more. A busy client asks again for a lost one within this time.
    /// </summary>
    const int Patience = 60;

    public List<GivenAnswer> Latest { get; set; } = [];

    /// <summary>To be called in a turn.</summary>
    public static ReadOnlyMemory<byte> Once(World world, Player player, HttpRequest request, Func<ReadOnlyMemory<byte>> act)
    {
        var id = request.Headers["X-Request-ID"].ToString();
        if (id is not { Length: > 0 and <= MaxIdLength }) return act();
        var given = (world.Records.Find<GivenAnswers>(player.UserId) ?? world.Records.Add(player.UserId, new GivenAnswers())).Latest;
        if (given.Find(answer => answer.Id == id) is { } known) return Encoding.UTF8.GetBytes(known.Json);
        var json = act();
        given.Add(new(id, Encoding.UTF8.GetString(json.Span), world.Now));
        while (given.Count > Kept && given[0].Time <= world.Now - Patience
            || given.Count > 1 && given.Sum(answer => answer.Json.Length) > MaxLength) given.RemoveAt(0);
        return json;
    }
}

/// <param name="Time">When it was given, in Unix seconds.</param>
sealed record GivenAnswer(string Id, string Json, long Time = 0);
