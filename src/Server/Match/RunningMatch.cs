namespace GinRummy.Server;

partial class Player
{
    public int MatchesPlayed { get; set; }
    public int MatchesWon { get; set; }

    public int WinsInARow { get; set; }

    /// <summary>The day of the latest win, counted from 1970.</summary>
    public long LastWin { get; set; }
}

/// <summary>
/// A match whose fees have been taken. It is kept until the match is booked, so that nobody loses their chips if the server ends first.
/// </summary>
sealed class RunningMatch
{
    public required string Id { get; init; }

    /// <summary>Null if one player has challenged the other.</summary>
    public string? Table { get; init; }

    public required string Variant { get; init; }

    /// <summary>By seat. Computer players pay nothing and get nothing.</summary>
    public required Entrant[] Entrants { get; init; }
}

/// <param name="Fee">What the player has paid.</param>
/// <param name="Boosters">The items that the player takes into the match.</param>
sealed record Entrant(long Player, Goods? Fee, string[] Boosters)
{
    /// <summary>Boosters that cost nothing when the match began. They cost nothing at its end either.</summary>
    public string[] Free { get; init; } = [];

    /// <summary>Which tower of an event the player climbs by winning; null: none.</summary>
    public int? Tower { get; init; }

    /// <summary>The pack of picture cards that the player has seen on the table.</summary>
    public MatchPack? Pack { get; set; }
}
