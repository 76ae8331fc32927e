namespace GinRummy.Game;

sealed class GameResultReadyReducer : IReducer<GameResultReadyAction>
{
    public AppState Reduce(AppState state, GameResultReadyAction action) =>
        state with { gameOutcomes = action.gameResult.gameOutcomes };
}

/// <summary>Updates the tables after a match, which may have opened new ones and brought trophies.</summary>
sealed class UpdateTablesCommand(TablesService tables) : ICommand<GameResultReadyAction>
{
    public void Execute(AppState state, GameResultReadyAction action)
    {
        var result = action.gameResult;
        if (result.tablesSelection?.tables is { } list && result.xp?.requirements is { } levels)
            tables.SetTablesData(list, levels.tables, result.inbox);
    }
}

partial struct AppState
{
    /// <summary>What the last match has changed for the player.</summary>
    public GameOutcomes? gameOutcomes;
}
