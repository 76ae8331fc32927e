namespace GinRummy.Game;

/// <summary>The player's level and what it opens.</summary>
sealed record XpData
{
    public XpStatus? status;
    public List<string> unlockedFeatures = [];
    public XpInformations? requirements;

    /// <summary>The level that opens a feature, or null if it is open already: only closed ones are listed.</summary>
    public int? LevelOf(string feature) => requirements?.features.Find(entry => entry.item == feature)?.level;

    /// <summary>The level that the player has yet to reach for a feature, or null if they have it.</summary>
    public int? NeededLevel(string feature) => LevelOf(feature) is { } level && status?.level < level ? level : null;
}

sealed record XpStatus
{
    public long level;
    public XpProgression? progression;
}

/// <summary>The points within the level, and how many the level takes.</summary>
sealed record XpProgression(long complete = 0, long current = 0);

/// <summary>The levels at which tables and features open.</summary>
sealed record XpInformations
{
    public List<UnlockTable> tables = [];
    public List<Feature> features = [];
}

sealed record UnlockTable(string tableId = "", int level = 0);

sealed record Feature(string item = "", int level = 0);

partial record VelloranUserData
{
    [Asks("""
        status {level progression {complete current}} unlockedFeatures requirements {tables {level tableId} features {item level}}
        """)]
    public XpData? xp;
}

partial record GameResult { public XpData? xp; }

partial struct AppState
{
    /// <summary>Features that need a higher level than the player has.</summary>
    public List<Feature>? features;

    /// <summary>The features that are open according to the player's document, and those that weren't open in the previous one.</summary>
    public List<string>? openFeatures, unlockedFeatures;

    public XpDataModel? currentUserXpData;

    /// <summary>The player's level before the match whose result came last.</summary>
    public XpDataModel? previousUserXpData;

    /// <summary>
    /// The same for the match that is being played. The player's document may be loaded again before its result comes, and then knows the new
    /// level.
    /// </summary>
    public XpDataModel? xpBeforeMatch;
}
