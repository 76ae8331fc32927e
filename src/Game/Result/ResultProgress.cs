namespace GinRummy.Game;

/// <summary>What follows the outcome, one thing after the other.</summary>
enum ResultStep { Streak, Level, Refund, Boxes, None }

/// <summary>
/// How far the player has come with the result of their last match. Who goes to the shop in between finds it as they left it.
/// </summary>
sealed class ResultProgress
{
    GameOutcomes? match;
    bool isTracked;

    public ResultStep Next { get; set; }

    /// <summary>The streak as the match has left it. Meanwhile the player may have saved it or let it go.</summary>
    public WinStreakDTO? Streak { get; private set; }

    public bool Knows(GameOutcomes? outcomes) => outcomes != null && ReferenceEquals(outcomes, match);

    /// <returns>False: the player has seen it before.</returns>
    public bool Begin(GameOutcomes outcomes, WinStreakDTO? streak)
    {
        if (Knows(outcomes)) return false;
        (match, isTracked, Next, Streak) = (outcomes, false, default, streak);
        return true;
    }

    /// <summary>True only the first time, because each match is reported once.</summary>
    public bool Track() => !isTracked && (isTracked = true);
}
