namespace GinRummy.Game;

sealed record ResultHomeRequestedAction : Action;

/// <summary>
/// Goes back to where the match was started: the tables, or the tower of an event. After a match with a friend, goes home.
/// </summary>
sealed class LeaveResultCommand(SceneService scenes, ResultView view, IEventStreamDispatcher events)
    : ICommand<BackButtonAction>, ICommand<ResultHomeRequestedAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (!state.online || view.IsAsking) return;
        if (state.resultOf.match.IsTower) events.Enqueue(new ResultFlowSpecialEventCompleteAction());
        else scenes.Open(state.resultOf.match.isChallenge ? SceneNames.Home : SceneNames.TableSelection, addToHistory: false);
    }

    public void Execute(AppState state, ResultHomeRequestedAction action) => scenes.Open(SceneNames.Home, addToHistory: false);
}
