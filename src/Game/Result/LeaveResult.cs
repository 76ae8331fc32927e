namespace GinRummy.Game;

sealed record ResultHomeRequestedAction : Action;

/// <summary>
/// Goes back to where the match was started: the tables, or the tower of an event. After a match with a friend, or a newcomer's first
/// match, goes home. What the player is asked before they see what the match has brought comes first.
/// </summary>
sealed class LeaveResultCommand(
    SceneService scenes, ResultView view, ResultPresenter presenter, OnboardingService onboarding, WayToLeagues leagues,
    IEventStreamDispatcher events)
    : ICommand<BackButtonAction>, ICommand<ResultHomeRequestedAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        var match = state.resultOf.match;
        if (match.isLesson) scenes.Open(SceneNames.HomeOnboarding, addToHistory: false);
        else if (!state.online || view.IsAsking) return;
        else if (presenter.AsksFirst(state)) view.Tapped.Invoke();
        else if (match.IsTower) events.Enqueue(new ResultFlowSpecialEventCompleteAction());
        else if (leagues.Take(state)) events.Enqueue(new ResultLeagueOnboardingFinishedAction());
        else scenes.Open(match.isChallenge || onboarding.IsFtueActive() ? SceneNames.Home : SceneNames.TableSelection, addToHistory: false);
    }

    public void Execute(AppState state, ResultHomeRequestedAction action)
    {
        if (leagues.Take(state)) events.Enqueue(new ResultLeagueOnboardingFinishedAction());
        else scenes.Open(SceneNames.Home, addToHistory: false);
    }
}
