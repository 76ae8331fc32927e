namespace GinRummy.Game;

/// <summary>The server has opened a box after the player had stopped waiting for it.</summary>
sealed record BoxOpenedLateAction : Action;

/// <summary>
/// Players who are at home see what was in the box. Elsewhere they aren't interrupted, and find the box at home, or among the next ones
/// that they open.
/// </summary>
sealed class ShowLateBoxCommand(IPopupService popups, IEventStreamDispatcher events, Stage stage) : ICommand<BoxOpenedLateAction>
{
    public void Execute(AppState state, BoxOpenedLateAction action)
    {
        if (state.currentScene is SceneNames.Home or SceneNames.HomeOnboarding && stage.Scenes[state.currentScene]?.IsLeft == false
            && !popups.IsVisible(PopupNames.RewardBox))
            events.Enqueue(new OpenBoxesAction(SuitcaseOrigin.XpReward, []));
    }
}
