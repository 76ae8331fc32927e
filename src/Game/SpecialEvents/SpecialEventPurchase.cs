namespace GinRummy.Game;

/// <summary>What the player wants to pay in a tower.</summary>
enum TowerPrice { Entry, Life }

/// <summary>Buys the way in, or another life. Players who lack chips are offered some, and can try again.</summary>
sealed class SpecialEventPurchase(ShopService shop, ShownEvent shown, SpecialEventRequest request)
{
    /// <summary>What the towers are called in our statistics.</summary>
    public const string Place = "special_events";

    public void Execute(AppState state, ShopPurchasable? wanted, TowerPrice price, Action done, Func<string, Action> fail)
    {
        var wish = $"buy {wanted?.productId}";
        if (shop.shopConfig.GetShopItem(wanted?.productId) is not SoftCurrencyShopItem item)
            Log.Error($"The shop doesn't sell {wanted?.productId} for chips or gems");
        // Whoever is still waiting for it has paid, perhaps with all that they had.
        else if (request.IsUnderWay(wish) || shop.HasFunds([item], Offer(state, item.price, price)))
            request.Run(wish, async () =>
            {
                await shop.Pay(item);
                return done;
            }, fail).Forget();
    }

    OutOfFundsAction Offer(AppState state, long chips, TowerPrice price)
    {
        var offers = Array.Find(state.outOfFundsConfig?.specialEvents.modes ?? [], mode => mode.name == shown.Mode?.modeName) ?? new();
        return price == TowerPrice.Life
            ? new(chips, OutOfFundsLocaleEntry.SpecialEventSave)
            {
                place = Place, sections = offers.bestFitSections, packages = offers.life.packages,
            }
            : new(chips, OutOfFundsLocaleEntry.SpecialEventJoin)
            {
                place = Place, sections = offers.bestFitSections,
                packages = offers.entry.package is { } package ? [package] : []
            };
    }
}
