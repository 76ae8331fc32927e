namespace GinRummy.Game;

/// <summary>The player wants to look at a thing.</summary>
sealed record SelectInventoryItemAction(UserInventoryItem item) : Action;

/// <summary>The player wants to close the popup of a thing. The screen that opened it closes it.</summary>
/// <param name="highResLoadingTime">How long the large picture took; -1: it isn't there yet. Times are in milliseconds.</param>
sealed record CloseInventorySelectionAction(string itemId, bool itemOwned, long timeInPopup, long highResLoadingTime) : Action;

/// <summary>The player wants to do what the popup of a thing offers. The screen that opened it does that, and closes the popup.</summary>
/// <param name="amount">How many the player had when they decided.</param>
/// <param name="highResLoadingTime">See <see cref="CloseInventorySelectionAction"/>.</param>
sealed record ConfirmInventorySelectionAction(string itemId, long amount, bool hasShopItem, long timeInPopup, long highResLoadingTime)
    : Action;

/// <summary>The server has refused to use the thing up.</summary>
sealed record ConsumeInventoryItemFailedAction(string itemName) : Action;

/// <param name="isPreview">The thing is only shown, and can't be used from here.</param>
/// <param name="allowGoToInventory">The popup leads to the inventory, where the thing can be used.</param>
sealed record InventoryItemPreview(UserInventoryItem item, bool isPreview = false, bool allowGoToInventory = false);

partial struct AppState
{
    /// <summary>What the popup of a thing shows.</summary>
    public InventoryItemPreview? selectedInventoryItem;
}

/// <summary>What can happen when the player chooses a thing. The server names one of these for each thing.</summary>
static class SelectionBehaviour
{
    public const string Select = "select", ToShop = "toShop", ToSpecialEvent = "toSpecialEvent", ToTable = "toTable", Consume = "consume";

    public static string Of(UserInventoryItem item, long amount) =>
        item.clientConfig.GetValueOrDefault(
            amount > 0 ? ItemProperties.OwnedSelectionBehaviour : ItemProperties.NotOwnedSelectionBehaviour, Select);
}

sealed class SelectInventoryItemReducer : IReducer<SelectInventoryItemAction>
{
    public AppState Reduce(AppState state, SelectInventoryItemAction action) => state with { selectedInventoryItem = new(action.item) };
}

/// <summary>Shows a thing at large. From then on it no longer counts as new.</summary>
sealed class SelectInventoryItemCommand(InventoryView view, NewItems news, IPopupService popups) : ICommand<SelectInventoryItemAction>
{
    public void Execute(AppState state, SelectInventoryItemAction action)
    {
        popups.Show(PopupNames.InventorySelection);
        if (!action.item.IsNew()) return;
        news.MarkAsSeen(action.item);
        view.Refresh();
    }
}

sealed class CloseInventorySelectionCommand(IPopupService popups) : ICommand<CloseInventorySelectionAction>
{
    public void Execute(AppState state, CloseInventorySelectionAction action) => popups.Close(PopupNames.InventorySelection);
}

sealed class ConfirmInventorySelectionCommand(
    InventoryView view, InventoryContent content, InventoryService inventory, ShopService shop, SpecialEventsService specialEvents,
    TablesService tables, ActivateInventoryItemProcess activation, ConsumeInventoryItemProcess consumption, IPopupService popups,
    IEventStreamDispatcher events)
    : ICommand<ConfirmInventorySelectionAction>
{
    public void Execute(AppState state, ConfirmInventorySelectionAction action)
    {
        popups.Close(PopupNames.InventorySelection);
        if (inventory.GetItem(action.itemId) is not { } item) return;
        switch (SelectionBehaviour.Of(item, action.amount))
        {
            case SelectionBehaviour.ToShop when shop.shopConfig.GetVisibleShopItem(item.name) is { } offer:
                content.KeepsTab = true;
                events.Enqueue(new RequestShopWithSectionAction(offer.shopSection));
                break;
            case SelectionBehaviour.Select:
                activation.Execute(item, inventory.GetActiveItem(item.type)).Forget();
                view.Refresh();
                break;
            case SelectionBehaviour.ToTable:
                // A ticket leads to its table as a link does. Boosters can be used at any table.
                events.Enqueue(new GoToTableSelectionDeeplinkAction(
                    tables.GetTableIdByFreeEntryFeeItemName(item.name) is { } table ? new() { ["tableid"] = table } : []));
                break;
            case SelectionBehaviour.ToSpecialEvent when specialEvents.FindWay(item) is { } way:
                events.Enqueue(way);
                break;
            case SelectionBehaviour.Consume:
                Consume(item).Forget();
                break;
        }
    }

    async Task Consume(UserInventoryItem item)
    {
        var end = consumption.Execute(item);
        view.Refresh();
        await end;
        view.Refresh();
    }
}

/// <summary>Marks what is in use: the new thing, or the old one again if the server has refused.</summary>
sealed class ShowItemsInUseCommand(InventoryView view, TopMenuBarView topBar)
    : ICommand<ActivateInventoryItemAction>, ICommand<ActivateInventoryItemProcessFailedAction>
{
    public void Execute(AppState state, ActivateInventoryItemAction action) => Show();

    public void Execute(AppState state, ActivateInventoryItemProcessFailedAction action)
    {
        Show();
        view.Tell("inventory.refused");
    }

    void Show()
    {
        view.Refresh();
        topBar.Setup();
    }
}

/// <summary>Uses up one of a thing. The server sends the new amount without being asked.</summary>
sealed class ConsumeInventoryItemProcess(SoftCurrencyShop shop, AnswerTimeout timeout, IEventStreamDispatcher events)
{
    /// <summary>Done when the thing can be touched again.</summary>
    public async Task Execute(UserInventoryItem item)
    {
        item.inProgress = true;
        try
        {
            await timeout.For(shop.ConsumeItem(item.name));
            events.Enqueue(new InventoryItemConsumedAction(item.name));
        }
        catch (OperationCanceledException) { }
        catch (PurchaseException error)
        {
            Log.Warn($"{item.name} couldn't be used: {error.Message}");
            events.Enqueue(new ConsumeInventoryItemFailedAction(item.name));
        }
        finally { item.inProgress = false; }
    }
}

/// <summary>The thing has been used up, and has taken effect.</summary>
sealed record InventoryItemConsumedAction(string itemName) : Action;

/// <summary>Tells the player what has begun, if there is a text about it.</summary>
sealed class ShowConsumptionCommand(InventoryView view, LocalizationService texts)
    : ICommand<InventoryItemConsumedAction>, ICommand<ConsumeInventoryItemFailedAction>
{
    public void Execute(AppState state, InventoryItemConsumedAction action) => Show($"inventory.used.{action.itemName}");
    public void Execute(AppState state, ConsumeInventoryItemFailedAction action) => Show("inventory.refused");

    void Show(string text)
    {
        view.Refresh();
        if (texts.HasContent(text)) view.Tell(text);
    }
}
