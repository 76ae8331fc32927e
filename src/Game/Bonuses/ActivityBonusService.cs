namespace GinRummy.Game;

/// <summary>A present can be collected again.</summary>
sealed record ActivityBonusAvailableAction : Action, IMayGoUnheard;

/// <summary>The player wants to collect a present.</summary>
/// <param name="source">Where the player was offered a video for it, if there was one.</param>
sealed record ClaimActivityBonusAction(string type, string? source = null) : Action;

sealed record ClaimedActivityBonusAction(string type, ClaimedActivityBonus data) : Action;

/// <summary>The player no longer has to wait for their present: the server has refused it, or is taking too long to answer.</summary>
sealed record FailedActivityBonusAction(string type) : Action;

/// <summary>What the player got, and when the next one is available.</summary>
sealed record ClaimedActivityBonus
{
    public long nextClaimingTsInSec;
    public List<GoodsUpdate> goodsUpdates = [];
}

static class ActivityBonusTypes
{
    public const string Common = "common", Subscription = "subscription";

    /// <summary>Bonuses for watching a video.</summary>
    public const string ChipsForVideo = "chipsForVideo", XpBoostForVideo = "xpBoostForVideo", TrophyBoostForVideo = "trophyBoostForVideo",
        FirstTableEntryForVideo = "rvTable_1";
}

/// <summary>Knows the presents that players can collect again and again, and announces when the next one is available.</summary>
sealed class ActivityBonusService(
    Mutations mutations, IServerTimeService serverTime, TimerService timers, SubscriptionService subscriptions, LocalizationService texts,
    IEventStreamDispatcher events)
{
    const string Claimed = $$"""{nextClaimingTsInSec goodsUpdates { {{GoodsUpdate.Fields}} } }""";

    static readonly Mutation<ClaimedActivityBonus>
        FromAnywhere = $"mutation($type:String!) {{claimActivityBonusOfType(type:$type) {Claimed} }}",
        FromSource = $"mutation($type:String!, $source:String) {{claimActivityBonusOfType(type:$type, source:$source) {Claimed} }}";

    TimerTask? timer;

    public IReadOnlyList<ActivityBonus> All { get; private set; } = [];

    /// <param name="bonuses">Null: they are as they were.</param>
    public void SetBonusData(List<ActivityBonus>? bonuses)
    {
        All = bonuses ?? All;
        CheckTimers();
    }

    public bool IsCollectable(ActivityBonus? bonus) => bonus is { interactable: true } && serverTime.Now >= bonus.nextClaimingTs;

    /// <summary>Whether the time has come, even if the player can't collect it.</summary>
    public bool IsPastCollectTime(ActivityBonus bonus) => bonus.nextClaimingTs < (long)serverTime.Now;

    /// <param name="type">Null or blank: of any type.</param>
    public IEnumerable<ActivityBonus> GetBonusByType(string? type) =>
        string.IsNullOrWhiteSpace(type) ? All : All.Where(bonus => bonus.type == type);

    /// <summary>The present of this type that is available first.</summary>
    /// <param name="type"><inheritdoc cref="GetBonusByType"/></param>
    public ActivityBonus? GetNextBonus(string? type) => GetBonusByType(type).MinBy(bonus => bonus.nextClaimingTs);

    /// <summary>When the next one can be collected, in Unix seconds; -1: there is none.</summary>
    public long GetNextClaimTime(string? type) => GetNextBonus(type)?.nextClaimingTs ?? -1;

    public Reward[]? GetNextReward(string type) => GetNextBonus(type)?.rewards.ToArray();

    public bool IsAvailable(string type) => IsCollectable(GetNextBonus(type));

    public int GetAvailableCount() => All.Count(IsCollectable);

    /// <summary>How many presents are boxes that can be opened now.</summary>
    public int FreeBoxes => All.Count(bonus => bonus.Box != null && IsCollectable(bonus));

    /// <summary>Whether the player could watch a video for something. Videos that pay for a table don't count.</summary>
    public bool IsRewardedVideoBonusAvailable() => All.Any(bonus => IsCollectable(bonus) && bonus.type
        is ActivityBonusTypes.ChipsForVideo or ActivityBonusTypes.XpBoostForVideo or ActivityBonusTypes.TrophyBoostForVideo);

    /// <summary>The present is for subscribers only, and the player isn't one.</summary>
    public bool IsLocked(ActivityBonus? bonus) =>
        bonus is { interactable: false, type: ActivityBonusTypes.Subscription }
            && !subscriptions.IsActive(SubscriptionFeature.ActivityBonus);

    /// <summary>Asks the server for a present. A ClaimedActivityBonusAction announces it, however late the answer comes.</summary>
    /// <exception cref="ResponseException">The server refuses the present.</exception>
    public Task<ClaimedActivityBonus> Claim(string type, string? source) => mutations.Once($"present {type}", async () =>
    {
        try
        {
            var claimed = await mutations.Ask(source == null ? FromAnywhere : FromSource,
                present => present.goodsUpdates.Count > 0 ? present : null, source == null ? new { type } : new { type, source },
                name: "ClaimActivityBonus");
            All = [.. All.Select(bonus => bonus.type == type ? bonus with { nextClaimingTs = claimed.nextClaimingTsInSec } : bonus)];
            events.Enqueue(new ClaimedActivityBonusAction(type, claimed));
            return claimed;
        }
        finally { CheckTimers(); }
    });

    /// <summary>The player has asked for a present of this type, and there is no answer yet.</summary>
    public bool IsOnItsWay(string type) => mutations.IsUnderWay($"present {type}");

    /// <summary>Announces whether a present is available, and starts the timer for the next one.</summary>
    void CheckTimers()
    {
        timers.Stop(timer);
        timer = null;
        texts.SetLocaleData(
            (LocaleDataKeys.AvailablePresents, GetAvailableCount()), (LocaleDataKeys.HasPresent, IsAvailable(ActivityBonusTypes.Common)));
        var now = (long)serverTime.Now;
        if (All.Any(bonus => now >= bonus.nextClaimingTs)) events.Enqueue(new ActivityBonusAvailableAction());
        var next = All.Select(bonus => bonus.nextClaimingTs).Where(time => time > now).DefaultIfEmpty().Min();
        if (next > 0) timer = timers.StartTimer(next - now, CheckTimers);
    }
}

sealed class ActivityBonusCommand(ActivityBonusService bonuses) : ICommand<UserDataReadyAction>, ICommand<GameResultReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        if (action.userData.activityBonusList == null) Log.Warn("UserData: No activityBonus");
        bonuses.SetBonusData(action.userData.activityBonusList);
    }

    public void Execute(AppState state, GameResultReadyAction action) => bonuses.SetBonusData(action.gameResult.activityBonusList);
}

sealed class ClaimActivityBonusCommand(ActivityBonusService bonuses, AnswerTimeout timeout, Toasts toasts, IEventStreamDispatcher events)
    : ICommand<ClaimActivityBonusAction>
{
    public void Execute(AppState state, ClaimActivityBonusAction action) => Claim(action).Forget();

    async Task Claim(ClaimActivityBonusAction wanted)
    {
        try
        {
            await timeout.For(bonuses.Claim(wanted.type, wanted.source));
            return;
        }
        catch (OperationCanceledException) { }
        catch (ResponseException) { toasts.Tell("presents.refused"); }
        events.Enqueue(new FailedActivityBonusAction(wanted.type));
    }
}

partial class LocaleDataKeys { public const string AvailablePresents = "freeItemsAvailableAmount", HasPresent = "hasFreeItem"; }
