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
        xp?.LevelOf("booster") is { } level ? new(xp.status?.level >= level, level, isInInbox) : new(true, 0, isInInbox);
}

/// <summary>The leagues.</summary>
struct LeagueXpModel
{
    /// <summary>The level that opens them.</summary>
    public int unlockLevel;
    public bool isLocked;

    public static LeagueXpModel ReadLeagueXpModel(XpData? xp) =>
        xp?.LevelOf("leagues") is { } level ? new() { unlockLevel = level, isLocked = xp.status?.level < level } : default;
}

partial struct AppState
{
    public DoubleUpModel doubleUp;
    public BoosterModel? booster;
    public LeagueXpModel leaguesXp;

    /// <summary>Whether the player has the level for a feature. Most need none.</summary>
    public readonly bool IsOpen(string feature) =>
        !(features?.Find(entry => entry.item == feature)?.level > currentUserXpData?.currentXpLevel);
}
