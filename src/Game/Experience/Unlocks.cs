namespace GinRummy.Game;

/// <summary>Double stakes in a rematch.</summary>
struct DoubleUpModel
{
    /// <summary>The level that opens it.</summary>
    public int unlockLevel;
    public bool isUnlocked;

    /// <summary>The player has accepted it for the coming match.</summary>
    public bool active;

    public static DoubleUpModel ReadDoubleUpModel(XpData? xp) =>
        xp?.LevelOf("doubleUp") is { } level ? new() { unlockLevel = level } : new() { isUnlocked = true };
}

/// <summary>Boosters for experience and trophies.</summary>
/// <param name="unlockLevel">The level that opens them.</param>
/// <param name="isInInbox">They have just been opened, and the player hasn't been told yet.</param>
sealed record BoosterModel(bool isUnlocked, int unlockLevel, bool isInInbox)
{
    public static BoosterModel ReadBoosterModel(XpData? xp, bool isInInbox) =>
        new(xp?.NeededLevel("booster") == null, xp?.LevelOf("booster") ?? 0, isInInbox);
}

/// <summary>The leagues.</summary>
struct LeagueXpModel
{
    /// <summary>The level that opens them.</summary>
    public int unlockLevel;
    public bool isLocked;

    public static LeagueXpModel ReadLeagueXpModel(XpData? xp) =>
        new() { unlockLevel = xp?.LevelOf("leagues") ?? 0, isLocked = xp?.NeededLevel("leagues") != null };
}

partial struct AppState
{
    public DoubleUpModel doubleUp;
    public BoosterModel? booster;
    public LeagueXpModel leaguesXp;
}
