namespace GinRummy.Server;

/// <summary>Where a match is played: it passes messages on to the players, and keeps the time.</summary>
interface ITable
{
    void Tell(int seat, string key, object? value = null);

    /// <summary>Does something after a while, unless the result is disposed first.</summary>
    IDisposable Later(double seconds, Action act);

    /// <summary>The match is over. Nothing more comes from it.</summary>
    void End(Verdict verdict);
}

/// <summary>How a match has ended.</summary>
/// <param name="Winner">Null if the match never began.</param>
/// <param name="Rounds">The rounds that somebody has won.</param>
sealed record Verdict(int? Winner, int[] Scores, IReadOnlyList<WonRound> Rounds)
{
    /// <summary>Whether a round was played to its end.</summary>
    public bool HasRound { get; init; } = true;

    /// <summary>The same, or a minute has passed.</summary>
    public bool IsPlayed { get; init; } = true;
}

/// <summary>A round, and who got the points.</summary>
/// <param name="Winner">The seat.</param>
/// <param name="Points">Bonuses included.</param>
sealed record WonRound(int Winner, RoundResult Result, int Points);
