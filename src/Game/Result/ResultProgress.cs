namespace GinRummy.Game;

/// <summary>What the result shows, in this order.</summary>
enum ResultStep { Winner, Streak, Rewards, Level, Refund, Boxes, Boosters, None }

/// <summary>
/// How much of the last match's result the player has seen. If they visit the shop in between, they find the result as they left it.
/// </summary>
sealed class ResultProgress
{
    GameOutcomes? match;
    bool isTracked;

    public ResultStep Next { get; set; }

    /// <summary>The streak as it was after the match. The player may have saved it or given it up since then.</summary>
    public WinStreakDTO? Streak { get; private set; }

    public bool Knows(GameOutcomes? outcomes) => outcomes != null && ReferenceEquals(outcomes, match);

    /// <returns>False if the player has seen this result before.</returns>
    public bool Begin(GameOutcomes outcomes, WinStreakDTO? streak)
    {
        if (Knows(outcomes)) return false;
        (match, isTracked, Next, Streak) = (outcomes, false, default, streak);
        return true;
    }

    /// <summary>True only the first time, because each match is reported once.</summary>
    public bool Track() => !isTracked && (isTracked = true);
}
