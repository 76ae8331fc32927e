namespace GinRummy.Game;

/// <summary>Shows boxes being opened, one after the other.</summary>
/// <param name="boxes">Their names; null: all unopened boxes.</param>
sealed record OpenBoxesAction(SuitcaseOrigin origin, IEnumerable<string>? boxes = null) : Action
{
    /// <summary>The player has tapped to open the first box, so it doesn't wait for another tap.</summary>
    public bool isTapped;
}

sealed class OpenBoxesReducer(InventoryService inventory) : IReducer<OpenBoxesAction>
{
    public AppState Reduce(AppState state, OpenBoxesAction action)
    {
        var boxes =
            action.boxes ?? SuitcaseUtil.BoxesIn(inventory.GetPendingSuitcases().Select(item => new Reward(item.name, item.amount)));
        state.rewardBox.rewardList = new(boxes.Select(box => new RewardSuitcase(box, action.origin)));
        state.rewardBox.isTapped = action.isTapped;
        return state;
    }
}

sealed class OpenBoxesCommand(IPopupService popups) : ICommand<OpenBoxesAction>
{
    /// <summary>A link may ask for boxes that have been opened in the meantime. Then there is nothing to show.</summary>
    public void Execute(AppState state, OpenBoxesAction action)
    {
        if (state.rewardBox.rewardList!.Count > 0) popups.ShowSurely(PopupNames.RewardBox);
    }
}
