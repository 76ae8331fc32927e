namespace GinRummy.Server;

/// <summary>The end of a match for one of its players. Winnings, trophies and experience have already been booked.</summary>
/// <param name="Table">Null if one player has challenged the other.</param>
/// <param name="Seat">The player's.</param>
sealed record FinishedMatch(Player Player, Player Opponent, Stake? Table, string Variant, Verdict Verdict, int Seat, GameOutcomes Outcomes)
{
    public bool IsWon => Verdict.Winner == Seat;

    /// <summary>Rounds that the player has won, even in a lost match.</summary>
    public IEnumerable<WonRound> WonRounds => Verdict.Rounds.Where(round => round.Winner == Seat);

    /// <summary>If not, the player gave up before the first round was over, and gets nothing for the match.</summary>
    public bool IsPlayed { get; init; } = true;

    /// <summary>Null if the match brings none.</summary>
    public MatchPack? Pack { get; init; }

    /// <inheritdoc cref="Entrant.Tower"/>
    public int? Tower { get; init; }
}

/// <summary>How a match has ended. If a feature wants to know more about it, <see cref="Match"/> can add it here.</summary>
/// <param name="Winner">Null if the match never began.</param>
/// <param name="Rounds">The rounds that somebody has won.</param>
sealed record Verdict(int? Winner, int[] Scores, IReadOnlyList<WonRound> Rounds)
{
    /// <summary>Whether a round was played to its end.</summary>
    public bool HasRound { get; init; } = true;
}

/// <summary>A round, and who got the points.</summary>
/// <param name="Winner">The seat.</param>
/// <param name="Points">Bonuses included.</param>
sealed record WonRound(int Winner, RoundResult Result, int Points);
