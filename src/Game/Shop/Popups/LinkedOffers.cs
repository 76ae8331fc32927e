namespace GinRummy.Game;

/// <summary>Reports to marketing what players do with an offer that they opened by a link.</summary>
sealed class TrackLinkedOfferCommand(ShopService shop, LeanplumService marketing)
    : ICommand<OpenPopupAction>, ICommand<AbortPurchaseAction>, ICommand<ShopHardCurrencyPurchaseAction>,
        ICommand<ShopSoftCurrencyPurchaseAction>
{
    public void Execute(AppState state, OpenPopupAction action) => Track("Open_Popup");
    public void Execute(AppState state, ShopHardCurrencyPurchaseAction action) => Track("Click_Deeplink");
    public void Execute(AppState state, ShopSoftCurrencyPurchaseAction action) => Track("Click_Deeplink");

    public void Execute(AppState state, AbortPurchaseAction action)
    {
        var way = action.error switch
        {
            AbortPurchaseReason.BackButtonAction => "back_button",
            AbortPurchaseReason.PopupClosedAction => "x_button",
            _ => null,
        };
        if (way != null) Track("Dismiss_Popup", ("close_trigger", way));
    }

    void Track(string name, params (string Key, string Value)[] more)
    {
        if (shop.paymentSource is not { sourceId: PaymentSource.Deeplink, sourceParameter: var link }) return;
        var parameters = new Dictionary<string, object?> { ["popup_type"] = link };
        foreach (var (key, value) in more) parameters.Add(key, value);
        marketing.Track(name, parameters);
    }
}
