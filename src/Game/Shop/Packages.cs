namespace GinRummy.Game;

/// <summary>Finds packages that bring enough of something.</summary>
static class Packages
{
    /// <summary>Nobody is asked for more gems at once. That keeps the search short.</summary>
    const long MostGems = 100_000;

    /// <summary>The smallest package that brings enough, or the largest if none does.</summary>
    public static T? FindBestFit<T>(this IEnumerable<T> packages, long missing, string currency) where T : ShopItem
    {
        var candidates = packages.Where(item => item.AmountOf(currency) > 0).OrderBy(item => item.AmountOf(currency)).ToList();
        return candidates.Find(item => item.AmountOf(currency) >= missing) ?? candidates.LastOrDefault();
    }

    /// <summary>
    /// The smallest package that brings enough. If the gems pay for none that does, the cheapest ones that bring enough together.
    /// </summary>
    /// <returns>Nothing if the gems don't buy enough.</returns>
    public static List<SoftCurrencyShopItem> FindEnough(
        this IReadOnlyCollection<SoftCurrencyShopItem> packages, long missing, string currency, long gems)
    {
        var best = packages.Where(item => item.price <= gems).FindBestFit(missing, currency);
        return best?.AmountOf(currency) >= missing ? [best] : packages.FindCheapest(missing, currency, gems);
    }

    /// <summary>The packages that cost the fewest gems together and bring enough. Empty: so many gems don't buy enough.</summary>
    public static List<SoftCurrencyShopItem> FindCheapest(
        this IEnumerable<SoftCurrencyShopItem> packages, long missing, string currency, long gems = MostGems)
    {
        var candidates = packages.Where(item => item.AmountOf(currency) > 0).ToList();
        // It never takes more than buying one and the same package again and again, or each that can be bought only once.
        var dearest = candidates.Where(item => !item.isLimited)
            .Select(item => item.price * (Math.Max(0, missing - 1) / item.AmountOf(currency)!.Value + 1))
            .DefaultIfEmpty(candidates.Sum(item => item.price)).Min();

        // The fullest basket that each number of gems buys.
        var baskets = new Basket?[Math.Min(Math.Min(gems, dearest), MostGems) + 1];
        foreach (var package in candidates)
        {
            if (!package.isLimited) for (var cost = package.price; cost < baskets.Length; cost++) Add(package, cost);
            // Dear baskets come first, so that they are made from those without this package.
            else for (var cost = baskets.Length - 1; cost >= package.price; cost--) Add(package, cost);
        }
        var found = new List<SoftCurrencyShopItem>();
        for (var basket = Array.Find(baskets, basket => basket?.Amount >= missing); basket != null; basket = basket.Rest)
            found.Add(basket.Package);
        return found;

        void Add(SoftCurrencyShopItem package, long cost)
        {
            var rest = baskets[cost - package.price];
            var amount = (rest?.Amount ?? 0) + package.AmountOf(currency)!.Value;
            if (amount > (baskets[cost]?.Amount ?? 0)) baskets[cost] = new(package, amount, rest);
        }
    }

    sealed record Basket(SoftCurrencyShopItem Package, long Amount, Basket? Rest);
}
