namespace GinRummy.Game;

/// <summary>The new level brings boxes, which are opened on the spot.</summary>
sealed record LevelUpSuitcaseRewardReceivedAction(List<string> suitcases) : Action;

sealed class LevelUpSuitcaseReceivedReducer : IReducer<LevelUpSuitcaseRewardReceivedAction>
{
    public AppState Reduce(AppState state, LevelUpSuitcaseRewardReceivedAction action)
    {
        state.rewardBox.rewardList = new(action.suitcases.Select(name => new RewardSuitcase(name, SuitcaseOrigin.XpReward)));
        return state;
    }
}

sealed class OpenLevelUpSuitcaseRewardCommand(IPopupService popups) : ICommand<LevelUpSuitcaseRewardReceivedAction>
{
    public void Execute(AppState state, LevelUpSuitcaseRewardReceivedAction action) => popups.ShowSurely(PopupNames.RewardBox);
}
