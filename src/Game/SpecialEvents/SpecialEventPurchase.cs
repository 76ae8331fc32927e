namespace GinRummy.Game;

/// <summary>Buys the way in, or another life.</summary>
sealed class SpecialEventPurchase(ShopService shop, SoftCurrencyShop server, InventoryService inventory, SpecialEventRequest request, LeanplumService marketing, DispatcherConfig scene)
{
    public void Execute(AppState state, ShopPurchasable? wanted, SpecialEventOutOfFundsOrigin origin, Action done, Func<string, Action> fail)
    {
        if (shop.shopConfig.GetShopItem(wanted?.productId) is not SoftCurrencyShopItem item) Log.Error($"The shop doesn't sell {wanted?.productId} for chips or gems");
        else if (!CanPay(state, item)) scene.Enqueue(new SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction(item, origin));
        else request.Run($"buy {item.externalId}", async () =>
        {
            await server.Purchase([item], consume: true);
            marketing.Track("Client_Purchase", new() { ["product_id"] = item.externalId });
            return done;
        }, fail).Forget();
    }

    /// <summary>Of a thing that the player never had only the server knows.</summary>
    bool CanPay(AppState state, SoftCurrencyShopItem item) => item.billingCurrency is CurrencyType.Chips or CurrencyType.Gems
        ? state.CanPay(item)
        : inventory.GetItem(item.billingCurrency) is not { } held || held.amount >= item.price;
}

/// <summary>The player can't pay.</summary>
sealed record SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction(SoftCurrencyShopItem shopItem, SpecialEventOutOfFundsOrigin outOfFundsOrigin) : Action;

/// <summary>What the player wanted to pay.</summary>
enum SpecialEventOutOfFundsOrigin { Life, Entry }

/// <summary>The shop's popup says what is missing.</summary>
sealed class SpecialEventNotEnoughFundsReducer : IReducer<SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction>
{
    public AppState Reduce(AppState state, SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction action) =>
        state with { pendingShopItems = [action.shopItem], lastShopError = PurchaseError.NotEnoughFunds };
}

/// <summary>Offers what the player lacks. Then he can try once more.</summary>
sealed class ShowSpecialEventOutOfFundsPopupCommand(ShownEvent shown, IPopupService popups, ITrackingService tracking, IEventStreamDispatcher events)
    : ICommand<SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction>
{
    public void Execute(AppState state, SpecialEventSoftCurrencyPurchaseNotEnoughFundsAction action)
    {
        var (item, isEntry) = (action.shopItem, action.outOfFundsOrigin == SpecialEventOutOfFundsOrigin.Entry);
        tracking.Track("Open_Out_Of_Currency", 1, new() { ["open_from"] = "special_events", ["currency"] = item.billingCurrency });
        if (item.billingCurrency != CurrencyType.Chips)
        {
            popups.ShowSurely(PopupNames.Shop);
            return;
        }
        var offers = Array.Find(state.outOfFundsConfig?.specialEvents.modes ?? [], mode => mode.name == shown.Mode?.modeName) ?? new();
        events.Enqueue(new OutOfFundsAction(item.price, isEntry ? "SpecialEventJoin" : "SpecialEventSave")
        {
            sections = offers.bestFitSections,
            packages = !isEntry ? offers.life.packages : offers.entry.package is { } package ? [package] : [],
        });
    }
}
