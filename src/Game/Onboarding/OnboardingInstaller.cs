namespace GinRummy.Game;

static class OnboardingInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<OnboardingService>();
        bindings.Screen<HomeOnboardingScene>(SceneNames.HomeOnboarding, SceneKind.OpensByName | SceneKind.EndsStart | SceneKind.HasBars);
        bindings.Map(app => app
            .AddCommand<UserDataReadyAction, RememberOnboardingCommand>()
            .AddCommand<UpdateCurrentSceneAction, CountFirstRealGameCommand>());
        bindings.MapHome(home => home.AddCommand<SceneReadyAction, FinishOnboardingCommand>());
    }
}

sealed class RememberOnboardingCommand(OnboardingService onboarding) : ICommand<UserDataReadyAction>
{
    const string WelcomeBox = "box_init";

    public void Execute(AppState state, UserDataReadyAction action)
    {
        onboarding.SetData(action.configuration.onboarding_config, action.userData.onboardingFlags,
            isNewcomer: state.currentUserXpData is { IsExperienced: false });
        // The introduction promises newcomers to give back what they lose, and that goes for a player's very first match only.
        if (state.currentUserXpData is { IsExperienced: true }) onboarding.CheckForFirstFTUERealGameFinished();
        // If the welcome box is gone, it was opened just before the game was closed.
        if (onboarding.CurrentStep <= FTUESteps.TutorialFinished && state.inventory?.GetItem(WelcomeBox) is not { amount: > 0 })
            onboarding.SetFTUEWelcomeGiftReceived();
    }
}

/// <summary>Counts the first real match as played once the player has left the search for an opponent.</summary>
sealed class CountFirstRealGameCommand(OnboardingService onboarding) : ICommand<UpdateCurrentSceneAction>
{
    public void Execute(AppState state, UpdateCurrentSceneAction action)
    {
        if (state.previousScene == SceneNames.Matchmaking) onboarding.CheckForFirstFTUERealGameFinished();
    }
}

/// <summary>
/// Ends a new player's introduction when they get home. For those who have played while the server had switched it off, it counts as over,
/// too, so that it never begins.
/// </summary>
sealed class FinishOnboardingCommand(
    OnboardingService onboarding, LocalizationService texts, ITrackingService tracking, LeanplumService marketing,
    IEventStreamDispatcher events)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        var isNew = onboarding.IsFtueActive();
        if (isNew || state.currentUserXpData is { IsExperienced: true }) onboarding.SetFTUEFinished();
        if (!isNew) return;
        texts.SetLocaleData(LocaleDataKeys.PlayerName, texts.NameOf(state.userProfile?.name));
        // Other lessons may be due from now on.
        events.Enqueue(new BadgesChangedAction());
        tracking.Track("FTUE_Finish", 2, new() { ["FTUE_version"] = 5 });
        marketing.Track("FTUE_Finished", new() { ["ifa_tracking_status"] = PlatformUtil.GetIdfaStatus(state.advertisingId) });
    }
}
