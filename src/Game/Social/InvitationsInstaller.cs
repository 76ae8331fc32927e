namespace GinRummy.Game;

/// <summary>
/// How players spread the word about the game: with their own link, which brings them presents, and by rating it in the store.
/// </summary>
static class InvitationsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<RetrieveReferralLinkProcess>();
        bindings.Single<InvitationPage>();
        bindings.Single<CollectReferralRewardProcess>();
        bindings.Single<ReferralNews>();
        bindings.Screen<InviteFriendsPopup>(PopupNames.InviteFriends);
        bindings.Screen<ReferralRewardPopup>(PopupNames.CollectReferralReward);
        bindings.Screen<RatingPopup>(PopupNames.Rating);
        bindings.Link("open=referral", _ => new InviteFriendsAction(asksFirst: true));
        bindings.Link("action=referralshare",
            link => link.isFromOutside ? new InviteFriendsAction(asksFirst: true) : new ReferralShareDeeplinkAction());
        // Newcomers may close the game before they first get home.
        bindings.Link("action=referral", link => new BefriendUserDeeplinkAction(link.arguments), [.. LinkScenes.All, SceneNames.Boot]);
        bindings.Link("goto=ratingFlow", _ => new RatingFlowStartDeeplinkAction());
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddCommand<InviteFriendsAction, InviteFriendsCommand>()
        .AddCommand<ReferralShareDeeplinkAction, InviteFriendsCommand>()
        .AddCommand<ReferralLinkReceivedAction, ShareReferralLinkCommand>()
        .AddCommand<ReferralLinkRetrievalFailedAction, ShareReferralLinkCommand>()
        .AddCommand<BefriendUserDeeplinkAction, BefriendUserDeeplinkCommand>()
        .AddReducer<CollectReferralRewardResponseAction, ReferralRewardReducer>()
        .AddCommand<RatingFlowStartDeeplinkAction, StartRatingFlowCommand>();
}
