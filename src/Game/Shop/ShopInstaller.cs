namespace GinRummy.Game;

/// <summary>Everything that is sold, and every way to pay for it.</summary>
static class ShopInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<SubscriptionService>();
        bindings.Single<LocalStore>();
        bindings.Single<SoftCurrencyShop>();
        bindings.Single<ShopService>();
        bindings.Single<Payments>();
        bindings.Single<PurchaseTopics>();
        bindings.Single<ShopNews>();
        bindings.Single<ShopAssets>();
        bindings.Screen<ShopScene>(SceneNames.Shop, SceneKind.OpensByName | SceneKind.HasBars);
        bindings.Screen<PurchasePopup>(PopupNames.Shop);
        bindings.Screen<ShopInfoPopup>(PopupNames.ShopInfo);
        bindings.Screen<MultiOfferPopup>(PopupNames.MultiOffer);
        bindings.Screen<SubscriptionPopup>(PopupNames.Subscription);
        bindings.Screen<LocalStorePopup>(PopupNames.LocalStore, SceneKind.StaysInFront);
        bindings.BottomBarItem("shop", SceneNames.Shop);
        bindings.Single<OfferPages>();
        foreach (var (name, template) in ShopTemplates.All) bindings.Template(name, template);
        bindings.Link("goto=shop", link => new OpenShopDeeplinkAction(link.arguments), [.. LinkScenes.All, SceneNames.Boot]);
        bindings.Link("open=offer", link => new OpenSpecialOfferPopupDeeplinkAction(link.arguments));
        bindings.Link("open=multioffercrm", _ => new OpenMultiOfferPopupDeeplinkAction());
        // Anybody can write a link, so one from outside the game only opens the offer. It never buys.
        bindings.Link("action=purchase", link =>
            link.isFromOutside ? new OpenSpecialOfferPopupDeeplinkAction(link.arguments)
                : new StartNativePurchaseFlowDeeplinkAction(link.arguments));
        bindings.MapHome(home => home
            .AddCommand<SceneReadyAction, LoadOfferPicturesCommand>()
            .AddCommand<OfferItemClickedAction, OfferItemClickedCommand>()
            .AddCommand<PaymentDataReadyAction, UpdateHomeSceneCommand>());
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .Add<UserDataReadyAction, ShopReducer, OpenShopCommand>()
        .AddCommand<GameResultReadyAction, SellTicketsCommand>()
        .AddCommand<TablesReloadedAction, SellTicketsCommand>()
        .AddCommand<RefreshInboxAction, LoadNewOffersCommand>()
        .AddCommand<InventoryItemBalanceChangedAction, WithdrawOwnedCommand>()
        .AddReducer<CurrencyBoxClickedAction, CurrencyBoxClickedReducer>()
        .Add<ShopPurchaseRequestedAction, PurchaseBegunReducer, ShopPurchaseRequestedCommand>()
        .Add<ShopHardCurrencyPurchaseAction, PurchaseBegunReducer, ShopHardCurrencyPurchaseCommand>()
        .Add<HardCurrencyValidationSuccessAction, PurchaseEndedReducer, HardCurrencyConfirmationCommand>()
        .Add<HardCurrencyPurchaseErrorAction, PurchaseEndedReducer, TrackPurchaseErrorCommand>()
        .Add<AbortPurchaseAction, PurchaseEndedReducer, TrackPurchaseErrorCommand>()
        .AddReducer<SoftCurrencyPurchaseSuccessAction, PurchaseEndedReducer>()
        .Add<SoftCurrencyPurchaseErrorAction, PurchaseEndedReducer, TrackPurchaseErrorCommand>()
        .AddReducer<PurchaseLateAction, PurchaseEndedReducer>()
        .AddCommand<HardCurrencyPurchaseErrorAction, TellPurchaseFailedCommand>()
        .AddCommand<SoftCurrencyPurchaseErrorAction, TellPurchaseFailedCommand>()
        .Add<OutOfFundsAction, PurchaseEndedReducer, OutOfFundsCommand>()
        .AddCommand<PurchaseTopicAction, PurchaseTopicCommand>()
        .AddCommand<PaymentDataReadyAction, DeliverPaymentsCommand>()
        .AddCommand<HardCurrencyValidationSuccessAction, BeginSubscriptionCommand>()
        .AddCommand<SoftCurrencyPurchaseSuccessAction, BeginSubscriptionCommand>()
        .AddCommand<OpenSpecialOfferPopupDeeplinkAction, OfferLinkCommand>()
        .AddCommand<StartNativePurchaseFlowDeeplinkAction, OfferLinkCommand>()
        .AddCommand<OpenMultiOfferPopupDeeplinkAction, OfferLinkCommand>()
        .AddCommand<RequestShopWithSectionAction, RequestShopWithSectionCommand>()
        .AddCommand<OpenShopDeeplinkAction, RequestShopWithSectionCommand>()
        .Add<StartSubscriptionPurchaseAction, StartSubscriptionPurchaseReducer, StartSubscriptionPurchaseCommand>()
        .AddCommand<SubscriptionPopupClosedAction, SubscriptionPopupClosedCommand>()
        .AddCommand<SubscriptionExpiredAction, SubscriptionExpiredCommand>()
        .AddCommand<CheckSubscriptionExpiredAction, CheckSubscriptionExpiredCommand>();
}

/// <summary>The player's document says what is on sale and how it looks.</summary>
sealed class ShopReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action) =>
        state with { outOfFundsConfig = action.configuration.out_of_funds_config };
}

sealed class OpenShopCommand(ShopService shop, SubscriptionService subscriptions) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        subscriptions.SetSubscriptionData(action.userData.subscriptionsInfo, action.configuration.subscription_feature_client_config);
        shop.DailyPresents = action.configuration.limited_consecutive_bonus_config?.bonusList ?? [];
        shop.RequestStoreProducts(action.userData.shop).Forget();
    }
}

/// <summary>When a match or a key has unlocked a table, tickets for it go on sale.</summary>
sealed class SellTicketsCommand(ShopService shop) : ICommand<GameResultReadyAction>, ICommand<TablesReloadedAction>
{
    public void Execute(AppState state, TablesReloadedAction action) => shop.UpdatePackages().Forget();

    public void Execute(AppState state, GameResultReadyAction action)
    {
        if (action.gameResult.inbox.Exists(message => message.type == TablesService.OpeningMessage)) shop.UpdatePackages().Forget();
    }
}

/// <summary>Reloads the catalogue when players have won something that it sells, and that nobody needs twice.</summary>
sealed class WithdrawOwnedCommand(ShopService shop) : ICommand<InventoryItemBalanceChangedAction>
{
    public void Execute(AppState state, InventoryItemBalanceChangedAction action)
    {
        if (action is { oldBalance: 0, newBalance: > 0, item: var won } && state.inventory?.IsSingle(won.type) == true
            && shop.shopConfig.Items.Any(item => item.AmountOf(won.name) != null)) shop.UpdatePackages().Forget();
    }
}
