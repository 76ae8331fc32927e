namespace GinRummy.Game;

/// <summary>The missions of the day, and the weekly quest above them. Here the player takes the rewards.</summary>
sealed class MissionsScene : SceneScreen<MissionsView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, EnterMissionsCommand>()
        .AddCommand<BackButtonAction, LeaveMissionsCommand>()
        .AddCommand<SkipMissionAction, SkipMissionCommand>()
        .AddCommand<MissionSkippedAction, UpdateMissionsCommand>()
        .AddCommand<SkipMissionFailureAction, UpdateMissionsCommand>()
        .AddCommand<SkipMissionFailureAction, TellMissionErrorCommand>()
        .AddCommand<MissionDataLoadedAction, UpdateMissionsCommand>()
        .AddCommand<UserDataTakenAction, UpdateMissionsCommand>()
        .AddCommand<SceneReadyAction, SeeNewMissionsCommand>()
        .AddCommand<RefreshInboxAction, SeeNewMissionsCommand>()
        .AddCommand<MissionDataLoadingFailedAction, UpdateMissionsCommand>()
        .AddCommand<MissionProgressUpdatedAction, UpdateMissionsCommand>()
        .AddCommand<CollectMissionRewardAction, CollectMissionRewardCommand>()
        .AddCommand<MissionRewardCollectedAction, ShowMissionRewardCommand>()
        .AddCommand<CollectMissionRewardFailureAction, UpdateMissionsCommand>()
        .AddCommand<CollectMissionRewardFailureAction, TellMissionErrorCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar();
        bindings.Single(screen => Earnings.In(screen.Resolve<TopMenuBarView>(), screen.Resolve<BottomNavigationPresenter>()));
        bindings.Single<RewardShow>();
        bindings.Single<MissionsWait>();
    }
}

partial class SceneNames { public const string Missions = "Missions_v3"; }

/// <summary>The player wants another mission instead of this one.</summary>
sealed record SkipMissionAction(Mission mission) : Action;

/// <summary>The player takes the reward of a finished mission.</summary>
sealed record CollectMissionRewardAction(Mission mission) : Action;

sealed class EnterMissionsCommand(
    MissionsView view, MissionService missions, TopMenuBarView topBar, IPopupService popups, ITrackingService tracking)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        topBar.ShowBackButton();
        tracking.Track("Open_Missions", 1, null);
        view.Enter();
        // New missions were due, but they failed to load: try again, since the player has come to see them.
        if (missions.IsOutdated) missions.FetchMissions().Forget();
        if (!missions.OpensInfo) return;
        missions.OpensInfo = false;
        popups.ShowSurely(PopupNames.MissionsInfo);
    }
}

/// <summary>The player sees the new missions, also if they come while they are here.</summary>
sealed class SeeNewMissionsCommand(InboxService inbox) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (inbox.HasMessage(MissionMessages.New)) inbox.RemoveEntries(MissionMessages.New);
    }
}

/// <summary>Leaves the missions, but not while the server is being asked about one.</summary>
sealed class LeaveMissionsCommand(SceneService scenes, MissionsView view) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !view.IsWaiting) scenes.Back();
    }
}

/// <summary>Waits until the server has answered, but not forever. The outcome arrives as an action.</summary>
sealed class MissionsWait(MissionsView view, RewardShow show, AnswerTimeout timeout)
{
    public async Task For(Mission mission, Task change)
    {
        view.Hold(mission.id);
        try { await timeout.For(change); }
        catch (OperationCanceledException)
        {
            view.GiveUp();
            show.Settle();
        }
    }
}

sealed class SkipMissionCommand(MissionsView view, MissionsWait wait, MissionService missions, RewardShow show)
    : ICommand<SkipMissionAction>
{
    public void Execute(AppState state, SkipMissionAction action)
    {
        if (!show.MakeWay()) view.Queue(action.mission, action);
        // The one before may have been the last that could be swapped today.
        else if (missions.data!.skipRemaining < 1) view.Release();
        else wait.For(action.mission, missions.SkipMission(action.mission.id)).Forget();
    }
}

/// <summary>Shows the missions as they are now. After a failure they can be tapped again.</summary>
sealed class UpdateMissionsCommand(MissionsView view, RewardShow show) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (action is MissionSkippedAction or SkipMissionFailureAction or CollectMissionRewardFailureAction)
        {
            view.Release();
            show.Settle();
        }
        // The show of rewards updates the view itself when it ends.
        if (!show.IsRunning) view.Update();
    }
}

sealed class TellMissionErrorCommand(IEventStreamDispatcher events)
    : ICommand<SkipMissionFailureAction>, ICommand<CollectMissionRewardFailureAction>
{
    public void Execute(AppState state, SkipMissionFailureAction action) =>
        events.Enqueue(new ShowGenericErrorAction(AppError.MissionSkipError));
    public void Execute(AppState state, CollectMissionRewardFailureAction action) =>
        events.Enqueue(new ShowGenericErrorAction(AppError.MissionCollectError));
}

sealed class CollectMissionRewardCommand(
    MissionsView view, MissionsWait wait, MissionService missions, Earnings earnings, RewardShow show, IEventStreamDispatcher events)
    : ICommand<CollectMissionRewardAction>
{
    public void Execute(AppState state, CollectMissionRewardAction action)
    {
        if (!show.MakeWay())
        {
            view.Queue(action.mission, action);
            return;
        }
        if (missions.IsQuestOver) events.Enqueue(new ShowGenericErrorAction(AppError.WeeklyQuestTimeEnded));
        // Once the day is over, the server has just paid it, and home hands it out. After a failure, the missions may be others.
        if (missions.IsQuestOver || missions.IsDayOver || missions.data?.Find(action.mission.id) is not { IsClaimable: true })
        {
            view.Release();
            return;
        }
        // The server may report the new balance before the chips have flown to their counter.
        earnings.Hold();
        wait.For(action.mission, missions.CollectReward(action.mission.id)).Forget();
    }
}

sealed class ShowMissionRewardCommand(RewardShow show) : ICommand<MissionRewardCollectedAction>
{
    public void Execute(AppState state, MissionRewardCollectedAction action) => show.Play(action).Forget();
}

/// <summary>
/// Shows, one after the other, how a mission's rewards get to where they belong: its own, the extra one for many missions, the quest's
/// points, and what these bring. If a step can't be shown it is left out, and in the end the page is up to date anyway.
/// </summary>
sealed class RewardShow(SceneObject canvas, MissionsView view, MissionService missions, MissionPictures pictures, Earnings earnings,
    IPopupService popups)
{
    TaskCompletionSource hurry = new();

    /// <summary>How many missions' rewards are flying. The next mission doesn't wait for them.</summary>
    int flying;

    public bool IsRunning { get; private set; }

    /// <summary>The player has tapped another mission. What is being shown ends at once, unless there is something left to hand out.</summary>
    /// <returns>Whether the other mission can have its turn now.</returns>
    public bool MakeWay()
    {
        hurry.TrySetResult();
        return !IsRunning && !view.IsWaiting;
    }

    public async Task Play(MissionRewardCollectedAction reward)
    {
        IsRunning = true;
        hurry = new();
        if (view.HasNext) hurry.SetResult();
        if (view.Collect(reward.id) is { } tile) await Task.WhenAny(hurry.Task, Try(Fly(tile, reward.goodsUpdates)));
        foreach (var extra in reward.achievementRewards) await Try(view.ShowExtra(extra));
        var steps = QuestProgress.Between(missions.QuestClaim.Before, missions.QuestClaim.After);
        if (steps.Count > 0 && !hurry.Task.IsCompleted) await Task.WhenAny(hurry.Task, Try(view.Climb(reward.id, steps)));
        if (missions.QuestRewards.Count > 0 && !canvas.IsLeft) await Try(ShowQuestRewards());
        IsRunning = false;
        if (canvas.IsLeft) return;
        view.Update();
        view.Release();
        Settle();
    }

    async Task Fly(IPlaced tile, List<GoodsUpdate> goods)
    {
        flying++;
        try { await earnings.Collect(tile, goods.Select(good => good.reward), pictures.Of); }
        finally { flying--; }
        Settle();
    }

    /// <summary>The counters show the balances again once everything has landed.</summary>
    public void Settle()
    {
        if (flying == 0 && !IsRunning && !view.IsWaiting && !canvas.IsLeft) earnings.Release();
    }

    Task ShowQuestRewards()
    {
        var closed = popups.AllClosed.Next();
        popups.ShowSurely(PopupNames.QuestRewards);
        return closed;
    }

    async Task Try(Task step)
    {
        try { await step; }
        catch (Exception error) when (canvas.IsLeft) { Log.Debug($"The player left before seeing everything: {error.Message}"); }
        catch (Exception error) { Log.Error($"A mission's reward can't be shown: {error}"); }
    }
}
