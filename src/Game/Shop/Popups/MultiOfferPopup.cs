namespace GinRummy.Game;

/// <summary>The best offers, one below the other. One of them can be bought at once.</summary>
sealed class MultiOfferPopup : PopupScreen<MultiOfferView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowOffersCommand>()
        .AddCommand<PaymentDataReadyAction, UpdateOffersCommand>()
        .AddCommand<ShopHardCurrencyPurchaseAction, HoldOffersCommand>()
        .AddCommand<HardCurrencyValidationSuccessAction, OfferBoughtCommand>()
        .AddCommand<HardCurrencyPurchaseErrorAction, OfferFailedCommand>()
        .AddCommand<PurchaseLateAction, OfferFailedCommand>()
        .AddCommand<AbortPurchaseAction, OfferFailedCommand>()
        .AddCommand<BackButtonAction, LeaveOffersCommand>();
}

partial class PopupNames { public const string MultiOffer = "Popup_Shop_MultiOffer"; }

sealed class MultiOfferView
{
    readonly SceneObject panel;
    readonly ShopService shop;
    readonly StyleService styles;
    readonly LocalizationService texts;
    readonly ShopAssets assets;
    readonly IEventStreamDispatcher events;
    readonly List<(ShopTileModel Tile, ShopOfferPanel Panel)> offers = [];

    public MultiOfferView(SceneObject canvas, ShopService shop, StyleService styles, LocalizationService texts, ShopAssets assets,
        Popup popup, IEventStreamDispatcher events)
    {
        (this.shop, this.styles, this.texts, this.assets, this.events) = (shop, styles, texts, assets, events);
        canvas.Attach<InvitationPause>();
        panel = canvas.AddDialog(520);
        panel.AddTitle("multiOffer.title");
        panel.AddCloseButton().OnClick(() =>
        {
            if (!IsBusy) events.Enqueue(new AbortPurchaseAction(AbortPurchaseReason.PopupClosedAction, null, popup));
        });
        Earnings = new(() => Game.Earnings.Over(canvas));
    }

    public Lazy<Earnings> Earnings { get; }

    /// <summary>The offer that is being bought. The others can't be bought in the meantime.</summary>
    public ShopItem? Chosen => offers.Select(offer => offer.Tile).FirstOrDefault(tile => tile.inProgress)?.item;

    public bool IsBusy => Chosen != null;

    public void Show(IEnumerable<HardCurrencyShopItem> items)
    {
        foreach (var item in items)
        {
            var tile = new ShopTileModel(item.externalId) { item = item, endTs = item.endTimestamp };
            var place = panel.AddPlace(ShopOfferPanel.Height);
            offers.Add((tile, new(place, 456, assets, () => events.Enqueue(new ShopHardCurrencyPurchaseAction(item)))));
        }
        Refresh();
    }

    public void SetBusy(string productId)
    {
        Earnings.Value.Hold();
        foreach (var (tile, _) in offers) tile.inProgress = tile.id == productId;
        Refresh();
    }

    /// <summary>The offer with its picture, if it is one of these.</summary>
    public (ShopItem? Item, IPlaced? Picture) Find(string productId) =>
        offers.Find(offer => offer.Tile.id == productId) is { Tile: { } tile } found ? (tile.item, found.Panel.Picture) : default;

    public void Refresh()
    {
        foreach (var (tile, offer) in offers)
        {
            tile.isAvailable = !shop.IsDeprecated(tile.id);
            offer.Show(tile, shop, styles, texts, assets);
        }
        panel.Interactable = !IsBusy;
    }
}

sealed class ShowOffersCommand(MultiOfferView view, Popup popup, ShopService shop, StyleService styles) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var offers = shop.shopConfig.BestOffers.Take(styles.Current.multiOfferShopPopup?.maxShownOffers ?? 0).ToList();
        if (offers.Count > 0) view.Show(offers);
        else
        {
            Log.Warn("There are no offers to show");
            popup.Close();
        }
    }
}

/// <summary>What the player has bought on another device can't be bought here again.</summary>
sealed class UpdateOffersCommand(MultiOfferView view) : ICommand<PaymentDataReadyAction>
{
    public void Execute(AppState state, PaymentDataReadyAction action) => view.Refresh();
}

sealed class HoldOffersCommand(MultiOfferView view) : ICommand<ShopHardCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopHardCurrencyPurchaseAction action)
    {
        // Otherwise something else is being bought, in another popup.
        if (view.Find(action.shopItem.externalId).Item != null) view.SetBusy(action.shopItem.externalId);
    }
}

sealed class OfferBoughtCommand(MultiOfferView view, Popup popup, RewardPictures pictures) : ICommand<HardCurrencyValidationSuccessAction>
{
    public void Execute(AppState state, HardCurrencyValidationSuccessAction action)
    {
        if (action.Brings(view.Chosen)) End(state, action.purchase.productId).Forget();
        // What comes late may no longer be on offer.
        else if (!view.IsBusy && view.Find(action.purchase.productId).Item != null) popup.Close();
    }

    async Task End(AppState state, string productId)
    {
        if (state.currentScene != SceneNames.Shop && view.Find(productId) is ({ } item, { } from))
            await view.Earnings.Value.CollectBought(from, [item], pictures.Of);
        popup.Close();
    }
}

/// <summary>Closes the popup when the player has left it, or when its purchase has failed. Another popup tells the player why.</summary>
sealed class OfferFailedCommand(MultiOfferView view, Popup popup) : ICommand<PurchaseFailedAction>
{
    public void Execute(AppState state, PurchaseFailedAction action)
    {
        if (action.Ends(popup, view.Chosen)) popup.Close();
    }
}

sealed class LeaveOffersCommand(MultiOfferView view, Popup popup, IEventStreamDispatcher events) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !view.IsBusy) events.Enqueue(new AbortPurchaseAction(AbortPurchaseReason.BackButtonAction, null, popup));
    }
}
