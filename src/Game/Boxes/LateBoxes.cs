namespace GinRummy.Game;

/// <summary>The server has opened a box after the player had stopped waiting for it.</summary>
sealed record BoxOpenedLateAction(string name, List<GoodsUpdate> goods) : Action;

/// <summary>What was in a late box is kept until the player has seen it.</summary>
sealed class KeepLateBoxReducer : IReducer<BoxOpenedLateAction>
{
    public AppState Reduce(AppState state, BoxOpenedLateAction action)
    {
        // It is there already if no others have taken its place, or if the player has asked for it again.
        if (state.rewardBox.Unseen.Any(box => box.name == action.name)) return state;
        var box = new RewardSuitcase(action.name, SuitcaseOrigin.XpReward) { isOpen = true };
        box.Fill(action.goods);
        (state.rewardBox.rewardList ??= new()).Enqueue(box);
        return state;
    }
}

/// <summary>
/// Players who are at home see what was in the box. Elsewhere they aren't interrupted, and find the box at home, or among the next ones
/// that they open.
/// </summary>
sealed class ShowLateBoxCommand(IPopupService popups, IEventStreamDispatcher events) : ICommand<BoxOpenedLateAction>
{
    public void Execute(AppState state, BoxOpenedLateAction action)
    {
        if (state.currentScene is SceneNames.Home or SceneNames.HomeOnboarding && !popups.IsVisible(PopupNames.RewardBox))
            events.Enqueue(new OpenBoxesAction(SuitcaseOrigin.XpReward, []));
    }
}
