namespace GinRummy.Game;

/// <summary>Keeps an open profile up to date about whether that player belongs to the player's own club, or is invited.</summary>
sealed class FollowClubCommand(ProfileList list, ClubsService clubs)
    : ICommand<ClubMembershipChangedAction>, ICommand<ClubMembershipFailedAction>, ICommand<ClubsChangedAction>
{
    public void Execute(AppState state, ClubsChangedAction action) => Follow(state, state.playerIdForProfile);
    public void Execute(AppState state, ClubMembershipChangedAction action) => Follow(state, action.userId);
    public void Execute(AppState state, ClubMembershipFailedAction action) => Follow(state, action.userId);

    void Follow(AppState state, string? userId)
    {
        if (userId == null || userId != state.playerIdForProfile) return;
        list.Update(card => card with
        {
            club = clubs.IsMember(userId) ? clubs.membership!.clubInfo : clubs.IsOwnClubId(card.club?.clubId) ? null : card.club,
            social =
                card.social! with { club = clubs.GetClubStatus(userId, state.lastLoadedProfileUserData?.clubs?.status), pending = null },
        });
    }
}
