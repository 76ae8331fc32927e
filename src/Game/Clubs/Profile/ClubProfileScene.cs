namespace GinRummy.Game;

/// <summary>A club, the people in it, and what the player can do there.</summary>
sealed class ClubProfileScene : SceneScreen<ClubProfileView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, UpdateClubProfileCommand>()
        .AddCommand<LoadClubMembersAction, UpdateClubProfileCommand>()
        .AddCommand<ClubsChangedAction, UpdateClubProfileCommand>()
        .AddCommand<ClubRequestFailedAction, OpenClubsCommand>()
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
        bindings.AddTopBar(leadsBack: true);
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
sealed class UpdateClubProfileCommand(ClubProfileView view, ClubsService clubs, Dispatcher dispatcher, IEventStreamDispatcher events)
    : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        var id = ClubOf(state);
        if (!clubs.IsOwnClubId(id) && clubs.ViewedClub?.clubInfo!.clubId != id)
        {
            Load(id).Forget();
            return;
        }
        Show(state, id);
        // The clubs also change when somebody else does something. The player is still waiting for their own answer then.
        if (action is not ClubsChangedAction) view.Release();
    }

    string ClubOf(AppState state) => state.clubsSceneData.selectedClubProfileId ?? clubs.clubId ?? "";

    void Show(AppState state, string id) => view.Show(clubs.GetClubInfoData(id)!, clubs, state.userProfile?.serverUserId);

    async Task Load(string id)
    {
        view.Hold();
        try
        {
            var club = await clubs.ClubRequest(id);
            if (!IsWanted()) return;
            clubs.ViewedClub = club;
            Show(dispatcher.AppState, id);
            view.Release();
        }
        catch (ClubsException error)
        {
            if (IsWanted()) events.Enqueue(new ClubRequestFailedAction(error.Message));
        }

        // By now, a link may have led the player to another club.
        bool IsWanted() => !view.IsLeft && ClubOf(dispatcher.AppState) == id;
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
    public void Execute(AppState state, Action action)
    {
        // Whoever has joined or left a club may be looking at another one by now.
        var here = state.clubsSceneData.selectedClubProfileId;
        if (action is JoinPublicClubSuccessAction joined && joined.clubId != here
            || action is LeaveClubConfirmSuccessAction left && left.clubId != here) return;
        scenes.Open(SceneNames.Clubs, addToHistory: false);
    }
}

/// <summary>
/// If the way back leads to the list of clubs, it opens on the tab where the player left it. Without a network, the player stays here.
/// </summary>
sealed class ClubProfileBackReducer(SceneService scenes) : IReducer<BackButtonAction>
{
    public AppState Reduce(AppState state, BackButtonAction action)
    {
        state.clubsSceneData.keepsTab |= state.online && scenes.Previous == SceneNames.Clubs;
        return state;
    }
}
