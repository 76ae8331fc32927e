namespace GinRummy.Game;

// These actions come once the clubs have been reloaded after the change, so that their listeners see the current state.
sealed record JoinPublicClubSuccessAction(string clubId) : Action;

sealed record AcceptInviteSuccessAction : Action;

sealed record LeaveClubConfirmSuccessAction(string clubId) : Action;

/// <summary>Somebody has asked to join a club, or was invited, let in, refused or removed.</summary>
/// <param name="userId">The other player it is about; null: the player themselves.</param>
sealed record ClubMembershipChangedAction(string? userId = null) : Action;

/// <summary>The server has refused a change.</summary>
/// <param name="error">Null: the server hasn't answered yet, and the player has been told so.</param>
/// <inheritdoc cref="ClubMembershipChangedAction"/>
sealed record ClubMembershipFailedAction(AppError? error, string? userId = null) : Action;

/// <summary>
/// Asks the server to change who belongs to which club. A result that comes after the player has stopped
/// waiting simply appears on the screens.
/// </summary>
sealed class ClubMembershipProcess(ClubsService clubs, AnswerTimeout timeout, LocalizationService texts, IEventStreamDispatcher events)
{
    public void Join(string clubId) => Execute(clubs.JoinPublicClub(clubId), new JoinPublicClubSuccessAction(clubId),
        code => Refuse(clubId, code switch
        {
            ClubsResultCode.ErrorClubFull => AppError.JoinPublicClubFull,
            ClubsResultCode.ErrorClubFullRequestsPending => AppError.JoinPublicClubFullPending,
            _ => AppError.JoinPublicClubFailed,
        }));

    public void AskToJoin(string clubId) => Execute(clubs.SendJoinRequest(clubId), new ClubMembershipChangedAction(),
        code => Refuse(clubId, code switch
        {
            ClubsResultCode.ErrorNoMoreSlotsAvailable => AppError.JoinClubRequestClubFull,
            ClubsResultCode.ErrorClubFullRequestsPending => AppError.JoinClubRequestClubFullPending,
            _ => AppError.JoinClubRequestFailed,
        }));

    public void Accept(string clubId, string userId) =>
        Execute(clubs.AcceptJoinRequest(clubId, userId), AppError.AcceptJoinRequestFailed, userId);
    public void Decline(string clubId, string userId) =>
        Execute(clubs.CancelJoinRequest(clubId, userId), AppError.CancelJoinRequestFailed, userId);
    public void CancelInvite(string userId) => Execute(clubs.CancelInvite(userId), AppError.CancelClubInviteFailed, userId);
    public void Remove(string userId) => Execute(clubs.KickMember(userId), AppError.KickMemberFailed, userId);
    public void Leave() =>
        Execute(clubs.Leave(), new LeaveClubConfirmSuccessAction(clubs.clubId!), _ => new(AppError.LeaveClubFailed));
    public void AcceptInvite(string clubId) => Execute(clubs.AcceptInvite(clubId), new AcceptInviteSuccessAction(),
        code => Refuse(clubId, code == ClubsResultCode.ErrorClubFull ? AppError.JoinPublicClubFull : AppError.ClubInboxAcceptInviteFailed));

    /// <summary>The player can't join a club. The text about it may name the club.</summary>
    public ClubMembershipFailedAction Refuse(string clubId, AppError error)
    {
        texts.SetLocaleData(LocaleDataKeys.ClubName, clubs.GetClubInfoData(clubId)?.name ?? clubs.GetNameOfInvitingClub(clubId));
        return new(error);
    }

    /// <summary>Invites somebody to the player's club. If they have already asked to join, they are let in.</summary>
    public void Invite(string userId) =>
        Execute(clubs.HasOpponentPendingJoinRequest(userId) ? clubs.AcceptJoinRequest(clubs.clubId!, userId) : clubs.SendInvite(userId),
            AppError.ClubInviteUserFailed, userId);

    void Execute(Task change, AppError error, string userId) =>
        Execute(change, new ClubMembershipChangedAction(userId), _ => new(error, userId));

    void Execute(Task change, Action success, Func<string, ClubMembershipFailedAction> failure) =>
        Follow(change, success, failure).Forget();

    async Task Follow(Task change, Action success, Func<string, ClubMembershipFailedAction> failure)
    {
        var outcome = success;
        try { await timeout.For(change); }
        catch (ClubsException error) { outcome = failure(error.Message); }
        catch (OperationCanceledException) { outcome = failure("") with { error = null }; }
        events.Enqueue(outcome);
    }
}

sealed class ClubMembershipFailedCommand(IEventStreamDispatcher events) : ICommand<ClubMembershipFailedAction>
{
    public void Execute(AppState state, ClubMembershipFailedAction action)
    {
        if (action.error is { } error) events.Enqueue(new ShowGenericErrorAction(error));
    }
}
