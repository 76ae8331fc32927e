namespace GinRummy.Game;

/// <summary>What a match brings the player, and what it costs.</summary>
sealed record GameOutcomes
{
    public GameOutcome? gameOutcome;
    public CurrencyOutcome? currencyOutcome;
    public TrophyOutcome? trophyOutcome;
    public XpOutcome? xpOutcome;
    public LeaguesOutcome? leaguesOutcome;
    public FirstGameOutcome? firstGameOutcome;
    public StatisticsGameOutcome? statisticsGameOutcome;
    public TableUpsellOutcomeDto? tableUpsellOutcome;
    public WinStreakOutcomeDto? winStreakOutcome;
}

sealed record GameOutcome(bool win = false, int score = 0, int opponentScore = 0);

/// <summary>What the match cost and brought, in chips.</summary>
sealed record CurrencyOutcome(int entryFee = 0, int winnings = 0);

/// <param name="trophyProtection">A trophy protection kept the player from losing trophies.</param>
sealed record TrophyOutcome(int trophiesDiff = 0, int trophiesDiffNoProtection = 0, bool trophyProtection = false);

sealed record LeaguesOutcome(int currentPosition = 0, int previousPosition = 0, string? divisionId = null, long points = 0);

/// <summary>The stake of a lost first match is refunded.</summary>
sealed record FirstGameOutcome(long refundedChips = 0);

sealed record StatisticsGameOutcome(bool firstLifetimeWin = false);

/// <summary>The player is ready for the next table.</summary>
sealed record TableUpsellOutcomeDto(string? currentTableId = null, string? upsellTableId = null);

sealed record WinStreakOutcomeDto { public List<Reward> wonPiggyBankRewards = []; }

sealed record XpOutcome
{
    public XpOutcomeIncrements? increments;

    /// <summary>The player's level and points after the match.</summary>
    public XpStatus? status;

    /// <summary>The rewards of the levels that the player has reached.</summary>
    public List<XpOutcomeReward> rewards = [];

    public List<XpChestUpgrade> chestUpgrades = [];
}

sealed record XpOutcomeIncrements
{
    public int xp;

    /// <summary>What the points were given for, the base amount first.</summary>
    public List<XpOutcomeIncrementsDetail> detail = [];
}

sealed record XpOutcomeIncrementsDetail(string id = "", string value = "");

sealed record XpOutcomeReward
{
    public long level;
    public List<string> features = [];
    public List<Reward> consumables = [];
    public List<XpOutcomeRewardTables> tables = [];
}

sealed record XpOutcomeRewardTables(string tableId = "", int level = 0, string variant = "");

sealed record XpChestUpgrade(long level = 0, bool upgraded = false);
