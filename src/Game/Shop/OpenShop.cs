namespace GinRummy.Game;

/// <summary>The player has tapped the chips or gems in the top bar.</summary>
/// <param name="section">Where the shop sells them.</param>
sealed record CurrencyBoxClickedAction(string section) : Action;

sealed class CurrencyBoxClickedReducer : IReducer<CurrencyBoxClickedAction>
{
    public AppState Reduce(AppState state, CurrencyBoxClickedAction action) => state with { shopOriginIsCurrencyBox = true };
}

partial struct AppState
{
    /// <summary>The shop was opened by a tap on the chips or gems in the top bar.</summary>
    public bool shopOriginIsCurrencyBox;
}

partial class SceneNames
{
    public const string Shop = "Shop";
}

sealed class OpenShopSceneCommand(IEventStreamDispatcher events) : ICommand<CurrencyBoxClickedAction>
{
    public void Execute(AppState state, CurrencyBoxClickedAction action) =>
        events.Enqueue(new RequestShopWithSectionAction(action.section));
}

/// <summary>Takes the player to a section of the shop.</summary>
/// <param name="allowBack">The back key returns to the current screen.</param>
sealed record RequestShopWithSectionAction(string focusedSection, bool allowBack = true) : Action;

/// <summary>A link leads to the shop, perhaps to a "section" of it.</summary>
sealed record OpenShopDeeplinkAction(Dictionary<string, string> arguments) : Action;

sealed class RequestShopWithSectionCommand(ShopService shop, SceneService scenes, IEventStreamDispatcher events)
    : ICommand<RequestShopWithSectionAction>, ICommand<OpenShopDeeplinkAction>
{
    public void Execute(AppState state, RequestShopWithSectionAction action) =>
        Open(state, new(action.focusedSection), action.allowBack);

    /// <summary>
    /// Opens the shop, or a section of it. During the game's start this only notes the section: the start opens the shop itself.
    /// </summary>
    public void Execute(AppState state, OpenShopDeeplinkAction action) =>
        Open(state, new(action.arguments.GetValueOrDefault("section", "")) { isLinked = true }, allowBack: true);

    void Open(AppState state, ShopFocusedSectionData place, bool allowBack)
    {
        shop.focusedSection = place;
        if (state.currentScene == SceneNames.Boot) return;
        if (state.currentScene == SceneNames.Shop) events.Enqueue(new RequestHardCurrencySectionAction());
        else scenes.Open(SceneNames.Shop, addToHistory: allowBack);
    }
}
