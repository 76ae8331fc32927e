namespace GinRummy.Game;

/// <summary>The player sits down at a table.</summary>
sealed record OpenTableAction(TableConfigVo table, GameVariant gameMode) : Action;

/// <summary>Home leads to the first open table, and says what is played for there.</summary>
sealed class OfferTableCommand(TablesService tables, LocalizationService texts, IEventStreamDispatcher events)
    : ICommand<SceneReadyAction>, ICommand<RequestTableSelectionSceneAction>
{
    TableConfigVo? Table => Array.Find(tables.tableList ?? [], table => !table.IsLocked());

    public void Execute(AppState state, SceneReadyAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.TableEntry, Table?.entryFee ?? 0);
        texts.SetLocaleData(LocaleDataKeys.TablePrize, Table?.prize ?? 0);
    }

    public void Execute(AppState state, RequestTableSelectionSceneAction action)
    {
        if (Table is { } table) events.Enqueue(new OpenTableAction(table, state.selectedGameMode));
    }
}

sealed class OpenTableReducer : IReducer<OpenTableAction>
{
    public AppState Reduce(AppState state, OpenTableAction action)
    {
        state.challengeData.isDirectChallenge = state.specialEventGameData.isSpecialEvent = false;
        state.selectedGameMode = action.gameMode;
        state.selectedTableType = state.resultFlowMatchType = "";
        return state;
    }
}

sealed class OpenTableCommand(TablesService tables, SceneService scenes) : ICommand<OpenTableAction>
{
    public void Execute(AppState state, OpenTableAction action)
    {
        (tables.selectedTableConfig, tables.selectedTableId) = (action.table, action.table.id);
        scenes.Open(SceneNames.Matchmaking);
    }
}
