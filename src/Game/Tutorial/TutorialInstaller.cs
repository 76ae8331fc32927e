namespace GinRummy.Game;

/// <summary>The first game, which teaches by doing, and the list of all lessons.</summary>
static class TutorialInstaller
{
    public static void Install(Bindings bindings)
    {
        // To our statistics, this is the first card table that players open.
        bindings.Screen<FirstGameScene>(
            SceneNames.FirstGame, SceneKind.GamePlay | SceneKind.MindsNetwork, reportedAs: SceneNames.GetGameplayScene(1));
        bindings.Screen<LessonsScene>(SceneNames.Tutorial, SceneKind.OpensByName);
        bindings.Lesson(Lessons.game, "cards/hearts-queen", null, new RequestIngameTutorialAction(isLaunchedFromTutorialList: true));
        bindings.Map(app => app
            .Add<RequestIngameTutorialAction, RequestIngameTutorialReducer, RequestIngameTutorialCommand>()
            .AddCommand<OpenTutorialAction, OpenTutorialCommand>());
    }
}

/// <summary>The player wants to play the first game.</summary>
/// <param name="isLaunchedFromTutorialList">Whether the player repeats it from the list of lessons, and goes back there afterwards.</param>
sealed record RequestIngameTutorialAction(bool isLaunchedFromTutorialList) : Action;

/// <summary>Makes the teacher the player's opponent.</summary>
sealed class RequestIngameTutorialReducer(LocalizationService texts) : IReducer<RequestIngameTutorialAction>
{
    public AppState Reduce(AppState state, RequestIngameTutorialAction action)
    {
        state.match = new() { variant = GameVariant.Quick, isLesson = true };
        state.gameState =
            new() { opponentProfile = new() { name = texts.LocalizeString("tutorial.opponentName"), avatarUrl = AvatarHelper.Bellhop } };
        return state;
    }
}

sealed class RequestIngameTutorialCommand(
    OnboardingService onboarding, SceneService scenes, LocalizationService texts, ITrackingService tracking)
    : ICommand<RequestIngameTutorialAction>
{
    public void Execute(AppState state, RequestIngameTutorialAction action)
    {
        onboarding.Begin(OnboardingFlag.Tutorial, action.isLaunchedFromTutorialList);
        if (!action.isLaunchedFromTutorialList)
            tracking.Track("FTUE_Gameplay", 1, new() { ["FTUE_version"] = 5, ["skip_ingame_tutorial"] = false });
        texts.SetLocaleData(LocaleDataKeys.OpponentName, state.gameState.opponentProfile?.name);
        scenes.Open(SceneNames.FirstGame, addToHistory: action.isLaunchedFromTutorialList);
    }
}
