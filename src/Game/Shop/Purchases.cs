namespace GinRummy.Game;

/// <summary>The player has chosen something that costs gems or chips.</summary>
sealed record ShopPurchaseRequestedAction(SoftCurrencyShopItem shopItem) : Action;

/// <summary>Something shall be bought for real money.</summary>
sealed record ShopHardCurrencyPurchaseAction(HardCurrencyShopItem shopItem) : Action;

/// <summary>The first pending item shall be bought for gems.</summary>
/// <param name="consume">It takes effect at once, and is not kept.</param>
sealed record ShopSoftCurrencyPurchaseAction(bool consume = false) : Action;

/// <summary>Something was bought for real money, and the player has it.</summary>
/// <param name="isAwaited">They look on. What comes later, perhaps on another day, belongs to no popup.</param>
sealed record HardCurrencyValidationSuccessAction(Purchase purchase, bool isAwaited) : Action;

sealed record HardCurrencyPurchaseErrorAction(string error, PurchaseErrorSource errorSource) : Action
{
    public string? errorCode;

    /// <summary>The player has the goods. Only what should have taken effect at once hasn't.</summary>
    public bool isBought => errorSource == PurchaseErrorSource.AutoConsumeError;
}

/// <summary>Things were bought for gems or chips.</summary>
sealed record SoftCurrencyPurchaseSuccessAction(List<ShopPurchaseResult> shopPurchaseResults) : Action;

sealed record SoftCurrencyPurchaseErrorAction(string error, PurchaseErrorSource errorSource = PurchaseErrorSource.Unknown) : Action
{
    /// <summary>The player has the goods. Only what should have taken effect at once hasn't.</summary>
    public bool isBought => errorSource == PurchaseErrorSource.AutoConsumeError;
}

/// <summary>Nothing was bought, because the player lacks gems.</summary>
sealed record SoftCurrencyPurchaseNotEnoughFundsAction(IReadOnlyList<SoftCurrencyShopItem> items) : Action;

/// <summary>There is no answer yet, and nobody has to wait for it. The purchase goes on.</summary>
/// <param name="isPaid">With real money. The player reads that it is safe.</param>
sealed record PurchaseLateAction(bool isPaid) : Action;

/// <summary>What became of a purchase, for who began it. The player has been told, unless it is done.</summary>
enum PurchaseEnd { Done, Failed, TooDear, Late }

/// <summary>The player has thought better of it.</summary>
/// <param name="error">How: see <see cref="AbortPurchaseReason"/>.</param>
sealed record AbortPurchaseAction(string error) : Action
{
    public PurchaseErrorSource errorSource;
}

static class AbortPurchaseReason
{
    public const string BackButtonAction = "popup_back", PopupClosedAction = "popup_closed";
}

/// <summary>Where a purchase went wrong.</summary>
enum PurchaseErrorSource { Unknown = 0, AppStore = 1, ServerError = 2, AutoConsumeError = 5 }

/// <summary>Why the last purchase failed, for the popup that tells it.</summary>
enum PurchaseError
{
    None, SoftCurrencyPurchaseFailure, HardCurrencyPurchaseFailure, NotEnoughFunds,

    /// <summary>It is paid, and arrives later.</summary>
    PaymentPending,
}

partial struct AppState
{
    /// <summary>What is being bought, or was bought last.</summary>
    public List<ShopItem>? pendingShopItems;

    /// <summary>Something was chosen, and it isn't known yet what becomes of it.</summary>
    public bool purchaseInProgress;

    public PurchaseError lastShopError;

    /// <summary>The popup needn't ask: the player has decided elsewhere.</summary>
    public bool isPurchaseDecided;

    public readonly ShopItem? PendingShopItem => pendingShopItems is [var item, ..] ? item : null;

    /// <summary>Whether the player can pay for things. If they never had the item that they cost, only the server knows.</summary>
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

/// <summary>Offers are bought at once. For all else a popup asks first.</summary>
sealed class ShopPurchaseRequestedCommand(ShopService shop, IPopupService popups, ITrackingService tracking)
    : ICommand<ShopPurchaseRequestedAction>
{
    public void Execute(AppState state, ShopPurchaseRequestedAction action)
    {
        var item = action.shopItem;
        tracking.Track("Select_Purchase", 2, item.ForTracking());
        if (item.isShopOffer) shop.Buy([item]).Forget();
        else popups.Show(PopupNames.Shop);
    }
}

sealed class ShopHardCurrencyPurchaseReducer : IReducer<ShopHardCurrencyPurchaseAction>
{
    public AppState Reduce(AppState state, ShopHardCurrencyPurchaseAction action) =>
        state with { pendingShopItems = [action.shopItem], purchaseInProgress = true };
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

/// <summary>However a purchase ends and whatever is on the screen: the next one may begin.</summary>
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

/// <summary>Remembers why nothing was bought, for the popup that tells it.</summary>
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
/// The popup says what went wrong, and where there are gems. One that is open already is the one that has asked, and tells it itself.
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
        TrackPayment(state, action.error, action.errorSource, action.errorCode);

    public void Execute(AppState state, AbortPurchaseAction action)
    {
        if (state.PendingShopItem is HardCurrencyShopItem)
        {
            advertisers.TrackPurchaseCanceled();
            TrackPayment(state, action.error, action.errorSource, null);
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

    void TrackPayment(AppState state, string error, PurchaseErrorSource source, string? code) => tracking.Track("Payment_Error", 1, new()
    {
        ["productId"] = (state.PendingShopItem as HardCurrencyShopItem)?.externalId,
        ["error_message"] = error,
        ["error_code"] = code ?? source.ToString(),
        ["error_source"] = source.ToString(),
        ["transaction_id"] = null,
    });
}

static class PurchaseTracking
{
    public static Dictionary<string, object?> ForTracking(this ShopItem item) =>
        new() { ["bundle_id"] = item.externalId, ["bundle_category"] = item.shopSection };
}
