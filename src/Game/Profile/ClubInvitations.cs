namespace GinRummy.Game;

/// <summary>The player wants somebody in his club.</summary>
sealed record SendClubInviteSuccessAction(string userId) : Action;

sealed record SendClubInviteFailedAction(string error, string userId) : Action;

/// <summary>Invites somebody to the player's club. Who has asked to join it is let in.</summary>
sealed class ClubInviteProcess(ClubsService clubs, IEventStreamDispatcher events)
{
    public async Task Execute(string userId)
    {
        string? error = null;
        try { await (clubs.HasOpponentPendingJoinRequest(userId) ? clubs.AcceptJoinRequest(clubs.clubId!, userId) : clubs.SendInvite(userId)); }
        catch (ClubsException refusal) { error = refusal.Message; }
        // Also after a refusal: there is something about the club that the game didn't know.
        try { await clubs.UpdateClubsRequest(); }
        catch (ClubsException failure) { error = failure.Message; }
        events.Enqueue(error == null ? new SendClubInviteSuccessAction(userId) : new SendClubInviteFailedAction(error, userId));
    }
}

/// <summary>Shows what somebody is to the player's club now.</summary>
sealed class FollowClubCommand(ProfileList list, ClubsService clubs, IEventStreamDispatcher events)
    : ICommand<SendClubInviteSuccessAction>, ICommand<SendClubInviteFailedAction>, ICommand<ClubMembershipChangedAction>, ICommand<ClubMembershipFailedAction>,
    ICommand<ClubsChangedAction>
{
    public void Execute(AppState state, SendClubInviteSuccessAction action) => Follow(state, action.userId);

    public void Execute(AppState state, SendClubInviteFailedAction action)
    {
        Follow(state, action.userId);
        events.Enqueue(new ShowGenericErrorAction(AppError.ClubInviteUserFailed));
    }

    public void Execute(AppState state, ClubsChangedAction action) => Follow(state, state.playerIdForProfile);
    public void Execute(AppState state, ClubMembershipChangedAction action) => Follow(state, action.userId);
    public void Execute(AppState state, ClubMembershipFailedAction action) => Follow(state, action.userId);

    void Follow(AppState state, string? userId)
    {
        if (userId == null || userId != state.playerIdForProfile) return;
        list.Update(card => card with
        {
            club = clubs.IsMember(userId) ? clubs.membership!.clubInfo : clubs.IsOwnClubId(card.club?.clubId) ? null : card.club,
            social = card.social! with { club = clubs.GetClubStatus(userId, state.lastLoadedProfileUserData?.clubs?.status), pending = null },
        });
    }
}
