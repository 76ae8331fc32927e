namespace GinRummy.Game;

/// <summary>What the player can do with the player whose profile is open, and how the card follows the servers' answers.</summary>
static class SocialActions
{
    public static DispatcherConfig MapSocial(this DispatcherConfig config) => config
        .AddCommand<ProfileSocialButtonInteractionAction, HandleSocialInteractionCommand>()
        .MapRelations<FollowRelationCommand>()
        .AddCommand<BlockChallengesResponseAction, FollowChallengesCommand>()
        .AddCommand<UnblockChallengesResponseAction, FollowChallengesCommand>()
        .AddCommand<ClubsChangedAction, FollowClubCommand>()
        .AddCommand<ClubMembershipChangedAction, FollowClubCommand>()
        .AddCommand<ClubMembershipFailedAction, FollowClubCommand>();
}

sealed class HandleSocialInteractionCommand(ProfileList list, ClubMembershipProcess membership, IEventStreamDispatcher events)
    : ICommand<ProfileSocialButtonInteractionAction>
{
    public void Execute(AppState state, ProfileSocialButtonInteractionAction action)
    {
        if (state.lastLoadedProfileUserData is not { } player) return;
        // These three ask first whether the player is sure, so nothing is on its way to the server yet.
        if (action.action
            is not (ProfileSocialAction.RemoveFriend or ProfileSocialAction.BlockChallenge or ProfileSocialAction.RemoveClubMember))
            list.Update(card => card with { social = card.social! with { pending = action.action } });
        switch (action.action)
        {
            case ProfileSocialAction.SendFriendRequest: events.Enqueue(new RequestOpponentAsFriendAction(player)); break;
            case ProfileSocialAction.CancelFriendRequest: events.Enqueue(new RevokeBuddyInvitationAction(player)); break;
            case ProfileSocialAction.AcceptFriendRequest: events.Enqueue(new AcceptBuddyInvitationAction(player.userId)); break;
            case ProfileSocialAction.DeclineFriendRequest: events.Enqueue(new RejectBuddyInvitationAction(player.userId)); break;
            case ProfileSocialAction.RemoveFriend: events.Enqueue(new RemoveBuddyRequestedAction(player)); break;
            case ProfileSocialAction.BlockChallenge: events.Enqueue(new BlockChallengesPopupAction(player)); break;
            case ProfileSocialAction.AllowChallenge: events.Enqueue(new UnblockChallengesAction(player.userId)); break;
            case ProfileSocialAction.InviteClub: membership.Invite(player.userId); break;
            case ProfileSocialAction.CancelInviteClub: membership.CancelInvite(player.userId); break;
            case ProfileSocialAction.RemoveClubMember: events.Enqueue(new KickMemberClickedAction(player.userId)); break;
        }
    }
}

/// <summary>Shows on the profile's card when that player becomes a friend, is invited or is no longer a friend.</summary>
sealed class FollowRelationCommand(ProfileList list) : ICommand<RelationAction>
{
    public void Execute(AppState state, RelationAction news)
    {
        if (news.userId != state.playerIdForProfile) return;
        list.Update(card => card with
        {
            social = card.social! with { buddyStatus = news.BuddyStatus ?? card.social.buddyStatus, pending = null },
        });
    }
}

sealed class FollowChallengesCommand(ProfileList list) : ICommand<BlockChallengesResponseAction>, ICommand<UnblockChallengesResponseAction>
{
    public void Execute(AppState state, BlockChallengesResponseAction action)
    {
        if (action.userId == state.playerIdForProfile) Show(isBlocked: action.result == true);
    }

    public void Execute(AppState state, UnblockChallengesResponseAction action)
    {
        if (action.userId == state.playerIdForProfile) Show(isBlocked: action.result != true);
    }

    void Show(bool isBlocked) => list.Update(card => card with { social = card.social! with { isBlocked = isBlocked, pending = null } });
}
