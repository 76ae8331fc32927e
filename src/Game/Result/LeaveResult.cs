namespace GinRummy.Game;

sealed record ResultHomeRequestedAction : Action;

/// <summary>Back leads to where the match came from: the tables, or the tower of an event. What a friend has led to ends at home.</summary>
sealed class LeaveResultCommand(SceneService scenes, ResultView view, IEventStreamDispatcher events)
    : ICommand<BackButtonAction>, ICommand<ResultHomeRequestedAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (!state.online || view.IsAsking) return;
        if (state.specialEventGameData.isSpecialEvent) events.Enqueue(new ResultFlowSpecialEventCompleteAction());
        else scenes.Open(state.challengeData.isDirectChallenge ? SceneNames.Home : SceneNames.TableSelection, addToHistory: false);
    }

    public void Execute(AppState state, ResultHomeRequestedAction action) => scenes.Open(SceneNames.Home, addToHistory: false);
}
