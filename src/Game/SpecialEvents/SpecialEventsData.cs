namespace GinRummy.Game;

sealed record SpecialEventsWinStreakDTO { public List<SpecialEventWinStreakDTO> events = []; }

/// <summary>A ladder of wins that stands for some days, in one or more modes. Its four dates follow one another.</summary>
sealed record SpecialEventWinStreakDTO
{
    public string eventName = "";
    public string? gameVariant;
    public long teasingDate, startDate, endDate, expireDate;
    public List<SpecialEventWinStreakModeDTO> streakModes = [];
}

sealed record SpecialEventWinStreakModeDTO
{
    public string modeName = "";
    public int modeId, maxAmountOfLevels, attempts;
    public string? graphicStyle;
    public ShopPurchasable? entryFeePurchasable;

    /// <summary>Items that pay the entry in place of the fee.</summary>
    public List<string> freeEntryFeeTicketNames = [];

    public List<SpecialEventWinStreakRewardDTO> rewardsForLevel = [];
    public SpecialEventWinStreakUserEntryDTO? userEntry;
    public bool highlightFinalReward, isDefaultMode;
}

sealed record SpecialEventWinStreakRewardDTO
{
    public int level;
    public List<Reward> rewards = [];
}

/// <summary>The player's way up the ladder; a progress of -1 means that it hasn't begun.</summary>
sealed record SpecialEventWinStreakUserEntryDTO
{
    public int progress = -1, remainingAttempts = -1, lastRewardedTier = -1;
    public bool lastGameLost, restartPossible;
    public ShopPurchasable? purchasableForNewAttempt;
}

/// <summary>Whether the next match belongs to an event, and to which of its modes.</summary>
record struct SpecialEventGameData(bool isSpecialEvent, int modeId);

partial record VelloranUserData
{
    [Asks("""
        events {endDate eventName expireDate gameVariant startDate teasingDate streakModes {attempts graphicStyle
        freeEntryFeeTicketNames entryFeePurchasable {productId billing {currency price} shopGoods {amount itemName} businessConfigs
        {name value}} maxAmountOfLevels modeName modeId rewardsForLevel {level rewards {amount name}} highlightFinalReward
        isDefaultMode userEntry {lastGameLost lastRewardedTier progress remainingAttempts restartPossible purchasableForNewAttempt
        {productId shopGoods {amount itemName} billing {currency price}}}}}
        """)]
    public SpecialEventsWinStreakDTO? specialEventsWinStreak;
}

partial record AppError
{
    public static readonly AppError
        SpecialEventDataLoadingFailed = new(), SpecialEventEndedInScene = new(), SewsGeneric = NoMatch(), SewsNotJoined = NoMatch(),
        SewsNoRunningEvent = NoMatch(), SewsCompetitionNotYetProcessed = NoMatch();
}

partial struct AppState { public SpecialEventGameData specialEventGameData; }
