namespace GinRummy.Game;

/// <summary>All that the result tells of one match.</summary>
sealed record ResultData(GameOutcomes outcomes, XpAnimationModel xp, XpRewardModel rewards)
{
    public UserProfile? player, opponent;

    /// <summary>The player's chips, with what the match brought.</summary>
    public long chips;

    /// <summary>Where it was played; null: a friend was challenged.</summary>
    public TableConfigVo? table;

    /// <summary>The table above, if the player is ready for it.</summary>
    public TableConfigVo? upsellTable;

    public GameVariant gameMode;
    public bool isChallenge, isSpecialEvent;

    /// <summary>The player can take boosters along to the next match.</summary>
    public bool hasBoosters;

    public bool IsWon => outcomes.gameOutcome?.win == true;

    /// <summary>The stake of a lost first match is refunded.</summary>
    public long Refund => outcomes.firstGameOutcome?.refundedChips ?? 0;

    public static ResultData Of(AppState state, TablesService tables)
    {
        var outcomes = state.gameOutcomes ?? new();
        var (before, after) = (state.previousUserXpData ?? new(), state.currentUserXpData ?? new());
        var isChallenge = state.challengeData.isDirectChallenge;
        return new(outcomes, new(before, after, outcomes.xpOutcome?.increments), new(outcomes.xpOutcome, tables.tableList))
        {
            player = state.userProfile,
            opponent = state.gameState.opponentProfile,
            chips = state.softCurrencyBalance,
            gameMode = state.selectedGameMode,
            isChallenge = isChallenge,
            isSpecialEvent = state.specialEventGameData.isSpecialEvent,
            table = isChallenge || state.specialEventGameData.isSpecialEvent
                ? null : tables.Find(tables.selectedTableId) ?? tables.selectedTableConfig,
            upsellTable = tables.Find(outcomes.tableUpsellOutcome?.upsellTableId) is { } next && next.currentTrophies < next.maxTrophies
                ? next : null,
        };
    }
}
