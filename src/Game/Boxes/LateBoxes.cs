namespace GinRummy.Game;

/// <summary>The server has opened a box after the player had stopped waiting for it.</summary>
sealed record BoxOpenedLateAction(string name, List<GoodsUpdate> goods) : Action;

/// <summary>
/// What was in a late box is kept until the player has seen it, unless they have asked for the box again and are watching it now.
/// </summary>
sealed class KeepLateBoxReducer(IPopupService popups) : IReducer<BoxOpenedLateAction>
{
    public AppState Reduce(AppState state, BoxOpenedLateAction action)
    {
        var asked = state.rewardBox.Find(action.name);
        if (asked != null && popups.IsVisible(PopupNames.RewardBox)) return state;
        var box = new RewardSuitcase(action.name, asked?.origin ?? SuitcaseOrigin.XpReward) { isOpen = true };
        box.Fill(action.goods);
        var others = state.rewardBox.late ?? [];
        // Whoever has stopped waiting for the same box twice gets its answer twice.
        if (!Array.Exists(others, other => other.goods.SequenceEqual(box.goods))) state.rewardBox.late = [.. others, box];
        return state;
    }
}

/// <summary>
/// Players who are at home see what was in the box. Elsewhere they aren't interrupted, and find the box at home, or among the next ones
/// that they open.
/// </summary>
sealed class ShowLateBoxCommand(IEventStreamDispatcher events) : ICommand<BoxOpenedLateAction>
{
    public void Execute(AppState state, BoxOpenedLateAction action)
    {
        if (state.currentScene is SceneNames.Home or SceneNames.HomeOnboarding && state.rewardBox.late is [_, ..])
            events.Enqueue(new OpenBoxesAction(SuitcaseOrigin.XpReward, []));
    }
}
