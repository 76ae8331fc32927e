namespace GinRummy.Game;

/// <summary>The player has won, and has yet to be shown the leagues.</summary>
sealed record ResultLeagueOnboardingFinishedAction : Action;

partial struct AppState
{
    /// <summary>The player is on their way from a result to the leagues, which they see for the first time.</summary>
    public bool firstVictoryLeagueAwarenessButtonTriggered;
}

/// <summary>Whoever leaves the result of a won match is led to the leagues once they are open, but only once in an evening.</summary>
sealed class WayToLeagues(LeagueLessonService lesson)
{
    bool wasTaken;

    /// <returns>Whether this is the way on. It won't be again before the next start.</returns>
    public bool Take(AppState state)
    {
        if (wasTaken || state.resultOf.match is { IsTower: true } or { isChallenge: true } or { isLesson: true }
            || state.gameOutcomes?.gameOutcome?.win != true || !lesson.IsDue(state)) return false;
        return wasTaken = true;
    }
}

sealed class LeagueAwarenessReducer : IReducer<ResultLeagueOnboardingFinishedAction>
{
    public AppState Reduce(AppState state, ResultLeagueOnboardingFinishedAction action) =>
        state with { firstVictoryLeagueAwarenessButtonTriggered = true };
}

sealed class ShowWayToLeaguesCommand(SceneService scenes) : ICommand<ResultLeagueOnboardingFinishedAction>
{
    public void Execute(AppState state, ResultLeagueOnboardingFinishedAction action) =>
        scenes.Open(SceneNames.HomeOnboarding, addToHistory: false);
}
