namespace GinRummy.Game;

/// <summary>How often the player has won in a row, and what that brings. The server counts.</summary>
sealed class WinStreakService(IGraphQlService backend, StyleService styles)
{
    static readonly Query<AllUserData> Query = Document.Query<AllUserData>("winStreak");
    static readonly Query<ClaimData> Claim = $$"""mutation {claimWinStreakReward {status goodsUpdates { {{GoodsUpdate.Fields}} } } }""";

    const string Reset = "mutation {resetWinStreak }";

    /// <summary>Null before the player's document is here.</summary>
    public WinStreakDTO? config { get; private set; }

    public void Initialize(WinStreakDTO? streak) => config = streak ?? config;

    public (int winStreakCount, bool lastGameLost)? GetProgress() => config == null ? null : (config.currentProgress, config.lastGameLost);

    /// <summary>The streak is long enough to be proud of.</summary>
    public bool IsWinStreakFlameVisible() =>
        config is { displayFlameIcon: true, piggyBankWinStreak: true } streak && streak.currentProgress >= (styles.Current.winStreak?.progressFlameVisibleFromStep ?? 0);

    /// <summary>At other tables nothing counts.</summary>
    public bool IsWinStreakTable(string? tableId) => config?.winStreakTableRewardsList.Any(table => table.tableId == tableId) == true;

    /// <summary>What a win at a table puts into the bank.</summary>
    public long GetChipsAt(string? tableId) => config?.winStreakTableRewardsList
        .Where(table => table.tableId == tableId).SelectMany(table => table.tableRewardList).Select(item => item.reward).AmountOf(CurrencyType.Chips) ?? 0;

    /// <summary>The wins that the player loses by leaving the running match.</summary>
    public int AtStake(AppState state, TablesService tables) =>
        config is not { lastGameLost: false } || state.challengeData.isDirectChallenge || state.gameState.playerWon || !IsWinStreakTable(tables.selectedTableConfig?.id) ? 0 : config.currentProgress;

    /// <summary>What the player has won and not collected yet.</summary>
    public Reward[] GetCurrentRewards() => config is not { lastGameLost: false } streak ? [] :
    [
        .. streak.rewardsAtProgress.Where(step => step.streakPosition > streak.lastRewardedTier && step.streakPosition <= streak.currentProgress)
            .SelectMany(step => step.rewards),
        .. streak.currentProgress == streak.goal ? streak.piggyBankContent : [],
    ];

    /// <exception cref="ResponseException">There is nothing, or no answer.</exception>
    public async Task<List<GoodsUpdate>> ClaimReward()
    {
        var goods = await backend.Ask(new(Claim), (ClaimData data) => data.claimWinStreakReward is { status: "granted" } claimed ? claimed.goodsUpdates : null);
        await UpdateWinStreakConfig();
        return goods;
    }

    /// <summary>The player lets a lost streak go, or leaves a match.</summary>
    public async Task ConfirmNoSave()
    {
        config = config! with { currentProgress = 0, lastRewardedTier = 0, lastGameLost = false, piggyBankContent = [] };
        try { await backend.MakePrivateRequest(new GraphQlRequest(Reset)); }
        catch (ResponseException error) { error.Log("ConfirmNoSave: Response ERROR, error: {0}"); }
        await UpdateWinStreakConfig();
    }

    /// <summary>Without an answer the old one stays.</summary>
    public async Task UpdateWinStreakConfig()
    {
        try { Initialize(await backend.Ask(new(Query), (AllUserData data) => data.me?.winStreak)); }
        catch (ResponseException) { }
    }

    sealed record ClaimData(ClaimedReward? claimWinStreakReward = null);

    sealed record ClaimedReward(string? status = null, List<GoodsUpdate>? goodsUpdates = null);
}

static class WinStreakInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<WinStreakService>();
        bindings.MapHome(home => home.AddCommand<SceneReadyAction, ShowFlameCommand>());
        bindings.Map(app => app
            .AddCommand<UserDataReadyAction, RememberWinStreakCommand>()
            .AddCommand<GameResultReadyAction, RememberWinStreakCommand>());
    }
}

sealed class RememberWinStreakCommand(WinStreakService streak) : ICommand<UserDataReadyAction>, ICommand<GameResultReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action) => streak.Initialize(action.userData.winStreak);
    public void Execute(AppState state, GameResultReadyAction action) => streak.Initialize(action.gameResult.winStreak);
}
