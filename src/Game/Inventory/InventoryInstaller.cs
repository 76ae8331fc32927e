namespace GinRummy.Game;

/// <summary>The player's things.</summary>
static class InventoryInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<InventoryService>();
        bindings.Single<InventoryTimerService>();
        bindings.Single<UpdateInventoryProcess>();
        bindings.Transient<ActivateInventoryItemProcess>();
    }

    public static void Map(DispatcherConfig app) => app
        .AddCommand<UserDataReadyAction, InitializeInventoryCommand>()
        .AddCommand<UserDataReadyAction, ShowBalancesCommand>()
        .Add<InventoryBalanceUpdateAction, InventoryBalanceUpdateReducer, InventoryBalanceUpdateCommand>()
        .AddCommand<InventoryBalanceUpdateAction, ShowBalancesCommand>()
        .Add<LoadInventoryAction, LoadInventoryUpdateReducer, LoadInventoryCommand>()
        .Add<InventoryUpdateSuccessAction, InventoryUpdatedSuccessReducer, InventoryUpdateSuccessCommand>()
        .AddCommand<InventoryUpdateSuccessAction, ShowBalancesCommand>()
        .AddCommand<InventoryUpdateFailedAction, InventoryUpdateFailedCommand>()
        .AddCommand<ActivateInventoryItemAction, UpdateActiveInventoryItemCommand>()
        .AddCommand<ActivateInventoryItemProcessFailedAction, UpdateActiveInventoryItemCommand>();
}
