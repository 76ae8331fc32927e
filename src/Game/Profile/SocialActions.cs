namespace GinRummy.Game;

/// <summary>What the player does about somebody whose profile is open, and how the card follows what the servers say of it.</summary>
static class SocialActions
{
    public static DispatcherConfig MapSocial(this DispatcherConfig config) => config
        .AddCommand<ProfileSocialButtonInteractionAction, HandleSocialInteractionCommand>()
        .MapRelations<FollowRelationCommand>()
        .AddCommand<BlockChallengesResponseAction, FollowChallengesCommand>()
        .AddCommand<UnblockChallengesResponseAction, FollowChallengesCommand>();
}

sealed class HandleSocialInteractionCommand(ProfileList list, IEventStreamDispatcher events) : ICommand<ProfileSocialButtonInteractionAction>
{
    public void Execute(AppState state, ProfileSocialButtonInteractionAction action)
    {
        if (state.lastLoadedProfileUserData is not { } player) return;
        var buddy = new BuddyUserProfile { userId = player.userId, profile = player.profile, publicInventory = player.publicInventory, xp = player.xp };
        Action wish = action.action switch
        {
            ProfileSocialAction.SendFriendRequest => new RequestOpponentAsFriendAction(buddy),
            ProfileSocialAction.CancelFriendRequest => new RevokeBuddyInvitationAction(buddy),
            ProfileSocialAction.AcceptFriendRequest => new AcceptBuddyInvitationAction(buddy.userId),
            ProfileSocialAction.DeclineFriendRequest => new RejectBuddyInvitationAction(buddy.userId),
            ProfileSocialAction.RemoveFriend => new RemoveBuddyRequestedAction(buddy),
            ProfileSocialAction.BlockChallenge => new BlockChallengesPopupAction(buddy),
            _ => new UnblockChallengesAction(buddy.userId),
        };
        // These two are questions first.
        if (wish is not (RemoveBuddyRequestedAction or BlockChallengesPopupAction)) list.Update(card => card with { social = card.social! with { pending = action.action } });
        events.Enqueue(wish);
    }
}

/// <summary>Whatever else is known of the two stays as it is.</summary>
sealed class FollowRelationCommand(ProfileList list) : ICommand<RelationAction>
{
    public void Execute(AppState state, RelationAction news)
    {
        if (news.userId != state.playerIdForProfile) return;
        list.Update(card => card with { social = card.social! with { buddyStatus = news.BuddyStatus ?? card.social.buddyStatus, pending = null } });
        if (news is { BuddyStatus: null } and not (RemoveBuddyResponseAction or OpponentAsFriendResponseAction { responseCode: InvitationResultCode.InvitationBlocked }))
            list.Object.Tell("friends.failed");
    }
}

sealed class FollowChallengesCommand(ProfileList list) : ICommand<BlockChallengesResponseAction>, ICommand<UnblockChallengesResponseAction>
{
    public void Execute(AppState state, BlockChallengesResponseAction action)
    {
        if (action.userId == state.playerIdForProfile) Show(isBlocked: action.result);
    }

    public void Execute(AppState state, UnblockChallengesResponseAction action)
    {
        if (action.userId != state.playerIdForProfile) return;
        Show(isBlocked: !action.result);
        if (!action.result) list.Object.Tell("friends.failed");
    }

    void Show(bool isBlocked) => list.Update(card => card with { social = card.social! with { isBlocked = isBlocked, pending = null } });
}
