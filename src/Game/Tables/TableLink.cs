namespace GinRummy.Game;

/// <summary>A link leads to the tables. It can name a variant ("mode") and a table ("tableid").</summary>
sealed record GoToTableSelectionDeeplinkAction(Dictionary<string, string> arguments) : Action;

sealed class TableLinkReducer : IReducer<GoToTableSelectionDeeplinkAction>
{
    public AppState Reduce(AppState state, GoToTableSelectionDeeplinkAction action)
    {
        var mode = new GameVariant(action.arguments.GetValueOrDefault("mode"));
        return state.gameModes?.Contains(mode) == true ? state with { selectedGameMode = mode } : state;
    }
}

/// <summary>Selects the linked table, if it is open, and goes to the tables.</summary>
sealed class FollowTableLinkCommand(TableStakes stakes, TablesService tables, SceneService scenes)
    : ICommand<GoToTableSelectionDeeplinkAction>
{
    public void Execute(AppState state, GoToTableSelectionDeeplinkAction action)
    {
        stakes.Linked = action.arguments.GetValueOrDefault("tableid");
        if (tables.Find(stakes.Linked)?.IsPlayable() == true) (tables.selectedTableId, tables.isTableChosen) = (stakes.Linked, true);
        if (state.currentScene != SceneNames.TableSelection) scenes.Open(SceneNames.TableSelection);
    }
}

/// <summary>Shows the linked table to a player who is already on this screen.</summary>
sealed class ShowLinkedTableCommand(TablesView view, TableStakes stakes, TableOpenings openings)
    : ICommand<GoToTableSelectionDeeplinkAction>
{
    public void Execute(AppState state, GoToTableSelectionDeeplinkAction action)
    {
        var all = stakes.Of(state, state.selectedGameMode);
        if (view.Mode == state.selectedGameMode) view.Refresh(all);
        else view.TurnTo(state.selectedGameMode, all);
        openings.Wanted = stakes.Linked;
        view.GlideTo(stakes.FindDefault(state.selectedGameMode)).Forget();
        openings.Show("xp");
    }
}
