namespace GinRummy.Game;

static class BonusesInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<ActivityBonusService>();
        bindings.Single<FreeChipsShortcut>();
        bindings.Single<ConsecutiveActivityBonusService>();
        bindings.Single<DailyBonusAtHome>();
        bindings.Single<DailyBonusShortcut>();
        bindings.Screen<DailyBonusScene>(SceneNames.DailyBonus, SceneKind.OpensByName);
        bindings.MapHome(home => home
            .AddCommand<DailyBonusArrivedAction, CountDailyBonusCommand>()
            .AddCommand<UserDataTakenAction, OfferDailyBonusCommand>()
            .AddCommand<ActivityBonusAvailableAction, UpdateHomeSceneCommand>()
            .AddCommand<ClaimedActivityBonusAction, ShowFreeChipsCommand>()
            .AddCommand<ClaimedActivityBonusAction, UpdateHomeSceneCommand>());
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddCommand<UserDataReadyAction, ActivityBonusCommand>()
        .AddCommand<GameResultReadyAction, ActivityBonusCommand>()
        .AddCommand<ClaimActivityBonusAction, ClaimActivityBonusCommand>()
        .AddCommand<RequestOpenSuitcaseAction, OpenFreeBoxCommand>()
        .AddCommand<UserDataReadyAction, ConsecutiveActivityBonusCommand>()
        .AddCommand<UpdateCurrentSceneAction, ConsecutiveActivityBonusCommand>();
}
