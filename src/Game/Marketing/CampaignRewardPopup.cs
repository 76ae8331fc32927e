namespace GinRummy.Game;

/// <summary>Shows what a campaign has brought. The player already owns it.</summary>
sealed class CampaignRewardPopup : PopupScreen<CampaignRewardView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, FillCampaignRewardsCommand>()
        .AddCommand<CampaignRewardsReceivedAction, FillCampaignRewardsCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>()
        .AddReducer<ClosePopupAction, CampaignRewardsReducer>();
}

partial class PopupNames { public const string CampaignReward = "Popup_FacebookItemGranting"; }

/// <summary>The player has followed the link of one or more campaigns, and has received these rewards.</summary>
sealed record CampaignRewardsReceivedAction(IEnumerable<string> campaigns, List<GoodsUpdate> rewards) : Action;

/// <summary>The player has seen the rewards, and goes on.</summary>
sealed record CampaignRewardsSeenAction(IReadOnlyCollection<GoodsUpdate> rewards) : Action;

partial struct AppState
{
    /// <summary>What campaigns have brought, until the player has been told.</summary>
    public List<GoodsUpdate>? prCampaignRewards;

    /// <summary>The campaigns that have brought something since the game was started.</summary>
    public HashSet<string>? sessionPRCampaigns;
}

sealed class CampaignRewardsReducer : IReducer<CampaignRewardsReceivedAction>, IReducer<ClosePopupAction>
{
    public AppState Reduce(AppState state, CampaignRewardsReceivedAction action) => state with
    {
        prCampaignRewards = [.. state.prCampaignRewards ?? [], .. action.rewards],
        sessionPRCampaigns = [.. state.sessionPRCampaigns ?? [], .. action.campaigns],
    };

    public AppState Reduce(AppState state, ClosePopupAction action) => state with { prCampaignRewards = null };
}

sealed class CampaignNews(IPopupService popups) : IHomeNews
{
    public HomeNewsOrder Place => HomeNewsOrder.Campaign;

    public void Show(AppState state)
    {
        if (state.prCampaignRewards != null) popups.Show(PopupNames.CampaignReward);
    }
}

/// <summary>The present comes while the player is at home. If they are just leaving, they see it when they come back.</summary>
sealed class ShowCampaignRewardsCommand(SceneObject canvas, IPopupService popups) : ICommand<CampaignRewardsReceivedAction>
{
    public void Execute(AppState state, CampaignRewardsReceivedAction action)
    {
        if (!canvas.IsLeft) popups.ShowSurely(PopupNames.CampaignReward);
    }
}

/// <summary>Now that the popup is gone, the presents fly to where they belong.</summary>
sealed class BringCampaignRewardsCommand(HomeView home, Earnings earnings, RewardPictures pictures) : ICommand<CampaignRewardsSeenAction>
{
    public void Execute(AppState state, CampaignRewardsSeenAction action) =>
        earnings.Bring(home.Table, action.rewards, pictures.Of).Forget();
}

sealed class CampaignRewardView
{
    const int PerLine = 3;

    readonly SceneObject lines;
    IReadOnlyCollection<GoodsUpdate> shown = [];

    public CampaignRewardView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog(470);
        panel.AddTitle("campaign.title");
        panel.AddBody("campaign.body");
        lines = panel.AddColumn();
        panel.AddButton("campaign.confirm").OnClick(() =>
        {
            popup.Close();
            events.Enqueue(new CampaignRewardsSeenAction(shown));
        });
        panel.AddCloseButton().OnClick(popup.Close);
    }

    public void Show(IReadOnlyCollection<GoodsUpdate> rewards, RewardPictures pictures, LocalizationService texts)
    {
        shown = rewards;
        lines.DestroyChildren();
        foreach (var some in rewards.Chunk(PerLine))
        {
            var line = lines.AddLine(4);
            line.Attach<FixedSize>().Height = 150;
            foreach (var good in some)
            {
                Describe(good.reward);
                var prize = pictures.Add(line, good.reward);
                if (texts.Say("prcampaign.item.label") is { Length: > 0 } name) prize.Amount.Text = name;
            }
        }
        // The other texts are about all of them together.
        Describe(rewards.Count == 1 ? rewards.First().reward : new());
        lines.PlaySound("reward");

        void Describe(Reward reward) => texts.SetLocaleData(
            (LocaleDataKeys.CampaignReward, reward.name), (LocaleDataKeys.CampaignRewardAmount, reward.amount));
    }
}

/// <summary>Shows all presents, including any that arrive while the popup is open.</summary>
sealed class FillCampaignRewardsCommand(CampaignRewardView view, RewardPictures pictures, LocalizationService texts) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => view.Show(state.prCampaignRewards ?? [], pictures, texts);
}

partial class LocaleDataKeys
{
    public const string CampaignReward = "prcampaignItemName", CampaignRewardAmount = "prcampaignItemAmount";
}
