using System.Runtime.CompilerServices;

namespace GinRummy.Game;

partial record AppError
{
    public static readonly AppError
        OpponentLeft = new() { Text = "error.opponentLeft", Confirmed = new OpponentLeftConfirmedAction(), End = ErrorEnd.Waits },
        WasAway = new() { Text = "error.away", Confirmed = new OpponentLeftConfirmedAction(), End = ErrorEnd.Waits },
        OpponentNotConnected = new() { Text = "error.opponentNotConnected", Confirmed = new OpponentNotConnectedConfirmedAction() },
        YouTimedOut = new() { Text = "error.timeout", Confirmed = new TimeoutConfirmedAction() },
        ConnectionLost = new()
        {
            Text = "error.connectionLost",
            Confirmed = new ConnectionLostConfirmedAction(),
            Help = (state, _) => state.autoRefundsForGamesEnabled || state.helpshiftConfig == null
                ? null : new OpenHelpshiftConversationAction("auto refund blocked"),
        },
        GenericMatchmakingError = NoMatch();

    static AppError NoMatch([CallerMemberName] string name = "") =>
        new(name) { Text = "error.matchmaking", Confirmed = new GenericMatchmakingErrorConfirmedAction() };
}

// The player has closed the error message.
sealed record OpponentLeftConfirmedAction : Action;
sealed record OpponentNotConnectedConfirmedAction : Action;
sealed record TimeoutConfirmedAction : Action;
sealed record ConnectionLostConfirmedAction : Action;
sealed record GenericMatchmakingErrorConfirmedAction : Action;

/// <summary>Tells the error texts what kind of match it was and how it ended, because some choose their words by that.</summary>
sealed class SetMatchTypeCommand(LocalizationService texts, WinStreakService winStreak) : ICommand<ShowGenericErrorAction>
{
    public void Execute(AppState state, ShowGenericErrorAction action)
    {
        // Such an error isn't about the match, and one that is may still be waiting for its turn.
        if (!action.error.LeadsOn || action.error.EndsGame) return;
        var streak = winStreak.AtStake(state);
        texts.SetLocaleData(
            (LocaleDataKeys.MatchType,
                state.match.isChallenge ? "challenge"
                : state.match.IsTower ? "specialEvent"
                : winStreak.GetProgress() != null && streak == 0 ? "regular" : "regularWinStreakProgress"),
            // The last type also stands for a server without streaks. There, nobody reads that theirs ends.
            (LocaleDataKeys.MatchStreak, streak),
            (LocaleDataKeys.HasOpponentTimedOut, state.gameState.opponentTurnTimeout));
    }
}

/// <summary>
/// The search for another stranger goes on with the boosters that were chosen. If that one doesn't come either, the player is told again.
/// </summary>
sealed class OpponentNotConnectedReducer : IReducer<OpponentNotConnectedConfirmedAction>
{
    public AppState Reduce(AppState state, OpponentNotConnectedConfirmedAction action) =>
        state with
        {
            match = state.match with { skipsBoosters = true },
            lastError = state.match.isChallenge ? state.lastError : null,
        };
}

/// <summary>
/// Searches for another opponent. If a friend didn't come, returns to the list of friends, or home if the invitation was the friend's.
/// </summary>
sealed class HandleOpponentNotConnectedCommand(SceneService scenes) : ICommand<OpponentNotConnectedConfirmedAction>
{
    public void Execute(AppState state, OpponentNotConnectedConfirmedAction action)
    {
        if (!state.match.isChallenge) scenes.Open(SceneNames.Matchmaking, addToHistory: false);
        else if (state.match.isHost) scenes.Open(SceneNames.Social, addToHistory: false);
        else scenes.Open(SceneNames.Home, addToHistory: false);
    }
}
