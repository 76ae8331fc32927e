using System.Text.Json;

namespace GinRummy.Game;

/// <summary>Friends, and matches with them.</summary>
static class SocialInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<SocialBadge>();
        bindings.Single<FriendsShortcut>();
        bindings.Push("buddy_invitation_accepted", push => new BuddyInvitationAcceptedAction(push.Text("userId")));
        bindings.Push("buddy_invitation_request", push => new BuddyInvitationReceivedAction(push.Text("userId")));
        bindings.Push("buddy_invitation_revoked", push => new BuddyInvitationRevokedNotificationAction(push.Text("userId")));
        bindings.Push("challenge", push => new ChallengeInvitationReceivedAction(new()
        {
            challengeId = push.Text("challengeId"),
            challengerId = push.Text("invitingId"),
            stake = push.Text("stake"),
            winnings = push.Text("winnings"),
            gameVariant = new(push.Text("gameVariant")),
            endpoint = push.Text("endpoint"),
        }));
        bindings.Push("challengeAborted", push => new ChallengeInvitationAbortedReceivedAction(push.Text("challengeId")));
        bindings.Push("status", push => new OnlineStatusUpdateReceivedAction(push.All.ToDictionary(
            user => user.Key, user => user.Value?.GetValueKind() == JsonValueKind.String ? user.Value.ToString() : null)));
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app.AddReducer<UserDataReadyAction, SocialReducer>();
}

sealed class SocialReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        var (userData, configuration) = (action.userData, action.configuration);
        state.referral = userData.referral ?? new();
        state.receivedInvitations = userData.buddyInvitations?.receivedInvitations ?? [];
        state.appRating = userData.appRating;
        state.friendRequestBatchSize = configuration.social_config is { friendRequestBatchSize: not 0 and var size } ? size : SocialConfig.DefaultBatchSize;
        state.challengeData.challengeConfig = configuration.lobby_direct_challenge_configuration ?? state.challengeData.challengeConfig;
        return state;
    }
}

partial class SceneNames
{
    public const string Social = "Social";
}
