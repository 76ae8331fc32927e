namespace GinRummy.Game;

/// <summary>How many times the player has won in a row, and the rewards for it. The server does the counting.</summary>
sealed class WinStreakService(
    Mutations mutations, Queries queries, StyleService styles, LeanplumService marketing, IEventStreamDispatcher events)
{
    static readonly Query<AllUserData> Query = Document.Query<AllUserData>("winStreak");
    static readonly Mutation<ClaimedReward> Claim =
        $$"""mutation {claimWinStreakReward {status goodsUpdates { {{GoodsUpdate.RewardFields}} } } }""";
    static readonly Mutation<object> Reset = "mutation {resetWinStreak }";

    readonly Reload reload = new();

    /// <summary>Null until the player's document has arrived.</summary>
    public WinStreakDTO? config { get; private set; }

    /// <summary>The streak as it was after the last match, if that one counted. The player may have saved it or given it up since then.</summary>
    public WinStreakDTO? AfterMatch { get; set; }

    /// <summary>The player has begun a match since the streak was loaded, and its outcome isn't included yet.</summary>
    public bool IsOutdated { get; set; }

    public void Initialize(WinStreakDTO? streak)
    {
        config = streak ?? config;
        IsOutdated &= streak == null;
    }

    public (int winStreakCount, bool lastGameLost)? GetProgress() => config == null ? null : (config.currentProgress, config.lastGameLost);

    public bool IsWinStreakFlameVisible() => config != null && HasFlame(config);

    /// <summary>The streak is long enough to be proud of.</summary>
    public bool HasFlame(WinStreakDTO streak) => streak is { displayFlameIcon: true, piggyBankWinStreak: true }
        && streak.currentProgress >= (styles.Current.winStreak?.progressFlameVisibleFromStep ?? 0);

    /// <summary>Whether wins at a table count for the streak.</summary>
    public bool IsWinStreakTable(string? tableId) => config?.winStreakTableRewardsList.Any(table => table.tableId == tableId) == true;

    /// <summary>What a win at a table puts into the bank.</summary>
    public IEnumerable<Reward> GetRewardsAt(string? tableId) => RewardsAt(tableId).Select(item => item.reward);

    /// <summary>The chips for a win as shown in the list of tables. If they are 0, the list only says that a win counts.</summary>
    public long GetShownChipsAt(string? tableId) =>
        RewardsAt(tableId).FirstOrDefault(item => item.displayOnTableSelection)?.reward.amount ?? 0;

    IEnumerable<WinStreakTableRewardDTO> RewardsAt(string? tableId) =>
        config?.winStreakTableRewardsList.Where(table => table.tableId == tableId).SelectMany(table => table.tableRewardList) ?? [];

    /// <summary>The wins that the player loses by leaving the running match. Until the cards are dealt, it costs nothing.</summary>
    public int AtStake(AppState state) =>
        config is not { lastGameLost: false } || state.gameState is { playerWon: true } or { roundSetupCounter: 0 }
            || !Counts(state) ? 0 : config.currentProgress;

    /// <summary>Whether the match that is being played, or has just ended, counts for the streak.</summary>
    public bool Counts(AppState state) => IsWinStreakTable(state.match.table?.id);

    /// <summary>The rewards that the player has won but not collected yet.</summary>
    public Reward[] GetCurrentRewards() => config is not { lastGameLost: false } streak ? [] :
    [
        .. from step in streak.rewardsAtProgress
           where step.streakPosition > streak.lastRewardedTier && step.streakPosition <= streak.currentProgress
           from reward in step.rewards
           select reward,
        .. streak.currentProgress == streak.goal ? streak.piggyBankContent : [],
    ];

    /// <summary>Collects the rewards for the wins.</summary>
    /// <exception cref="ResponseException">Refused. The streak was loaded again.</exception>
    public Task<List<GoodsUpdate>> ClaimReward() => mutations.Once("collect from the streak", Collect);

    async Task<List<GoodsUpdate>> Collect()
    {
        var isComplete = config!.currentProgress == config.goal;
        try
        {
            var goods = await mutations.Ask(
                Claim, claimed => claimed.status == "granted" ? claimed.goodsUpdates : null, name: nameof(ClaimReward));
            marketing.StoreEvent(LeanplumGroup.WinStreakResult, "Client_Win_Streak_Reward");
            if (isComplete) marketing.StoreEvent(LeanplumGroup.WinStreakResult, "Client_Complete_Win_Streak");
            return goods;
        }
        finally { await Update(); }
    }

    /// <summary>Ends the streak, because the player has decided not to save it, has left a match, or has run out of time.</summary>
    public Task LetGo() => mutations.Once("let the streak go", async () =>
    {
        Change(config!.End());
        try { await mutations.Ask(Reset, name: "ConfirmNoSave"); }
        catch (ResponseException) { }
        await Update();
    });

    public bool IsSavedBy(ShopItem item) => config?.safeStreakPurchasable is { } save && item.externalId == save.productId;

    /// <summary>Loads the streak that the player has paid to save, perhaps a while ago.</summary>
    public Task TakeSaved()
    {
        marketing.StoreEvent(LeanplumGroup.WinStreakResult, "Client_Save_Streak",
            new() { ["number_losses_this_streak"] = config!.safeStreakUsageCount });
        return Update();
    }

    /// <summary>Loads the streak. If the server refuses, the next screen that shows it tries again.</summary>
    public Task Update() => reload.Run(async () =>
    {
        try { Change(await queries.Insist(new(Query), (AllUserData data) => data.me?.winStreak, name: "UpdateWinStreakConfig")); }
        catch (ResponseException) { IsOutdated = true; }
    });

    void Change(WinStreakDTO streak)
    {
        Initialize(streak);
        events.Enqueue(new WinStreakChangedAction());
    }

    sealed record ClaimedReward(string? status = null, List<GoodsUpdate>? goodsUpdates = null);
}

/// <summary>The player has collected rewards, or the streak was saved or given up.</summary>
sealed record WinStreakChangedAction : Action, IMayGoUnheard;

sealed class RememberWinStreakCommand(WinStreakService streak, Screens screens)
    : ICommand<UserDataReadyAction>, ICommand<GameResultReadyAction>, ICommand<UpdateCurrentSceneAction>
{
    public void Execute(AppState state, UpdateCurrentSceneAction action) =>
        streak.IsOutdated |= screens.Is(action.scene, SceneKind.GamePlay);
    public void Execute(AppState state, UserDataReadyAction action) => streak.Initialize(action.userData.winStreak);
    public void Execute(AppState state, GameResultReadyAction action) => streak.Initialize(action.gameResult.winStreak);
}

sealed class WinStreakSavedCommand(WinStreakService streak) : ICommand<SoftCurrencyPurchaseSuccessAction>
{
    public void Execute(AppState state, SoftCurrencyPurchaseSuccessAction action)
    {
        if (action.shopPurchaseResults.Exists(bought => streak.IsSavedBy(bought.shopItem))) streak.TakeSaved().Forget();
    }
}

/// <summary>
/// A player who ran out of time has been told that the streak is over. They don't get to the result screen, where they would be asked about
/// it, so the rewards are collected now.
/// </summary>
sealed class WinStreakTimedOutCommand(WinStreakService streak) : ICommand<TimeoutConfirmedAction>
{
    public void Execute(AppState state, TimeoutConfirmedAction action)
    {
        if (streak is { config.currentProgress: > 0 } && streak.Counts(state)) streak.LetGo().Forget();
    }
}
