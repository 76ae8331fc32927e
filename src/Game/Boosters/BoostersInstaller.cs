namespace GinRummy.Game;

/// <summary>Boosters that players choose before a match, and the lesson on them.</summary>
static class BoostersInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<BoosterShelf>();
        bindings.Screen<BoosterLessonScene>(SceneNames.BoosterLesson, SceneKind.OpensByName);
        bindings.Link("goto=booster", _ => new OpenBoosterOnboardingDeeplinkAction());
        bindings.Lesson(Lessons.boosters, "BoosterXp", OnboardingFlag.BoosterOnboarding, new OpenBoosterOnboardingDeeplinkAction());
        bindings.Map<MatchingScene>(search => search
            .Add<SceneReadyAction, BoosterReducer, ShowBoostersCommand>()
            .Add<ContinueMatchingAction, BoosterReducer, ShowBoostersCommand>()
            .MapBoosters<ShowBoostersCommand>());
        bindings.Transient<BoostersInResult>();
        bindings.Map<ResultScene>(result => result
            .Add<SceneReadyAction, ResultBoostersReducer, ShowResultBoostersCommand>()
            .MapBoosters<ShowResultBoostersCommand>());
        bindings.Map(app => app
            .AddReducer<UserDataReadyAction, BoosterReducer>()
            .AddCommand<OpenBoosterOnboardingDeeplinkAction, OpenBoosterLessonCommand>());
    }

    /// <summary>For scenes where players choose boosters. TShow is the scene's command that shows them.</summary>
    public static DispatcherConfig MapBoosters<TShow>(this DispatcherConfig scene) where TShow : ICommand<Action> => scene
        .AddCommand<BoosterTriggeredAction, BoosterTriggeredCommand>()
        .Add<ActivateBoosterAction, BoosterReducer, TShow>()
        .Add<DeactivateBoosterAction, BoosterReducer, TShow>()
        .Add<ResetBoosterSelectionAction, BoosterReducer, TShow>()
        .AddCommand<InventoryItemBalanceChangedAction, TShow>()
        .AddCommand<PaymentDataReadyAction, TShow>()
        .Add<ActiveEffectsChangedAction, BoosterReducer, TShow>()
        .Add<SubscriptionExpiredAction, BoosterReducer, TShow>();
}
