namespace GinRummy.Server;

/// <summary>The totals of some matches.</summary>
sealed record Tally
{
    public int Played { get; init; }
    public int Won { get; init; }

    /// <summary>Rounds won without any deadwood, big gins included.</summary>
    public int Gins { get; init; }
    public int BigGins { get; init; }

    /// <summary>Rounds won after the other player had knocked.</summary>
    public int Undercuts { get; init; }

    /// <summary>The most matches won in a row.</summary>
    public int Streak { get; init; }

    /// <summary>Chips won, and the most of them at one table.</summary>
    public long Chips { get; init; }
    public long BestPrize { get; init; }

    public long Trophies { get; init; }

    public static Tally operator +(Tally some, Tally others) => new()
    {
        Played = some.Played + others.Played,
        Won = some.Won + others.Won,
        Gins = some.Gins + others.Gins,
        BigGins = some.BigGins + others.BigGins,
        Undercuts = some.Undercuts + others.Undercuts,
        Streak = Math.Max(some.Streak, others.Streak),
        Chips = some.Chips + others.Chips,
        BestPrize = Math.Max(some.BestPrize, others.BestPrize),
        Trophies = some.Trophies + others.Trophies,
    };

    /// <summary>By the names that the client knows, in the order in which the player sees them.</summary>
    public IEnumerable<(string Name, long Value)> Figures =>
    [
        ("matchesPlayed", Played), ("matchesWon", Won), ("winRate", Played == 0 ? 0 : (long)Math.Round(100.0 * Won / Played)),
        ("winStreak", Streak), ("gins", Gins), ("bigGins", BigGins), ("undercuts", Undercuts), ("chipsWon", Chips),
        ("bestPrize", BestPrize), ("trophies", Trophies),
    ];
}
