namespace GinRummy.Game;

/// <summary>
/// Players who weren't asked whether they save their streak, or didn't answer because the game was closed, are asked at home. Their next
/// match would end it.
/// </summary>
sealed class LostStreak(WinStreakService streak, ShopService shop, IPopupService popups) : IHomeNews
{
    public HomeNewsOrder Place => HomeNewsOrder.LostStreak;

    public void Show(AppState state)
    {
        // While a payment for the streak is under way, nobody should pay again, or let it go.
        if (streak is { IsOutdated: false, config: { lastGameLost: true, safeStreakPurchasable: { } save } }
            && !shop.IsBuying(save.productId)) popups.Show(PopupNames.LostStreak);
    }
}

/// <summary>Asks the question that the result asks. Like there, it has to be answered.</summary>
sealed class LostStreakPopup : PopupScreen<WinStreakFlow>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<OpenPopupAction, OfferSaveCommand>();
}

partial class PopupNames { public const string LostStreak = "Popup_WinStreak_Lost"; }

sealed class OfferSaveCommand(WinStreakFlow flow, WinStreakService streak, WinStreakTexts words, Popup popup) : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        words.Describe();
        Offer().Forget();
    }

    async Task Offer()
    {
        try { await flow.OfferSave(streak.config!); }
        finally { popup.Close(); }
    }
}
