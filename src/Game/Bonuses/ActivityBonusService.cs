namespace GinRummy.Game;

/// <summary>A present can be taken again.</summary>
sealed record ActivityBonusAvailableAction : Action;

/// <summary>The player takes a present.</summary>
/// <param name="source">Which video brought it, if one did.</param>
sealed record ClaimActivityBonusAction(string type, string? source = null) : Action;

sealed record ClaimedActivityBonusAction(string type, ClaimedActivityBonus data) : Action;

sealed record FailedActivityBonusAction : Action;

/// <summary>What the player got, and when there is more.</summary>
sealed record ClaimedActivityBonus
{
    public long nextClaimingTsInSec;
    public List<GoodsUpdate> goodsUpdates = [];
}

static class ActivityBonusTypes
{
    public const string Common = "common", Subscription = "subscription";

    /// <summary>For a video.</summary>
    public const string ChipsForVideo = "chipsForVideo", XpBoostForVideo = "xpBoostForVideo", TrophyBoostForVideo = "trophyBoostForVideo", FirstTableEntryForVideo = "rvTable_1";
}

/// <summary>Knows the presents that players can take again and again, and says when the next one is there.</summary>
sealed class ActivityBonusService(
    IGraphQlService backend, IServerTimeService serverTime, TimerService timers, SubscriptionService subscriptions, IEventStreamDispatcher events)
{
    static readonly Query<Answer> Mutation = $$"""
        mutation($type:String!, $source:String) {claimActivityBonusOfType(type:$type, source:$source)
        {nextClaimingTsInSec goodsUpdates { {{GoodsUpdate.Fields}} } } }
        """;

    TimerTask? timer;

    public IReadOnlyList<ActivityBonus> All { get; private set; } = [];

    long Now => (long)serverTime.Time.Value.GetInterpolatedTime();

    public void SetBonusData(List<ActivityBonus>? bonuses)
    {
        All = bonuses ?? [];
        CheckTimers();
    }

    public bool IsCollectable(ActivityBonus? bonus) => bonus is { interactable: true } && Now >= bonus.nextClaimingTs;

    /// <summary>The one of a type that comes first.</summary>
    public ActivityBonus? GetNextBonus(string type) => All.Where(bonus => bonus.type == type).MinBy(bonus => bonus.nextClaimingTs);

    public bool IsAvailable(string type) => IsCollectable(GetNextBonus(type));

    /// <summary>Only subscribers may take it.</summary>
    public bool IsLocked(ActivityBonus? bonus) =>
        bonus is { interactable: false, type: ActivityBonusTypes.Subscription } && !subscriptions.IsActive(SubscriptionFeature.ActivityBonus);

    /// <summary>The outcome is an action.</summary>
    public async Task Claim(string type, string? source)
    {
        try
        {
            var claimed = await backend.Ask(new(Mutation, new { type, source }),
                (Answer data) => data.claimActivityBonusOfType is { goodsUpdates.Count: > 0 } some ? some : null);
            All = [.. All.Select(bonus => bonus.type == type ? bonus with { nextClaimingTs = claimed.nextClaimingTsInSec } : bonus)];
            events.Enqueue(new ClaimedActivityBonusAction(type, claimed));
        }
        catch (ResponseException)
        {
            events.Enqueue(new FailedActivityBonusAction());
        }
        CheckTimers();
    }

    /// <summary>One timer runs, to the next present.</summary>
    void CheckTimers()
    {
        if (timer != null) timers.Stop(timer);
        timer = null;
        var now = Now;
        if (All.Any(bonus => now >= bonus.nextClaimingTs)) events.Enqueue(new ActivityBonusAvailableAction());
        var next = All.Select(bonus => bonus.nextClaimingTs).Where(time => time > now).DefaultIfEmpty().Min();
        if (next > 0) timer = timers.StartTimer(next - now, CheckTimers);
    }

    sealed record Answer(ClaimedActivityBonus? claimActivityBonusOfType = null);
}

sealed class ActivityBonusCommand(ActivityBonusService bonuses) : ICommand<UserDataReadyAction>, ICommand<GameResultReadyAction>, ICommand<ClaimActivityBonusAction>
{
    public void Execute(AppState state, UserDataReadyAction action) => bonuses.SetBonusData(state.activityBonuses);
    public void Execute(AppState state, GameResultReadyAction action) => bonuses.SetBonusData(state.activityBonuses);
    public void Execute(AppState state, ClaimActivityBonusAction action) => bonuses.Claim(action.type, action.source).Forget();
}
