namespace GinRummy.Game;

/// <summary>The player wants to open all boxes that wait.</summary>
sealed record RewardRequestedAction(SuitcaseOrigin origin = SuitcaseOrigin.XpReward) : Action;

sealed class RequestSuitcaseReducer(InventoryService inventory) : IReducer<RewardRequestedAction>
{
    public AppState Reduce(AppState state, RewardRequestedAction action)
    {
        state.rewardBox.rewardList = new(inventory.GetPendingSuitcases()
            .SelectMany(item => Enumerable.Repeat(item.name, (int)item.amount))
            .Select(name => new RewardSuitcase(name, action.origin)));
        return state;
    }
}

sealed class RequestSuitcaseCommand(IPopupService popups) : ICommand<RewardRequestedAction>
{
    /// <summary>A link may come too late.</summary>
    public void Execute(AppState state, RewardRequestedAction action)
    {
        if (state.rewardBox.rewardList!.Count > 0) popups.Show(PopupNames.RewardBox);
    }
}

/// <summary>Boxes that wait are the first thing that the player sees at home.</summary>
sealed class WaitingBoxesTile(InventoryService inventory, LocalizationService texts) : IHomeTile
{
    public HomeTileTurn Turn => HomeTileTurn.Boxes;

    public IEnumerable<HomeItem> Find(AppState state)
    {
        var boxes = inventory.GetPendingSuitcases();
        SuitcaseUtil.SetPendingSuitcasesValues(texts, boxes, hasFreeSuitcase: false);
        if (boxes.Count > 0) yield return new(SuitcaseUtil.GetMediumIconUrl(boxes[0].name), "home.boxes.title", "home.boxes.note", new RewardRequestedAction());
    }
}
