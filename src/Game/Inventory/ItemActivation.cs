namespace GinRummy.Game;

/// <summary>The server has put these items into use.</summary>
sealed record ActivateInventoryItemAction(List<UserInventoryItem> activatedItems) : Action;

/// <summary>The server has refused; what was in use before comes back.</summary>
sealed record ActivateInventoryItemProcessFailedAction(
    string error, UserInventoryItem failedActivateItem, UserInventoryItem? previousActiveItem) : Action;

/// <summary>Puts an item into use: here at once, then on the server. The player's last choice counts.</summary>
sealed class ActivateInventoryItemProcess(InventoryService inventory, Mutations mutations, IEventStreamDispatcher events)
{
    static readonly Mutation<ActivatedItem> Mutation = "mutation($name:String) {activateItem(name:$name) {status activated {name type} } }";

    /// <summary>
    /// The item that the player chose last for each place: a place is a category of which only one item can be in use, or else the item
    /// itself.
    /// </summary>
    readonly Dictionary<string, UserInventoryItem> wanted = [];

    Task latest = Task.CompletedTask;

    /// <summary>The server hasn't confirmed the player's last choice yet.</summary>
    public bool IsRunning => !latest.IsCompleted;

    /// <param name="previousItem">What was in use until now.</param>
    public Task Execute(UserInventoryItem activeItem, UserInventoryItem? previousItem)
    {
        inventory.ClearSelection(activeItem.type);
        inventory.SetItemActive(activeItem);
        var place = inventory.inventory?.IsSingle(activeItem.type) == true ? activeItem.type : activeItem.name;
        wanted[place] = activeItem;
        return latest = Activate(latest, place, activeItem, previousItem);
    }

    /// <summary>Tells the server of one choice after another, so that none overtakes another on the way.</summary>
    async Task Activate(Task before, string place, UserInventoryItem activeItem, UserInventoryItem? previousItem)
    {
        await Task.WhenAny(before);
        if (wanted[place] != activeItem) return;
        Action outcome;
        try
        {
            var activated = await mutations.Ask(Mutation, item => item.status == "SUCCESS" ? item.activated : null, new { activeItem.name },
                name: nameof(ActivateInventoryItemProcess));
            outcome = new ActivateInventoryItemAction([.. activated.Select(UserInventoryItem.FromInventoryItem)]);
        }
        catch (ResponseException error)
        {
            outcome = new ActivateInventoryItemProcessFailedAction(error.Message, activeItem, previousItem);
        }
        if (wanted[place] == activeItem) events.Enqueue(outcome);
    }

    sealed record ActivatedItem(string? status, List<InventoryItem>? activated);
}

/// <summary>Makes the inventory follow the server's decision.</summary>
sealed class UpdateActiveInventoryItemCommand(InventoryService inventory)
    : ICommand<ActivateInventoryItemAction>, ICommand<ActivateInventoryItemProcessFailedAction>
{
    public void Execute(AppState state, ActivateInventoryItemAction action)
    {
        foreach (var item in action.activatedItems)
        {
            inventory.ClearSelection(item.type);
            inventory.SetItemActive(item);
        }
    }

    public void Execute(AppState state, ActivateInventoryItemProcessFailedAction action)
    {
        // The player may have chosen another item in the meantime.
        if (inventory.GetItem(action.failedActivateItem.name) is not { IsActive: true }) return;
        inventory.SetItemInactive(action.failedActivateItem);
        inventory.SetItemActive(action.previousActiveItem);
    }
}
