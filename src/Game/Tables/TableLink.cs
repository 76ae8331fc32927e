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

sealed class FollowTableLinkCommand(TableStakes stakes, SceneService scenes) : ICommand<GoToTableSelectionDeeplinkAction>
{
    public void Execute(AppState state, GoToTableSelectionDeeplinkAction action)
    {
        stakes.Link(action.arguments.GetValueOrDefault("tableid"));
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
        openings.Wanted = stakes.TakeLinked();
        view.GlideTo(openings.Wanted ?? stakes.FindDefault(state.selectedGameMode)).Forget();
        openings.Show("xp");
    }
}
