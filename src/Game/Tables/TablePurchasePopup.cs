namespace GinRummy.Game;

/// <summary>Sells tables that are still closed at the player's level.</summary>
sealed class TablePurchasePopup : PopupScreen<TablePurchaseView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, OfferTablesCommand>()
        .AddCommand<ShopSoftCurrencyPurchaseAction, BuyTablesCommand>()
        .AddCommand<TablesReloadedAction, EndTableSaleCommand>()
        .AddCommand<BackButtonAction, PopupBackCommand>();
}

partial class PopupNames { public const string PurchaseTable = "Popup_PurchaseTable"; }

/// <summary>The player has tapped a table that can be bought.</summary>
/// <param name="tables">The table, and those before it, which are bought together with it.</param>
sealed record RequestTablePurchaseAction(IReadOnlyList<TableConfigVo> tables) : Action;

partial struct AppState { public IReadOnlyList<TableConfigVo>? tablesToPurchase; }

sealed class TablePurchaseReducer : IReducer<RequestTablePurchaseAction>
{
    public AppState Reduce(AppState state, RequestTablePurchaseAction action) => state with { tablesToPurchase = action.tables };
}

static class TablesOnSale
{
    /// <summary>What the shop sells for these tables.</summary>
    public static List<SoftCurrencyShopItem> Find(this ShopConfig shop, IEnumerable<TableConfigVo> tables) =>
        [.. tables.Select(table => shop.GetShopItem(table.shopPurchasable!.productId)).OfType<SoftCurrencyShopItem>()];
}

sealed class ShowTablePurchaseCommand(IPopupService popups, TablesView view, ShopService shop, IEventStreamDispatcher events)
    : ICommand<RequestTablePurchaseAction>
{
    public void Execute(AppState state, RequestTablePurchaseAction action)
    {
        if (shop.shopConfig.Find(action.tables).Count == action.tables.Count) popups.Show(PopupNames.PurchaseTable);
        else
        {
            // The player may already have bought the table without the game knowing it yet, so reload both.
            Log.Warn("A table has a price, but the shop doesn't sell it");
            view.Tell("tables.notForSale");
            shop.UpdatePackages().Forget();
            events.Enqueue(new ReloadTablesAction(TableReload.Purchase));
        }
    }
}

sealed class TablePurchaseView
{
    readonly Button buy, close;
    readonly Popup popup;

    public TablePurchaseView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    {
        this.popup = popup;
        var panel = canvas.AddDialog();
        Picture = panel.AddPicture("TableStake4", 210, 165);
        panel.AddTitle("purchaseTablePopup.title");
        panel.AddBody("purchaseTablePopup.body");
        buy = panel.AddButton("purchaseTablePopup.priceText", ButtonKind.Gold)
            .OnClick(() => events.Enqueue(new ShopSoftCurrencyPurchaseAction(Items, consume: true)));
        close = panel.AddCloseButton().OnClick(popup.Close);
    }

    public Image Picture { get; }

    /// <summary>What is for sale here.</summary>
    public List<SoftCurrencyShopItem> Items { get; set; } = [];

    /// <summary>Blocks the popup while the tables are being paid for.</summary>
    public void SetBusy()
    {
        popup.IsBusy = true;
        buy.SetBusy();
        close.Hidden();
    }
}

sealed class OfferTablesCommand(TablePurchaseView view, ShopService shop, LocalizationService texts) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var table = state.tablesToPurchase![^1];
        view.Items = shop.shopConfig.Find(state.tablesToPurchase);
        var price = view.Items.Sum(item => item.price);
        var key = shop.shopConfig.GetVisibleShopItem(TableReload.OpensAll) as SoftCurrencyShopItem;
        texts.SetLocaleData(
            (LocaleDataKeys.PurchasedTable, texts.LocalizeString($"tableName_{table.id}")),
            (LocaleDataKeys.PurchasedTableEntry, table.entryFee), (LocaleDataKeys.PurchasedTableCount, state.tablesToPurchase.Count),
            (LocaleDataKeys.PurchasedTablePrice, price), (LocaleDataKeys.PurchasedTableCurrency, view.Items.LastOrDefault()?.billingCurrency),
            (LocaleDataKeys.CheaperKeyPrice, key?.price < price ? key.price : 0));
        view.Picture.Show($"{table.GetLook(state.selectedGameMode)?.defaultTableStakeImage}|TableStake1");
    }
}

/// <summary>Buys all the tables in one purchase.</summary>
sealed class BuyTablesCommand(TablePurchaseView view, Popup popup, ShopService shop) : ICommand<ShopSoftCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopSoftCurrencyPurchaseAction action)
    {
        // Otherwise something else is being bought, in another popup.
        if (action.items == view.Items) Buy(action).Forget();
    }

    async Task Buy(ShopSoftCurrencyPurchaseAction wish)
    {
        view.SetBusy();
        try { await shop.Buy(wish.items, wish.consume); }
        finally { popup.Close(); }
    }
}

/// <summary>A table that has opened in the meantime, such as after a late purchase, is no longer for sale.</summary>
sealed class EndTableSaleCommand(Popup popup, TablesService tables) : ICommand<TablesReloadedAction>
{
    public void Execute(AppState state, TablesReloadedAction action)
    {
        if (!popup.IsBusy && state.tablesToPurchase!.Any(table => tables.Find(table.id)?.IsPlayable() == true)) popup.Close();
    }
}
