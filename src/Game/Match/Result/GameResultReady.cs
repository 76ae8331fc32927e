namespace GinRummy.Game;

sealed class GameResultReadyReducer : IReducer<GameResultReadyAction>
{
    /// <summary>The result of the match before may come last. It doesn't replace the one that the player is about to see.</summary>
    public AppState Reduce(AppState state, GameResultReadyAction action) =>
        state.KnowsOutcome && action.competitionId != state.outcomeOf ? state
            : state with { gameOutcomes = action.gameResult.gameOutcomes, outcomeOf = action.competitionId };
}

partial struct AppState
{
    /// <summary>What the last match has changed for the player.</summary>
    public GameOutcomes? gameOutcomes;

    /// <summary>The match that had these outcomes.</summary>
    public string? outcomeOf;

    /// <summary>Whether these are the outcomes of the match that the player is in, or was in last.</summary>
    public readonly bool KnowsOutcome => outcomeOf != null && outcomeOf == gameState.tableId;
}
