namespace GinRummy.Game;

/// <summary>A club, the people in it, and what the player can do there.</summary>
sealed class ClubProfileScene : SceneScreen<ClubProfileView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, UpdateClubProfileCommand>()
        .AddCommand<LoadClubMembersAction, UpdateClubProfileCommand>()
        .AddCommand<ClubsChangedAction, UpdateClubProfileCommand>()
        .AddCommand<ClubRequestFailedAction, UpdateClubProfileCommand>()
        .AddCommand<JoinPublicClubClickAction, JoinClubClickCommand>()
        .AddCommand<JoinClubRequestClickAction, JoinClubClickCommand>()
        .AddCommand<AcceptInviteClickAction, JoinClubClickCommand>()
        .AddCommand<AcceptJoinRequestClickedAction, AnswerRequestCommand>()
        .AddCommand<DeclineJoinRequestClickAction, AnswerRequestCommand>()
        .AddCommand<CancelInviteClickedAction, AnswerRequestCommand>()
        .AddCommand<LeaveClubClickAction, LeaveClubClickCommand>()
        .AddCommand<LeaveClubConfirmSuccessAction, OpenClubsCommand>()
        .AddCommand<JoinPublicClubSuccessAction, OpenClubsCommand>()
        .AddCommand<AcceptInviteSuccessAction, UpdateClubProfileCommand>()
        .AddCommand<ClubMembershipChangedAction, UpdateClubProfileCommand>()
        .AddCommand<ClubMembershipFailedAction, UpdateClubProfileCommand>()
        .AddCommand<ClubMemberKickedInfoConfirmedAction, UpdateClubProfileCommand>()
        .Add<BackButtonAction, ClubProfileBackReducer, BackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("ClubProfile");
        bindings.Single<ClubsInboxMessageProcess>();
    }
}

sealed record JoinPublicClubClickAction : Action;

sealed record JoinClubRequestClickAction : Action;

sealed record AcceptInviteClickAction : Action;

sealed record LeaveClubClickAction : Action;

sealed record AcceptJoinRequestClickedAction(string fromUserId) : Action;

/// <param name="fromUserId">Null: the player withdraws their own request.</param>
sealed record DeclineJoinRequestClickAction(string? fromUserId = null) : Action;

sealed record CancelInviteClickedAction(string toUserId) : Action;

/// <summary>Shows the club as it is now. A club that is no longer in memory is loaded first.</summary>
sealed class UpdateClubProfileCommand(
    ClubProfileView view, TopMenuBarView bar, ClubsService clubs, SceneService scenes, IEventStreamDispatcher events)
    : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        var id = state.clubsSceneData.selectedClubProfileId ?? clubs.clubId ?? "";
        if (action is ClubRequestFailedAction { clubId: var failed })
        {
            // By now, a link may have led the player to another club.
            if (failed == id) scenes.Open(SceneNames.Clubs, addToHistory: false);
            return;
        }
        bar.ShowBackButton();
        if (!clubs.IsOwnClubId(id) && clubs.viewedClub?.clubInfo!.clubId != id)
        {
            Load(state, id).Forget();
            return;
        }
        Show(state, id);
        // The clubs also change when somebody else does something. The player is still waiting for their own answer then.
        if (action is not ClubsChangedAction) view.Release();
    }

    void Show(AppState state, string id) => view.Show(clubs.GetClubInfoData(id)!, clubs, state.userProfile?.serverUserId);

    async Task Load(AppState state, string id)
    {
        view.Hold();
        try
        {
            await clubs.ClubRequest(id);
            Show(state, id);
            view.Release();
        }
        catch (ClubsException error)
        {
            if (!view.IsLeft) events.Enqueue(new ClubRequestFailedAction(id, error.Message));
        }
    }
}

/// <summary>
/// Lets the player join a club, or ask to join. Players who are in another club are first asked whether they want to leave it.
/// </summary>
sealed class JoinClubClickCommand(ClubProfileView view, ClubsService clubs, ClubMembershipProcess membership, IEventStreamDispatcher events)
    : ICommand<JoinPublicClubClickAction>, ICommand<JoinClubRequestClickAction>, ICommand<AcceptInviteClickAction>
{
    public void Execute(AppState state, JoinPublicClubClickAction action) =>
        Join(state, ConfirmationPopupEntryType.LeaveJoinPublicClub, AppError.JoinPublicClubFull, membership.Join);

    public void Execute(AppState state, JoinClubRequestClickAction action) =>
        Join(state, ConfirmationPopupEntryType.LeaveJoinRequest, AppError.JoinClubRequestClubFull, membership.AskToJoin);

    public void Execute(AppState state, AcceptInviteClickAction action) =>
        Join(state, ConfirmationPopupEntryType.LeaveAcceptInvite, AppError.JoinPublicClubFull, membership.AcceptInvite);

    void Join(AppState state, ConfirmationPopupEntryType entry, AppError full, Action<string> join)
    {
        var id = state.clubsSceneData.selectedClubProfileId!;
        if (clubs.GetClubInfoData(id) is not { IsFull: false }) events.Enqueue(membership.Refuse(id, full));
        else if (clubs.HasMembership) events.Enqueue(new ShowConfirmationPopupAction(entry, clubs.LeaveQuestion, id));
        else
        {
            view.Hold();
            join(id);
        }
    }
}

sealed class AnswerRequestCommand(ClubProfileView view, ClubMembershipProcess membership)
    : ICommand<AcceptJoinRequestClickedAction>, ICommand<DeclineJoinRequestClickAction>, ICommand<CancelInviteClickedAction>
{
    public void Execute(AppState state, AcceptJoinRequestClickedAction action)
    {
        view.Hold();
        membership.Accept(state.clubsSceneData.selectedClubProfileId!, action.fromUserId);
    }

    public void Execute(AppState state, DeclineJoinRequestClickAction action)
    {
        view.Hold();
        membership.Decline(state.clubsSceneData.selectedClubProfileId!, action.fromUserId ?? state.userProfile?.serverUserId ?? "");
    }

    public void Execute(AppState state, CancelInviteClickedAction action)
    {
        view.Hold();
        membership.CancelInvite(action.toUserId);
    }
}

sealed class LeaveClubClickCommand(ClubsService clubs, IEventStreamDispatcher events) : ICommand<LeaveClubClickAction>
{
    public void Execute(AppState state, LeaveClubClickAction action) =>
        events.Enqueue(new ShowConfirmationPopupAction(ConfirmationPopupEntryType.Leave, clubs.LeaveQuestion));
}

/// <summary>Goes from the page of a club to the list of clubs.</summary>
sealed class OpenClubsCommand(SceneService scenes) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => scenes.Open(SceneNames.Clubs, addToHistory: false);
}

/// <summary>If the way back leads to the list of clubs, it opens on the tab where the player left it.</summary>
sealed class ClubProfileBackReducer(SceneService scenes) : IReducer<BackButtonAction>
{
    public AppState Reduce(AppState state, BackButtonAction action)
    {
        state.clubsSceneData.keepsTab |= scenes.Previous == SceneNames.Clubs;
        return state;
    }
}
