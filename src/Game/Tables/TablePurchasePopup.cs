namespace GinRummy.Game;

/// <summary>Sells tables that the player's level doesn't open yet.</summary>
sealed class TablePurchasePopup : PopupScreen<TablePurchaseView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, OfferTablesCommand>()
        .AddCommand<ShopSoftCurrencyPurchaseAction, BuyTablesCommand>()
        .AddCommand<BackButtonAction, LeaveTablePurchaseCommand>();
}

partial class PopupNames { public const string PurchaseTable = "Popup_PurchaseTable"; }

/// <summary>The player taps a table that can be bought.</summary>
/// <param name="tables">Those before it come with it.</param>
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
            // The player may have bought the table already, and the game doesn't know it yet: load both anew.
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

    /// <summary>The price answers once it can have been read, since whoever taps a table twice only wants to see it.</summary>
    public void Rest() => buy.Object.Rest();

    /// <summary>Blocks the popup while the tables are being paid.</summary>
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
        view.Rest();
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
