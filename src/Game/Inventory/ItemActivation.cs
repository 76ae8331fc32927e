namespace GinRummy.Game;

/// <summary>The server has put these into use.</summary>
sealed record ActivateInventoryItemAction(List<UserInventoryItem> activatedItems) : Action;

/// <summary>The server has refused; what was in use before comes back.</summary>
sealed record ActivateInventoryItemProcessFailedAction(
    string error, UserInventoryItem failedActivateItem, UserInventoryItem? previousActiveItem) : Action;

/// <summary>Puts an item into use: here at once, then on the server.</summary>
sealed class ActivateInventoryItemProcess(InventoryService inventory, IGraphQlService backend, IEventStreamDispatcher events)
{
    static readonly Query<ActivatedItemData> Mutation = $$"""
        mutation($name:String) {activateItem(name:$name) {status activated { {{InventoryItem.Fields}} } } }
        """;

    /// <param name="previousItem">What was in use until now.</param>
    public async Task Execute(UserInventoryItem activeItem, UserInventoryItem? previousItem)
    {
        inventory.ClearSelection(activeItem.type);
        inventory.SetItemActive(activeItem);
        Action outcome;
        try
        {
            var activated = await backend.Ask(new(Mutation, new { activeItem.name }),
                (ActivatedItemData data) => data.activateItem is { status: "SUCCESS", activated: var items } ? items : null);
            outcome = new ActivateInventoryItemAction([.. activated.Select(UserInventoryItem.FromInventoryItem)]);
        }
        catch (ResponseException error)
        {
            outcome = new ActivateInventoryItemProcessFailedAction(error.Message, activeItem, previousItem);
        }
        events.Enqueue(outcome);
    }

    sealed record ActivatedItemData(ActivatedItem? activateItem);

    sealed record ActivatedItem(string? status, List<InventoryItem>? activated);
}

/// <summary>A new face is on the profile as well.</summary>
sealed class ActiveFaceReducer : IReducer<ActivateInventoryItemAction>
{
    public AppState Reduce(AppState state, ActivateInventoryItemAction action)
    {
        var face = state.inventory?.GetItem(action.activatedItems.Find(item => item.type == InventoryItemType.Avatar)?.name);
        if (face?.clientConfig.GetValueOrDefault(ItemProperties.LegacyAvatarUrl) is { } url && state.userProfile is { } profile) profile.avatarUrl = url;
        return state;
    }
}

/// <summary>Has the inventory follow the server's decision.</summary>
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
        // The player may have chosen another one meanwhile.
        if (inventory.GetItem(action.failedActivateItem.name) is not { IsActive: true }) return;
        inventory.SetItemInactive(action.failedActivateItem);
        inventory.SetItemActive(action.previousActiveItem);
    }
}
