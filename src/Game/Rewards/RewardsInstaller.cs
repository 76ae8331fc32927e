namespace GinRummy.Game;

/// <summary>Presents that wait for the player at home: from a campaign, or for a friend who came.</summary>
static class RewardsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<CollectReferralRewardProcess>();
        bindings.Single<ReferralNews>();
        bindings.Single<CampaignNews>();
        bindings.Screen<ReferralRewardPopup>(PopupNames.CollectReferralReward);
        bindings.Screen<CampaignRewardPopup>(PopupNames.CampaignReward);
        bindings.Map(app => app.AddReducer<CampaignRewardsReceivedAction, CampaignRewardsReducer>());
        bindings.MapHome(home => home.AddCommand<CampaignRewardsReceivedAction, ShowCampaignRewardsCommand>());
    }
}

static class RewardWords
{
    /// <summary>The picture and the words for so many of something.</summary>
    public static Prize AddReward(this SceneObject parent, Reward reward, LocalizationService texts) => parent.AddPrize(
        reward.name switch
        {
            CurrencyType.Chips => "Reward_Chips",
            CurrencyType.Gems => "Reward_Gems",
            _ when SuitcaseUtil.IsSuitcase(reward.name) => SuitcaseUtil.GetMediumIconUrl(reward.name),
            _ when reward.name.EndsWith("_boost", StringComparison.Ordinal) => "Reward_Boosters",
            _ when reward.name.StartsWith("cardback", StringComparison.Ordinal) => "Reward_Cards",
            _ => "Reward_Bundle",
        },
        reward.amount > 1 ? texts.LocalizeNumber(reward.amount)
        : SuitcaseUtil.IsSuitcase(reward.name) ? "result.reward." + SuitcaseUtil.GetSuitcaseTierPrefix(reward.name) : "inventory.tile.name." + reward.name).Size(130, 150);
}
