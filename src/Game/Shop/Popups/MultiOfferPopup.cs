namespace GinRummy.Game;

/// <summary>The best offers, one below the other. One of them can be bought at once.</summary>
sealed class MultiOfferPopup : PopupScreen<MultiOfferView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowOffersCommand>()
        .AddCommand<ShopHardCurrencyPurchaseAction, HoldOffersCommand>()
        .AddCommand<HardCurrencyValidationSuccessAction, OfferBoughtCommand>()
        .AddCommand<HardCurrencyPurchaseErrorAction, OfferFailedCommand>()
        .AddCommand<PurchaseLateAction, OfferFailedCommand>()
        .AddCommand<AbortPurchaseAction, OfferFailedCommand>()
        .AddCommand<ClosePopupAction, AllowChallengesAfterPurchaseCommand>()
        .AddCommand<BackButtonAction, LeaveOffersCommand>();
}

partial class PopupNames { public const string MultiOffer = "Popup_Shop_MultiOffer"; }

/// <summary>A link leads to the best offers.</summary>
sealed record OpenMultiOfferPopupDeeplinkAction : Action;

/// <summary>A link leads to one offer. It only opens the offer, and buys nothing.</summary>
/// <param name="arguments">The "name" and the "section" of what is offered, and the "type" of the link.</param>
sealed record OpenSpecialOfferPopupDeeplinkAction(Dictionary<string, string> arguments) : Action;

/// <summary>
/// The player has tapped the buy button in one of the game's messages, so they aren't asked again. The arguments are those of an offer.
/// </summary>
sealed record StartNativePurchaseFlowDeeplinkAction(Dictionary<string, string> arguments) : Action;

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
            offers.Add((tile, new(place, 456, () => events.Enqueue(new ShopHardCurrencyPurchaseAction(item)))));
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

    void Refresh()
    {
        foreach (var (tile, offer) in offers) offer.Show(tile, shop, styles, texts, assets);
        panel.Interactable = !IsBusy;
    }
}

sealed class ShowOffersCommand(MultiOfferView view, Popup popup, ShopService shop, StyleService styles,
    SocialNotificationService challenges) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        challenges.BlockChallenges();
        var offers = shop.shopConfig.BestOffers.Take(styles.Current.multiOfferShopPopup?.maxShownOffers ?? 0).ToList();
        if (offers.Count > 0) view.Show(offers);
        else
        {
            Log.Warn("There are no offers to show");
            popup.Close();
        }
    }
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
    }

    async Task End(AppState state, string productId)
    {
        if (state.currentScene != SceneNames.Shop && view.Find(productId) is ({ } item, { } from))
            await view.Earnings.Value.CollectBought(from, [item], pictures.Of);
        popup.Close();
    }
}

/// <summary>Closes the popup when the player has left it, or when its purchase has failed. Another popup tells the player why.</summary>
sealed class OfferFailedCommand(MultiOfferView view, Popup popup) : ICommand<PurchaseFailedAction>, ICommand<AbortPurchaseAction>
{
    public void Execute(AppState state, AbortPurchaseAction action)
    {
        if (action.Ends(popup, view.Chosen)) popup.Close();
    }

    public void Execute(AppState state, PurchaseFailedAction action)
    {
        if (action.Ends(view.Chosen)) popup.Close();
    }
}

sealed class LeaveOffersCommand(MultiOfferView view, Popup popup, IEventStreamDispatcher events) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !view.IsBusy) events.Enqueue(new AbortPurchaseAction(AbortPurchaseReason.BackButtonAction, null, popup));
    }
}

sealed class OfferLinkCommand(ShopService shop, IPopupService popups, ITrackingService tracking, Dispatcher dispatcher, Stage stage,
    IEventStreamDispatcher events)
    : ICommand<OpenSpecialOfferPopupDeeplinkAction>, ICommand<StartNativePurchaseFlowDeeplinkAction>,
        ICommand<OpenMultiOfferPopupDeeplinkAction>
{
    bool IsBuying => dispatcher.AppState.chosenShopItem != null || popups.IsVisible(PopupNames.Shop);

    public void Execute(AppState state, OpenSpecialOfferPopupDeeplinkAction action) => Follow(action.arguments, isDecided: false).Forget();

    public void Execute(AppState state, StartNativePurchaseFlowDeeplinkAction action) =>
        Follow(action.arguments, isDecided: !IsBuying).Forget();

    async Task Follow(Dictionary<string, string> link, bool isDecided)
    {
        await UntilFree();
        var (name, section) = (link.GetValueOrDefault("name"), link.GetValueOrDefault("section"));
        if (string.IsNullOrEmpty(name) || string.IsNullOrEmpty(section) || shop.shopConfig.GetShopItem(name, section) is not { } item)
        {
            Log.Warn($"A deeplink offers {name} in {section}, which does not exist");
            return;
        }
        if (item.priceString == null)
        {
            Log.Warn($"No price defined for {item.externalId}");
            return;
        }
        // Purchases for real money are tracked by the shop itself, wherever they begin.
        if (isDecided && item is SoftCurrencyShopItem) tracking.Track("Select_Payment", 1, item.ForTracking());
        events.Enqueue(new PurchaseTopicAction(new(item)
        {
            source = new(PaymentSource.Deeplink, link.GetValueOrDefault("type")), isDecided = isDecided,
        }));
    }

    public void Execute(AppState state, OpenMultiOfferPopupDeeplinkAction action) => ShowAll().Forget();

    async Task ShowAll()
    {
        await UntilFree();
        if (shop.shopConfig.BestOffers.Any()) popups.ShowSurely(PopupNames.MultiOffer);
        else Log.Warn("Tried to open the multi offer popup, but there are no offers to show");
    }

    /// <summary>If the player is buying something else, the offer comes after that, and not during the match that may follow.</summary>
    async Task UntilFree()
    {
        while (IsBuying || !LinkScenes.All.Contains(dispatcher.AppState.currentScene)) await stage.Delay(0.3f);
    }
}
