namespace GinRummy.Game;

/// <summary>Shows boxes being opened, one after the other.</summary>
/// <param name="boxes">Their names; null: all unopened boxes.</param>
sealed record OpenBoxesAction(SuitcaseOrigin origin, IEnumerable<string>? boxes = null) : Action
{
    /// <summary>The player has tapped to open the first box, so it doesn't wait for another tap.</summary>
    public bool isTapped;

    /// <inheritdoc cref="RewardSuitcase.present"/>
    public string? present;

    /// <summary>Chips that the player has, but hasn't been shown yet.</summary>
    public long unseenChips;
}

/// <summary>Boxes that arrive while others are being opened come after them.</summary>
sealed class OpenBoxesReducer(InventoryService inventory, IPopupService popups) : IReducer<OpenBoxesAction>
{
    public AppState Reduce(AppState state, OpenBoxesAction action)
    {
        var isOpen = popups.IsVisible(PopupNames.RewardBox);
        var boxes = action.boxes
            ?? (isOpen ? [] : SuitcaseUtil.BoxesIn(inventory.GetPendingSuitcases().Select(item => new Reward(item.name, item.amount))));
        if (!isOpen || state.rewardBox.rewardList == null) state.rewardBox.rewardList = new();
        foreach (var box in boxes) state.rewardBox.rewardList.Enqueue(new(box, action.origin) { present = action.present });
        (state.rewardBox.isTapped, state.rewardBox.unseenChips) = (action.isTapped, action.unseenChips);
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

static class OpenedBoxes
{
    /// <summary>
    /// Ends when the player has seen what was in the boxes that are about to open, or has left them for later. False: the server has refused
    /// to open one.
    /// </summary>
    public static async Task<bool> UntilBoxesAreSeen(this DispatcherConfig screen)
    {
        var refusal = screen.Next<OpenSuitcaseProcessFailedAction>();
        return await Task.WhenAny(screen.Next<AllRewardsClaimedAction>(), screen.Next<CloseRewardBoxPopupAction>(), refusal) != refusal;
    }
}
