namespace GinRummy.Game;

/// <summary>Presents that wait for the player at home: from a campaign, for a friend who joined the game, or left behind.</summary>
static class RewardsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<RewardPictures>();
        bindings.Single<CollectReferralRewardProcess>();
        bindings.Single<ReferralNews>();
        bindings.Single<CampaignNews>();
        bindings.Single<ForgottenRewards>();
        bindings.Screen<ReferralRewardPopup>(PopupNames.CollectReferralReward);
        bindings.Screen<CampaignRewardPopup>(PopupNames.CampaignReward);
        bindings.Screen<ForgottenRewardsPopup>(PopupNames.ForgottenRewards);
        bindings.Map(app => app
            .AddReducer<CampaignRewardsReceivedAction, CampaignRewardsReducer>()
            .AddReducer<CollectReferralRewardResponseAction, ReferralRewardReducer>());
        bindings.MapHome(home => home
            .AddCommand<CampaignRewardsReceivedAction, ShowCampaignRewardsCommand>()
            .AddCommand<CampaignRewardsSeenAction, BringCampaignRewardsCommand>()
            .AddCommand<RefreshInboxAction, OfferForgottenRewardsCommand>());
    }
}
