namespace GinRummy.Game;

/// <summary>The search can't go on.</summary>
sealed record GenericMatchmakingErrorAction(AppError error) : Action;

/// <summary>The player doesn't want to wait any longer.</summary>
sealed record AbortMatchingAction : Action;

/// <summary>The player leaves the search after nobody was found.</summary>
sealed record LeaveMatchingAction : Action;

sealed class SearchFailedReducer : IReducer<Action>
{
    public AppState Reduce(AppState state, Action action) => state with { searchFailed = true };
}

/// <summary>The lobby has found nobody to play with, or turns the player away.</summary>
sealed class OnLobbyErrorCommand(MatchingView view, LobbyService lobby, IPopupService popups, IEventStreamDispatcher events)
    : ICommand<LobbyErrorAction>, ICommand<LobbyDirectChallengeCanceledAction>, ICommand<LobbyTableRemovedAction>, ICommand<LobbyKickAction>
{
    public void Execute(AppState state, LobbyErrorAction action)
    {
        var type = action.value.ErrorType;
        Log.Info($"The lobby ended the search: {type}, {action.value.ErrorDescription}");
        if (type == LobbyErrorType.NoUserTimeout) Stop(PopupNames.NoOpponentFound);
        else if (type == LobbyErrorType.DirectChallengeCanceled) Stop(PopupNames.ChallengeDeclined);
        else Fail(type switch
        {
            LobbyErrorType.SewsGeneric => AppError.SewsGeneric,
            LobbyErrorType.SewsNotJoined => AppError.SewsNotJoined,
            LobbyErrorType.SewsNoRunningEvent => AppError.SewsNoRunningEvent,
            LobbyErrorType.SewsCompetitionNotYetProcessed => AppError.SewsCompetitionNotYetProcessed,
            _ => AppError.GenericMatchmakingError,
        });
    }

    public void Execute(AppState state, LobbyDirectChallengeCanceledAction action) => Stop(PopupNames.ChallengeDeclined);

    /// <summary>The opponent left before the match began. The search goes on, unless it was a friend.</summary>
    public void Execute(AppState state, LobbyTableRemovedAction action)
    {
        Log.Info("The lobby removed the table");
        if (state.match.isChallenge) Stop(PopupNames.ChallengeDeclined);
        else
        {
            view.StopSearch();
            events.Enqueue(new ContinueMatchingAction());
        }
    }

    public void Execute(AppState state, LobbyKickAction action)
    {
        Log.Warn($"The lobby removed the player: {action.value.reason}");
        Fail(AppError.GenericMatchmakingError);
    }

    void Stop(string popup)
    {
        lobby.Disconnect();
        view.StopSearch();
        popups.ShowSurely(popup);
    }

    void Fail(AppError error) => events.Enqueue(new GenericMatchmakingErrorAction(error));
}

/// <summary>
/// Cancels the search and says why. Players who are still choosing boosters, or have already been told that nobody was found, aren't
/// disturbed.
/// </summary>
sealed class EndSearchCommand(MatchingView view, LobbyService lobby, IPopupService popups, IEventStreamDispatcher events)
    : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (!state.isSearching || popups.IsVisible(PopupNames.NoOpponentFound) || popups.IsVisible(PopupNames.ChallengeDeclined)) return;
        lobby.Disconnect();
        view.StopSearch();
        events.Enqueue(new ShowGenericErrorAction(
            action is GenericMatchmakingErrorAction { error: var error } ? error : AppError.GenericMatchmakingError));
    }
}

/// <summary>Goes back to where the player asked for the match, after telling the lobby.</summary>
sealed class LeaveMatchingCommand(LobbyService lobby, SceneService scenes, OnboardingService onboarding)
    : ICommand<AbortMatchingAction>, ICommand<LeaveMatchingAction>, ICommand<GenericMatchmakingErrorConfirmedAction>,
        ICommand<SceneRemoveAction>, ICommand<BackButtonAction>
{
    public void Execute(AppState state, AbortMatchingAction action)
    {
        lobby.Disconnect();
        Leave();
    }

    public void Execute(AppState state, LeaveMatchingAction action) => Leave();

    public void Execute(AppState state, GenericMatchmakingErrorConfirmedAction action)
    {
        // A player who was invited by a friend may have come from any scene, so they go home.
        if (state.match is { isChallenge: true, isHost: false }) scenes.Open(SceneNames.Home, addToHistory: false);
        else Leave();
    }

    /// <summary>The back key leaves the screen, but not during a search: only the button on the screen ends that.</summary>
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !state.isSearching) Leave();
    }

    public void Execute(AppState state, SceneRemoveAction action) => lobby.Disconnect();

    void Leave() => scenes.LeaveMatch(onboarding);
}

static class WayBack
{
    /// <summary>Goes back to where the player asked for the match. New players go home, since they came from the introduction.</summary>
    public static void LeaveMatch(this SceneService scenes, OnboardingService onboarding)
    {
        if (onboarding.IsFtueActive()) scenes.Open(SceneNames.Home, addToHistory: false);
        else scenes.Back();
    }
}
