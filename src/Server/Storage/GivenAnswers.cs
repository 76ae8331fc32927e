using System.Text;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Server;

/// <summary>
/// The answers to a player's latest calls. A client that got no answer asks again with the same "X-Request-ID", and is told what happened
/// the first time instead of paying twice.
/// </summary>
sealed class GivenAnswers
{
    const int Kept = 30, MaxLength = 60_000, MaxIdLength = 100;

    /// <summary>The game's longest answers have half of this. A longer one isn't kept.</summary>
    const int MaxAnswer = 20_000;

    /// <summary>
    /// For how many seconds answers are kept even if there are more. A busy client asks again for a lost one within this time.
    /// </summary>
    const int Patience = 60;

    /// <summary>More than anybody can buy in a day.</summary>
    const int MaxPaid = 1000;

    public List<GivenAnswer> Latest { get; set; } = [];

    /// <summary>The calls of the last day that cost the player something, oldest first. They are known longer than their answers.</summary>
    public List<PaidCall> Paid { get; set; } = [];

    /// <summary>To be called in a transaction.</summary>
    /// <exception cref="BadHttpRequestException">The player has paid for this already, but the answer isn't known any more.</exception>
    public static ReadOnlyMemory<byte> Once(World world, Player player, HttpRequest request, Func<ReadOnlyMemory<byte>> act)
    {
        var id = request.Headers["X-Request-ID"].ToString();
        if (id is not { Length: > 0 and <= MaxIdLength }) return act();
        var given = world.Records.Find<GivenAnswers>(player.UserId) ?? world.Records.Add(player.UserId, new GivenAnswers());
        if (given.Latest.Find(answer => answer.Id == id) is { } known) return Encoding.UTF8.GetBytes(known.Json);
        if (given.Paid.Exists(call => call.Id == id))
            throw new BadHttpRequestException("This is done, and its answer is forgotten.", StatusCodes.Status410Gone);
        var before = player.Items.ToArray();
        var json = act();
        if (Array.Exists(before, item => player.Has(item.Key) < item.Value)) given.Paid.Add(new(id, world.Now));
        if (json.Length <= MaxAnswer) given.Latest.Add(new(id, Encoding.UTF8.GetString(json.Span), world.Now));
        given.Forget(world.Now);
        return json;
    }

    void Forget(long now)
    {
        while (Latest.Count > Kept && Latest[0].Time <= now - Patience || Latest.Sum(answer => answer.Json.Length) > MaxLength)
            Latest.RemoveAt(0);
        while (Paid.Count > MaxPaid || Paid is [var first, ..] && first.Time <= now - World.Day) Paid.RemoveAt(0);
    }
}

/// <param name="Time">When it was given, in Unix seconds.</param>
sealed record GivenAnswer(string Id, string Json, long Time = 0);

/// <param name="Time">In Unix seconds.</param>
sealed record PaidCall(string Id, long Time);
