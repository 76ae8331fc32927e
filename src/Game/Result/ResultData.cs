namespace GinRummy.Game;

/// <summary>Everything that the result screen shows about a match.</summary>
sealed record ResultData(GameOutcomes outcomes, XpAnimationModel xp, XpRewardModel rewards)
{
    public UserProfile? player, opponent;

    /// <summary>The player's chips, including those from the match.</summary>
    public long chips;

    /// <summary>The table of the match; null for a match with a friend.</summary>
    public TableConfigVo? table;

    /// <summary>The next table up, if the player is ready for it.</summary>
    public TableConfigVo? upsellTable;

    public GameVariant gameMode;
    public bool isChallenge, isSpecialEvent;

    /// <summary>The first game, against the teacher: all that there is to show is who has won.</summary>
    public bool isLesson;

    /// <summary>A newcomer's first real match.</summary>
    public bool isFirstMatch;

    /// <summary>There is only one way on, so nobody has to choose it.</summary>
    public bool LeadsOn => isLesson || isFirstMatch || isSpecialEvent;

    /// <summary>The player can go on to another match at a table.</summary>
    public bool PlaysOn => !isChallenge && !LeadsOn;

    public bool IsWon => outcomes.gameOutcome?.win == true;

    public long Winnings => outcomes.currencyOutcome?.winnings ?? 0;

    /// <summary>The stake of a lost first match is refunded.</summary>
    public long Refund => outcomes.firstGameOutcome?.refundedChips ?? 0;

    public static ResultData Of(AppState state, TablesService tables)
    {
        var outcomes = state.gameOutcomes ?? new();
        var (before, after) = (state.previousUserXpData ?? new(), state.currentUserXpData ?? new());
        var match = state.resultOf.match;
        return new(outcomes, new(before, after, outcomes.xpOutcome?.increments), new(outcomes.xpOutcome, tables.tableList))
        {
            player = state.userProfile,
            opponent = state.gameState.opponentProfile,
            chips = state.softCurrencyBalance,
            gameMode = match.variant,
            isChallenge = match.isChallenge,
            isSpecialEvent = match.IsTower,
            isLesson = match.isLesson,
            table = tables.Find(match.table?.id) ?? match.table,
            upsellTable = tables.Find(outcomes.tableUpsellOutcome?.currentTableId) != null
                && tables.Find(outcomes.tableUpsellOutcome?.upsellTableId) is { } next && !next.HasMaxTrophiesReached() ? next : null,
        };
    }
}
