namespace GinRummy.Game;

/// <summary>A link leads to the best offers.</summary>
sealed record OpenMultiOfferPopupDeeplinkAction : Action;

/// <summary>A link leads to one offer. It only opens the offer, and buys nothing.</summary>
/// <param name="arguments">The "name" and the "section" of what is offered, and the "type" of the link.</param>
sealed record OpenSpecialOfferPopupDeeplinkAction(Dictionary<string, string> arguments) : Action;

/// <summary>
/// The player has tapped the buy button in one of the game's messages, so they aren't asked again. The arguments are those of an offer.
/// </summary>
sealed record StartNativePurchaseFlowDeeplinkAction(Dictionary<string, string> arguments) : Action;

/// <summary>Opens what a link offers as soon as the player is free for it, or says that it is gone.</summary>
sealed class OfferLinkCommand(ShopService shop, IPopupService popups, SceneService scenes, Toasts toasts, ITrackingService tracking,
    Dispatcher dispatcher, Stage stage, IEventStreamDispatcher events)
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
            Log.Warn($"Trying to deeplink purchase {name} in {section} which does not exist");
            toasts.Tell("shop.offer.gone");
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
        else
        {
            Log.Warn("Tried to open the multi offer popup, but there are no offers to show");
            toasts.Tell("shop.offer.gone");
        }
    }

    /// <summary>If the player is buying something else, the offer comes after that, and not during the match that may follow.</summary>
    async Task UntilFree()
    {
        while (IsBuying || scenes.IsInProgress() || !LinkScenes.All.Contains(dispatcher.AppState.currentScene)) await stage.Delay(0.3f);
    }
}

/// <summary>Reports to marketing what players do with an offer that they opened by a link.</summary>
sealed class LinkedOfferReport(PurchasePopupView view, LeanplumService marketing)
{
    public void Tell(string step, params (string Key, string Value)[] more)
    {
        // Whoever has decided elsewhere isn't offered anything here.
        if (view.Topic is not { isDecided: false, source: { sourceId: PaymentSource.Deeplink, sourceParameter: var link } }) return;
        var parameters = new Dictionary<string, object?> { ["popup_type"] = link };
        foreach (var (key, value) in more) parameters.Add(key, value);
        marketing.Track(step, parameters);
    }
}
