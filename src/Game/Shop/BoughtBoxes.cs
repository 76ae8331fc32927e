namespace GinRummy.Game;

/// <summary>The player has bought a box, and surely wants to see what is in it.</summary>
sealed record RequestOpenPurchasedChestAction(string box) : Action;

sealed class OpenBoughtChestReducer : IReducer<RequestOpenPurchasedChestAction>
{
    public AppState Reduce(AppState state, RequestOpenPurchasedChestAction action)
    {
        state.rewardBox.rewardList = new([new RewardSuitcase(action.box, SuitcaseOrigin.Purchase, InventoryItemType.BoxPurchase)]);
        return state;
    }
}

sealed class ShowPurchasedRewardBoxPopupCommand(IPopupService popups) : ICommand<RequestOpenPurchasedChestAction>
{
    public void Execute(AppState state, RequestOpenPurchasedChestAction action) => popups.ShowSurely(PopupNames.RewardBox);
}
