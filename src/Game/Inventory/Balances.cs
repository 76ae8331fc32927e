namespace GinRummy.Game;

/// <summary>The items that the player pays with.</summary>
static class CurrencyType
{
    public const string Chips = "chips", Gems = "gems";
}

/// <summary>The server has changed how much of an item the player has.</summary>
sealed record InventoryBalanceUpdateAction(string? inventoryItemName, long oldValue, long newValue, string? inventoryItemType) : Action;

sealed class InventoryBalanceUpdateReducer(InventoryService inventory) : IReducer<InventoryBalanceUpdateAction>
{
    public AppState Reduce(AppState state, InventoryBalanceUpdateAction action)
    {
        if (action.inventoryItemName is not { } name) return state;
        if (name == CurrencyType.Gems) state.hardCurrencyBalance = action.newValue;
        else if (name == CurrencyType.Chips) state.softCurrencyBalance = action.newValue;
        else if (inventory.inventory != null && inventory.GetItem(name) == null) state.inventoryUpdateNeeded = true;
        inventory.UpdateBalance(name, action.newValue, action.inventoryItemType ?? "");
        return state;
    }
}

/// <summary>Has the inventory loaded anew if the server speaks of something that it lacks.</summary>
sealed class InventoryBalanceUpdateCommand(IEventStreamDispatcher events) : ICommand<InventoryBalanceUpdateAction>
{
    public void Execute(AppState state, InventoryBalanceUpdateAction action)
    {
        if (state.inventoryUpdateNeeded) events.Enqueue(new LoadInventoryAction());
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
