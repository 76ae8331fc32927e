namespace GinRummy.Game;

/// <summary>Presents that wait for the player at home: from a campaign, or for a friend who joined the game.</summary>
static class RewardsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<RewardPictures>();
        bindings.Single<CollectReferralRewardProcess>();
        bindings.Single<ReferralNews>();
        bindings.Single<CampaignNews>();
        bindings.Screen<ReferralRewardPopup>(PopupNames.CollectReferralReward);
        bindings.Screen<CampaignRewardPopup>(PopupNames.CampaignReward);
        bindings.Map(app => app
            .AddReducer<CampaignRewardsReceivedAction, CampaignRewardsReducer>()
            .AddReducer<CollectReferralRewardResponseAction, ReferralRewardReducer>());
        bindings.MapHome(home => home
            .AddCommand<CampaignRewardsReceivedAction, ShowCampaignRewardsCommand>()
            .AddCommand<CampaignRewardsSeenAction, BringCampaignRewardsCommand>());
    }
}
