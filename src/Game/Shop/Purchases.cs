namespace GinRummy.Game;

/// <summary>The player has chosen something to buy.</summary>
sealed record ShopPurchaseRequestedAction(ShopItem shopItem) : Action;

/// <summary>The player wants to buy something for real money.</summary>
sealed record ShopHardCurrencyPurchaseAction(HardCurrencyShopItem shopItem) : Action
{
    /// <summary>What led to it.</summary>
    public PaymentTrackingData source = PaymentTrackingData.Shop;

    /// <summary>The purchase that it has led to. Only <see cref="Payments"/> begins it.</summary>
    public Task<PurchaseEnd>? sale;
}

/// <summary>The player wants to buy these items for gems.</summary>
/// <param name="consume">They take effect at once, and are not kept.</param>
sealed record ShopSoftCurrencyPurchaseAction(IReadOnlyList<SoftCurrencyShopItem> items, bool consume = false) : Action;

/// <summary>Something was bought for real money, perhaps on another day, and the player has it.</summary>
sealed record HardCurrencyValidationSuccessAction(Purchase purchase) : Action
{
    public bool Brings(ShopItem? item) => item?.externalId == purchase.productId;
}

/// <summary>A purchase has brought nothing, or nothing yet. Another one may be under way at the same time.</summary>
abstract record PurchaseFailedAction : Action
{
    /// <summary>The product's id. Null: whatever is being bought.</summary>
    protected abstract string? Product { get; }

    /// <summary>The player has the goods, as another action will tell. Only those that take effect at once haven't done so.</summary>
    public virtual bool IsBought => false;

    public bool IsAbout(ShopItem? item) => Product == null || Product == item?.externalId;
}

sealed record HardCurrencyPurchaseErrorAction(string error, PurchaseErrorSource errorSource) : PurchaseFailedAction
{
    public string? errorCode, productId;

    protected override string? Product => productId;

    /// <summary>What was paid for; null: nothing was.</summary>
    public Purchase? purchase;

    public override bool IsBought => errorSource == PurchaseErrorSource.AutoConsumeError;
}

/// <summary>Things were bought for gems or chips.</summary>
sealed record SoftCurrencyPurchaseSuccessAction(List<ShopPurchaseResult> shopPurchaseResults) : Action
{
    public bool Brings(ShopItem? item) => shopPurchaseResults.Exists(result => result.shopItem.externalId == item?.externalId);
}

sealed record SoftCurrencyPurchaseErrorAction(string error, PurchaseErrorSource errorSource = PurchaseErrorSource.Unknown)
    : PurchaseFailedAction
{
    public ShopItem? item;

    protected override string? Product => item?.externalId;

    public override bool IsBought => errorSource == PurchaseErrorSource.AutoConsumeError;
}

/// <summary>There is no answer yet. The purchase goes on, but the player no longer has to wait for it.</summary>
sealed record PurchaseLateAction(string productId) : PurchaseFailedAction
{
    protected override string? Product => productId;
}

/// <summary>How a purchase ended, for the code that began it. Unless it is done, the player has already been told.</summary>
enum PurchaseEnd { Done, Failed, TooDear, Late, Cancelled }

/// <summary>The player has cancelled the purchase.</summary>
/// <param name="error">How: see <see cref="AbortPurchaseReason"/>.</param>
/// <param name="item">What they wanted, if the shop has it.</param>
/// <param name="popup">The popup that they have left, which closes. Null: they have cancelled in the store.</param>
sealed record AbortPurchaseAction(string error, ShopItem? item, Popup? popup = null) : PurchaseFailedAction
{
    public PurchaseErrorSource errorSource;
    public string? errorCode;

    protected override string? Product => item?.externalId;
}

static class AbortPurchaseReason
{
    public const string BackButtonAction = "popup_back", PopupClosedAction = "popup_closed";
}

/// <summary>Where a purchase went wrong.</summary>
enum PurchaseErrorSource { Unknown = 0, AppStore = 1, ServerError = 2, AutoConsumeError = 5 }

/// <summary>Why a purchase failed, for the popup that tells the player.</summary>
enum PurchaseError { SoftCurrencyPurchaseFailure, HardCurrencyPurchaseFailure }

partial struct AppState
{
    /// <summary>What the player has chosen to buy, until the outcome is known.</summary>
    public ShopItem? chosenShopItem;

    public readonly bool CanPay(params IReadOnlyList<SoftCurrencyShopItem> items) =>
        BalanceOf(items[0].billingCurrency) >= items.Sum(item => item.price);

    /// <summary>
    /// How much the player has of what things cost: chips, gems, or tickets. If the game doesn't know it, only the server can refuse, so
    /// there is enough.
    /// </summary>
    public readonly long BalanceOf(string currency) => currency switch
    {
        CurrencyType.Chips => softCurrencyBalance,
        CurrencyType.Gems => hardCurrencyBalance,
        _ => inventory?.GetItem(currency)?.amount ?? long.MaxValue,
    };
}

/// <summary>Remembers what is being bought.</summary>
sealed class PurchaseBegunReducer : IReducer<ShopPurchaseRequestedAction>, IReducer<ShopHardCurrencyPurchaseAction>
{
    public AppState Reduce(AppState state, ShopPurchaseRequestedAction action) => state with { chosenShopItem = action.shopItem };
    public AppState Reduce(AppState state, ShopHardCurrencyPurchaseAction action) => state with { chosenShopItem = action.shopItem };
}

/// <summary>Offers are bought at once. For real money the store asks first, and for everything else a popup does.</summary>
sealed class ShopPurchaseRequestedCommand(ShopService shop, ITrackingService tracking, IEventStreamDispatcher events)
    : ICommand<ShopPurchaseRequestedAction>
{
    public void Execute(AppState state, ShopPurchaseRequestedAction action)
    {
        // Of what costs real money, only offers are reported here. The others have "Select_Payment".
        if (action.shopItem is SoftCurrencyShopItem or { isShopOffer: true })
            tracking.Track("Select_Purchase", 2, action.shopItem.ForTracking());
        switch (action.shopItem)
        {
            case HardCurrencyShopItem item: events.Enqueue(new ShopHardCurrencyPurchaseAction(item)); break;
            case SoftCurrencyShopItem { isShopOffer: true } offer: shop.Buy([offer]).Forget(); break;
            default: events.Enqueue(new PurchaseTopicAction(new(action.shopItem))); break;
        }
    }
}

sealed class ShopHardCurrencyPurchaseCommand(Payments payments, ITrackingService tracking)
    : ICommand<ShopHardCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopHardCurrencyPurchaseAction action)
    {
        payments.Buy(action).Forget();
        tracking.Track("Select_Payment", 1, action.shopItem.ForTracking());
    }
}

/// <summary>Lets the next purchase begin, however the last one ended and whatever is on the screen.</summary>
sealed class PurchaseEndedReducer : IReducer<HardCurrencyValidationSuccessAction>, IReducer<SoftCurrencyPurchaseSuccessAction>,
    IReducer<Action>
{
    public AppState Reduce(AppState state, HardCurrencyValidationSuccessAction action) =>
        action.Brings(state.chosenShopItem) ? Reduce(state, (Action)action) : state;

    /// <summary>A late success may belong to an earlier purchase, while the next one is still under way.</summary>
    public AppState Reduce(AppState state, SoftCurrencyPurchaseSuccessAction action) =>
        state.chosenShopItem is { } other && !action.Brings(other) ? state : Reduce(state, (Action)action);

    public AppState Reduce(AppState state, Action action) =>
        action is PurchaseFailedAction failed && (failed.IsBought || !failed.IsAbout(state.chosenShopItem))
            ? state : state with { chosenShopItem = null };
}

/// <summary>Opens the popup that says what went wrong.</summary>
sealed class TellPurchaseFailedCommand(IEventStreamDispatcher events)
    : ICommand<HardCurrencyPurchaseErrorAction>, ICommand<SoftCurrencyPurchaseErrorAction>
{
    public void Execute(AppState state, HardCurrencyPurchaseErrorAction action)
    {
        if (!action.IsBought) Tell(PurchaseError.HardCurrencyPurchaseFailure, action.productId);
    }

    public void Execute(AppState state, SoftCurrencyPurchaseErrorAction action)
    {
        if (!action.IsBought) Tell(PurchaseError.SoftCurrencyPurchaseFailure, action.item?.externalId);
    }

    void Tell(PurchaseError error, string? product) => events.Enqueue(new PurchaseTopicAction(new() { error = error, product = product }));
}

/// <summary>Reports purchases for real money to the advertisers and to marketing.</summary>
sealed class HardCurrencyConfirmationCommand(ShopService shop, AdjustService advertisers, LeanplumService marketing)
    : ICommand<HardCurrencyValidationSuccessAction>
{
    public void Execute(AppState state, HardCurrencyValidationSuccessAction action)
    {
        var (price, currency) = shop.GetPriceForProduct(action.purchase.productId);
        advertisers.TrackPurchase(price, currency);
        marketing.TrackPurchase(action.purchase.productId, price, currency);
    }
}

sealed class TrackPurchaseErrorCommand(ITrackingService tracking, AdjustService advertisers)
    : ICommand<HardCurrencyPurchaseErrorAction>, ICommand<SoftCurrencyPurchaseErrorAction>, ICommand<AbortPurchaseAction>
{
    public void Execute(AppState state, SoftCurrencyPurchaseErrorAction action) => TrackPurchase(action.item, action.error);

    public void Execute(AppState state, HardCurrencyPurchaseErrorAction action) =>
        TrackPayment(action.productId, action.error, action.errorSource, action.errorCode, action.purchase);

    public void Execute(AppState state, AbortPurchaseAction action)
    {
        if (action.item is HardCurrencyShopItem { externalId: var product })
        {
            advertisers.TrackPurchaseCanceled();
            TrackPayment(product, action.error, action.errorSource, action.errorCode);
        }
        else if (action.item is { } item) TrackPurchase(item, action.error);
    }

    void TrackPurchase(ShopItem? item, string error) => tracking.Track("Purchase_Error", 3, new()
    {
        ["bundle_id"] = item?.externalId,
        ["bundle_category"] = item?.shopSection,
        ["error_message"] = error,
        ["error_code"] = "",
    });

    void TrackPayment(string? product, string error, PurchaseErrorSource source, string? code, Purchase? purchase = null) =>
        tracking.Track("Payment_Error", 1, new()
        {
            ["productId"] = product,
            ["error_message"] = error,
            ["error_code"] = code ?? source.ToString(),
            ["error_source"] = source.ToString(),
            ["transaction_id"] = purchase?.transactionId,
        });
}

static class PurchaseTracking
{
    public static Dictionary<string, object?> ForTracking(this ShopItem item) =>
        new() { ["bundle_id"] = item.externalId, ["bundle_category"] = item.shopSection };
}
