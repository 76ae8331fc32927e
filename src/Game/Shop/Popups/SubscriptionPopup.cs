namespace GinRummy.Game;

/// <summary>
/// Offers a subscription. The player's document is reloaded before the popup closes, so that the screens behind it can show what it brings.
/// </summary>
sealed class SubscriptionPopup : PopupScreen<SubscriptionPopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, OfferSubscriptionCommand>()
        .AddCommand<ShopHardCurrencyPurchaseAction, BuySubscriptionCommand>()
        .AddCommand<ShopSoftCurrencyPurchaseAction, BuySubscriptionCommand>()
        .AddCommand<HardCurrencyValidationSuccessAction, SubscriptionBoughtCommand>()
        .AddCommand<SoftCurrencyPurchaseSuccessAction, SubscriptionBoughtCommand>()
        .AddCommand<SubscriptionPurchasableNotSetAction, ChooseSubscriptionCommand>()
        .AddCommand<AbortPurchaseAction, LeaveSubscriptionCommand>()
        .AddCommand<BackButtonAction, LeaveSubscriptionCommand>();

    protected override void Install(Bindings bindings) => bindings.Single<SubscriptionReport>();
}

partial class PopupNames { public const string Subscription = "Popup_Subscription"; }

/// <summary>The player wants a subscription, and has yet to choose one.</summary>
sealed record SubscriptionPurchasableNotSetAction : Action;

/// <param name="isAutoRenewal">The game offered it because a subscription ran out. Otherwise the player opened the popup.</param>
sealed record SubscriptionPopupClosedAction(bool subscriptionPurchased, bool isAutoRenewal) : Action;

/// <summary>What the popup offers when it opens next. Without an id, the only subscription on offer.</summary>
record struct SubscriptionPurchasePopupData(string? subscriptionId, bool isRenewal);

partial struct AppState { public SubscriptionPurchasePopupData subscriptionPurchasePopupData; }

sealed class StartSubscriptionPurchaseReducer : IReducer<StartSubscriptionPurchaseAction>
{
    public AppState Reduce(AppState state, StartSubscriptionPurchaseAction action) =>
        state with { subscriptionPurchasePopupData = new(action.subscriptionId, action.isRenewal) };
}

sealed class StartSubscriptionPurchaseCommand(IPopupService popups) : ICommand<StartSubscriptionPurchaseAction>
{
    public void Execute(AppState state, StartSubscriptionPurchaseAction action) => popups.ShowSurely(PopupNames.Subscription);
}

sealed class SubscriptionPopupView
{
    readonly Popup popup;
    readonly SceneObject panel, features;
    readonly Image icon;
    readonly Button buy, close;

    public SubscriptionPopupView(SceneObject canvas, Popup popup, IEventStreamDispatcher events)
    {
        this.popup = popup;
        canvas.Attach<InvitationPause>();
        panel = canvas.AddDialog();
        icon = panel.AddPicture("Vip", 112);
        panel.AddTitle("subscription.title");
        panel.AddBody("subscription.body");
        features = panel.AddColumn(8);
        buy = panel.AddButton("subscription.choose", ButtonKind.Gold).OnClick(() => events.Enqueue(Item switch
        {
            HardCurrencyShopItem forMoney => new ShopHardCurrencyPurchaseAction(forMoney),
            SoftCurrencyShopItem item => new ShopSoftCurrencyPurchaseAction([item]),
            _ => new SubscriptionPurchasableNotSetAction(),
        }));
        close = panel.AddCloseButton()
            .OnClick(() => events.Enqueue(new AbortPurchaseAction(AbortPurchaseReason.PopupClosedAction, Item, popup)));
    }

    /// <summary>The subscription that is for sale. Null: there is none, or the player has yet to choose one.</summary>
    public ShopItem? Item { get; private set; }

    /// <summary>The popup asks whether to go on with a subscription that has run out.</summary>
    public bool IsRenewal { get; private set; }

    /// <param name="brought">What the subscription brings.</param>
    public void Offer(ShopItem? subscription, bool isRenewal, IEnumerable<string> brought, StyleService styles, ShopAssets assets,
        LocalizationService texts)
    {
        (Item, IsRenewal) = (subscription, isRenewal);
        foreach (var feature in brought)
        {
            var row = features.AddPlace(34);
            row.AddPicture("Check", 20).At(Corner.Left, 26);
            row.AddText($"subscription.feature.{feature}", Look.Body, Corner.Left)
                .Fill(58, 0, 8, 0).Fit = new(SingleLine: true, Shrinks: true);
        }
        if (styles.GetSubscriptionItemStyle(Item?.style)?.popup_icon is { } picture) assets.Show(icon, picture).Forget();
        if (Item != null) buy.SetText(texts.DescribePrice(Item));
        // The shop behind the popup sets the same text values for other subscriptions when it is refilled.
        panel.WriteOnce(texts);
    }

    /// <summary>Players who can't buy it now only read what it brings. When they close the popup, they cancel no purchase.</summary>
    public void HidePrice()
    {
        buy.Hidden();
        Item = null;
    }

    /// <summary>Keeps the popup open until the purchase is over.</summary>
    public void SetBusy()
    {
        popup.IsBusy = true;
        buy.SetBusy();
        close.Hidden();
    }

    /// <summary>The player can't buy yet, but can leave.</summary>
    public void SetLoading(bool isLoading) => buy.SetBusy(isLoading);
}

/// <summary>
/// Shows the subscription on offer. Before a renewal the player's document is loaded, since the subscription may have been renewed already.
/// </summary>
sealed class OfferSubscriptionCommand(
    SubscriptionPopupView view, Popup popup, SubscriptionService subscriptions, ShopService shop, StyleService styles, ShopAssets assets,
    LocalizationService texts, LoadUserDataProcess document, Stage stage, IEventStreamDispatcher events) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var (id, isRenewal) = state.subscriptionPurchasePopupData;
        var offered = subscriptions.FindOffer(id);
        texts.SetLocaleData(LocaleDataKeys.SubscriptionIsRenewal, isRenewal);
        var item = shop.shopConfig.GetShopItem(offered?.productId);
        if (offered != null && item == null)
        {
            Log.Error($"The requested subscription was not found in the shop packages: {offered.productId}");
            offered = null;
        }
        texts.Describe(offered, item);
        view.Offer(item, isRenewal,
            SubscriptionFeature.All.Where(feature => offered?.features.Contains(feature) != false), styles, assets, texts);
        if (offered?.isPurchasable == false && subscriptions.Expired == null) view.HidePrice();
        subscriptions.ClearExpiredSubscription();
        if (isRenewal) Refresh().Forget();
    }

    async Task Refresh()
    {
        view.SetLoading(true);
        try { await document.Reload().WaitAsync(AnswerTimeout.Length, stage.Time); }
        catch (TimeoutException) { }
        if (!popup.IsOpen) return;
        view.SetLoading(false);
        if (subscriptions.Active == null) return;
        popup.Close();
        events.Enqueue(new SubscriptionPopupClosedAction(subscriptionPurchased: false, isAutoRenewal: true));
    }
}

/// <summary>
/// Blocks the popup until the subscription is bought. If it isn't, the popup closes, and another one tells the player why. What is bought
/// elsewhere doesn't concern it.
/// </summary>
sealed class BuySubscriptionCommand(SubscriptionPopupView view, Popup popup, ShopService shop, Payments payments, SubscriptionReport report,
    SubscriptionBoughtCommand bought, LeaveSubscriptionCommand leave)
    : ICommand<ShopHardCurrencyPurchaseAction>, ICommand<ShopSoftCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopHardCurrencyPurchaseAction action)
    {
        if (action.shopItem == view.Item) Wait(payments.Buy(action)).Forget();
    }

    public void Execute(AppState state, ShopSoftCurrencyPurchaseAction action)
    {
        if (action.items.Contains(view.Item)) Wait(shop.Buy(action.items, action.consume)).Forget();
    }

    async Task Wait(Task<PurchaseEnd> purchase)
    {
        view.SetBusy();
        if (view.IsRenewal) report.Tell("Expired_Action");
        var end = await purchase;
        if (end == PurchaseEnd.Done)
        {
            if (view.Item is SoftCurrencyShopItem) report.Tell("Started");
            await bought.End();
        }
        else if (end == PurchaseEnd.Cancelled) leave.Leave();
        else popup.Close();
    }
}

sealed class SubscriptionBoughtCommand(SubscriptionPopupView view, Popup popup, LoadUserDataProcess document, Stage stage,
    IEventStreamDispatcher events)
    : ICommand<HardCurrencyValidationSuccessAction>, ICommand<SoftCurrencyPurchaseSuccessAction>
{
    public void Execute(AppState state, HardCurrencyValidationSuccessAction action)
    {
        if (action.Brings(view.Item)) EndQuestion();
    }

    public void Execute(AppState state, SoftCurrencyPurchaseSuccessAction action)
    {
        if (action.Brings(view.Item)) EndQuestion();
    }

    /// <summary>Players who have stopped waiting and tap it again may get it while they are being asked.</summary>
    void EndQuestion()
    {
        if (popup.IsBusy) return;
        view.SetBusy();
        End().Forget();
    }

    /// <summary>The new subscription has made the game reload the document.</summary>
    public async Task End()
    {
        try { await document.UntilReloaded().WaitAsync(AnswerTimeout.Length, stage.Time); }
        catch (TimeoutException) { }
        popup.Close();
        events.Enqueue(new SubscriptionPopupClosedAction(subscriptionPurchased: true, view.IsRenewal));
    }
}

sealed class LeaveSubscriptionCommand(SubscriptionPopupView view, Popup popup, SubscriptionReport report, IEventStreamDispatcher events)
    : ICommand<AbortPurchaseAction>, ICommand<BackButtonAction>
{
    public void Execute(AppState state, AbortPurchaseAction action)
    {
        if (action.popup == popup) Leave();
    }

    /// <summary>Closes the popup, because the player doesn't want the subscription.</summary>
    public void Leave()
    {
        if (!popup.IsOpen) return;
        if (view.IsRenewal) report.Tell("Expired_Dismiss");
        popup.Close();
        events.Enqueue(new SubscriptionPopupClosedAction(subscriptionPurchased: false, view.IsRenewal));
    }

    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !popup.IsBusy) events.Enqueue(new AbortPurchaseAction(AbortPurchaseReason.BackButtonAction, view.Item, popup));
    }
}

/// <summary>Reports what players do with the offer of a subscription.</summary>
sealed class SubscriptionReport(SubscriptionPopupView view, SubscriptionService subscriptions, LeanplumService marketing)
{
    public void Tell(string step)
    {
        if (view.Item?.externalId is { } product)
            marketing.Track("Client_Subscription_" + step,
                new() { ["subscription_id"] = subscriptions.GetForProduct(product)?.id, ["product_id"] = product });
    }
}

/// <summary>Reloads menus, because they show what a subscription brings. That would close other popups, so it waits for them.</summary>
sealed class SubscriptionPopupClosedCommand(SceneService scenes, IPopupService popups, Dispatcher dispatcher, Stage stage)
    : ICommand<SubscriptionPopupClosedAction>
{
    public void Execute(AppState state, SubscriptionPopupClosedAction action)
    {
        if ((action.subscriptionPurchased || action.isAutoRenewal) && SubscriptionExpiredCommand.IsMenu(state))
            Reload(state.currentScene).Forget();
    }

    async Task Reload(string? menu)
    {
        while (popups.IsAnyVisible)
        {
            await popups.AllClosed.Next();
            // The last popup may lead to another screen.
            await stage.NextFrame();
        }
        if (scenes.currentSceneName == menu && !scenes.IsInProgress() && SubscriptionExpiredCommand.IsMenu(dispatcher.AppState))
            scenes.ReloadCurrentScene();
    }
}

/// <summary>Leads to where subscriptions are sold.</summary>
sealed class ChooseSubscriptionCommand(Popup popup, ShopService shop, SubscriptionService subscriptions, IEventStreamDispatcher events)
    : ICommand<SubscriptionPurchasableNotSetAction>
{
    public void Execute(AppState state, SubscriptionPurchasableNotSetAction action)
    {
        popup.Close();
        var first = subscriptions.ItemsIn(shop.shopConfig).FirstOrDefault();
        events.Enqueue(new RequestShopWithSectionAction(first?.shopSection ?? ShopSection.Subscription));
    }
}

partial class LocaleDataKeys { public const string SubscriptionIsRenewal = "subscriptionPurchasePopup.isAutoRenewal"; }
