namespace GinRummy.Game;

/// <summary>A present that is a box is collected when the player opens it. If the server refuses, it is still there.</summary>
sealed class OpenFreeBoxCommand(ActivityBonusService bonuses, OpenSuitcaseProcess boxes) : ICommand<RequestOpenSuitcaseAction>
{
    public void Execute(AppState state, RequestOpenSuitcaseAction action)
    {
        if (state.rewardBox.Find(action.name)?.origin == SuitcaseOrigin.ActivityBonusReward)
            boxes.Execute(action.name, "present", () => Open(action.name)).Forget();
    }

    async Task<List<GoodsUpdate>> Open(string box) =>
        (await bonuses.Claim(bonuses.All.First(bonus => bonus.Box == box).type, source: null)).goodsUpdates;
}
