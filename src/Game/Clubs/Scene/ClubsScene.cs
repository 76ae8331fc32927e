using System.Runtime.InteropServices;

namespace GinRummy.Game;

/// <summary>The player's club and its mission, the season of all clubs, and a search for those who have none.</summary>
sealed class ClubsScene : SceneScreen<ClubsView>
{
    protected override void Map(DispatcherConfig config) => config
        .Add<SceneReadyAction, ClubsSceneReadyReducer, LoadClubsCommand>()
        .AddCommand<ReloadClubsAction, LoadClubsCommand>()
        .AddCommand<GotoClubsDeeplinkAction, LoadClubsCommand>()
        .Add<ClubsUpdateSuccessAction, ChooseClubsTabReducer, ClubsUpdateSuccessCommand>()
        .AddCommand<ClubsUpdateFailedAction, ClubsUpdateFailedCommand>()
        .Add<ClubsNavigationTabAction, ClubsNavigationTabReducer, ClubsNavigationTabCommand>()
        .Add<SearchClubInputChangedAction, SearchTextReducer, SearchClubInputChangedCommand>()
        .Add<SearchClubAction, SearchTextReducer, SearchClubCommand>()
        .AddCommand<ClubSearchResultUpdateAction, ShowFoundClubsCommand>()
        .AddCommand<ClubSearchFailedAction, ClubSearchFailedCommand>()
        .AddCommand<LoadClubMembersAction, HoldClubsCommand>()
        .AddCommand<ClubRequestFailedAction, ReleaseClubsCommand>()
        .AddCommand<ShowGenericMessageAction, ReleaseClubsCommand>()
        .AddCommand<ClubMemberKickedInfoConfirmedAction, LoadClubsCommand>()
        .AddCommand<ShowClubsNewsAction, ShowClubsNewsCommand>()
        .AddCommand<ClubsMissionRewardPopupClosedAction, ShowClubsNewsCommand>()
        .AddCommand<ClubsChangedAction, RefreshClubsCommand>()
        .AddCommand<UserDataTakenAction, RefreshClubsCommand>()
        .AddCommand<SceneRemoveAction, TrackClubsTabCommand>()
        .AddCommand<EnterBackgroundAction, TrackClubsTabCommand>()
        .AddCommand<ReturnedInTimeAction, TrackClubsTabCommand>()
        .AddCommand<BackButtonAction, BackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("clubs");
        bindings.Single<ClubsContent>();
        bindings.Single<ClubsTrackingService>();
        bindings.Single<ClubsInboxMessageProcess>();
    }
}

partial class SceneNames { public const string Clubs = "Clubs"; }

/// <summary>The pages of the scene, from left to right.</summary>
static class ClubsMode
{
    public const string Missions = "missions", Ranking = "ranking", FindClub = "findClub";

    public static readonly string[] All = [Missions, Ranking, FindClub];
}

/// <summary>What the clubs' screens pass on to each other.</summary>
[StructLayout(LayoutKind.Auto)]
partial struct ClubsSceneData
{
    /// <summary>See <see cref="ClubsMode"/>.</summary>
    public string? selectedClubsTab;

    /// <summary>The clubs open on the selected tab: the player comes back from a club, or has followed a link.</summary>
    public bool keepsTab;

    /// <summary>A link asked for the explanation of the clubs.</summary>
    public bool openInfoPanel;

    public string? currentSearchClubInputText;

    /// <summary>The search text for the clubs that are shown, whatever the field contains by now. Null: they are suggestions.</summary>
    public string? searchedClubs;

    /// <summary>The club that the player is looking at, or the last one.</summary>
    public string? selectedClubProfileId;
}

partial struct AppState { public ClubsSceneData clubsSceneData; }

/// <summary>The player wants the clubs to be loaded again.</summary>
sealed record ReloadClubsAction : Action;

sealed record ClubsUpdateSuccessAction : Action;

sealed record ClubsUpdateFailedAction : Action;

sealed record ClubsNavigationTabAction(string mode) : Action;

/// <summary>Forgets what the player has searched for, unless they come back from looking at a club.</summary>
sealed class ClubsSceneReadyReducer(NavigationHistory history) : IReducer<SceneReadyAction>
{
    public AppState Reduce(AppState state, SceneReadyAction action)
    {
        if (history.GetPreviousNonPopup() == SceneNames.ClubProfile) return state;
        state.clubsSceneData.currentSearchClubInputText = state.clubsSceneData.searchedClubs = null;
        return state;
    }
}

sealed class LoadClubsCommand(ClubsView view, ClubsService clubs, InboxService inbox, AnswerTimeout timeout, IEventStreamDispatcher events)
    : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (inbox.HasMessage(ClubMessages.Unlocked))
        {
            inbox.RemoveEntries(ClubMessages.Unlocked);
            events.Enqueue(new BadgesChangedAction());
        }
        Load().Forget();
    }

    async Task Load()
    {
        view.Hold();
        try
        {
            var isLoaded = await timeout.For(clubs.Refresh());
            if (!view.IsLeft) events.Enqueue(isLoaded ? new ClubsUpdateSuccessAction() : new ClubsUpdateFailedAction());
        }
        // The clubs may still come later. Then RefreshClubsCommand shows them.
        catch (OperationCanceledException)
        {
            view.Release();
            view.ShowFailed();
        }
    }
}

/// <summary>Members see their club first, and other players the clubs that they could join.</summary>
sealed class ChooseClubsTabReducer(ClubsService clubs) : IReducer<ClubsUpdateSuccessAction>
{
    public AppState Reduce(AppState state, ClubsUpdateSuccessAction action)
    {
        ref var data = ref state.clubsSceneData;
        if (!clubs.HasMembership) data.selectedClubsTab = ClubsMode.FindClub;
        else if (!data.keepsTab) data.selectedClubsTab = ClubsMode.Missions;
        data.keepsTab = false;
        return state;
    }
}

sealed class ClubsUpdateSuccessCommand(ClubsView view, OnboardingService onboarding, IPopupService popups, LeanplumService marketing,
    IEventStreamDispatcher events)
    : ICommand<ClubsUpdateSuccessAction>
{
    public void Execute(AppState state, ClubsUpdateSuccessAction action)
    {
        view.Release();
        // In this order, the visit is tracked before its first page.
        events.Enqueue(new ShowClubsNewsAction());
        events.Enqueue(new ClubsNavigationTabAction(state.clubsSceneData.selectedClubsTab!));
        // Tracked at everybody's first visit, however long the clubs have been open to them.
        if (onboarding.IsDue(OnboardingFlag.ClubsOnboarding))
        {
            marketing.Track("Client_Clubs_Onboarding");
            onboarding.SetDone(OnboardingFlag.ClubsOnboarding);
        }
        if (state.clubsSceneData.openInfoPanel) popups.ShowSurely(PopupNames.ClubsInfo);
    }
}

/// <summary>Keeps showing the old clubs, which is better than nothing. The player can load them again.</summary>
sealed class ClubsUpdateFailedCommand(ClubsView view, IEventStreamDispatcher events) : ICommand<ClubsUpdateFailedAction>
{
    public void Execute(AppState state, ClubsUpdateFailedAction action)
    {
        view.Release();
        view.ShowFailed();
        events.Enqueue(new ShowGenericErrorAction(AppError.LoadingClubsFailed));
    }
}

sealed class ClubsNavigationTabReducer : IReducer<ClubsNavigationTabAction>
{
    public AppState Reduce(AppState state, ClubsNavigationTabAction action)
    {
        state.clubsSceneData.selectedClubsTab = action.mode;
        return state;
    }
}

/// <summary>Fills the page, and scrolls to the club that the player has just looked at.</summary>
sealed class ClubsNavigationTabCommand(ClubsView view, ClubsService clubs, ClubsTrackingService tracking, OnboardingService onboarding,
    IPopupService popups)
    : ICommand<ClubsNavigationTabAction>
{
    public void Execute(AppState state, ClubsNavigationTabAction action)
    {
        tracking.TrackEnteringClubsTab(action.mode);
        view.Show(state);
        // If a reward comes first, the mission is explained at the next visit.
        if (action.mode == ClubsMode.Missions && clubs.CurrentMission != null && onboarding.IsDue(OnboardingFlag.ClubsMissionOnboarding))
            popups.Show(PopupNames.ClubMissionInfo);
    }
}

/// <summary>
/// Updates the open page. If the player is in another club now, or the clubs hadn't loaded before, the scene starts over.
/// </summary>
sealed class RefreshClubsCommand(ClubsView view, ClubsService clubs, IPopupService popups, IEventStreamDispatcher events)
    : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (view.Mode != null && view.ClubId == clubs.clubId)
        {
            var before = view.RewardedMission;
            view.Show(state);
            // Whoever has left a reward for later is offered it again when they come back.
            if (view.RewardedMission is { } mission && mission != before) OfferReward(mission).Forget();
        }
        // While the page is blocked, it is waiting for an answer of its own, and continues with that.
        else if (!view.IsHeld) events.Enqueue(new ClubsUpdateSuccessAction());
    }

    /// <summary>A mission has ended while the player is here. They can first read to the end what they have opened.</summary>
    async Task OfferReward(string mission)
    {
        while (popups.IsAnyVisible) await popups.AllClosed.Next();
        if (!view.IsLeft && view.RewardedMission == mission) popups.ShowSurely(PopupNames.ClubMissionReward);
    }
}

/// <summary>Blocks the page while the club that the player wants to see is being loaded. A profile in front of it does so itself.</summary>
sealed class HoldClubsCommand(ClubsView view, IPopupService popups) : ICommand<LoadClubMembersAction>
{
    public void Execute(AppState state, LoadClubMembersAction action)
    {
        if (!popups.IsVisible(PopupNames.OpponentProfile)) view.Hold();
    }
}

sealed class ReleaseClubsCommand(ClubsView view) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => view.Release();
}
