namespace GinRummy.Game;

/// <summary>Sells tables that are still closed at the player's level.</summary>
sealed class TablePurchasePopup : PopupScreen<TablePurchaseView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, OfferTablesCommand>()
        .AddCommand<ShopSoftCurrencyPurchaseAction, BuyTablesCommand>()
        .AddCommand<BackButtonAction, LeaveTablePurchaseCommand>();
}

partial class PopupNames { public const string PurchaseTable = "Popup_PurchaseTable"; }

/// <summary>The player has tapped a table that can be bought.</summary>
/// <param name="tables">The table, and those before it, which are bought together with it.</param>
sealed record RequestTablePurchaseAction(IReadOnlyList<TableConfigVo> tables) : Action;

partial struct AppState { public IReadOnlyList<TableConfigVo>? tablesToPurchase; }

sealed class TablePurchaseReducer(ShopService shop) : IReducer<RequestTablePurchaseAction>
{
    public AppState Reduce(AppState state, RequestTablePurchaseAction action) => state with
    {
        tablesToPurchase = action.tables,
        pendingShopItems = [.. action.tables.Select(table => shop.shopConfig.GetShopItem(table.shopPurchasable!.productId))
            .OfType<SoftCurrencyShopItem>()],
    };
}

sealed class ShowTablePurchaseCommand(IPopupService popups, TablesView view, ShopService shop, IEventStreamDispatcher events)
    : ICommand<RequestTablePurchaseAction>
{
    public void Execute(AppState state, RequestTablePurchaseAction action)
    {
        if (state.pendingShopItems!.Count == action.tables.Count) popups.Show(PopupNames.PurchaseTable);
        else
        {
            // The player may already have bought the table without the game knowing it yet, so reload both.
            Log.Warn("A table has a price, but the shop doesn't sell it");
            view.Tell("tables.notForSale");
            shop.UpdatePackages().Forget();
            events.Enqueue(new ReloadTablesAction("direct_purchase"));
        }
    }
}

sealed class TablePurchaseView
{
    readonly Button buy, close;

    public TablePurchaseView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    {
        var panel = canvas.AddDialog();
        Picture = panel.AddPicture("TableStake4", 210, 165);
        panel.AddTitle("purchaseTablePopup.title");
        panel.AddBody("purchaseTablePopup.body");
        buy = panel.AddButton("purchaseTablePopup.priceText", ButtonKind.Gold)
            .OnClick(() => events.Enqueue(new ShopSoftCurrencyPurchaseAction(consume: true)));
        close = panel.AddCloseButton().OnClick(popup.Close);
    }

    public Image Picture { get; }

    public bool IsBusy { get; private set; }

    /// <summary>Blocks the popup while the tables are being paid for.</summary>
    public void SetBusy()
    {
        IsBusy = true;
        buy.SetBusy();
        close.Hidden();
    }
}

sealed class OfferTablesCommand(TablePurchaseView view, LocalizationService texts, IAssetManager assets) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var (table, items) = (state.tablesToPurchase![^1], state.pendingShopItems!.Cast<SoftCurrencyShopItem>());
        texts.SetLocaleData(LocaleDataKeys.PurchasedTable, texts.LocalizeString($"tableName_{table.id}"));
        texts.SetLocaleData(LocaleDataKeys.PurchasedTableCount, state.tablesToPurchase.Count);
        texts.SetLocaleData(LocaleDataKeys.PurchasedTablePrice, items.Sum(item => item.price));
        view.Picture.Show(assets.Get<Picture>(table.GetLook(state.selectedGameMode)?.defaultTableStakeImage ?? "")).Forget();
    }
}

/// <summary>Buys all pending tables in one purchase.</summary>
sealed class BuyTablesCommand(TablePurchaseView view, Popup popup, ShopService shop) : ICommand<ShopSoftCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopSoftCurrencyPurchaseAction action) =>
        Buy([.. state.pendingShopItems!.Cast<SoftCurrencyShopItem>()], action.consume).Forget();

    async Task Buy(List<SoftCurrencyShopItem> items, bool consume)
    {
        view.SetBusy();
        try { await shop.Buy(items, consume); }
        finally { popup.Close(); }
    }
}

sealed class LeaveTablePurchaseCommand(TablePurchaseView view, PopupBackCommand back) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (!view.IsBusy) back.Execute(state, action);
    }
}
