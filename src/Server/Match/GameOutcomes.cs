namespace GinRummy.Server;

/// <summary>
/// What a match has changed for a player, in the form that the client asks for. Each feature adds its part in its own folder.
/// </summary>
sealed partial class GameOutcomes
{
    /// <summary>Which match it was: the id of its table.</summary>
    public string CompetitionId { get; set; } = "";

    public GameOutcome? GameOutcome { get; set; }
    public CurrencyOutcome? CurrencyOutcome { get; set; }
    public TrophyOutcome? TrophyOutcome { get; set; }
    public XpOutcome? XpOutcome { get; set; }
    public FirstGameOutcome? FirstGameOutcome { get; set; }
    public StatisticsGameOutcome? StatisticsGameOutcome { get; set; }
    public TableUpsellOutcome? TableUpsellOutcome { get; set; }
}

sealed record GameOutcome(bool Win, int Score, int OpponentScore);

/// <summary>In chips.</summary>
sealed record CurrencyOutcome(long EntryFee, long Winnings);

sealed record TrophyOutcome(long TrophiesDiff, long TrophiesDiffNoProtection, bool TrophyProtection);

/// <summary>A first match that was lost is paid back.</summary>
sealed record FirstGameOutcome(long RefundedChips);

sealed record StatisticsGameOutcome(bool FirstLifetimeWin);

/// <summary>The player has become rich enough for the next table, which the client offers them.</summary>
sealed record TableUpsellOutcome(string CurrentTableId, string UpsellTableId);

/// <param name="Status">After the match.</param>
/// <param name="Rewards">For each level that was reached.</param>
sealed record XpOutcome(XpIncrements Increments, XpStatus Status, LevelReward[] Rewards)
{
    public ChestUpgrade[] ChestUpgrades { get; init; } = [];
}

/// <summary>From this level on, the player's boxes hold more.</summary>
sealed record ChestUpgrade(int Level, bool Upgraded);

sealed record XpIncrements(long Xp, XpIncrement[] Detail);

/// <param name="Value">A number.</param>
sealed record XpIncrement(string Id, string Value);

sealed record XpStatus(int Level, XpProgression Progression);

sealed record XpProgression(long Complete, long Current);

sealed record LevelReward(int Level, string[] Features, Goods[] Consumables, OpenedTable[] Tables);

sealed record OpenedTable(string TableId, int Level, string Variant);

/// <summary>The outcomes of a player's latest matches, oldest first.</summary>
sealed class LatestOutcomes
{
    const int Kept = 5;

    public List<GameOutcomes> All { get; set; } = [];

    public void Add(GameOutcomes outcomes)
    {
        All.Add(outcomes);
        if (All.Count > Kept) All.RemoveAt(0);
    }
}

partial class Me
{
    /// <param name="triggeredByWsMsg">Whether the client asks because we told it that the result is there. The answer is the same.</param>
    [Asked]
    public GameOutcomes? GameOutcomes(string? competitionId, bool triggeredByWsMsg) =>
        visit.World.Records.Find<LatestOutcomes>(UserId)?.All.Find(outcomes => outcomes.CompetitionId == competitionId);
}
