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
        bindings.Link("action=collectchest", _ => new OpenBoxesAction(SuitcaseOrigin.Inbox));
        bindings.Map(app => app
            .Add<OpenBoxesAction, OpenBoxesReducer, OpenBoxesCommand>()
            .Add<RequestOpenSuitcaseAction, OpenSuitcaseReducer, OpenSuitcaseCommand>()
            .AddReducer<OpenSuitcaseProcessSuccessAction, OpenSuitcaseSuccessReducer>()
            .Add<BoxInfoRequestedAction, BoxInfoReducer, OpenBoxInfoCommand>()
            .AddCommand<BoxOpenedLateAction, ShowLateBoxCommand>()
            .AddCommand<LeagueSeasonEndPopupFlowEndedAction, ReportOpenedBoxCommand>()
            .AddReducer<SuitcaseOpeningTrackedAction, SuitcaseOpeningTrackedReducer>()
            .AddCommand<UserDataReadyAction, DescribeBoxesCommand>()
            .AddCommand<GameResultReadyAction, DescribeBoxesCommand>()
            .AddCommand<LeagueDataReadyAction, DescribeBoxesCommand>());
        bindings.MapHome(home => home
            .AddCommand<BoxAllRewardsShownAction, UpdateHomeSceneCommand>()
            .AddCommand<InventoryItemBalanceChangedAction, UpdateHomeSceneCommand>());
    }
}

/// <summary>Lets texts say what is in the player's boxes. A new level or division makes them richer.</summary>
sealed class DescribeBoxesCommand(LocalizationService texts) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => SuitcaseUtil.UpdateSuitcaseRewardValues(texts, state.rewardsInfo ?? []);
}

partial class LocaleDataKeys
{
    public const string
        RemainingSuitcases = "remainingSuitcases",
        BoxesWithFree = "totalPendingSuitcaseAmount",
        BoxGoods = "rewardBox.animation.rewards.amount",
        BoxGoodAmount = "rewardItemAmount";
}
