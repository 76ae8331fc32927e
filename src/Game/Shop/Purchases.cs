namespace GinRummy.Game;

/// <summary>The player has chosen something to buy.</summary>
sealed record ShopPurchaseRequestedAction(ShopItem shopItem) : Action;

/// <summary>The player wants to buy something for real money.</summary>
sealed record ShopHardCurrencyPurchaseAction(HardCurrencyShopItem shopItem) : Action;

/// <summary>The player wants to buy these items for gems.</summary>
/// <param name="consume">They take effect at once, and are not kept.</param>
sealed record ShopSoftCurrencyPurchaseAction(IReadOnlyList<SoftCurrencyShopItem> items, bool consume = false) : Action;

/// <summary>Something was bought for real money, and the player has it.</summary>
/// <param name="isAwaited">The player is waiting for it. A purchase that arrives later, perhaps on another
/// day, belongs to no popup.</param>
sealed record HardCurrencyValidationSuccessAction(Purchase purchase, bool isAwaited) : Action;

sealed record HardCurrencyPurchaseErrorAction(string error, PurchaseErrorSource errorSource) : Action
{
    public string? errorCode;

    /// <summary>What was paid for; null: nothing was.</summary>
    public Purchase? purchase;

    /// <summary>The player has the goods. Only those that should have taken effect at once haven't done so.</summary>
    public bool isBought => errorSource == PurchaseErrorSource.AutoConsumeError;
}

/// <summary>Things were bought for gems or chips.</summary>
sealed record SoftCurrencyPurchaseSuccessAction(List<ShopPurchaseResult> shopPurchaseResults) : Action;

sealed record SoftCurrencyPurchaseErrorAction(string error, PurchaseErrorSource errorSource = PurchaseErrorSource.Unknown) : Action
{
    /// <summary>The player has the goods. Only those that should have taken effect at once haven't done so.</summary>
    public bool isBought => errorSource == PurchaseErrorSource.AutoConsumeError;
}

/// <summary>Nothing was bought, because the player doesn't have enough gems.</summary>
sealed record SoftCurrencyPurchaseNotEnoughFundsAction(IReadOnlyList<SoftCurrencyShopItem> items) : Action;

/// <summary>There is no answer yet. The purchase goes on, but the player no longer has to wait for it.</summary>
/// <param name="isPaid">It was paid with real money, so the player is told that it isn't lost.</param>
sealed record PurchaseLateAction(bool isPaid) : Action;

/// <summary>How a purchase ended, for the code that began it. Unless it is done, the player has already been told.</summary>
enum PurchaseEnd { Done, Failed, TooDear, Late }

/// <summary>The player has cancelled the purchase.</summary>
/// <param name="error">How: see <see cref="AbortPurchaseReason"/>.</param>
sealed record AbortPurchaseAction(string error) : Action
{
    public PurchaseErrorSource errorSource;
    public string? errorCode;
}

static class AbortPurchaseReason
{
    public const string BackButtonAction = "popup_back", PopupClosedAction = "popup_closed";
}

/// <summary>Where a purchase went wrong.</summary>
enum PurchaseErrorSource { Unknown = 0, AppStore = 1, ServerError = 2, AutoConsumeError = 5 }

/// <summary>Why the last purchase failed, for the popup that tells the player.</summary>
enum PurchaseError
{
    None, SoftCurrencyPurchaseFailure, HardCurrencyPurchaseFailure, NotEnoughFunds,

    /// <summary>The purchase is paid for, and arrives later.</summary>
    PaymentPending,
}

partial struct AppState
{
    /// <summary>What is being bought, or was bought last.</summary>
    public List<ShopItem>? pendingShopItems;

    /// <summary>A purchase has begun, and its outcome isn't known yet.</summary>
    public bool purchaseInProgress;

    public PurchaseError lastShopError;

    /// <summary>The popup needn't ask, because the player has already decided elsewhere.</summary>
    public bool isPurchaseDecided;

    public readonly ShopItem? PendingShopItem => pendingShopItems is [var item, ..] ? item : null;

    /// <summary>
    /// Whether the player can pay for these items. If they never had what the items cost, only the server knows, and the answer is yes.
    /// </summary>
    public readonly bool CanPay(params IReadOnlyList<SoftCurrencyShopItem> items)
    {
        var balance = items[0].billingCurrency switch
        {
            CurrencyType.Chips => softCurrencyBalance,
            CurrencyType.Gems => hardCurrencyBalance,
            var ticket => inventory?.GetItem(ticket)?.amount ?? long.MaxValue,
        };
        return balance >= items.Sum(item => item.price);
    }
}

partial class PopupNames
{
    public const string Shop = "Popup_Shop";
}

/// <summary>Remembers what is being bought.</summary>
sealed class ShopPurchaseRequestedReducer : IReducer<ShopPurchaseRequestedAction>
{
    public AppState Reduce(AppState state, ShopPurchaseRequestedAction action) =>
        state with { pendingShopItems = [action.shopItem], purchaseInProgress = true };
}

/// <summary>Offers are bought at once. For real money the store asks first, and for everything else a popup does.</summary>
sealed class ShopPurchaseRequestedCommand(ShopService shop, IPopupService popups, ITrackingService tracking, IEventStreamDispatcher events)
    : ICommand<ShopPurchaseRequestedAction>
{
    public void Execute(AppState state, ShopPurchaseRequestedAction action)
    {
        tracking.Track("Select_Purchase", 2, action.shopItem.ForTracking());
        switch (action.shopItem)
        {
            case HardCurrencyShopItem item: events.Enqueue(new ShopHardCurrencyPurchaseAction(item)); break;
            case SoftCurrencyShopItem { isShopOffer: true } offer: shop.Buy([offer]).Forget(); break;
            default: popups.Show(PopupNames.Shop); break;
        }
    }
}

/// <summary>What the player has confirmed is being bought, whatever was offered in the meantime.</summary>
sealed class PurchaseConfirmedReducer : IReducer<ShopHardCurrencyPurchaseAction>, IReducer<ShopSoftCurrencyPurchaseAction>
{
    public AppState Reduce(AppState state, ShopHardCurrencyPurchaseAction action) =>
        state with { pendingShopItems = [action.shopItem], purchaseInProgress = true };

    public AppState Reduce(AppState state, ShopSoftCurrencyPurchaseAction action) => state with { pendingShopItems = [.. action.items] };
}

sealed class ShopHardCurrencyPurchaseCommand(Payments payments, SocialNotificationService challenges, ITrackingService tracking)
    : ICommand<ShopHardCurrencyPurchaseAction>
{
    public void Execute(AppState state, ShopHardCurrencyPurchaseAction action)
    {
        challenges.BlockChallenges();
        payments.Buy(action.shopItem.externalId).Forget();
        tracking.Track("Select_Payment", 1, action.shopItem.ForTracking());
    }
}

/// <summary>Lets the next purchase begin, however the last one ended and whatever is on the screen.</summary>
sealed class PurchaseEndedReducer : IReducer<HardCurrencyValidationSuccessAction>, IReducer<SoftCurrencyPurchaseSuccessAction>,
    IReducer<Action>
{
    public AppState Reduce(AppState state, HardCurrencyValidationSuccessAction action) =>
        action.isAwaited ? Reduce(state, (Action)action) : state;

    /// <summary>A late success may belong to an earlier purchase, while the next one is still under way.</summary>
    public AppState Reduce(AppState state, SoftCurrencyPurchaseSuccessAction action) =>
        state.PendingShopItem is { } other && !action.shopPurchaseResults.Exists(result => result.shopItem.externalId == other.externalId)
            ? state : Reduce(state, (Action)action);

    public AppState Reduce(AppState state, Action action) => state with { purchaseInProgress = false };
}

/// <summary>Remembers why nothing was bought, for the popup that tells the player.</summary>
sealed class PurchaseFailedReducer
    : IReducer<HardCurrencyPurchaseErrorAction>, IReducer<SoftCurrencyPurchaseErrorAction>,
        IReducer<SoftCurrencyPurchaseNotEnoughFundsAction>, IReducer<PurchaseLateAction>
{
    public AppState Reduce(AppState state, HardCurrencyPurchaseErrorAction action) =>
        action.isBought ? state : state with { lastShopError = PurchaseError.HardCurrencyPurchaseFailure };

    public AppState Reduce(AppState state, SoftCurrencyPurchaseErrorAction action) =>
        action.isBought ? state : state with { lastShopError = PurchaseError.SoftCurrencyPurchaseFailure };

    public AppState Reduce(AppState state, SoftCurrencyPurchaseNotEnoughFundsAction action) =>
        state with { pendingShopItems = [.. action.items], lastShopError = PurchaseError.NotEnoughFunds };

    public AppState Reduce(AppState state, PurchaseLateAction action) =>
        action.isPaid ? state with { lastShopError = PurchaseError.PaymentPending } : state;
}

/// <summary>
/// Opens the popup that says what went wrong, or where to get gems. If it is open already, the purchase began
/// there, and it shows that itself.
/// </summary>
sealed class TellPurchaseFailedCommand(IPopupService popups)
    : ICommand<HardCurrencyPurchaseErrorAction>, ICommand<SoftCurrencyPurchaseErrorAction>,
        ICommand<SoftCurrencyPurchaseNotEnoughFundsAction>, ICommand<PurchaseLateAction>
{
    public void Execute(AppState state, HardCurrencyPurchaseErrorAction action) => Show(!action.isBought);
    public void Execute(AppState state, SoftCurrencyPurchaseErrorAction action) => Show(!action.isBought);
    public void Execute(AppState state, SoftCurrencyPurchaseNotEnoughFundsAction action) => Show(true);
    public void Execute(AppState state, PurchaseLateAction action) => Show(action.isPaid);

    void Show(bool isNews)
    {
        if (isNews) popups.ShowSurely(PopupNames.Shop);
    }
}

/// <summary>Reports purchases for real money to the advertisers.</summary>
sealed class HardCurrencyConfirmationCommand(ShopService shop, AdjustService advertisers) : ICommand<HardCurrencyValidationSuccessAction>
{
    public void Execute(AppState state, HardCurrencyValidationSuccessAction action)
    {
        var (price, currency) = shop.GetPriceForProduct(action.purchase.productId);
        advertisers.TrackPurchase(price, currency);
    }
}

sealed class TrackPurchaseErrorCommand(ITrackingService tracking, AdjustService advertisers)
    : ICommand<HardCurrencyPurchaseErrorAction>, ICommand<SoftCurrencyPurchaseErrorAction>, ICommand<AbortPurchaseAction>
{
    public void Execute(AppState state, SoftCurrencyPurchaseErrorAction action) => TrackPurchase(state.PendingShopItem, action.error);

    public void Execute(AppState state, HardCurrencyPurchaseErrorAction action) =>
        TrackPayment(state, action.error, action.errorSource, action.errorCode, action.purchase);

    public void Execute(AppState state, AbortPurchaseAction action)
    {
        if (state.PendingShopItem is HardCurrencyShopItem)
        {
            advertisers.TrackPurchaseCanceled();
            TrackPayment(state, action.error, action.errorSource, action.errorCode);
        }
        else if (state.PendingShopItem is { } item) TrackPurchase(item, action.error);
    }

    void TrackPurchase(ShopItem? item, string error) => tracking.Track("Purchase_Error", 3, new()
    {
        ["bundle_id"] = item?.externalId,
        ["bundle_category"] = item?.shopSection,
        ["error_message"] = error,
        ["error_code"] = "",
    });

    void TrackPayment(AppState state, string error, PurchaseErrorSource source, string? code, Purchase? purchase = null)
    {
        tracking.Track("Payment_Error", 1, new()
        {
            ["productId"] = purchase?.productId ?? (state.PendingShopItem as HardCurrencyShopItem)?.externalId,
            ["error_message"] = error,
            ["error_code"] = code ?? source.ToString(),
            ["error_source"] = source.ToString(),
            ["transaction_id"] = purchase?.transactionId,
        });
    }
}

static class PurchaseTracking
{
    public static Dictionary<string, object?> ForTracking(this ShopItem item) =>
        new() { ["bundle_id"] = item.externalId, ["bundle_category"] = item.shopSection };
}
