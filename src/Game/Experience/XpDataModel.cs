namespace GinRummy.Game;

/// <summary>The player's level, the points in it, and how many it takes.</summary>
sealed record XpDataModel(long levelXp = 0, long currentXpLevel = 0, long currentXpValue = 0)
{
    /// <summary>Experience comes from matches, so whoever has some has played.</summary>
    public bool IsExperienced => currentXpLevel > 1 || currentXpValue > 0;

    /// <summary>How far the player is within the level, from 0 to 1.</summary>
    public float Progress => levelXp == 0 ? 0 : (float)currentXpValue / levelXp;

    /// <summary>The new state, or the old one if the server left something out.</summary>
    public static XpDataModel? UpdateModel(XpDataModel? previous, XpStatus? status)
    {
        if (status?.progression is { } progression) return new(progression.complete, status.level, progression.current);
        Log.Warn("XpStatus or progression to update the current values is null! "
            + $"status: {status} progression: {status?.progression}");
        return previous;
    }
}
