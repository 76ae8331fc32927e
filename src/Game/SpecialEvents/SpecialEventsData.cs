using System.Runtime.CompilerServices;

namespace GinRummy.Game;

/// <summary>A tower that is open for some days, and is climbed by winning. Its four dates follow one another.</summary>
sealed record SpecialEventData
{
    public string eventName = "";
    public string? gameVariant;
    public long teasingDate, startDate, endDate, expireDate;

    /// <summary>The ways to take part, each a tower of its own.</summary>
    public List<SpecialEventMode> streakModes = [];

    public GameVariant Variant => new(gameVariant);

    /// <summary>Null if there is no mode of that name.</summary>
    public SpecialEventMode? FindMode(string? name) => streakModes.Find(mode => mode.modeName == name);

    /// <summary>The one that new players come to first.</summary>
    public SpecialEventMode? DefaultMode => streakModes.FindLast(mode => mode is { isDefaultMode: true, rewardsForLevel: not null });

    /// <summary>The one in which a reward is waiting for the player, or that they are climbing, or else the default one.</summary>
    public SpecialEventMode? ModeToEnter =>
        streakModes.Find(mode => mode.HasToClaim)
            ?? (DefaultMode is { Climb: not null } ? DefaultMode : streakModes.Find(mode => mode.Climb != null) ?? DefaultMode);

    /// <summary>Home shows what waits at the top of it.</summary>
    public SpecialEventMode? ModeOnTile(bool isDefault) =>
        isDefault ? DefaultMode : streakModes.FindLast(mode => mode is { highlightFinalReward: true, rewardsForLevel: not null });

    /// <summary>Each state begins exactly at its date.</summary>
    public SpecialEventState StateAt(double time) =>
        time >= expireDate ? SpecialEventState.Expired
        : time >= endDate ? SpecialEventState.Ended
        : time >= startDate ? SpecialEventState.Started
        : time >= teasingDate ? SpecialEventState.Teasing
        : SpecialEventState.None;

    public IEnumerable<long> Dates => [teasingDate, startDate, endDate, expireDate];
}

enum SpecialEventState
{
    None,

    /// <summary>The event is announced.</summary>
    Teasing,
    Started,

    /// <summary>No more matches are played, but there may be rewards to claim.</summary>
    Ended,
    Expired,
}

sealed record SpecialEventMode
{
    public string modeName = "";
    public int modeId, maxAmountOfLevels, attempts;

    /// <summary>See <see cref="SpecialEventStyle"/>.</summary>
    public string graphicStyle = DefaultStyle;

    public ShopPurchasable? entryFeePurchasable;

    /// <summary>Whoever has one of these things needs no gems or chips to enter.</summary>
    public List<string> freeEntryFeeTicketNames = [];

    /// <summary>Counted from 1. Some have none.</summary>
    public List<RewardsForLevel>? rewardsForLevel;

    public SpecialEventUserEntry? userEntry;
    public bool highlightFinalReward, isDefaultMode;

    const string DefaultStyle = "lowClass_basic";

    public string Style => string.IsNullOrWhiteSpace(graphicStyle) ? DefaultStyle : graphicStyle;

    /// <summary>The player's climb; null: they haven't begun.</summary>
    public SpecialEventUserEntry? Entry => userEntry is { progress: >= 0 } ? userEntry : null;

    /// <summary>The player's climb, if it goes on; null: they haven't begun, or may start again.</summary>
    public SpecialEventUserEntry? Climb => Entry is { restartPossible: false } ? Entry : null;

    /// <summary>The ticket with which the player can enter; null if they have none.</summary>
    public string? FindTicket(InventoryService inventory) => freeEntryFeeTicketNames.Find(name => inventory.GetBalance(name) > 0);

    public List<Reward> RewardsFor(int level) => rewardsForLevel?.Find(floor => floor.level == level)?.rewards ?? [];

    /// <summary>The player has won something that they haven't received yet.</summary>
    public bool HasToClaim => Entry is { } entry && entry.lastRewardedTier < entry.progress && RewardsFor(entry.progress).Count > 0;
}

sealed record RewardsForLevel
{
    public int level;
    public List<Reward> rewards = [];
}

/// <summary>The player's climb; a progress of -1 means that it hasn't begun.</summary>
sealed record SpecialEventUserEntry
{
    public int progress = -1, remainingAttempts = -1, lastRewardedTier = -1;

    /// <summary>The player may start again: they have given up, or have been to the top.</summary>
    public bool restartPossible;
    public bool lastGameLost;

    /// <summary>Another life.</summary>
    public ShopPurchasable? purchasableForNewAttempt;
}

sealed record SpecialEventsWinStreakDTO { public List<SpecialEventData> events = []; }

partial record VelloranUserData
{
    [Asks($$"""
        events {endDate eventName expireDate gameVariant startDate teasingDate streakModes {attempts graphicStyle
        freeEntryFeeTicketNames entryFeePurchasable { {{ShopPurchasable.Fields}} } maxAmountOfLevels modeName modeId
        rewardsForLevel {level rewards {amount name} } highlightFinalReward isDefaultMode
        userEntry {lastGameLost lastRewardedTier progress remainingAttempts restartPossible
        purchasableForNewAttempt {productId billing {currency price} shopGoods {amount itemName} } } } }
        """)]
    public SpecialEventsWinStreakDTO? specialEventsWinStreak;
}

partial record AppError
{
    public static readonly AppError
        SpecialEventDataLoadingFailed = InTower(), SpecialEventEndedInScene = InTower(), SpecialEventJoinFailed = InTower(),
        SpecialEventSaveFailed = InTower(), SpecialEventRewardFailed = InTower(), SewsGeneric = NoMatch(), SewsNotJoined = NoMatch(),
        SewsNoRunningEvent = NoMatch(), SewsCompetitionNotYetProcessed = NoMatch();

    static AppError InTower([CallerMemberName] string name = "") => new(name) { Confirmed = new SpecialEventErrorConfirmedAction() };
}
