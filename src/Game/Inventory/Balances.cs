namespace GinRummy.Game;

/// <summary>The items that the player pays with.</summary>
static class CurrencyType
{
    public const string Chips = "chips", Gems = "gems";
}

/// <summary>The server has changed how much of an item the player has.</summary>
sealed record InventoryBalanceUpdateAction(string? inventoryItemName, long oldValue, long newValue, string? inventoryItemType) : Action;

/// <summary>Chips and gems are things of the player too, however the game has learned of a new amount.</summary>
sealed class BalancesReducer : IReducer<InventoryItemBalanceChangedAction>
{
    public AppState Reduce(AppState state, InventoryItemBalanceChangedAction action) => action.item.name switch
    {
        CurrencyType.Gems => state with { hardCurrencyBalance = action.newBalance },
        CurrencyType.Chips => state with { softCurrencyBalance = action.newBalance },
        _ => state,
    };
}

/// <summary>Has the inventory follow, and loads it anew if the server speaks of something that it lacks.</summary>
sealed class InventoryBalanceUpdateCommand(InventoryService inventory, IEventStreamDispatcher events) : ICommand<InventoryBalanceUpdateAction>
{
    public void Execute(AppState state, InventoryBalanceUpdateAction action)
    {
        var isNew = false;
        if (action.inventoryItemName is { } name)
        {
            isNew = name is not (CurrencyType.Gems or CurrencyType.Chips) && inventory.inventory != null && inventory.GetItem(name) == null;
            inventory.UpdateBalance(name, action.newValue, action.inventoryItemType ?? "");
        }
        if (isNew || state.inventoryUpdateNeeded) events.Enqueue(new LoadInventoryAction());
    }
}

/// <summary>Lets texts show what the player can pay with.</summary>
sealed class ShowBalancesCommand(LocalizationService texts) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        texts.SetLocaleData(LocaleDataKeys.PlayerSoftCurrency, state.softCurrencyBalance);
        texts.SetLocaleData(LocaleDataKeys.PlayerHardCurrency, state.hardCurrencyBalance);
    }
}
