namespace GinRummy.Game;

// What came of it is told once the clubs have been read anew, so that whoever hears it finds them as they are now.
sealed record JoinPublicClubSuccessAction : Action;

sealed record AcceptInviteSuccessAction : Action;

sealed record LeaveClubConfirmSuccessAction : Action;

/// <summary>Somebody is asked, let in, refused or removed.</summary>
/// <param name="userId">Whom it is about; null: the player.</param>
sealed record ClubMembershipChangedAction(string? userId = null) : Action;

/// <summary>The server has refused a change, or there was no answer.</summary>
/// <inheritdoc cref="ClubMembershipChangedAction"/>
sealed record ClubMembershipFailedAction(AppError error, string? userId = null) : Action;

/// <summary>Has the server change who belongs to which club.</summary>
sealed class ClubMembershipProcess(ClubsService clubs, IEventStreamDispatcher events)
{
    public void Join(string clubId) => Execute(clubs.JoinPublicClub(clubId), new JoinPublicClubSuccessAction(), code => new(code switch
    {
        ClubsResultCode.ErrorClubFull => AppError.JoinPublicClubFull,
        ClubsResultCode.ErrorClubFullRequestsPending => AppError.JoinPublicClubFullPending,
        _ => AppError.JoinPublicClubFailed,
    }));

    public void AskToJoin(string clubId) => Execute(clubs.SendJoinRequest(clubId), new ClubMembershipChangedAction(), code => new(code switch
    {
        ClubsResultCode.ErrorNoMoreSlotsAvailable => AppError.JoinClubRequestClubFull,
        ClubsResultCode.ErrorClubFullRequestsPending => AppError.JoinClubRequestClubFullPending,
        _ => AppError.JoinClubRequestFailed,
    }));

    public void Accept(string clubId, string userId) => Execute(clubs.AcceptJoinRequest(clubId, userId), AppError.AcceptJoinRequestFailed, userId);
    public void Decline(string clubId, string userId) => Execute(clubs.CancelJoinRequest(clubId, userId), AppError.CancelJoinRequestFailed, userId);
    public void CancelInvite(string userId) => Execute(clubs.CancelInvite(userId), AppError.CancelClubInviteFailed, userId);
    public void Remove(string userId) => Execute(clubs.KickMember(userId), AppError.KickMemberFailed, userId);
    public void Leave() => Execute(clubs.Leave(), new LeaveClubConfirmSuccessAction(), _ => new(AppError.LeaveClubFailed));

    /// <summary>Whoever is in another club leaves it first.</summary>
    public void AcceptInvite(string clubId) => Execute(MoveTo(clubId), new AcceptInviteSuccessAction(), _ => new(AppError.ClubInboxAcceptInviteFailed));

    async Task MoveTo(string clubId)
    {
        if (clubs.HasMembership) await clubs.Leave();
        await clubs.AcceptInvite(clubId);
    }

    void Execute(Task change, AppError error, string userId) => Execute(change, new ClubMembershipChangedAction(userId), _ => new(error, userId));

    void Execute(Task change, Action success, Func<string, ClubMembershipFailedAction> failure) => Follow(change, success, failure).Forget();

    async Task Follow(Task change, Action success, Func<string, ClubMembershipFailedAction> failure)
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

sealed class ClubMembershipFailedCommand(IEventStreamDispatcher events) : ICommand<ClubMembershipFailedAction>
{
    public void Execute(AppState state, ClubMembershipFailedAction action) => events.Enqueue(new ShowGenericErrorAction(action.error));
}
