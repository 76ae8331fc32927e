namespace GinRummy.Game;

/// <summary>The player's things.</summary>
static class InventoryInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<InventoryService>();
        bindings.Single<InventoryTimerService>();
        bindings.Single<UpdateInventoryProcess>();
        bindings.Single<ActivateInventoryItemProcess>();
        bindings.Single<ConsumeInventoryItemProcess>();
        bindings.Single<NewItems>();
        bindings.Single<InventoryContent>();
        bindings.Transient<CurrencyCounters>();
        bindings.Screen<InventoryScene>(SceneNames.Inventory, SceneKind.OpensByName | SceneKind.HasBars);
        bindings.Screen<ItemPopup>(PopupNames.InventorySelection);
        bindings.Screen<InventoryInfoPopup>(PopupNames.InventoryInfo);
        foreach (var (name, template) in ItemTemplates.All) bindings.Template(name, template);
        bindings.BottomBarItem("inventory", SceneNames.Inventory);
        bindings.Single<InventoryShortcut>();
        bindings.Single<NewItemsBadge>();
        bindings.Link("goto=inventory", link => new GotoInventoryDeeplinkAction(link["category"]), LinkScenes.Usual);
        bindings.Push("balance_update", push => new InventoryBalanceUpdateAction(
            push.Text("consumable"), push.Number("old_value"), push.Number("new_value"), push.Text("item_type")));
        bindings.MapHome(home => home.AddCommand<RefreshInboxAction, UpdateHomeSceneCommand>());
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .Add<UserDataReadyAction, InventoryReducer, InitializeInventoryCommand>()
        .AddCommand<UserDataReadyAction, ShowBalancesCommand>()
        .AddCommand<GameResultReadyAction, UpdateBalancesCommand>()
        .AddCommand<InventoryBalanceUpdateAction, InventoryBalanceUpdateCommand>()
        .Add<InventoryItemBalanceChangedAction, BalancesReducer, ShowBalancesCommand>()
        .Add<LoadInventoryAction, LoadInventoryUpdateReducer, LoadInventoryCommand>()
        .Add<InventoryUpdateSuccessAction, InventoryUpdatedSuccessReducer, InventoryUpdateSuccessCommand>()
        .AddCommand<InventoryUpdateSuccessAction, ShowBalancesCommand>()
        .AddCommand<InventoryUpdateFailedAction, InventoryUpdateFailedCommand>()
        .AddCommand<RefreshInboxAction, MarkNewItemsCommand>()
        .AddReducer<FocusInventoryCategoryAction, FocusInventoryCategoryReducer>()
        .AddCommand<GotoInventoryDeeplinkAction, GotoInventoryDeeplinkCommand>()
        .AddCommand<ActivateInventoryItemAction, UpdateActiveInventoryItemCommand>()
        .AddCommand<ActivateInventoryItemProcessFailedAction, UpdateActiveInventoryItemCommand>();
}

partial class LocaleDataKeys
{
    public const string
        PlayerSoftCurrency = "playerSoftCurrency",
        PlayerHardCurrency = "playerHardCurrency",
        ShownSoftCurrency = "playerSoftCurrencyAnimated",
        ShownHardCurrency = "playerHardCurrencyAnimated";
}

partial class SceneNames
{
    public const string Inventory = "Inventory";
}

partial class PopupNames
{
    public const string InventorySelection = "Popup_Inventory_Selection_03";
}
