namespace GinRummy.Game;

/// <summary>The player has tapped the chips or gems in the top bar.</summary>
sealed record CurrencyBoxClickedAction : Action;

sealed class CurrencyBoxClickedReducer : IReducer<CurrencyBoxClickedAction>
{
    public AppState Reduce(AppState state, CurrencyBoxClickedAction action) => state with { shopOriginIsCurrencyBox = true };
}

partial struct AppState
{
    /// <summary>The shop was opened from there.</summary>
    public bool shopOriginIsCurrencyBox;
}

partial class SceneNames
{
    public const string Shop = "Shop";
}

sealed class OpenShopSceneCommand(SceneService scenes) : ICommand<CurrencyBoxClickedAction>
{
    public void Execute(AppState state, CurrencyBoxClickedAction action) => scenes.Open(SceneNames.Shop);
}
