namespace GinRummy.Game;

/// <summary>Everything that the player can buy or collect, in one long list.</summary>
sealed class ShopScene : SceneScreen<ShopView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<SceneReadyAction, EnterShopCommand>()
        .AddCommand<SceneLayoutReadyAction, FillShopCommand>()
        .AddReducer<SceneRemoveAction, LeaveShopReducer>()
        .AddCommand<RequestHardCurrencySectionAction, ScrollShopCommand>()
        .AddCommand<ShopPurchaseRequestedAction, HoldShopCommand>()
        .AddCommand<ShopHardCurrencyPurchaseAction, HoldShopCommand>()
        .AddCommand<HardCurrencyValidationSuccessAction, ShowPurchaseCommand>()
        .AddCommand<SoftCurrencyPurchaseSuccessAction, ShowPurchaseCommand>()
        .AddCommand<PaymentDataReadyAction, ShowPricesCommand>()
        .AddCommand<PaymentDataReadyAction, SeeNewOffersCommand>()
        .AddCommand<RefreshInboxAction, SeeNewOffersCommand>()
        .AddCommand<HardCurrencyPurchaseErrorAction, ReleaseShopCommand>()
        .AddCommand<PurchaseLateAction, ReleaseShopCommand>()
        .AddCommand<SoftCurrencyPurchaseErrorAction, ReleaseShopCommand>()
        .AddCommand<OutOfFundsAction, ReleaseShopCommand>()
        .AddCommand<AbortPurchaseAction, ReleaseShopCommand>()
        .AddCommand<ClaimedActivityBonusAction, ShowPurchaseCommand>()
        .AddCommand<FailedActivityBonusAction, ReleaseShopCommand>()
        .AddCommand<ActivityBonusAvailableAction, ShowPresentsCommand>()
        .AddCommand<SubscriptionExpiredAction, ShopSubscriptionExpiredCommand>()
        .AddCommand<AbortPurchaseAction, ShopSubscriptionExpiredCommand>()
        .AddCommand<SubscriptionPopupClosedAction, ReloadShopCommand>()
        .AddCommand<BackButtonAction, ShopBackCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("shop");
        bindings.AddNotchHelper<ShopView>(view => view.List);
        bindings.Single<ShopContent>();
        bindings.Single(screen =>
            Earnings.In(screen.Resolve<TopMenuBarView>(), screen.Resolve<BottomNavigationPresenter>(), isQuiet: true));
    }
}

/// <summary>The shop is open already, and should scroll to the requested section.</summary>
sealed record RequestHardCurrencySectionAction : Action;

sealed class EnterShopCommand(ShopService shop, ShopNews news, NavigationHistory history, SceneService scenes, TopMenuBarView topBar,
    IEnumerable<BottomBarItem> destinations, ITrackingService tracking, NotchLayoutUpdateProcess layout) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        tracking.Track("Open_Shop", 1,
            new() { ["open_from"] = history.GetPrevious(), ["add_currency_button"] = state.shopOriginIsCurrencyBox });
        if (IsDetour(state)) topBar.ShowBackButton();
        news.MarkAsSeen();
        layout.Execute();
    }

    /// <summary>
    /// The player came here because they ran out of something, such as chips for the next match, and no
    /// button on the bottom bar leads back.
    /// </summary>
    bool IsDetour(AppState state) => (state.shopOriginIsCurrencyBox || shop.focusedSection != null)
        && scenes.Previous is { } from && destinations.All(item => item.Scene != from);
}

/// <summary>Fills the shop, and scrolls to what the player came for.</summary>
sealed class FillShopCommand(ShopView view, ShopService shop, OnboardingService onboarding, LeanplumService marketing,
    IEventStreamDispatcher events) : ICommand<SceneLayoutReadyAction>
{
    public void Execute(AppState state, SceneLayoutReadyAction action)
    {
        view.Fill();
        Arrive(shop.focusedSection).Forget();
        shop.focusedSection = null;
        events.Enqueue(new CheckSubscriptionExpiredAction());
        // Missing prices mean that the store couldn't be reached. It may be back by now.
        if (shop.shopConfig.hardCurrencyShopItems.Exists(item => item.priceString == null)) shop.UpdatePackages().Forget();
    }

    /// <summary>Once the shop has scrolled to its place, marketing may show something.</summary>
    async Task Arrive(ShopFocusedSectionData? place)
    {
        if (onboarding.IsDue(OnboardingFlag.Shop) && place?.isLinked != true)
        {
            onboarding.SetDone(OnboardingFlag.Shop);
            await view.ShowAround(place?.section);
        }
        else if (place != null) await view.ScrollTo(place);
        if (view.IsLeft) return;
        marketing.Track("CRM_Ready", new() { ["scene"] = "shop" });
    }
}

/// <summary>Shows a new catalogue, unless the player is in the middle of buying or collecting something.</summary>
sealed class ShowPricesCommand(ShopView view) : ICommand<PaymentDataReadyAction>
{
    public void Execute(AppState state, PaymentDataReadyAction action)
    {
        if (state.chosenShopItem != null || view.IsBusy) view.IsOutdated = true;
        else view.Fill();
    }
}

sealed class LeaveShopReducer : IReducer<SceneRemoveAction>
{
    public AppState Reduce(AppState state, SceneRemoveAction action) => state with { shopOriginIsCurrencyBox = false };
}

sealed class ScrollShopCommand(ShopView view, ShopService shop) : ICommand<RequestHardCurrencySectionAction>
{
    public void Execute(AppState state, RequestHardCurrencySectionAction action)
    {
        // The shop has only just opened, and scrolls there once it is filled.
        if (view.IsEmpty) return;
        view.ScrollTo(shop.focusedSection ?? new(ShopSection.HardCurrency)).Forget();
        shop.focusedSection = null;
    }
}

/// <summary>Blocks the shop while something is being bought, so that the player doesn't buy it twice.</summary>
sealed class HoldShopCommand(ShopView view) : ICommand<ShopPurchaseRequestedAction>, ICommand<ShopHardCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopPurchaseRequestedAction action) => view.Hold(action.shopItem.externalId);
    public void Execute(AppState state, ShopHardCurrencyPurchaseAction action) => view.Hold(action.shopItem.externalId);
}

/// <summary>Shows the bought goods or the present flying to the player.</summary>
sealed class ShowPurchaseCommand(ShopView view, UpdateInboxProcess inbox, SubscriptionService subscriptions, LeanplumService marketing,
    IEventStreamDispatcher events)
    : ICommand<HardCurrencyValidationSuccessAction>, ICommand<SoftCurrencyPurchaseSuccessAction>, ICommand<ClaimedActivityBonusAction>
{
    public void Execute(AppState state, HardCurrencyValidationSuccessAction action) => Show(action.purchase.productId);

    public void Execute(AppState state, ClaimedActivityBonusAction action)
    {
        marketing.Track("Client_Free_Currency",
            new() { ["source"] = action.type == ActivityBonusTypes.Subscription ? "free_shop_subscription" : "free_shop" });
        view.ShowTaken(action.type, action.data.goodsUpdates.Select(good => good.reward), action.data.nextClaimingTsInSec).Forget();
    }

    public void Execute(AppState state, SoftCurrencyPurchaseSuccessAction action) =>
        Show(action.shopPurchaseResults[0].shopItem.externalId);

    void Show(string productId)
    {
        inbox.Execute().Forget();
        Finish(productId).Forget();
    }

    async Task Finish(string productId)
    {
        await view.ShowPurchase(productId);
        // It may have ended during the purchase.
        if (subscriptions.Expired != null) events.Enqueue(new SubscriptionExpiredAction());
    }
}

/// <summary>Unblocks the shop after a purchase that failed, unless another one is under way. A popup tells the player why.</summary>
sealed class ReleaseShopCommand(ShopView view) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (state.chosenShopItem == null) view.Release();
    }
}

sealed class ShowPresentsCommand(ShopView view, ActivityBonusService bonuses) : ICommand<ActivityBonusAvailableAction>
{
    public void Execute(AppState state, ActivityBonusAvailableAction action) => view.Update(bonuses);
}

/// <summary>Offers to renew a subscription that has run out. If the player is buying something, this waits until that is over.</summary>
sealed class ShopSubscriptionExpiredCommand(SubscriptionService subscriptions, IEventStreamDispatcher events) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (state.chosenShopItem == null && subscriptions.Expired is { } ended)
            events.Enqueue(new StartSubscriptionPurchaseAction(ended.config?.id, isRenewal: true));
    }
}

/// <summary>Refills the shop after a subscription was bought, which changes what can be bought and collected.</summary>
sealed class ReloadShopCommand(ShopView view) : ICommand<SubscriptionPopupClosedAction>
{
    public void Execute(AppState state, SubscriptionPopupClosedAction action)
    {
        view.Release();
        if (action.subscriptionPurchased || action.isAutoRenewal) view.Fill();
    }
}

/// <summary>Leaves the shop, but not while something is being bought.</summary>
sealed class ShopBackCommand(SceneService scenes) : ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && state.chosenShopItem == null) scenes.Back();
    }
}
