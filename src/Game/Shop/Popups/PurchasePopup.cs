namespace GinRummy.Game;

/// <summary>
/// Asks before something is bought, and tells how it went. Whoever opens the popup first puts the item into
/// <see cref="AppState.pendingShopItems"/>, or says in <see cref="AppState.lastShopError"/> what went wrong elsewhere.
/// </summary>
sealed class PurchasePopup : PopupScreen<PurchasePopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, OpenPurchasePopupCommand>()
        .Add<ClosePopupAction, PurchasePopupClosedReducer, AllowChallengesAfterPurchaseCommand>()
        .AddCommand<ShopSoftCurrencyPurchaseAction, BuyForGemsCommand>()
        .AddCommand<ShopHardCurrencyPurchaseAction, HoldPurchasePopupCommand>()
        .AddCommand<HardCurrencyValidationSuccessAction, PurchaseDoneCommand>()
        .AddCommand<HardCurrencyPurchaseErrorAction, PurchaseFailedCommand>()
        .AddCommand<PurchaseLateAction, PurchaseFailedCommand>()
        .AddCommand<SoftCurrencyPurchaseNotEnoughFundsAction, OpenPurchasePopupCommand>()
        .AddCommand<OutOfFundsAction, OpenPurchasePopupCommand>()
        .AddCommand<AbortPurchaseAction, ClosePopupCommand>()
        .AddCommand<BackButtonAction, AbortPurchaseCommand>()
        .AddCommand<OpenPopupAction, TrackLinkedOfferCommand>()
        .AddCommand<AbortPurchaseAction, TrackLinkedOfferCommand>()
        .AddCommand<ShopHardCurrencyPurchaseAction, TrackLinkedOfferCommand>()
        .AddCommand<ShopSoftCurrencyPurchaseAction, TrackLinkedOfferCommand>();
}

/// <summary>
/// Shows the question or the error that the popup was opened for. If the player then can't pay, it shows what they are short of.
/// </summary>
sealed class OpenPurchasePopupCommand(
    PurchasePopupView view, Popup popup, ShopService shop, IEnumerable<IGemsOffer> offers, SocialNotificationService challenges,
    ITrackingService tracking)
    : ICommand<OpenPopupAction>, ICommand<SoftCurrencyPurchaseNotEnoughFundsAction>, ICommand<OutOfFundsAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        challenges.BlockChallenges();
        Show(state, "shop_purchase_error");
    }

    public void Execute(AppState state, SoftCurrencyPurchaseNotEnoughFundsAction action) => Show(state, "shop_purchase");
    public void Execute(AppState state, OutOfFundsAction action) => Show(state, "shop_purchase");

    void Show(AppState state, string place)
    {
        switch (state.lastShopError)
        {
            case PurchaseError.NotEnoughFunds:
                var own = state.PendingShopItem is { } dear
                    ? offers.Select(offer => offer.Find(dear)).FirstOrDefault(found => found != null) : null;
                TrackLack(own?.Place ?? place, CurrencyType.Gems);
                OfferGems(state, own?.Section);
                break;
            case PurchaseError.None when state.PendingShopItem is { shopGoods.Count: > 0 } item:
                Track(state.wanted);
                view.Ask(item, state.wanted);
                if (state.isPurchaseDecided) view.Buy(item);
                break;
            case PurchaseError.None when state.wanted != null:
                Track(state.wanted);
                view.TellWanted(state.wanted);
                break;
            case PurchaseError.None:
                Log.Warn("There is nothing to buy");
                popup.Close();
                break;
            default:
                view.TellFailure(state.lastShopError);
                break;
        }

        void Track(Wanted? wanted)
        {
            if (wanted != null) TrackLack(wanted.place ?? state.currentScene, wanted.lacking);
        }
    }

    void TrackLack(string? place, string currency) =>
        tracking.Track("Open_Out_Of_Currency", 1, new() { ["open_from"] = place, ["currency"] = currency });

    /// <summary>Offers the smallest package that makes the pending item affordable, unless there is one made for it.</summary>
    void OfferGems(AppState state, string? section)
    {
        var price = state.pendingShopItems?.OfType<SoftCurrencyShopItem>().Sum(item => item.price) ?? 0;
        var missing = Math.Max(1, price - state.hardCurrencyBalance);
        var own = shop.shopConfig.hardCurrencyShopItems.Find(item => item.shopSection == section && item.priceString != null);
        shop.paymentSource = PaymentTrackingData.OutOfFunds;
        view.OfferGems(own ?? shop.FindGems(missing), missing);
    }
}

/// <summary>Finds the package of gems for a player who can't pay for one of a feature's items. Each feature binds its own.</summary>
interface IGemsOffer
{
    /// <returns>
    /// The section of the package, if there is one made for this item, and the place as tracking calls it.
    /// Null: the item isn't this feature's.
    /// </returns>
    (string? Section, string Place)? Find(ShopItem wanted);
}

/// <summary>However the popup was closed, the next purchase can begin: a link may have taken the player away from the question.</summary>
sealed class PurchasePopupClosedReducer : IReducer<ClosePopupAction>
{
    public AppState Reduce(AppState state, ClosePopupAction action) =>
        state with { lastShopError = PurchaseError.None, wanted = null, isPurchaseDecided = false, purchaseInProgress = false };
}

/// <summary>Lets invitations to a match appear again after the popup, but not while the player plays or is about to.</summary>
sealed class AllowChallengesAfterPurchaseCommand(SocialNotificationService challenges) : ICommand<ClosePopupAction>
{
    public void Execute(AppState state, ClosePopupAction action)
    {
        if (LinkScenes.All.Contains(state.currentScene)) challenges.AllowChallengesInScene();
    }
}

sealed class BuyForGemsCommand(PurchasePopupView view, Popup popup, ShopService shop, PurchaseDoneCommand done)
    : ICommand<ShopSoftCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopSoftCurrencyPurchaseAction action)
    {
        // Otherwise something else is being bought, in another popup.
        if (action.items.Contains(view.Item)) Buy(state, action).Forget();
    }

    async Task Buy(AppState state, ShopSoftCurrencyPurchaseAction wish)
    {
        view.SetBusy(showsBalance: state.currentScene != SceneNames.Shop);
        switch (await shop.Buy(wish.items, wish.consume))
        {
            case PurchaseEnd.Done: await done.End(state); break;
            case PurchaseEnd.Failed: view.TellFailure(PurchaseError.SoftCurrencyPurchaseFailure); break;
            case PurchaseEnd.Late: popup.Close(); break;
        }
    }
}

/// <summary>Blocks the popup until the store has sold the item or refused.</summary>
sealed class HoldPurchasePopupCommand(PurchasePopupView view) : ICommand<ShopHardCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopHardCurrencyPurchaseAction action) =>
        view.SetBusy(showsBalance: state.currentScene != SceneNames.Shop);
}

/// <summary>Shows what the player got. If the shop is open below the popup, the shop does that itself.</summary>
sealed class PurchaseDoneCommand(PurchasePopupView view, Popup popup, UpdateInboxProcess inbox, IEventStreamDispatcher events)
    : ICommand<HardCurrencyValidationSuccessAction>
{
    public void Execute(AppState state, HardCurrencyValidationSuccessAction action)
    {
        if (action.isAwaited && view.IsBusy) End(state).Forget();
    }

    public async Task End(AppState state)
    {
        if (state.currentScene != SceneNames.Shop)
        {
            inbox.Execute().Forget();
            if (state.PendingShopItem is { } item) await view.Celebrate(item);
        }
        popup.Close();
        if (state.wanted is { then: { } next }) events.Enqueue(next);
    }
}

/// <summary>Tells the player that the payment they began here has failed or is late.</summary>
sealed class PurchaseFailedCommand(PurchasePopupView view) : ICommand<HardCurrencyPurchaseErrorAction>, ICommand<PurchaseLateAction>
{
    public void Execute(AppState state, HardCurrencyPurchaseErrorAction action)
    {
        if (view.IsBusy && !action.isBought) view.TellFailure(PurchaseError.HardCurrencyPurchaseFailure);
    }

    public void Execute(AppState state, PurchaseLateAction action)
    {
        if (view.IsBusy && action.isPaid) view.TellFailure(PurchaseError.PaymentPending);
    }
}

sealed class AbortPurchaseCommand(PurchasePopupView view) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !view.IsBusy) view.Leave(AbortPurchaseReason.BackButtonAction);
    }
}
