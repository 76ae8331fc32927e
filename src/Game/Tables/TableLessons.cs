namespace GinRummy.Game;

/// <summary>The player wants to repeat the tour of the list of tables.</summary>
sealed record RepeatTablesTourAction : Action;

sealed class RepeatTablesTourCommand(OnboardingService onboarding, SceneService scenes) : ICommand<RepeatTablesTourAction>
{
    public void Execute(AppState state, RepeatTablesTourAction action)
    {
        onboarding.Repeat(OnboardingFlag.TableStakes);
        scenes.Open(SceneNames.TableSelection);
    }
}
