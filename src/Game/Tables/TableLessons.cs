namespace GinRummy.Game;

/// <summary>The player wants to repeat the tour of the list of tables.</summary>
sealed record RepeatTablesTourAction : Action;

/// <summary>The player wants to read the rule of Oklahoma again.</summary>
sealed record RepeatOklahomaAction : Action;

sealed class RepeatTableLessonCommand(OnboardingService onboarding, IPopupService popups, SceneService scenes)
    : ICommand<RepeatTablesTourAction>, ICommand<RepeatOklahomaAction>
{
    public void Execute(AppState state, RepeatTablesTourAction action)
    {
        onboarding.Repeat(OnboardingFlag.TableStakes);
        scenes.Open(SceneNames.TableSelection);
    }

    public void Execute(AppState state, RepeatOklahomaAction action) => popups.Show(PopupNames.Oklahoma);
}
