namespace GinRummy.Game;

/// <summary>Boxes full of presents. Players get them for levels, seasons and much else.</summary>
static class BoxesInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<OpenSuitcaseProcess>();
        bindings.Screen<RewardBoxPopup>(PopupNames.RewardBox);
        bindings.Screen<RewardsInfoPopup>(PopupNames.RewardsInfo);
        bindings.Single<WaitingBoxesTile>();
        bindings.Link("action=collectchest", _ => new OpenBoxesAction(SuitcaseOrigin.Inbox));
        bindings.Map(app => app
            .Add<OpenBoxesAction, OpenBoxesReducer, OpenBoxesCommand>()
            .Add<RequestOpenSuitcaseAction, OpenSuitcaseReducer, OpenSuitcaseCommand>()
            .AddReducer<OpenSuitcaseProcessSuccessAction, OpenSuitcaseSuccessReducer>()
            .Add<BoxOpenedLateAction, KeepLateBoxReducer, ShowLateBoxCommand>()
            .AddReducer<SuitcaseOpeningTrackedAction, SuitcaseOpeningTrackedReducer>());
        bindings.MapHome(home => home
            .AddCommand<OpenSuitcaseProcessSuccessAction, UpdateHomeSceneCommand>()
            .AddCommand<InventoryItemBalanceChangedAction, UpdateHomeSceneCommand>());
    }
}

partial class LocaleDataKeys
{
    public const string RemainingSuitcases = "remainingSuitcases";
}
