namespace GinRummy.Game;

/// <summary>What is on sale.</summary>
sealed class ShopConfig
{
    public List<string> shopSections = [];

    /// <summary>For real money.</summary>
    public List<HardCurrencyShopItem> hardCurrencyShopItems = [];

    /// <summary>For gems or chips.</summary>
    public List<SoftCurrencyShopItem> softCurrencyShopItems = [];

    public IEnumerable<ShopItem> Items => hardCurrencyShopItems.Concat<ShopItem>(softCurrencyShopItems);

    /// <summary>Offers for real money that can be shown anywhere.</summary>
    public IEnumerable<HardCurrencyShopItem> Offers => hardCurrencyShopItems
        .Where(item => item.isShopOffer && item.displayInShop && item.shopGoods.Count > 0 && item.priceString != null);

    public IEnumerable<HardCurrencyShopItem> BestOffers => Offers.OrderByDescending(item => item.percentFree);

    /// <param name="prices">The store's prices, by product. Any product that has one costs real money, whatever the catalogue says.</param>
    public static ShopConfig Read(List<ShopCategory> categories, IReadOnlyDictionary<string, string> prices)
    {
        var config = new ShopConfig { shopSections = [.. categories.Select(category => category.category)] };
        foreach (var package in categories.SelectMany(category => category.shopPackages))
            foreach (var purchasable in package.purchasables)
                if (purchasable.billing?.currency == HardCurrencyShopItem.Currency || prices.ContainsKey(purchasable.productId))
                    config.hardCurrencyShopItems.Add(
                        HardCurrencyShopItem.From(purchasable, package, prices.GetValueOrDefault(purchasable.productId)));
                else config.softCurrencyShopItems.Add(SoftCurrencyShopItem.From(purchasable, package));
        return config;
    }

    public ShopItem? GetShopItem(string? productId) => Items.FirstOrDefault(item => item.externalId == productId);

    public ShopItem? GetShopItem(string name, string section) =>
        Items.FirstOrDefault(item => item.name == name && item.shopSection == section);

    /// <summary>The shop's product that contains an item, preferably one that doesn't cost real money.</summary>
    public ShopItem? GetVisibleShopItem(string itemName) =>
        softCurrencyShopItems.Concat<ShopItem>(hardCurrencyShopItems)
            .FirstOrDefault(item => item.displayInShop && item.AmountOf(itemName) != null);

    /// <summary>The smallest package of a section that brings enough of a currency, or the largest if none does.</summary>
    public static T? FindBestFit<T>(IEnumerable<T> items, long required, string currency, string section) where T : ShopItem =>
        Fit(items.Where(item => item.shopSection == section && item.displayInShop), required, currency, orLargest: true);

    /// <summary>The smallest package for chips or gems that brings enough of a currency, or the largest if none does.</summary>
    /// <param name="sections">Only the first one is searched.</param>
    public ShopItem? FindBestFit(long required, string currency, IReadOnlyList<string> sections) =>
        sections.Count == 0 ? null : FindBestFit(softCurrencyShopItems, required, currency, sections[0]);

    /// <summary>The best fit among some products: one for chips or gems if it brings enough, otherwise one for real money.</summary>
    public ShopItem? FindBestFitInConfig(long required, string currency, IReadOnlyCollection<string> productIds)
    {
        return Fit(softCurrencyShopItems.Where(IsListed), required, currency, orLargest: false)
            ?? (ShopItem?)Fit(hardCurrencyShopItems.Where(IsListed), required, currency, orLargest: true);

        bool IsListed(ShopItem item) => productIds.Contains(item.externalId);
    }

    static T? Fit<T>(IEnumerable<T> items, long required, string currency, bool orLargest) where T : ShopItem
    {
        var candidates = items.Where(item => item.AmountOf(currency) != null).OrderBy(item => item.AmountOf(currency)).ToList();
        return candidates.Find(item => item.AmountOf(currency) >= required) ?? (orLargest ? candidates.LastOrDefault() : null);
    }
}
