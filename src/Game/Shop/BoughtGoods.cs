namespace GinRummy.Game;

static class BoughtGoods
{
    /// <summary>
    /// Shows what the player has bought: its picture springs up amid sparks, and the goods fly to their places, while the counter goes down
    /// by what they have cost.
    /// </summary>
    /// <param name="styleOf">How they fly, if not as the catalogue says.</param>
    public static async Task CollectBought(
        this Earnings earnings, IPlaced picture, ShopItem item, Func<string, string?> pictureOf, Func<string, AnimationStyle?>? styleOf = null)
    {
        if (item is SoftCurrencyShopItem { billingCurrency: var currency, price: var price }) earnings.Spend(currency, price);
        var sparks = picture.Object.Scene.Canvas.AddSparks(420, 0.7f);
        sparks.Object.Lift = 400;
        sparks.Object.WorldPosition = picture.Object.WorldBounds.Center;
        sparks.Burst(20);
        _ = sparks.After(1, sparks.Object.Destroy);
        await picture.ScaleTo(1.15f, 0.2f).Ease(Easing.OutBack);
        _ = picture.ScaleTo(1, 0.3f);
        var goods = item.KeptGoods.Select(good => new Reward(good.itemName, good.amount));
        await earnings.Collect(picture, goods, pictureOf, styleOf ?? (_ => item.flight));
    }
}
