namespace GinRummy.Game;

/// <summary>
/// Things are new until the player has seen them. The server then deletes the messages about them, so that they don't become new again.
/// </summary>
sealed class NewItems(InventoryService inventory, InboxService inbox)
{
    public void MarkAsSeen(params UserInventoryItem[] items)
    {
        string[] ids = [.. items.Select(item => item.inboxId).OfType<string>().Distinct()];
        if (ids.Length == 0) return;
        foreach (var item in items) inventory.MarkItemAsSeen(item.name);
        inbox.RemoveEntries(ids);
    }
}

sealed class MarkNewItemsCommand(InventoryService inventory, IEventStreamDispatcher events) : ICommand<RefreshInboxAction>
{
    public void Execute(AppState state, RefreshInboxAction action)
    {
        inventory.UpdateInboxFlag(action.inbox);
        events.Enqueue(new BadgesChangedAction());
    }
}
