namespace GinRummy.Game;

static class BonusesInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<ActivityBonusService>();
        bindings.Single<FreeChipsShortcut>();
        bindings.Single<ConsecutiveActivityBonusService>();
        bindings.Single<DailyBonusAtHome>();
        bindings.Screen<DailyBonusScene>(SceneNames.DailyBonus, SceneKind.OpensByName | SceneKind.EndsStart);
        bindings.MapHome(home => home
            .AddCommand<DailyBonusArrivedAction, CountDailyBonusCommand>()
            .AddCommand<UserDataTakenAction, OfferDailyBonusCommand>()
            .AddCommand<ActivityBonusAvailableAction, UpdateHomeSceneCommand>()
            .AddCommand<ClaimedActivityBonusAction, ShowFreeChipsCommand>()
            .AddCommand<ClaimedActivityBonusAction, UpdateHomeSceneCommand>());
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .Add<UserDataReadyAction, ActivityBonusReducer, ActivityBonusCommand>()
        .Add<GameResultReadyAction, ActivityBonusReducer, ActivityBonusCommand>()
        .AddCommand<ClaimActivityBonusAction, ClaimActivityBonusCommand>()
        .AddCommand<UserDataReadyAction, ConsecutiveActivityBonusCommand>()
        .AddCommand<UpdateCurrentSceneAction, ConsecutiveActivityBonusCommand>();
}

sealed class ActivityBonusReducer : IReducer<UserDataReadyAction>, IReducer<GameResultReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        if (action.userData.activityBonusList is { } bonuses) state.activityBonuses = bonuses;
        else Log.Warn("UserData: No activityBonus");
        return state;
    }

    public AppState Reduce(AppState state, GameResultReadyAction action)
    {
        state.activityBonuses = action.gameResult.activityBonusList ?? state.activityBonuses;
        return state;
    }
}
