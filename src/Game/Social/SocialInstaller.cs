using System.Text.Json;

namespace GinRummy.Game;

/// <summary>Friends, and matches with them.</summary>
static class SocialInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<SocialBadge>();
        bindings.Single<FriendsShortcut>();
        bindings.Single<FriendBanner>();
        bindings.Single<SocialNotificationService>();
        bindings.Single<RequestBuddyProfileProcess>();
        bindings.Single<WatchFriendsProcess>();
        bindings.BottomBarItem("social", SceneNames.Social);
        bindings.Screen<SocialScene>(SceneNames.Social, SceneKind.OpensByName | SceneKind.HasBars);
        bindings.Screen<SocialInfoPopup>(PopupNames.SocialInfo);
        bindings.Screen<ChallengeScene>(SceneNames.Challenges, SceneKind.HasBars);
        bindings.Screen<ChallengeIntroductionPopup>(PopupNames.ChallengeIntroduction);
        bindings.Screen<RemoveBuddyPopup>(PopupNames.RemoveBuddy);
        bindings.Screen<BlockChallengesPopup>(PopupNames.BlockChallenges);
        bindings.Link("goto=social", _ => new GotoSocialDeeplinkAction(), LinkScenes.Usual);
        InvitationsInstaller.Install(bindings);
        InstallPushes(bindings);
        bindings.Map(MapRelations);
        bindings.Map(MapChallenges);
        bindings.MapHome(home => home.MapRelations<UpdateHomeSceneCommand>());
    }

    static void InstallPushes(Bindings bindings)
    {
        bindings.Push("buddy_invitation_accepted", push => new BuddyInvitationAcceptedAction(push.Text("userId")));
        bindings.Push("buddy_invitation_request", push => new BuddyInvitationReceivedAction(push.Text("userId")));
        bindings.Push("buddy_invitation_revoked", push => new BuddyInvitationRevokedNotificationAction(push.Text("userId") ?? ""));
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
    }

    static void MapRelations(DispatcherConfig app) => app
        .AddReducer<UserDataReadyAction, SocialReducer>()
        .AddCommand<GotoSocialDeeplinkAction, GotoSocialDeeplinkCommand>()
        .AddCommand<RequestOpponentAsFriendAction, ChangeRelationCommand>()
        .AddCommand<RevokeBuddyInvitationAction, ChangeRelationCommand>()
        .AddCommand<AcceptBuddyInvitationAction, ChangeRelationCommand>()
        .AddCommand<RejectBuddyInvitationAction, ChangeRelationCommand>()
        .AddCommand<RemoveBuddyAction, ChangeRelationCommand>()
        .AddCommand<BlockChallengesAction, BlockChallengesCommand>()
        .AddCommand<UnblockChallengesAction, BlockChallengesCommand>()
        .Add<RemoveBuddyRequestedAction, BuddyInQuestionReducer, ShowBuddyQuestionCommand>()
        .Add<BlockChallengesPopupAction, BuddyInQuestionReducer, ShowBuddyQuestionCommand>()

        .AddCommand<BuddyInvitationReceivedAction, BuddyNotificationReceivedCommand>()
        .AddCommand<BuddyInvitationAcceptedAction, BuddyNotificationReceivedCommand>()
        .AddReducer<SocialBuddyInvitationReceivedAction, InvitationsReducer>()
        .AddReducer<SocialBuddyInvitationAcceptedAction, InvitationsReducer>()
        .AddReducer<BuddyInvitationRevokedNotificationAction, InvitationsReducer>()
        .AddReducer<AcceptBuddyInvitationResponseAction, InvitationsReducer>()
        .AddReducer<RejectBuddyInvitationResponseAction, InvitationsReducer>()
        .MapRelations<FollowInvitationsCommand>()
        .AddCommand<ShowBuddyInvitationSentAction, ShowBuddyNewsCommand>()
        .AddCommand<ShowBuddyInvitationRevokedAction, ShowBuddyNewsCommand>()
        .AddCommand<SocialBuddyInvitationReceivedAction, ShowBuddyNewsCommand>()
        .AddCommand<SocialBuddyInvitationAcceptedAction, ShowBuddyNewsCommand>()
        .AddCommand<ClearNotificationsAction, ClearNotificationsCommand>();

    static void MapChallenges(DispatcherConfig app) => app
        .Add<ShowChallengeAction, ShowChallengeReducer, ShowChallengeSceneCommand>()
        .AddReducer<LobbyDirectChallengeCreatedAction, LobbyDirectChallengeCreatedReducer>()
        .AddCommand<ChallengeInvitationReceivedAction, ShowChallengeInvitationCommand>()
        .AddCommand<ChallengeInvitationAbortedReceivedAction, ShowChallengeInvitationCommand>()
        .AddCommand<SocialNotificationAcceptedAction, AnswerBannerCommand>()
        .AddCommand<SocialNotificationRejectedAction, AnswerBannerCommand>()
        .Add<ChallengeAcceptedAction, JoinChallengeReducer, JoinChallengeCommand>()
        .AddCommand<ChallengeRejectTriggeredAction, JoinChallengeCommand>()
        .AddCommand<UpdateCurrentSceneAction, StopStatusUpdatesCommand>();
}

sealed class SocialReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        var (userData, configuration) = (action.userData, action.configuration);
        state.referral = userData.referral ?? new();
        state.receivedInvitations = userData.buddyInvitations?.receivedInvitations ?? [];
        state.appRating = userData.appRating;
        state.friendRequestBatchSize = configuration.social_config is { friendRequestBatchSize: not 0 and var size }
            ? size : SocialConfig.DefaultBatchSize;
        state.challengeConfig = configuration.lobby_direct_challenge_configuration ?? state.challengeConfig;
        return state;
    }
}
