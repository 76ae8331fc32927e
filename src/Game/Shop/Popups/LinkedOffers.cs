namespace GinRummy.Game;

/// <summary>Reports to marketing what players do with an offer that they opened by a link.</summary>
sealed class LinkedOfferReport(PurchasePopupView view, LeanplumService marketing)
{
    public void Tell(string step, params (string Key, string Value)[] more)
    {
        if (view.Topic.source is not { sourceId: PaymentSource.Deeplink, sourceParameter: var link }) return;
        var parameters = new Dictionary<string, object?> { ["popup_type"] = link };
        foreach (var (key, value) in more) parameters.Add(key, value);
        marketing.Track(step, parameters);
    }
}
