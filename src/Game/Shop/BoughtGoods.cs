namespace GinRummy.Game;

static class BoughtGoods
{
    /// <summary>
    /// Shows what the player has bought: its picture springs up amid sparks, and the goods fly to their places, while the counter goes down
    /// by what they have cost.
    /// </summary>
    /// <param name="styleOf">How they fly, if not as the catalogue says.</param>
    public static async Task CollectBought(this Earnings earnings, IPlaced picture, IReadOnlyList<ShopItem> items,
        Func<string, string?> pictureOf, Func<string, AnimationStyle?>? styleOf = null)
    {
        foreach (var prices in items.OfType<SoftCurrencyShopItem>().GroupBy(item => item.billingCurrency, item => item.price))
            earnings.Spend(prices.Key, prices.Sum());
        var sparks = picture.Object.Scene.Canvas.AddSparks(420, 0.7f);
        sparks.Object.Lift = 400;
        sparks.Object.WorldPosition = picture.Object.WorldBounds.Center;
        sparks.Burst(20);
        _ = sparks.After(1, sparks.Object.Destroy);
        await picture.ScaleTo(1.15f, 0.2f).Ease(Easing.OutBack);
        _ = picture.ScaleTo(1, 0.3f);
        var goods = items.SelectMany(item => item.KeptGoods).Select(good => new Reward(good.itemName, good.amount));
        await earnings.Collect(picture, goods, pictureOf, styleOf ?? (good => items.First(item => item.AmountOf(good) != null).flight));
    }
}
