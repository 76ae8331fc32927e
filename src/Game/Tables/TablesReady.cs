namespace GinRummy.Game;

/// <summary>
/// Selects the variant that the player played last, if it is still on offer. After the start of the game, only the player's own choice
/// counts.
/// </summary>
sealed class TableSelectionReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        GameVariant[] modes = [GameVariant.Classic, GameVariant.Quick, GameVariant.Oklahoma];
        var selection = action.userData.tablesSelection;
        if (selection?.tables != null)
        {
            modes = [.. selection.variants.Select(name => new GameVariant(name)).Union(modes)];
            state.rematchWaitTimeout = selection.rematchWaitTimeout;
        }
        var mode = state.IsStarting ? new(selection?.userDefaults?.variant ?? GameVariant.Classic) : state.selectedGameMode;
        state.gameModes = modes;
        state.gameVariants = action.configuration.game_variant_config?.gameVariants ?? state.gameVariants;
        state.selectedGameMode = modes.Contains(mode) ? mode : modes[0];
        state.autoRefundsForGamesEnabled = action.userData.autoRefundsForGamesEnabled;
        return state;
    }
}

/// <summary>Sets up the tables and, at the start of the game, selects the one where the player played last.</summary>
sealed class SetTablesCommand(TablesService tables, LocalizationService texts) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        var (userData, selection) = (action.userData, action.userData.tablesSelection);
        if (state.IsStarting) tables.Select(selection?.userDefaults?.tableId ?? "1", isChosen: false);
        if (selection?.tables != null) tables.SetTablesData(selection.tables, userData.xp?.requirements?.tables ?? [], userData.inbox);
        else Log.Warn("UserData: No tablesSelection");
        if (selection?.userDefaults == null) Log.Warn("UserData: No tablesSelection userDefaults");
        texts.SetLocaleData(LocaleDataKeys.AutoRefundsForGamesDisabled, !state.autoRefundsForGamesEnabled);
    }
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
