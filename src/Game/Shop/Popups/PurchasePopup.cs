namespace GinRummy.Game;

/// <summary>Asks before something is bought, and tells how it went. See <see cref="PurchaseTopic"/>.</summary>
sealed class PurchasePopup : PopupScreen<PurchasePopupView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowPurchaseTopicCommand>()
        .AddCommand<PurchaseTopicAction, ShowPurchaseTopicCommand>()
        .Add<ClosePopupAction, PurchaseEndedReducer, ShowPurchaseTopicCommand>()
        .AddCommand<ShopSoftCurrencyPurchaseAction, BuyInPopupCommand>()
        .AddCommand<ShopHardCurrencyPurchaseAction, BuyInPopupCommand>()
        .AddCommand<HardCurrencyValidationSuccessAction, PurchaseDoneCommand>()
        .AddCommand<SoftCurrencyPurchaseSuccessAction, PurchaseDoneCommand>()
        .AddCommand<AbortPurchaseAction, LeavePurchaseCommand>()
        .AddCommand<BackButtonAction, LeavePurchaseCommand>();

    protected override void Install(Bindings bindings) => bindings.Single<LinkedOfferReport>();
}

sealed class ShowPurchaseTopicCommand(PurchasePopupView view, Popup popup, PurchaseTopics topics, LinkedOfferReport report)
    : ICommand<OpenPopupAction>, ICommand<PurchaseTopicAction>, ICommand<ClosePopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        if (topics.Take() is not { } topic || topic.item is { shopGoods: [] })
        {
            Log.Warn("There is nothing to buy");
            popup.Close();
            return;
        }
        view.Show(state, topic);
        if (view.Item?.isShopOffer == true) report.Tell("Open_Popup");
        if (topic.isDecided) view.Buy();
    }

    /// <summary>What has nothing to do with a purchase here waits until the player has closed the popup.</summary>
    public void Execute(AppState state, PurchaseTopicAction action)
    {
        if (!popup.IsBusy || action.topic.product is { } product && product != view.Item?.externalId) return;
        topics.Remove(action.topic);
        view.Show(state, action.topic);
    }

    public void Execute(AppState state, ClosePopupAction action) => topics.ShowNext();
}

/// <summary>
/// Blocks the popup until its item is bought, or the server or the store has refused. What is bought elsewhere doesn't concern it.
/// </summary>
sealed class BuyInPopupCommand(PurchasePopupView view, Popup popup, ShopService shop, Payments payments, PurchaseDoneCommand done,
    LinkedOfferReport report)
    : ICommand<ShopSoftCurrencyPurchaseAction>, ICommand<ShopHardCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopHardCurrencyPurchaseAction action)
    {
        if (action.shopItem == view.Item) Wait(state, payments.Buy(action), isForMoney: true).Forget();
    }

    public void Execute(AppState state, ShopSoftCurrencyPurchaseAction action)
    {
        if (action.items is not [var item] || item != view.Item) return;
        var offer = new OutOfFundsAction(item.price, view.SellsBoosters ? state.BoosterEntry() : "", view.Topic.then);
        Wait(state, shop.Buy(action.items, action.consume, offer), isForMoney: false).Forget();
    }

    /// <summary>If the purchase fails, the popup stays and says so.</summary>
    async Task Wait(AppState state, Task<PurchaseEnd> purchase, bool isForMoney)
    {
        view.SetBusy(showsBalance: !view.IsShownBelow(state));
        report.Tell("Click_Deeplink");
        var end = await purchase;
        if (end == PurchaseEnd.Done) await done.End(state, tells: !isForMoney);
        else if (end is PurchaseEnd.Cancelled or PurchaseEnd.Late) popup.Close();
    }
}

static class BoosterEntries
{
    /// <summary>What players who lack gems for a booster read that they need them for.</summary>
    public static string BoosterEntry(this AppState state) => state.currentScene switch
    {
        SceneNames.Matchmaking => OutOfFundsLocaleEntry.MatchingBoosterPurchase,
        SceneNames.Result => OutOfFundsLocaleEntry.ResultBoosterPurchase,
        _ => "",
    };
}

/// <summary>
/// Shows what the player got, unless the shop below the popup does that itself. Boxes are opened at once.
/// </summary>
sealed class PurchaseDoneCommand(PurchasePopupView view, Popup popup, UpdateInboxProcess inbox, UpdateInventoryProcess inventory,
    SceneService scenes, Dispatcher dispatcher, Stage stage, IEventStreamDispatcher events)
    : ICommand<HardCurrencyValidationSuccessAction>, ICommand<SoftCurrencyPurchaseSuccessAction>
{
    /// <summary>Seconds to wait for a balance that hasn't come by itself.</summary>
    const float LongestCount = 5;

    public void Execute(AppState state, HardCurrencyValidationSuccessAction action) => EndQuestion(action.Brings(view.Item));
    public void Execute(AppState state, SoftCurrencyPurchaseSuccessAction action) => EndQuestion(action.Brings(view.Item));

    /// <summary>Players who have stopped waiting and ask for it again don't pay twice if it comes before they have answered.</summary>
    void EndQuestion(bool isThere)
    {
        if (isThere && !popup.IsBusy && !view.IsBought) popup.Close();
    }

    /// <summary>Players who buy a booster there want to play with it at once.</summary>
    static bool IsBeforeMatch(AppState state) => state.currentScene is SceneNames.Matchmaking or SceneNames.Result;

    /// <param name="tells">The popup says in the end what was bought, unless the player wants to go on with something.</param>
    public async Task End(AppState state, bool tells)
    {
        string? box = null;
        if (!view.IsShownBelow(state))
        {
            inbox.Execute().Forget();
            box = view.Item?.Box;
            if (box == null) await view.Celebrate();
            if (tells && box == null && view.Topic.lack == null && popup.IsOpen && !(view.SellsBoosters && IsBeforeMatch(state)))
            {
                view.TellBought();
                return;
            }
        }
        // If the connection was lost just now, the new balance is late, and the player would be offered the same again.
        if (view.Topic is { then: not null, lack.wish: var wish } && dispatcher.AppState.BalanceOf(wish.currency) < wish.price)
            await Task.WhenAny(inventory.Execute(), stage.Delay(LongestCount));
        // What follows waits if something else has come up, such as a question about a subscription.
        while (view.Topic.then != null && popup.IsOpen && (popup.IsCovered || scenes.IsInProgress())) await stage.NextFrame();
        // Whoever has been led elsewhere no longer wants what they bought this for.
        if (!popup.IsOpen) return;
        popup.Close();
        if (box != null) events.Enqueue(new OpenBoxesAction(SuitcaseOrigin.Purchase, [box]));
        if (view.Topic.then is { } next) events.Enqueue(next);
    }
}

/// <summary>Closes the popup that the player has left.</summary>
sealed class LeavePurchaseCommand(PurchasePopupView view, Popup popup, LinkedOfferReport report)
    : ICommand<AbortPurchaseAction>, ICommand<BackButtonAction>
{
    public void Execute(AppState state, BackButtonAction action)
    {
        if (state.online && !popup.IsBusy) view.Leave(AbortPurchaseReason.BackButtonAction);
    }

    public void Execute(AppState state, AbortPurchaseAction action)
    {
        if (action.popup != popup) return;
        report.Tell("Dismiss_Popup", ("close_trigger", action.error == AbortPurchaseReason.BackButtonAction ? "back_button" : "x_button"));
        popup.Close();
    }
}
