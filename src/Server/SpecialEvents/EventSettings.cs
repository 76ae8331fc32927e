using System.Text.Json.Serialization;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/specialevents.json.</summary>
    public required EventSettings[] Events { get; init; }

    /// <summary>The level from which players hear of events.</summary>
    public int EventLevel { get; init; }
}

/// <summary>A tower that is open for some days, again and again, and is climbed by winning.</summary>
/// <param name="Opens">One of the moments when it opens. The others follow from it.</param>
/// <param name="Every">From one opening to the next.</param>
/// <param name="Announced">How long before it opens players are told about it.</param>
/// <param name="Lasts">How long it is open.</param>
/// <param name="Stays">How long players still see it after that.</param>
sealed record EventSettings(
    string Name, string Variant, DateTimeOffset Opens, TimeSpan Every, TimeSpan Announced, TimeSpan Lasts, TimeSpan Stays,
    EventMode[] Modes) : IJsonOnDeserialized
{
    void IJsonOnDeserialized.OnDeserialized() => Settings.CheckLength("events.every", Every.TotalDays);

    /// <summary>The dates of the event that is open or can still be seen, or else of the next one.</summary>
    public EventDates At(long now)
    {
        var (first, every) = (Opens.ToUnixTimeSeconds(), (long)Every.TotalSeconds);
        var gone = now - first - (long)(Lasts + Stays).TotalSeconds;
        var start = first + ((long)Math.Floor((double)gone / every) + 1) * every;
        var end = start + (long)Lasts.TotalSeconds;
        return new(start - (long)Announced.TotalSeconds, start, end, end + (long)Stays.TotalSeconds);
    }
}

/// <summary>The first moment of each phase, in Unix seconds.</summary>
sealed record EventDates(long Teasing, long Start, long End, long Expire)
{
    public bool IsOpen(long now) => now >= Start && now < End;
}

/// <summary>One of the towers of an event.</summary>
/// <param name="Id">Matches refer to the tower by it, so no two towers have the same one.</param>
/// <param name="Fee">What pays for entry: the goods of a product of the same name.</param>
/// <param name="Tickets">Items that pay for entry, too.</param>
/// <param name="Life">What brings another life when all are lost: also the goods of a product of the same name.</param>
/// <param name="Floors">What a win on each floor brings, from the ground up.</param>
/// <param name="IsMain">Whether the home screen shows the prize at its top, and leads there.</param>
sealed record EventMode(string Name, int Id, string Style, int Lives, string Fee, string[] Tickets, string Life,
    Dictionary<string, long>[] Floors, bool IsMain = false);
