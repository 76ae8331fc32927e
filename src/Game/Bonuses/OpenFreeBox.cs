namespace GinRummy.Game;

/// <summary>A present that is a box is collected when the player opens it. If the server refuses, it is still there.</summary>
sealed class OpenFreeBoxCommand(ActivityBonusService bonuses, OpenSuitcaseProcess boxes) : ICommand<RequestOpenSuitcaseAction>
{
    public void Execute(AppState state, RequestOpenSuitcaseAction action)
    {
        if (state.rewardBox.Find(action.name)?.present is { } type) boxes.Execute(action.name, Open(type)).Forget();
    }

    async Task<List<GoodsUpdate>> Open(string type) => (await bonuses.Claim(type, source: null)).goodsUpdates;
}
