namespace GinRummy.Game;

/// <summary>The time of the current missions is up.</summary>
sealed record MissionTimerResetAction : Action;

/// <summary>The missions have been loaded again. Perhaps they are new ones.</summary>
/// <param name="news">Progress that the server hasn't told of, or not yet.</param>
sealed record MissionDataLoadedAction(List<MissionProgressUpdate> news) : Action;

/// <summary>The old missions stay, although their time is up.</summary>
sealed record MissionDataLoadingFailedAction : Action, IMayGoUnheard;

/// <summary>A mission has been replaced by another one.</summary>
sealed record MissionSkippedAction : Action;

sealed record SkipMissionFailureAction : Action;

/// <summary>The server has paid for a mission.</summary>
/// <param name="achievementRewards">The extra reward, if enough missions are finished.</param>
sealed record MissionRewardCollectedAction(string id, List<GoodsUpdate> goodsUpdates, List<Reward> achievementRewards, QuestClimb climb)
    : Action;

sealed record CollectMissionRewardFailureAction : Action;

/// <summary>Knows the player's missions and the weekly quest. The server counts and pays; the outcome of each call is an action.</summary>
sealed class MissionService(Queries queries, Mutations mutations, IServerTimeService serverTime, TimerService timers,
    LocalizationService texts, IEventStreamDispatcher events)
{
    const string
        Success = "SUCCESS",
        Goods = $$"""goodsUpdates { {{GoodsUpdate.Fields}} }""";

    static readonly Query<AllUserData> Fetch = Document.Query<AllUserData>("missions", "quest");
    static readonly Mutation<MissionData> Skip = $$"""mutation($id:String) {skipMission(id:$id) { {{MissionData.Fields}} } }""";

    // The missions that come back take the place of those that the game knows. Their delays stay the same.
    static readonly Mutation<ClaimedMission> Claim = $$"""
        mutation($id:String) {claimMission(id:$id) {status currentMissions { {{Mission.Fields}} } {{Goods}}
        questUpdate {newQuest status info { {{WeeklyQuestInfo.Fields}} } rewardsInfo {status grantedRewardsPerStep {step {{Goods}} } } } } }
        """;
    static readonly Mutation<ClaimedExtra> ClaimExtra =
        $$"""mutation {missionClaimRewardForReachingFinishedMissionsAmount {status rewardsPerGoal {goal goodsUpdates { {{GoodsUpdate.RewardFields}} } } } }""";

    /// <summary>
    /// Seconds between two requests for missions. A server whose clock is wrong may answer with missions that are over already.
    /// </summary>
    const int Pause = 30;

    TimerTask? timer;
    long lastReset;

    /// <summary>Null until the player's document has been loaded.</summary>
    public MissionData? data { get; private set; }

    public WeeklyQuestData? quest { get; private set; }

    /// <summary>The level that opens the missions; 0: they are open.</summary>
    public int unlockLevel { get; private set; }

    /// <summary>New missions were due, but couldn't be loaded.</summary>
    public bool IsOutdated { get; private set; }

    /// <summary>What <see cref="PopupNames.MissionInfo"/> is about. Set this before opening it.</summary>
    public Mission? selected { get; set; }

    /// <summary>What <see cref="PopupNames.QuestRewards"/> hands out. Set this before opening it.</summary>
    public QuestClimb Climb { get; set; } = new(null, null, []);

    /// <summary>The next visit to the missions begins with an explanation.</summary>
    public bool OpensInfo { get; set; }

    public bool IsUnlocked => unlockLevel == 0;

    public bool IsQuestOver =>
        quest is { IsAvailable: true } && (quest.info == null || quest.info.endTs <= serverTime.Now);

    /// <summary>The time of these missions is up, and new ones are due.</summary>
    public bool IsDayOver => data is { endTsInSec: > 0 and var end } && end <= serverTime.Now;

    public void Initialize(VelloranUserData user)
    {
        unlockLevel = user.xp?.NeededLevel("missions") ?? 0;
        Take(user.missions ?? new(), user.quest);
    }

    public void Unlock() => unlockLevel = 0;

    void Take(MissionData missions, WeeklyQuestData? weekly)
    {
        if (IsOutdated) texts.SetLocaleData((LocaleDataKeys.MissionsTime, ""), (LocaleDataKeys.QuestTime, ""));
        (data, quest, IsOutdated) = (missions, weekly, false);
        timers.Stop(timer);
        var left = Math.Max(missions.endTsInSec, lastReset + Pause) - (long)serverTime.Now;
        timer = missions.endTsInSec < 1 ? null : timers.StartTimer(Math.Max(0, left), new MissionTimerResetAction());
    }

    public async Task FetchMissions()
    {
        // If not, the old ones are good until their time is up, whatever comes of this.
        var areNewDue = IsDayOver;
        if (areNewDue) lastReset = (long)serverTime.Now;
        try
        {
            var me = await queries.Ask(new(Fetch),
                (AllUserData answer) => answer.me is { missions: not null, quest: not null } complete ? complete : null);
            List<MissionProgressUpdate> news =
            [
                .. from mission in me.missions!.missions
                   let before = data?.Find(mission.id)?.progress
                   where before < mission.progress
                   select new MissionProgressUpdate(mission, before.Value, mission.progress),
            ];
            Take(me.missions, me.quest);
            events.Enqueue(new MissionDataLoadedAction(news));
        }
        catch (ResponseException)
        {
            if (!areNewDue) return;
            IsOutdated = true;
            texts.SetLocaleData((LocaleDataKeys.MissionsTime, "error"), (LocaleDataKeys.QuestTime, "error"));
            events.Enqueue(new MissionDataLoadingFailedAction());
        }
    }

    public Task SkipMission(string id) => Change($"skip mission {id}", new SkipMissionFailureAction(), async () =>
    {
        Take(await mutations.Ask(Skip, missions => missions.status == Success ? missions : null, new { id }), quest);
        events.Enqueue(new MissionSkippedAction());
    });

    public Task CollectReward(string id) => Change($"claim mission {id}", new CollectMissionRewardFailureAction(), async () =>
    {
        var claimed = await mutations.Ask(Claim, mission => mission.status == Success ? mission : null, new { id });
        var climb = Take(claimed);
        var hasExtra = data!.missionsFinishedAmountInfo?.collectable == true;
        events.Enqueue(new MissionRewardCollectedAction(id, claimed.goodsUpdates, hasExtra ? await CollectExtra() : [], climb));
        if (hasExtra) FetchMissions().Forget();
    });

    Task Change(string wish, Action refusal, Func<Task> act) => mutations.Once(wish, async () =>
    {
        try { await act(); }
        catch (ResponseException)
        {
            events.Enqueue(refusal);
            // The server's missions differ from these, so reload them.
            FetchMissions().Forget();
        }
    });

    QuestClimb Take(ClaimedMission claimed)
    {
        foreach (var mission in claimed.currentMissions)
            mission.delayNotificationInSec = data!.Find(mission.id)?.delayNotificationInSec ?? 0;
        data!.missions = claimed.currentMissions;
        var update = claimed.questUpdate;
        var before = quest;
        if (update is { status: Success })
            quest = new() { status = WeeklyQuestData.Available, info = update.info, isNewQuest = update.newQuest };
        var steps = update?.rewardsInfo is { status: "REWARDS_GRANTED" } rewards ? rewards.grantedRewardsPerStep : [];
        // A step that has brought nothing is only worth mentioning beside others.
        return new(before, quest, steps.Exists(step => step.goodsUpdates is { Count: > 0 }) ? steps : []);
    }

    /// <summary>Collects the extra reward for many finished missions. If that fails, it is collected with the next mission.</summary>
    public async Task<List<Reward>> CollectExtra()
    {
        try
        {
            var goals = await mutations.Ask(ClaimExtra, extra => extra.status == Success ? extra.rewardsPerGoal ?? [] : null);
            return [.. goals.SelectMany(goal => goal.goodsUpdates).Select(good => good.reward)];
        }
        catch (ResponseException) { return []; }
    }

    /// <summary>Stores the progress of a mission that the server reports.</summary>
    /// <returns>Null if this is already known, as when the server repeats old news after a lost connection.</returns>
    public MissionProgressUpdate? Count(string? id, int progress)
    {
        if (data?.Find(id) is not { } mission)
        {
            Log.Warn($"Mission id '{id}' was not found in the list of the missions");
            return null;
        }
        // Less progress is old news, but none means that the player begins again, as after a loss in a row of wins.
        if (progress == 0 && !mission.IsFinished) mission.progress = 0;
        if (progress <= mission.progress) return null;
        var update = new MissionProgressUpdate(mission, mission.progress, progress);
        mission.progress = progress;
        if (update.before < mission.goal && mission.IsFinished) data.missionsFinishedAmountInfo?.CountFinished();
        return update;
    }

    /// <summary>Whether the mission is still there, with the progress that the news is about, and its reward hasn't been taken.</summary>
    public bool IsTrue(MissionProgressUpdate news) =>
        data?.Find(news.mission.id) is { claimed: false } mission && mission.progress >= news.after;

    sealed record ClaimedMission(string? status = null, QuestUpdate? questUpdate = null)
    {
        public List<Mission> currentMissions = [];
        public List<GoodsUpdate> goodsUpdates = [];
    }

    sealed record QuestUpdate(bool newQuest = false, string? status = null, WeeklyQuestInfo? info = null, GrantedRewards? rewardsInfo = null);

    sealed record GrantedRewards(string? status = null) { public List<QuestStepRewards> grantedRewardsPerStep = []; }

    sealed record ClaimedExtra(string? status = null, List<ExtraGoal>? rewardsPerGoal = null);

    sealed record ExtraGoal { public List<GoodsUpdate> goodsUpdates = []; }
}

partial class LocaleDataKeys
{
    public const string MissionsTime = "missions.countdown.timeformat", QuestTime = "missions.weeklyQuest.timeformat";
}

/// <summary>What a step of the weekly quest has brought.</summary>
/// <param name="step">Counted from 1.</param>
sealed record QuestStepRewards(int step = 0, List<GoodsUpdate>? goodsUpdates = null);

/// <summary>News of a mission's progress: what it was, and what it is now.</summary>
sealed record MissionProgressUpdate(Mission mission, int before, int after);
