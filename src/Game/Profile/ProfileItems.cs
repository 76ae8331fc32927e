namespace GinRummy.Game;

/// <summary>A tap on a thing on a profile shows it at large. On the player's own profile, it also leads on to the inventory.</summary>
static class ProfileItems
{
    public static DispatcherConfig MapItems(this DispatcherConfig config) => config
        .Add<ProfileItemClickAction, ShowItemInfoReducer, ShowItemInfoPopupCommand>()
        .AddCommand<CloseInventorySelectionAction, CloseItemInfoPopupCommand>()
        .AddCommand<ConfirmInventorySelectionAction, GoToInventoryCommand>();
}

sealed class ShowItemInfoReducer : IReducer<ProfileItemClickAction>
{
    public AppState Reduce(AppState state, ProfileItemClickAction action) => state with
    {
        selectedInventoryItem =
            new(action.item, isPreview: true, allowGoToInventory: state.playerIdForProfile == state.userProfile?.serverUserId),
    };
}

sealed class ShowItemInfoPopupCommand(IPopupService popups) : ICommand<ProfileItemClickAction>
{
    public void Execute(AppState state, ProfileItemClickAction action) => popups.Show(PopupNames.InventorySelection);
}

sealed class CloseItemInfoPopupCommand(IPopupService popups) : ICommand<CloseInventorySelectionAction>
{
    public void Execute(AppState state, CloseInventorySelectionAction action) => popups.Close(PopupNames.InventorySelection);
}

sealed class GoToInventoryCommand(SceneService scenes, IEventStreamDispatcher events) : ICommand<ConfirmInventorySelectionAction>
{
    public void Execute(AppState state, ConfirmInventorySelectionAction action)
    {
        if (state.selectedInventoryItem?.item.clientConfig.GetValueOrDefault(ItemProperties.Category) is { } category)
            events.Enqueue(new FocusInventoryCategoryAction(category));
        scenes.Open(SceneNames.Inventory);
    }
}
