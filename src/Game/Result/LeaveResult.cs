namespace GinRummy.Game;

sealed record ResultHomeRequestedAction : Action;

/// <summary>Back leads to the tables, from where the match came. What a friend or an event has led to ends at home.</summary>
sealed class LeaveResultCommand(SceneService scenes) : ICommand<BackButtonAction>, ICommand<ResultHomeRequestedAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (!state.online) return;
        var isInvited = state.challengeData.isDirectChallenge || state.specialEventGameData.isSpecialEvent;
        scenes.Open(isInvited ? SceneNames.Home : SceneNames.TableSelection, addToHistory: false);
    }

    public void Execute(AppState state, ResultHomeRequestedAction action) => scenes.Open(SceneNames.Home, addToHistory: false);
}
