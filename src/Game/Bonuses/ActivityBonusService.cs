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
    Changes changes, IServerTimeService serverTime, TimerService timers, SubscriptionService subscriptions, IEventStreamDispatcher events)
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

    /// <summary>The present of this type that is available first.</summary>
    public ActivityBonus? GetNextBonus(string type) => All.Where(bonus => bonus.type == type).MinBy(bonus => bonus.nextClaimingTs);

    public bool IsAvailable(string type) => IsCollectable(GetNextBonus(type));

    /// <summary>The present is for subscribers only, and the player isn't one.</summary>
    public bool IsLocked(ActivityBonus? bonus) =>
        bonus is { interactable: false, type: ActivityBonusTypes.Subscription }
            && !subscriptions.IsActive(SubscriptionFeature.ActivityBonus);

    /// <summary>Asks the server for a present. A ClaimedActivityBonusAction announces it, however late the answer comes.</summary>
    /// <exception cref="ResponseException">The server refuses the present.</exception>
    public Task<ClaimedActivityBonus> Claim(string type, string? source) => changes.Once($"present {type}", async () =>
    {
        try
        {
            var claimed = await changes.Ask(source == null ? FromAnywhere : FromSource,
                present => present.goodsUpdates.Count > 0 ? present : null, source == null ? new { type } : new { type, source });
            All = [.. All.Select(bonus => bonus.type == type ? bonus with { nextClaimingTs = claimed.nextClaimingTsInSec } : bonus)];
            events.Enqueue(new ClaimedActivityBonusAction(type, claimed));
            return claimed;
        }
        finally { CheckTimers(); }
    });

    /// <summary>Announces whether a present is available, and starts the timer for the next one.</summary>
    void CheckTimers()
    {
        timers.Stop(timer);
        timer = null;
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

sealed class ClaimActivityBonusCommand(ActivityBonusService bonuses, Patience patience, Toasts toasts, IEventStreamDispatcher events)
    : ICommand<ClaimActivityBonusAction>
{
    public void Execute(AppState state, ClaimActivityBonusAction action) => Claim(action).Forget();

    async Task Claim(ClaimActivityBonusAction wanted)
    {
        try
        {
            await patience.For(bonuses.Claim(wanted.type, wanted.source));
            return;
        }
        catch (OperationCanceledException) { }
        catch (ResponseException) { toasts.Tell("presents.refused"); }
        events.Enqueue(new FailedActivityBonusAction(wanted.type));
    }
}
