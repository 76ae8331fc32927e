namespace GinRummy.Game;

/// <summary>What the player owns and could own, by tabs. A tap on a thing shows it at large, and lets the player use it.</summary>
sealed class InventoryScene : SceneScreen<InventoryView>
{
    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("inventory");
        bindings.AddNotchHelper<InventoryView>(view => view.Room);
    }

    protected override void Map(DispatcherConfig config)
    {
        config
            .AddCommand<SceneReadyAction, EnterInventoryCommand>()
            .AddCommand<SceneLayoutReadyAction, FillInventoryCommand>()
            .AddCommand<FocusInventoryCategoryAction, FocusInventoryCategoryCommand>()
            .AddCommand<UpdateInventoryAction, ShowInventoryCommand>()
            .AddCommand<LoanEndedAction, ReloadInventoryCommand>()
            .AddCommand<InventoryItemBalanceChangedAction, ReloadInventoryCommand>()
            .AddCommand<UserDataTakenAction, ShowInventoryCommand>()
            .AddCommand<RefreshInboxAction, ShowInventoryCommand>()
            .Add<SceneRemoveAction, FocusInventoryCategoryReducer, LeaveInventoryCommand>()
            .AddCommand<BackButtonAction, BackCommand>();
        MapSelection(config);
    }

    static void MapSelection(DispatcherConfig config) => config
        .Add<SelectInventoryItemAction, SelectInventoryItemReducer, SelectInventoryItemCommand>()
        .AddCommand<SelectInventoryItemAction, UpdateNotificationBadgesCommand>()
        .AddCommand<CloseInventorySelectionAction, CloseInventorySelectionCommand>()
        .AddCommand<ConfirmInventorySelectionAction, ConfirmInventorySelectionCommand>()
        .AddCommand<ActivateInventoryItemAction, ShowItemsInUseCommand>()
        .AddCommand<ActivateInventoryItemProcessFailedAction, ShowItemsInUseCommand>()
        .AddCommand<InventoryItemBalanceChangedAction, ShowInventoryCommand>()
        .AddCommand<InventoryItemConsumedAction, ShowConsumptionCommand>()
        .AddCommand<ConsumeInventoryItemFailedAction, ShowConsumptionCommand>();
}

/// <summary>The player wants to see the things of one category.</summary>
sealed record FocusInventoryCategoryAction(string categoryName) : Action;

/// <summary>A link leads to the player's things, perhaps to those of one kind.</summary>
sealed record GotoInventoryDeeplinkAction(string? categoryName) : Action;

sealed class GotoInventoryDeeplinkCommand(SceneService scenes, IEventStreamDispatcher events) : ICommand<GotoInventoryDeeplinkAction>
{
    public void Execute(AppState state, GotoInventoryDeeplinkAction action)
    {
        if (action.categoryName != null) events.Enqueue(new FocusInventoryCategoryAction(action.categoryName));
        if (state.currentScene != SceneNames.Inventory) scenes.Open(SceneNames.Inventory);
    }
}

partial struct AppState
{
    /// <summary>The category that the inventory shows first when it opens next; null: it opens at the top.</summary>
    public string? inventoryFocusedCategory;
}

sealed class EnterInventoryCommand(InventoryContent content, NavigationHistory history, ITrackingService tracking,
    NotchLayoutUpdateProcess layout) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (!content.KeepsTab || history.GetPreviousNonPopup() != SceneNames.Shop) content.OpenTab = "";
        content.KeepsTab = false;
        tracking.Track("Enter_Inventory", 1, null);
        layout.Execute();
    }
}

/// <summary>Shows the player's things, those first that they came for.</summary>
sealed class FillInventoryCommand(InventoryView view, InventoryContent content, OnboardingService onboarding, UpdateInventoryProcess update,
    LeanplumService marketing) : ICommand<SceneLayoutReadyAction>
{
    public void Execute(AppState state, SceneLayoutReadyAction action)
    {
        view.Show(content.Tabs(state));
        // While the inventory is being reloaded, the player can use what they see.
        if (state.inventoryUpdateNeeded) update.Execute().Forget();
        Arrive(state.inventoryFocusedCategory).Forget();
    }

    /// <summary>Players who have come for something see that. They are shown around when they next come by themselves.</summary>
    async Task Arrive(string? category)
    {
        if (!string.IsNullOrEmpty(category)) view.ScrollTo(category);
        else if (onboarding.IsDue(OnboardingFlag.Inventory))
        {
            await view.ShowAround();
            if (view.IsLeft) return;
            onboarding.SetDone(OnboardingFlag.Inventory);
        }
        else view.ScrollToNews();
        marketing.Track("CRM_Ready", new() { ["scene"] = "inventory" });
    }
}

sealed class FocusInventoryCategoryReducer : IReducer<FocusInventoryCategoryAction>, IReducer<SceneRemoveAction>
{
    /// <summary>If the inventory is open, it shows the category at once, and there is nothing to remember.</summary>
    public AppState Reduce(AppState state, FocusInventoryCategoryAction action) =>
        state with { inventoryFocusedCategory = state.currentScene == SceneNames.Inventory ? null : action.categoryName };

    public AppState Reduce(AppState state, SceneRemoveAction action) => state with { inventoryFocusedCategory = null };
}

sealed class FocusInventoryCategoryCommand(InventoryView view) : ICommand<FocusInventoryCategoryAction>
{
    public void Execute(AppState state, FocusInventoryCategoryAction action) => view.ScrollTo(action.categoryName);
}

/// <summary>Something has been added, removed or used up. The player stays where they are in the list.</summary>
sealed class ShowInventoryCommand(InventoryView view, InventoryContent content) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => view.Show(content.Tabs(state));
}

/// <summary>The player sees the time run out of something that they were lent.</summary>
sealed record LoanEndedAction : Action;

/// <summary>Finds out what is in use now. The server may take a loan back before the player sees its time run out.</summary>
sealed class ReloadInventoryCommand(UpdateInventoryProcess update) : ICommand<LoanEndedAction>, ICommand<InventoryItemBalanceChangedAction>
{
    public void Execute(AppState state, LoanEndedAction action) => update.Execute().Forget();

    public void Execute(AppState state, InventoryItemBalanceChangedAction action)
    {
        if (action.item.IsActive && action.newBalance == 0) update.Execute().Forget();
    }
}

/// <summary>When the player leaves the inventory, they have seen what was new.</summary>
sealed class LeaveInventoryCommand(InventoryService inventory, NewItems news, UpdateInventoryProcess update) : ICommand<SceneRemoveAction>
{
    public void Execute(AppState state, SceneRemoveAction action)
    {
        news.MarkAsSeen(inventory.GetNewItems());
        if (state.inventoryUpdateNeeded) update.Execute().Forget();
    }
}
