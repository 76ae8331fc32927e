namespace GinRummy.Game;

/// <summary>The best offers, one below the other. One of them can be bought at once.</summary>
sealed class MultiOfferPopup : PopupScreen<MultiOfferView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowOffersCommand>()
        .AddCommand<PaymentDataReadyAction, UpdateOffersCommand>()
        .AddCommand<ShopHardCurrencyPurchaseAction, BuyOfferCommand>()
        .AddCommand<BackButtonAction, PopupBackCommand>();
}

partial class PopupNames { public const string MultiOffer = "Popup_Shop_MultiOffer"; }

sealed class MultiOfferView
{
    const float Gap = 16;

    /// <summary>How many offers fit on the screen.</summary>
    const int MostOffers = 4;

    readonly SceneObject panel;
    readonly Popup popup;
    readonly ShopService shop;
    readonly StyleService styles;
    readonly LocalizationService texts;
    readonly ShopAssets assets;
    readonly IEventStreamDispatcher events;
    readonly List<(ShopTileModel Tile, ShopOfferPanel Panel)> offers = [];

    public MultiOfferView(SceneObject canvas, ShopService shop, StyleService styles, LocalizationService texts, ShopAssets assets,
        Popup popup, IEventStreamDispatcher events)
    {
        (this.popup, this.shop, this.styles, this.texts, this.assets, this.events) = (popup, shop, styles, texts, assets, events);
        canvas.Attach<InvitationPause>();
        panel = canvas.AddDialog(520);
        panel.AddTitle("multiOffer.title");
        panel.AddCloseButton().OnClick(popup.Close);
        Earnings = new(() => Game.Earnings.Over(canvas));
    }

    public Lazy<Earnings> Earnings { get; }

    /// <summary>Lists the offers. If there are too many, the list scrolls, and half an offer shows that there are more.</summary>
    public void Show(IReadOnlyCollection<HardCurrencyShopItem> items)
    {
        // Wider than the offers, since their ribbons stick out.
        var column = items.Count <= MostOffers ? panel
            : panel.AddPlace((MostOffers - 0.5f) * (ShopOfferPanel.Height + Gap)).AddScroll(Gap).Fill(-8, -8, -8, 0).Content;
        foreach (var item in items)
        {
            var tile = new ShopTileModel(item.externalId)
            {
                item = item, endTs = item.endTimestamp, countdown = string.Format(LocaleDataKeys.OfferCountdown, item.name),
            };
            var place = column.AddPlace(ShopOfferPanel.Height);
            offers.Add((tile, new(place, 456, assets, () => events.Enqueue(new ShopHardCurrencyPurchaseAction(item)))
            {
                TitleKey = "shopPopup.generic.headerTemp", GoodKey = "shopPopup.special.content",
            }));
        }
        Refresh();
    }

    /// <summary>One of the offers is being bought. The others can't be bought in the meantime.</summary>
    public void SetBusy(string productId)
    {
        popup.IsBusy = true;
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
            var sold = shop.shopConfig.GetShopItem(tile.id);
            tile.isAvailable = sold != null;
            // When its sale ends, the next one may begin at once.
            tile.endTs = sold?.endTimestamp ?? tile.endTs;
            offer.Show(tile, shop, styles, texts, assets);
        }
        panel.Interactable = !popup.IsBusy;
    }
}

sealed class ShowOffersCommand(MultiOfferView view, Popup popup, ShopService shop, StyleService styles) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var offers = shop.shopConfig.BestOffers.Take((styles.Current.multiOfferShopPopup ?? new()).maxShownOffers).ToList();
        if (offers.Count > 0) view.Show(offers);
        else
        {
            Log.Warn("There are no offers to show");
            popup.Close();
        }
    }
}

/// <summary>An offer that has ended can't be bought any more.</summary>
sealed class UpdateOffersCommand(MultiOfferView view) : ICommand<PaymentDataReadyAction>
{
    public void Execute(AppState state, PaymentDataReadyAction action) => view.Refresh();
}

/// <summary>Blocks the popup until the purchase is over, and closes it. If it has failed, another popup tells the player why.</summary>
sealed class BuyOfferCommand(MultiOfferView view, Popup popup, Payments payments, RewardPictures pictures)
    : ICommand<ShopHardCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopHardCurrencyPurchaseAction action)
    {
        // Otherwise something else is being bought, in another popup.
        if (view.Find(action.shopItem.externalId).Item != null) Buy(state, action).Forget();
    }

    /// <summary>Shows what the player got. If the shop is open below the popup, the shop does that itself.</summary>
    async Task Buy(AppState state, ShopHardCurrencyPurchaseAction wish)
    {
        var product = wish.shopItem.externalId;
        view.SetBusy(product);
        view.Earnings.Value.Hold();
        if (await payments.Buy(wish) == PurchaseEnd.Done && popup.IsOpen && state.currentScene != SceneNames.Shop
            && view.Find(product) is ({ } item, { } from))
            await view.Earnings.Value.CollectBought(from, item, pictures.Of);
        popup.Close();
    }
}
