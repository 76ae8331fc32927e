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
        bindings.AddTopBar(leadsBack: true);
        bindings.AddBottomBar();
        bindings.Single(screen => Earnings.In(screen.Resolve<TopMenuBarView>(), screen.Resolve<BottomNavigationPresenter>()));
        bindings.Single<MissionQueue>();
    }
}

partial class SceneNames { public const string Missions = "Missions_v3"; }

/// <summary>The player wants another mission instead of this one.</summary>
sealed record SkipMissionAction(Mission mission) : Action;

/// <summary>The player takes the reward of a finished mission.</summary>
sealed record CollectMissionRewardAction(Mission mission) : Action;

sealed class EnterMissionsCommand(MissionsView view, MissionService missions, IPopupService popups, ITrackingService tracking)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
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
sealed class LeaveMissionsCommand(SceneService scenes, MissionQueue queue) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !queue.IsAsking) scenes.Back();
    }
}

/// <summary>Shows the missions as they are now. While a reward is being shown, that has to wait for its end.</summary>
sealed class UpdateMissionsCommand(MissionsView view, MissionQueue queue) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (!queue.IsShowing) view.Update();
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

sealed class SkipMissionCommand(MissionQueue queue) : ICommand<SkipMissionAction>
{
    public void Execute(AppState state, SkipMissionAction action) => queue.Swap(action.mission);
}

sealed class CollectMissionRewardCommand(MissionQueue queue) : ICommand<CollectMissionRewardAction>
{
    public void Execute(AppState state, CollectMissionRewardAction action) => queue.Collect(action.mission);
}

sealed class ShowMissionRewardCommand(MissionQueue queue) : ICommand<MissionRewardCollectedAction>
{
    public void Execute(AppState state, MissionRewardCollectedAction action) => queue.Pay(action);
}
