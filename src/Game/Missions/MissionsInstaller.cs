namespace GinRummy.Game;

/// <summary>Small tasks for every day, and the weekly quest that they add to.</summary>
static class MissionsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<MissionService>();
        bindings.Single<MissionPictures>();
        bindings.Single<MissionBanner>();
        bindings.Single<MissionNews>();
        bindings.Push("missions", push =>
        {
            var status = push.Part("status");
            return new MissionProgressUpdatedAction(status.Text("missionId"), checked((int)status.Number("progress")));
        }, isType: true);
        bindings.Screen<MissionsScene>(SceneNames.Missions, SceneKind.OpensByName | SceneKind.HasBars);
        bindings.Screen<MissionInfoPopup>(PopupNames.MissionInfo);
        bindings.Screen<MissionsInfoPopup>(PopupNames.MissionsInfo);
        bindings.Screen<SwapMissionPopup>(PopupNames.SwapMission);
        bindings.Screen<QuestRewardsPopup>(PopupNames.QuestRewards);
        bindings.Single<MissionsShortcut>();
        bindings.Link("goto=missions", link => new GoToMissionsDeeplinkAction(link.arguments));
        bindings.Map(Map);
        bindings.MapHome(home => home
            .AddCommand<SceneReadyAction, SeeMissionsUnlockedCommand>()
            .AddCommand<MissionDataLoadedAction, UpdateHomeSceneCommand>()
            .AddCommand<MissionRewardCollectedAction, UpdateHomeSceneCommand>()
            .AddCommand<MissionProgressUpdatedAction, UpdateHomeSceneCommand>()
            .AddCommand<RefreshInboxAction, UpdateHomeSceneCommand>());
    }

    static void Map(DispatcherConfig app) => app
        .AddCommand<UserDataReadyAction, TakeMissionsCommand>()
        .AddCommand<GameResultReadyAction, TakeMissionsCommand>()
        .AddCommand<MissionTimerResetAction, FetchMissionsCommand>()
        .AddCommand<SubscriptionPopupClosedAction, FetchMissionsCommand>()
        .AddCommand<MissionProgressUpdatedAction, CountMissionProgressCommand>()
        .AddCommand<MissionDataLoadedAction, CountMissionProgressCommand>()
        .AddCommand<GoToMissionsDeeplinkAction, FollowMissionsLinkCommand>();
}

sealed class TakeMissionsCommand(MissionService missions) : ICommand<UserDataReadyAction>, ICommand<GameResultReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action) => missions.Initialize(action.userData);

    /// <summary>The match may have brought the player to the level that opens the missions.</summary>
    public void Execute(AppState state, GameResultReadyAction action)
    {
        if (action.gameResult.inbox.Exists(message => message.messageId == MissionMessages.Unlocked)) missions.Unlock();
        // Most progress has been pushed by now, but the server may count something without telling.
        if (state.HasMissions) missions.FetchMissions().Forget();
    }
}

sealed class FetchMissionsCommand(MissionService missions) : ICommand<MissionTimerResetAction>, ICommand<SubscriptionPopupClosedAction>
{
    public void Execute(AppState state, MissionTimerResetAction action) => missions.FetchMissions().Forget();

    /// <summary>Subscribers have more missions.</summary>
    public void Execute(AppState state, SubscriptionPopupClosedAction action)
    {
        if (action.subscriptionPurchased) missions.FetchMissions().Forget();
    }
}

/// <summary>What the server leaves in the player's inbox about missions.</summary>
static class MissionMessages
{
    public const string Unlocked = "xp:unlock:feature:missions", New = "mission:new:dailyreset";
}
