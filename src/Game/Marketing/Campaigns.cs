namespace GinRummy.Game;

/// <summary>
/// The player has followed a campaign's link, which may bring a present. "campaign" names one or more, with commas between them.
/// </summary>
sealed record CampaignReferralDeeplinkAction(Dictionary<string, string> arguments) : Action;

sealed class HandleCampaignDeeplinkCommand(RedeemCampaignProcess process) : ICommand<CampaignReferralDeeplinkAction>
{
    public void Execute(AppState state, CampaignReferralDeeplinkAction action)
    {
        if (action.arguments.GetValueOrDefault("campaign") is { Length: > 0 } campaign
            && state.sessionPRCampaigns?.Contains(campaign) != true)
            process.Execute(campaign).Forget();
    }
}

/// <summary>Asks the server for a campaign's presents. Only the server knows the campaigns, and who has already had a present.</summary>
sealed class RedeemCampaignProcess(Mutations mutations, IEventStreamDispatcher events)
{
    static readonly Mutation<List<LandingReward>> Mutation = $$"""
        mutation($actions:[String]) {grantLandingRewards(actions:$actions)
        {actionName status shopGoodUpdate {changeAmount item {name amount} } } }
        """;

    /// <param name="campaign">One or more, with commas between them.</param>
    public Task Execute(string campaign) => mutations.Once($"campaign {campaign}", async () =>
    {
        try
        {
            var rewards = await mutations.Ask(Mutation, new { actions = campaign.Split(',') }, name: "RedeemCampaign");
            var valid = rewards.FindAll(reward => reward is { status: "VALID", shopGoodUpdate: not null });
            if (valid.Count > 0)
                events.Enqueue(new CampaignRewardsReceivedAction(
                    valid.Select(reward => reward.actionName), valid.ConvertAll(reward => reward.shopGoodUpdate!)));
        }
        catch (ResponseException) { }
    });

    sealed record LandingReward(string actionName = "", string? status = null, GoodsUpdate? shopGoodUpdate = null);
}

/// <summary>Leads the player home, where presents are shown, unless they are in the middle of something.</summary>
sealed class ForceCampaignHomeSceneCommand(SceneService scenes, IPopupService popups) : ICommand<CampaignRewardsReceivedAction>
{
    public void Execute(AppState state, CampaignRewardsReceivedAction action)
    {
        if (state.currentScene != SceneNames.Home && !popups.IsAnyVisible && LinkScenes.All.Contains(state.currentScene))
            scenes.Open(SceneNames.Home, addToHistory: false);
    }
}
