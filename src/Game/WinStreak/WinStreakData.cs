namespace GinRummy.Game;

/// <summary>The matches won in a row, and the rewards for them.</summary>
sealed record WinStreakDTO
{
    public int currentProgress, goal, lastRewardedTier, safeStreakUsageCount;
    public bool lastGameLost, displayFlameIcon, piggyBankWinStreak;
    public WinStreakRewardsDTO[] rewardsAtProgress = [];

    /// <summary>The purchase that saves the streak after a lost match.</summary>
    public ShopPurchasable? safeStreakPurchasable;

    public Reward[] piggyBankContent = [];
    public WinStreakRewardsForTableDTO[] winStreakTableRewardsList = [];

    /// <summary>The streak once it is over.</summary>
    public WinStreakDTO End() => this with { currentProgress = 0, lastRewardedTier = 0, lastGameLost = false, piggyBankContent = [] };

    /// <summary>The streak to which the last match has added a win, if it was one.</summary>
    public WinStreakDTO BeforeLastMatch() => lastGameLost ? this : this with { currentProgress = Math.Max(0, currentProgress - 1) };

    /// <summary>The streak that the next win adds to. One that was lost and not saved is over by then.</summary>
    public WinStreakDTO Next() => lastGameLost ? End() : this;
}

sealed record WinStreakRewardsDTO
{
    public int streakPosition;
    public Reward[] rewards = [];
}

sealed record WinStreakRewardsForTableDTO
{
    public string tableId = "";
    public WinStreakTableRewardDTO[] tableRewardList = [];
}

sealed record WinStreakTableRewardDTO
{
    public Reward reward = new();
    public bool displayOnTableSelection;
}

partial record VelloranUserData
{
    [Asks($$"""
        currentProgress goal lastGameLost lastRewardedTier safeStreakUsageCount displayFlameIcon piggyBankWinStreak
        piggyBankContent {name amount} rewardsAtProgress {streakPosition rewards {name amount} }
        safeStreakPurchasable { {{ShopPurchasable.Fields}} }
        winStreakTableRewardsList {tableId tableRewardList {reward {name amount} displayOnTableSelection} }
        """)]
    public WinStreakDTO? winStreak;
}

partial record GameResult { public WinStreakDTO? winStreak; }
