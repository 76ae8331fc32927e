namespace GinRummy.Game;

/// <summary>The screen that the player returns to between matches, with everything there is to do at a glance.</summary>
sealed class HomeScene : SceneScreen<HomeView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, UpdateHomeSceneCommand>()
        .AddCommand<SceneReadyAction, EnterHomeCommand>()
        .AddCommand<InventoryBalanceUpdateAction, CountBalanceCommand>()
        .AddCommand<UserDataTakenAction, UpdateHomeSceneCommand>()
        .AddCommand<InventoryUpdateSuccessAction, UpdateHomeSceneCommand>()
        .AddCommand<TakeShortcutAction, TakeShortcutCommand>()
        .Add<BackButtonAction, HomeBackReducer, HomeBackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("home");
        bindings.Single(screen => Earnings.In(screen.Resolve<TopMenuBarView>(), screen.Resolve<BottomNavigationPresenter>()));
        bindings.Single<HomeTiles>();
        bindings.Single<HomeShortcuts>();
        bindings.Single<HomeCarousel>();
        bindings.Single<HomeNews>();
    }
}

partial class SceneNames
{
    public const string Home = "Home";
}

/// <summary>The player wants to play, and chooses a table first.</summary>
sealed record RequestTableSelectionSceneAction : Action;

/// <summary>Asks all features again what they have to show.</summary>
sealed class UpdateHomeSceneCommand(HomeView view, HomeTiles tiles, HomeShortcuts shortcuts, HomeCarousel carousel) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        tiles.Update(state);
        shortcuts.Update(state);
        carousel.Update(state);
        view.FitTable();
    }
}

sealed class EnterHomeCommand(HomeNews news, ITrackingService tracking) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        tracking.Track("Enter_Home", 2, null);
        news.Begin();
    }
}

/// <summary>
/// Makes the counters count up when the player gets something: at once, unless it is still flying towards the counter. Old news, which is
/// repeated after a lost connection, is already in the balance.
/// </summary>
sealed class CountBalanceCommand(TopMenuBarView bar, Earnings earnings) : ICommand<InventoryBalanceUpdateAction>
{
    public void Execute(AppState state, InventoryBalanceUpdateAction action)
    {
        if (action.newValue <= action.oldValue || earnings.IsHeld) return;
        if (action.inventoryItemName == CurrencyType.Chips && action.newValue != state.softCurrencyBalance)
            Count(bar.Counters[CurrencyType.Chips], "topBar.chips");
        if (action.inventoryItemName == CurrencyType.Gems && action.newValue != state.hardCurrencyBalance)
            Count(bar.Counters[CurrencyType.Gems], "topBar.gems");

        void Count(Counter counter, string text)
        {
            counter.Number.Localize("");
            counter.Show(action.oldValue).CountTo(action.newValue).Then(() => counter.Number.SetText(text));
        }
    }
}
