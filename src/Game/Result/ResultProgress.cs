namespace GinRummy.Game;

/// <summary>What the result shows, in this order. Features have a part in it.</summary>
enum ResultStep { Winner, Streak, Rewards, Level, Refund, Boxes, Boosters, None }

/// <summary>
/// What another feature has for players in the result: a lesson or a question. Features bind theirs as transient, so that they can use the
/// screen's own services.
/// </summary>
interface IResultStep
{
    ResultStep Place { get; }

    /// <summary>Whether the player will have something to learn or to answer.</summary>
    bool Asks(AppState state);

    /// <summary>Completes when the player can go on, which may be at once.</summary>
    Task Show(AppState state);
}

/// <summary>
/// How much of the last match's result the player has seen. If they visit the shop in between, they find the result as they left it.
/// </summary>
sealed class ResultProgress
{
    GameOutcomes? match;
    bool isTracked;

    public ResultStep Next { get; set; }

    public bool Knows(GameOutcomes? outcomes) => outcomes != null && ReferenceEquals(outcomes, match);

    /// <returns>False if the player has seen this result before.</returns>
    public bool Begin(GameOutcomes outcomes)
    {
        if (Knows(outcomes)) return false;
        (match, isTracked, Next) = (outcomes, false, default);
        return true;
    }

    /// <summary>True only the first time, because each match is reported once.</summary>
    public bool Track() => !isTracked && (isTracked = true);
}
