namespace GinRummy.Game;

/// <summary>
/// What the makers of the game want to know about their players, the services that they tell, and their campaigns, which bring presents.
/// </summary>
static class MarketingInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<NoAdvertisingId>();
        bindings.Single<LeanplumService>();
        bindings.Single<AdjustService>();
        bindings.Single<FirebaseAnalyticsService>();
        bindings.Single<PerformanceService>();
        bindings.Single<RedeemCampaignProcess>();
        bindings.Single<CampaignNews>();
        bindings.Screen<CampaignRewardPopup>(PopupNames.CampaignReward);
        bindings.Link("action=campaign", link => new CampaignReferralDeeplinkAction(link.arguments));
        bindings.Map(app => app
            .AddCommand<CampaignReferralDeeplinkAction, HandleCampaignDeeplinkCommand>()
            .Add<CampaignRewardsReceivedAction, CampaignRewardsReducer, ForceCampaignHomeSceneCommand>()
            .AddCommand<NewRunTimeConfigAction, FacebookAppEvents>()
            .AddCommand<AppInstalledAction, FacebookAppEvents>()
            .AddCommand<AppStartedAction, FacebookAppEvents>()
            .AddCommand<AppStartedAction, StartMarketingCommand>()
            .AddCommand<AppStartedAction, ReportPerformanceCommand>()
            .AddCommand<EnterForegroundAction, ReportPerformanceCommand>()
            .AddCommand<EnterBackgroundAction, ReportPerformanceCommand>()
            .AddCommand<UserDataReadyAction, StartMarketingCommand>()
            .AddCommand<UpdateCurrentSceneAction, TrackMilestonesCommand>()
            .AddCommand<GameResultReadyAction, TrackMilestonesCommand>());
        bindings.MapHome(home => home
            .AddCommand<CampaignRewardsReceivedAction, ShowCampaignRewardsCommand>()
            .AddCommand<CampaignRewardsSeenAction, BringCampaignRewardsCommand>());
        bindings.Map<GameScene>(match => match.AddCommand<RequestResultSceneAction, TrackMilestonesCommand>());
        bindings.Map<FirstGameScene>(match => match.AddCommand<GameLayoffCompleteAction, TrackMilestonesCommand>());
    }
}

sealed class StartMarketingCommand(AdjustService advertisers, LeanplumService marketing)
    : ICommand<AppStartedAction>, ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, AppStartedAction action)
    {
        advertisers.Start();
        marketing.Start();
    }

    public void Execute(AppState state, UserDataReadyAction action)
    {
        if (state.userProfile?.serverUserId is { Length: > 0 } id) marketing.SetUserId(id);
    }
}

/// <summary>Reports the milestones that show whether players stay with the game.</summary>
sealed class TrackMilestonesCommand(
    AdjustService advertisers, FirebaseAnalyticsService analytics, PlayerStatisticsService statistics, Screens screens)
    : ICommand<UpdateCurrentSceneAction>, ICommand<GameResultReadyAction>, ICommand<RequestResultSceneAction>,
        ICommand<GameLayoffCompleteAction>
{
    public void Execute(AppState state, UpdateCurrentSceneAction action)
    {
        if (!screens.Is(action.scene, SceneKind.GamePlay)) return;
        advertisers.TrackGameStart();
        statistics.BeginMatch();
    }

    public void Execute(AppState state, RequestResultSceneAction action) => advertisers.TrackGameEnd();
    public void Execute(AppState state, GameLayoffCompleteAction action) => advertisers.TrackGameEnd();

    public void Execute(AppState state, GameResultReadyAction action)
    {
        var (before, now) = (state.previousUserXpData?.currentXpLevel ?? 0, state.currentUserXpData?.currentXpLevel ?? 0);
        if (before < 4 && now >= 4) advertisers.TrackReachedLevelFour();
        if (before < 7 && now >= 7) analytics.TrackLevel7Reached();
        var games = statistics.FinishMatch();
        if (games is 5 or 10 or 15) advertisers.TrackGamesFinished(games);
        if (games == 5) analytics.TrackGame5Played();
    }
}
