namespace GinRummy.Game;

/// <summary>The things on a profile can be looked at. From the own one it isn't far to the others of their kind.</summary>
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
