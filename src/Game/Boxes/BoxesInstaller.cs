namespace GinRummy.Game;

/// <summary>Boxes full of presents. Players get them for levels, seasons and much else.</summary>
static class BoxesInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<OpenSuitcaseProcess>();
        bindings.Screen<RewardBoxPopup>(PopupNames.RewardBox);
        bindings.Screen<RewardsInfoPopup>(PopupNames.RewardsInfo);
        bindings.Screen<BoxInfoPopup>(PopupNames.BoxInfo);
        bindings.Single<WaitingBoxesTile>();
        bindings.Single<WaitingBoxesLetter>();
        bindings.Link("action=collectchest", _ => new OpenBoxesAction(SuitcaseOrigin.Inbox));
        bindings.Map(app => app
            .Add<OpenBoxesAction, OpenBoxesReducer, OpenBoxesCommand>()
            .Add<RequestOpenSuitcaseAction, OpenSuitcaseReducer, OpenSuitcaseCommand>()
            .AddReducer<OpenSuitcaseProcessSuccessAction, OpenSuitcaseSuccessReducer>()
            .Add<BoxInfoRequestedAction, BoxInfoReducer, OpenBoxInfoCommand>()
            .AddCommand<LeagueSeasonEndPopupFlowEndedAction, ReportOpenedBoxCommand>()
            .AddReducer<SuitcaseOpeningTrackedAction, SuitcaseOpeningTrackedReducer>()
            .AddCommand<InventoryItemBalanceChangedAction, UpdateBoxesLetterCommand>()
            // Texts may count the free box among those that wait.
            .AddCommand<ActivityBonusAvailableAction, UpdateOwnLettersCommand>()
            .AddCommand<AllRewardsClaimedAction, RemindOfBoxesCommand>()
            .AddCommand<CloseRewardBoxPopupAction, RemindOfBoxesCommand>()
            .Add<UserDataReadyAction, BoxContentsReducer, DescribeBoxesCommand>()
            .Add<GameResultReadyAction, BoxContentsReducer, DescribeBoxesCommand>()
            .Add<LeagueDataReadyAction, BoxContentsReducer, DescribeBoxesCommand>());
        bindings.MapHome(home => home
            .AddCommand<SceneReadyAction, RemindOfBoxesCommand>()
            .AddCommand<BoxAllRewardsShownAction, UpdateHomeSceneCommand>()
            .AddCommand<InventoryItemBalanceChangedAction, UpdateHomeSceneCommand>());
    }
}

partial class LocaleDataKeys
{
    public const string
        SuitcaseRewardMin = "{0}.reward.{1}.min",
        SuitcaseRewardMax = "{0}.reward.{1}.max",
        PendingSuitcaseAmount = "pendingSuitcaseAmount",
        RemainingSuitcases = "remainingSuitcases",
        BoxesWithFree = "totalPendingSuitcaseAmount",
        BoxGoods = "rewardBox.animation.rewards.amount",
        BoxGoodAmount = "rewardItemAmount";
}
