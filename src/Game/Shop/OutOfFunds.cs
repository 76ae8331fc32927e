namespace GinRummy.Game;

/// <summary>The player doesn't have enough chips or gems for something. A package that brings enough is offered, if there is one.</summary>
/// <param name="price">The total cost.</param>
/// <param name="entry">What the player wanted, for the text.</param>
/// <param name="then">Follows once the player can pay.</param>
sealed record OutOfFundsAction(long price, string entry, Action? then = null) : Action
{
    public string currency = CurrencyType.Chips;

    /// <summary>Where it happened, as tracking calls it. Null: the name of the scene.</summary>
    public string? place;

    /// <summary>The sections to search for packages.</summary>
    public IReadOnlyList<string> sections = [ShopSection.SoftCurrency];

    /// <summary>Packages to offer if the sections have none that is big enough.</summary>
    public IReadOnlyCollection<string> packages = [];
}

/// <summary>What the player wanted when they ran out of chips or gems.</summary>
sealed record Wanted(long missing, string currency, string? place, Action? then);

partial struct AppState { public Wanted? wanted; }

sealed class OutOfFundsReducer(ShopService shop) : IReducer<OutOfFundsAction>
{
    public AppState Reduce(AppState state, OutOfFundsAction action)
    {
        if (action.currency == CurrencyType.Gems)
            return Want(state, action, action.price - state.hardCurrencyBalance, shop.FindGems(action.price - state.hardCurrencyBalance));
        var missing = action.price - state.softCurrencyBalance;
        var best = shop.shopConfig.FindBestFit(missing, CurrencyType.Chips, action.sections) as SoftCurrencyShopItem;
        var isEnough = best?.AmountOf(CurrencyType.Chips) >= missing && state.CanPay(best!);
        // A player who is short of gems too still sees the chips that they need first, and is then offered the gems to pay for them.
        var offered = isEnough ? best : shop.shopConfig.FindBestFitInConfig(missing, CurrencyType.Chips, action.packages) ?? best;
        return Want(state, action, missing, offered);
    }

    static AppState Want(AppState state, OutOfFundsAction action, long missing, ShopItem? offered) => state with
    {
        wanted = new(missing, action.currency, action.place, action.then),
        pendingShopItems = offered == null ? [] : [offered],
        lastShopError = PurchaseError.None,
    };
}

sealed class ShowOutOfFundsCommand(ShopService shop, IPopupService popups, LocalizationService texts) : ICommand<OutOfFundsAction>
{
    public void Execute(AppState state, OutOfFundsAction action)
    {
        shop.paymentSource = PaymentTrackingData.OutOfFunds;
        texts.SetLocaleData(LocaleDataKeys.OutOfFundsEntry, action.entry);
        texts.SetLocaleData(LocaleDataKeys.OutOfFundsCurrency, action.currency);
        texts.SetLocaleData(LocaleDataKeys.MissingChips, state.wanted!.missing);
        popups.ShowSurely(PopupNames.Shop);
    }
}

partial class LocaleDataKeys { public const string OutOfFundsEntry = "outOfFunds.entry", OutOfFundsCurrency = "outOfFunds.currency"; }
