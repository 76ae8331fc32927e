namespace GinRummy.Game;

// What came of it is told once the clubs have been read anew, so that whoever hears it finds them as they are now.
sealed record JoinPublicClubSuccessAction : Action;

sealed record JoinPublicClubFailedAction(string errorCode) : Action;

sealed record JoinClubRequestSuccessAction : Action;

sealed record JoinClubRequestFailedAction(string errorCode) : Action;

sealed record DeclineJoinRequestSuccessAction : Action;

sealed record DeclineJoinRequestFailedAction(string errorCode) : Action;

sealed record AcceptJoinRequestSuccessAction : Action;

sealed record AcceptJoinRequestFailedAction(string errorCode) : Action;

sealed record AcceptInviteSuccessAction : Action;

sealed record AcceptInviteFailedAction(string errorCode) : Action;

sealed record CancelClubInviteSuccessAction(string userId) : Action;

sealed record CancelClubInviteFailedAction(string error, string userId) : Action;

sealed record KickMemberSuccessAction(string userId) : Action;

sealed record KickMemberFailedAction(string userId, string errorCode) : Action;

sealed record LeaveClubConfirmSuccessAction : Action;

sealed record LeaveClubConfirmFailedAction : Action;

/// <summary>Has the server change who belongs to which club.</summary>
sealed class ClubMembershipProcess(ClubsService clubs, IEventStreamDispatcher events)
{
    public void Join(string clubId) => Execute(clubs.JoinPublicClub(clubId), new JoinPublicClubSuccessAction(), code => new JoinPublicClubFailedAction(code)).Forget();

    public void AskToJoin(string clubId) => Execute(clubs.SendJoinRequest(clubId), new JoinClubRequestSuccessAction(), code => new JoinClubRequestFailedAction(code)).Forget();

    public void Decline(string clubId, string userId) =>
        Execute(clubs.CancelJoinRequest(clubId, userId), new DeclineJoinRequestSuccessAction(), code => new DeclineJoinRequestFailedAction(code)).Forget();

    public void Accept(string clubId, string userId) =>
        Execute(clubs.AcceptJoinRequest(clubId, userId), new AcceptJoinRequestSuccessAction(), code => new AcceptJoinRequestFailedAction(code)).Forget();

    /// <summary>Whoever is in another club leaves it first.</summary>
    public void AcceptInvite(string clubId) => Execute(MoveTo(clubId), new AcceptInviteSuccessAction(), code => new AcceptInviteFailedAction(code)).Forget();

    async Task MoveTo(string clubId)
    {
        if (clubs.HasMembership) await clubs.Leave();
        await clubs.AcceptInvite(clubId);
    }

    public void CancelInvite(string userId) =>
        Execute(clubs.CancelInvite(userId), new CancelClubInviteSuccessAction(userId), code => new CancelClubInviteFailedAction(code, userId)).Forget();

    public void Remove(string userId) => Execute(clubs.KickMember(userId), new KickMemberSuccessAction(userId), code => new KickMemberFailedAction(userId, code)).Forget();

    public void Leave() => Execute(clubs.Leave(), new LeaveClubConfirmSuccessAction(), _ => new LeaveClubConfirmFailedAction()).Forget();

    async Task Execute(Task change, Action success, Func<string, Action> failure)
    {
        try { await change; }
        catch (ClubsException error)
        {
            events.Enqueue(failure(error.Message));
            // What the player has seen of the clubs may not be true any more.
            await clubs.Refresh();
            return;
        }
        await clubs.Refresh();
        events.Enqueue(success);
    }
}

/// <summary>Tells the player that nothing has changed, and why if that is known.</summary>
sealed class ClubMembershipFailedCommand(IEventStreamDispatcher events) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => events.Enqueue(new ShowGenericErrorAction(action switch
    {
        JoinPublicClubFailedAction { errorCode: ClubsResultCode.ErrorClubFullRequestsPending } => AppError.JoinPublicClubFullPending,
        JoinPublicClubFailedAction { errorCode: ClubsResultCode.ErrorClubFull } => AppError.JoinPublicClubFull,
        JoinClubRequestFailedAction { errorCode: ClubsResultCode.ErrorClubFullRequestsPending } => AppError.JoinClubRequestClubFullPending,
        JoinClubRequestFailedAction { errorCode: ClubsResultCode.ErrorNoMoreSlotsAvailable } => AppError.JoinClubRequestClubFull,
        JoinClubRequestFailedAction => AppError.JoinClubRequestFailed,
        DeclineJoinRequestFailedAction => AppError.CancelJoinRequestFailed,
        AcceptInviteFailedAction => AppError.ClubInboxAcceptInviteFailed,
        AcceptJoinRequestFailedAction => AppError.AcceptJoinRequestFailed,
        CancelClubInviteFailedAction => AppError.CancelClubInviteFailed,
        KickMemberFailedAction => AppError.KickMemberFailed,
        LeaveClubConfirmFailedAction => AppError.LeaveClubFailed,
        _ => AppError.JoinPublicClubFailed,
    }));
}
