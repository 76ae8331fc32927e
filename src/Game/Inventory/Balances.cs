namespace GinRummy.Game;

/// <summary>The items that the player pays with.</summary>
static class CurrencyType
{
    public const string Chips = "chips", Gems = "gems";
}

static class BalanceCounters
{
    /// <summary>How many chips or gems the player has.</summary>
    public static Counter AddBalance(this SceneObject parent, string currency)
    {
        var isChips = currency == CurrencyType.Chips;
        var counter = parent.AddCounter(isChips ? "ChipsSingle" : "GemsSingle");
        counter.Id = isChips ? LocaleDataKeys.ShownSoftCurrency : LocaleDataKeys.ShownHardCurrency;
        return counter;
    }

    /// <summary>Adds the balance at its place on the top bar, or on a popup in front of it, so that it doesn't move.</summary>
    public static Counter AddBarBalance(this SceneObject bar, string currency)
    {
        var counter = bar.AddBalance(currency).WithRoomForPlus();
        return currency == CurrencyType.Chips ? counter.Size(158, 38).At(Corner.Left, 90) : counter.Size(146, 38).At(Corner.Left, 262);
    }
}

/// <summary>The player's chips and gems, on the top bar. A tap leads to where the player can get more.</summary>
sealed class CurrencyCounters(IEventStreamDispatcher events) : ITopBarItem
{
    public void Join(TopMenuBarView bar, DispatcherConfig screen)
    {
        Add(CurrencyType.Chips, "topBar.chips", ShopSection.SoftCurrency);
        Add(CurrencyType.Gems, "topBar.gems", ShopSection.HardCurrency);
        screen.AddCommand<CurrencyBoxClickedAction, OpenShopSceneCommand>();

        void Add(string item, string amount, string section)
        {
            var counter = bar.Counters[item] = bar.Place.AddBarBalance(item);
            counter.Number.SetText(amount);
            if (bar.Place.Stage.Scenes.Knows(SceneNames.Shop))
                counter.WithPlus(() => events.Enqueue(new CurrencyBoxClickedAction(section)));
        }
    }
}

/// <summary>The server has changed how much of an item the player has.</summary>
sealed record InventoryBalanceUpdateAction(string? inventoryItemName, long oldValue, long newValue, string? inventoryItemType) : Action;

/// <summary>
/// Chips and gems are kept in the state as well as in the inventory. The state follows the inventory, however
/// the game has learned of a new amount.
/// </summary>
sealed class BalancesReducer : IReducer<InventoryItemBalanceChangedAction>
{
    public AppState Reduce(AppState state, InventoryItemBalanceChangedAction action) => action.item.name switch
    {
        CurrencyType.Gems => state with { hardCurrencyBalance = action.newBalance },
        CurrencyType.Chips => state with { softCurrencyBalance = action.newBalance },
        _ => state,
    };
}

/// <summary>Stores the new amount in the inventory, and reloads the inventory if there is more to know than that.</summary>
sealed class InventoryBalanceUpdateCommand(InventoryService inventory, IEventStreamDispatcher events)
    : ICommand<InventoryBalanceUpdateAction>
{
    public void Execute(AppState state, InventoryBalanceUpdateAction action)
    {
        var hasMore = false;
        if (action.inventoryItemName is { } name)
        {
            hasMore = name is not (CurrencyType.Gems or CurrencyType.Chips) && inventory.inventory != null && HasMore(name);
            inventory.UpdateBalance(name, action.newValue, action.inventoryItemType ?? "");
        }
        if (hasMore || state.inventoryUpdateNeeded) events.Enqueue(new LoadInventoryAction());
    }

    bool HasMore(string name) =>
        // The news of a box may come after it was opened, and the game counts opened boxes by itself.
        SuitcaseUtil.IsSuitcase(name)
            // Only the server knows what a new item is, for how long players are lent one, and what is in use afterwards.
            || inventory.GetItem(name) is null or { IsTemporary: true };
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
