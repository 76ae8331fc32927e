namespace GinRummy.Game;

/// <summary>The inventory is out of date and must be reloaded.</summary>
sealed record LoadInventoryAction : Action;

sealed record InventoryUpdateSuccessAction(Inventory inventory) : Action;

sealed record InventoryUpdateFailedAction : Action;

/// <summary>An attempt to load the inventory has ended, successfully or not.</summary>
sealed record UpdateInventoryAction : Action, IMayGoUnheard;

/// <summary>Asks for the whole inventory. The outcome is an action.</summary>
sealed class UpdateInventoryProcess(Queries queries, IEventStreamDispatcher events)
{
    static readonly Query<AllUserData> Query = Document.Query<AllUserData>("inventory");

    readonly Reload reload = new();

    public Task Execute() => reload.Run(async () =>
    {
        var outcome = await Load();
        // An inventory that is out of date by now must not count as the latest.
        if (!reload.IsOutdated) events.Enqueue(outcome);
    });

    async Task<Action> Load()
    {
        try
        {
            return new InventoryUpdateSuccessAction(
                await queries.Ask(new(Query), (AllUserData data) => data.me?.inventory, name: "InventoryUpdateRequest"));
        }
        catch (ResponseException) { return new InventoryUpdateFailedAction(); }
    }
}

/// <summary>Reloads the inventory when the next thing in it expires.</summary>
sealed class InventoryTimerService(TimerService timers, IServerTimeService serverTime)
{
    TimerTask? timer;

    public void HandleTemporaryItems(IEnumerable<UserInventoryItem> items)
    {
        var now = (long)serverTime.Now;
        var next = items.Where(item => item.expireTs > now).Select(item => item.expireTs).DefaultIfEmpty().Min();
        if (next == 0) return;
        timers.Stop(timer);
        timer = timers.StartTimer(next - now, new LoadInventoryAction());
    }
}

sealed class LoadInventoryUpdateReducer : IReducer<LoadInventoryAction>
{
    public AppState Reduce(AppState state, LoadInventoryAction action) => state with { inventoryUpdateNeeded = true };
}

/// <summary>Takes over the reloaded inventory. What the player hasn't seen yet is still new.</summary>
sealed class InventoryUpdatedSuccessReducer : IReducer<InventoryUpdateSuccessAction>
{
    public AppState Reduce(AppState state, InventoryUpdateSuccessAction action)
    {
        var before = state.inventory;
        state.SetInventory(action.inventory);
        foreach (var item in state.inventory!.Items.Where(item => item.amount > 0)) item.inboxId = before?.GetItem(item.name)?.inboxId;
        state.inventoryUpdateNeeded = false;
        return state;
    }
}

/// <summary>The player's things arrive with their document.</summary>
sealed class InventoryReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        if (action.userData.inventory is { } things) state.SetInventory(things, action.userData.inbox);
        else
        {
            Log.Warn("UserData: No inventory");
            state.inventory = new();
        }
        state.inventoryClientConfig = action.configuration.inventory_client_config ?? state.inventoryClientConfig;
        return state;
    }
}

/// <summary>
/// Stores the amounts that a match has changed: it uses up boosters, and may bring other things. While the game starts, the result of a
/// match that was left can be there first. The inventory then comes with the new amounts.
/// </summary>
sealed class UpdateBalancesCommand(InventoryService inventory) : ICommand<GameResultReadyAction>
{
    public void Execute(AppState state, GameResultReadyAction action)
    {
        if (action.gameResult.inventory == null) Log.Warn("UserData: No inventory");
        if (inventory.inventory == null) return;
        foreach (var category in action.gameResult.inventory?.inventoryCategories ?? [])
            foreach (var item in category.items) inventory.UpdateBalance(item.name, item.amount, category.category);
    }
}

sealed class InitializeInventoryCommand(InventoryService inventory) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action) =>
        inventory.Initialize(state.inventory!, state.inventoryClientConfig);
}

sealed class InventoryUpdateSuccessCommand(InventoryService inventory, IEventStreamDispatcher events)
    : ICommand<InventoryUpdateSuccessAction>
{
    public void Execute(AppState state, InventoryUpdateSuccessAction action)
    {
        inventory.Initialize(state.inventory!, state.inventoryClientConfig);
        events.Enqueue(new UpdateInventoryAction());
        events.Enqueue(new BadgesChangedAction());
    }
}

/// <summary>If loading fails, the old inventory stays in use, and stays marked as out of date.</summary>
sealed class InventoryUpdateFailedCommand(IEventStreamDispatcher events) : ICommand<InventoryUpdateFailedAction>
{
    public void Execute(AppState state, InventoryUpdateFailedAction action) => events.Enqueue(new UpdateInventoryAction());
}

/// <summary>Loads the inventory, unless the player is looking at it: then it is loaded on leaving.</summary>
sealed class LoadInventoryCommand(UpdateInventoryProcess update, NavigationHistory history) : ICommand<LoadInventoryAction>
{
    public void Execute(AppState state, LoadInventoryAction action)
    {
        if (history.GetLast() is not (SceneNames.Inventory or PopupNames.InventorySelection)) update.Execute().Forget();
    }
}
