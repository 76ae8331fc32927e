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

    /// <summary>The sections to search for packages, the first one also for packages that cost gems.</summary>
    public IReadOnlyList<string> sections = [ShopSection.SoftCurrency];

    /// <summary>Packages to offer if the sections have none that is big enough.</summary>
    public IReadOnlyCollection<string> packages = [];
}

/// <summary>What the player wanted when they ran out of chips or gems.</summary>
/// <param name="lacking">"gems" also for a player who could get the missing chips if they had enough gems.</param>
sealed record Wanted(long missing, string currency, string? place, Action? then, string lacking);

partial struct AppState { public Wanted? wanted; }

sealed class OutOfFundsReducer(ShopService shop) : IReducer<OutOfFundsAction>
{
    public AppState Reduce(AppState state, OutOfFundsAction action)
    {
        if (action.currency == CurrencyType.Gems)
            return Want(state, action, action.price - state.hardCurrencyBalance, shop.FindGems(action.price - state.hardCurrencyBalance));
        var missing = action.price - state.softCurrencyBalance;
        var best = shop.shopConfig.FindBestFit(missing, CurrencyType.Chips, action.sections) as SoftCurrencyShopItem;
        var canPay = best != null && state.CanPay(best);
        if (canPay && best!.AmountOf(CurrencyType.Chips) >= missing) return Want(state, action, missing, best);
        // The player's gems don't get them enough chips. So they are offered chips for real money, or else gems to buy the chips with.
        var offered = shop.shopConfig.FindBestFitInConfig(missing, CurrencyType.Chips, action.packages)
            ?? shop.FindForMoney(missing, CurrencyType.Chips, action.sections)
            ?? (canPay || best == null ? best : shop.FindGems(best.price - state.hardCurrencyBalance) ?? (ShopItem)best);
        return Want(state, action, missing, offered, CurrencyType.Gems);
    }

    static AppState Want(AppState state, OutOfFundsAction action, long missing, ShopItem? offered, string? lacking = null) => state with
    {
        wanted = new(missing, action.currency, action.place, action.then, lacking ?? action.currency),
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
