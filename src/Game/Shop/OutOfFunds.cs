namespace GinRummy.Game;

/// <summary>The player lacks chips for something. A package that brings enough is offered, if there is one.</summary>
/// <param name="chips">What it costs in all.</param>
/// <param name="entry">What it is, for the text.</param>
/// <param name="then">Follows once the player has the chips.</param>
sealed record OutOfFundsAction(long chips, string entry, Action? then = null) : Action
{
    /// <summary>The sections where packages are looked for.</summary>
    public IReadOnlyList<string> sections = [ShopSection.SoftCurrency];

    /// <summary>Offered if none of those will do.</summary>
    public IReadOnlyCollection<string> packages = [];
}

/// <summary>What the player wanted when the chips ran out.</summary>
sealed record Wanted(long missing, string entry, Action? then);

partial struct AppState { public Wanted? wanted; }

sealed class OutOfFundsReducer(ShopService shop) : IReducer<OutOfFundsAction>
{
    public AppState Reduce(AppState state, OutOfFundsAction action)
    {
        var missing = action.chips - state.softCurrencyBalance;
        var best = shop.shopConfig.FindBestFit(missing, CurrencyType.Chips, action.sections) as SoftCurrencyShopItem;
        var isEnough = best?.AmountOf(CurrencyType.Chips) >= missing && state.CanPay(best!);
        // Who lacks the gems as well learns first what he needs, and then of the gems.
        var offered = isEnough ? best : shop.shopConfig.FindBestFitInConfig(missing, CurrencyType.Chips, action.packages) ?? best;
        return state with
        {
            wanted = new(missing, action.entry, action.then),
            pendingShopItems = offered == null ? [] : [offered],
            lastShopError = PurchaseError.None,
        };
    }
}

sealed class ShowOutOfFundsCommand(IPopupService popups, LocalizationService texts) : ICommand<OutOfFundsAction>
{
    public void Execute(AppState state, OutOfFundsAction action)
    {
        texts.SetLocaleData(LocaleDataKeys.OutOfFundsEntry, action.entry);
        texts.SetLocaleData(LocaleDataKeys.MissingChips, state.wanted!.missing);
        popups.ShowSurely(PopupNames.Shop);
    }
}

partial class LocaleDataKeys { public const string OutOfFundsEntry = "outOfFunds.entry"; }
