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

    /// <summary>Offers for real money. Some are only shown at home.</summary>
    public IEnumerable<HardCurrencyShopItem> Offers => hardCurrencyShopItems.Where(item => item.isShopOffer && item.priceString != null);

    public IEnumerable<HardCurrencyShopItem> BestOffers =>
        Offers.Where(item => item.displayInShop).OrderByDescending(item => item.percentFree);

    /// <param name="prices">The store's prices, by product. Any product that has one costs real money, whatever the catalogue says.</param>
    /// <param name="subscriptions">The products that begin a subscription. Those that bring no goods are goods themselves.</param>
    public static ShopConfig Read(
        List<ShopCategory> categories, IReadOnlyDictionary<string, string> prices, params IEnumerable<string> subscriptions)
    {
        var config = new ShopConfig { shopSections = [.. categories.Select(category => category.category)] };
        foreach (var package in categories.SelectMany(category => category.shopPackages))
            foreach (var purchasable in package.purchasables.Select(Whole))
                if (purchasable.shopGoods.Count == 0)
                    Log.Warn($"Offer {purchasable.productId} has no goods defined. It is getting skipped");
                else if (purchasable.billing?.currency == HardCurrencyShopItem.Currency || prices.ContainsKey(purchasable.productId))
                    config.hardCurrencyShopItems.Add(
                        HardCurrencyShopItem.From(purchasable, package, prices.GetValueOrDefault(purchasable.productId)));
                else config.softCurrencyShopItems.Add(SoftCurrencyShopItem.From(purchasable, package));
        return config;

        ShopPurchasable Whole(ShopPurchasable one) => one.shopGoods.Count > 0 || !subscriptions.Contains(one.productId)
            ? one : one with { shopGoods = [new(one.productId, 1)] };
    }

    public ShopItem? GetShopItem(string? productId) => Items.FirstOrDefault(item => item.externalId == productId);

    public ShopItem? GetShopItem(string name, string section) =>
        Items.FirstOrDefault(item => item.name == name && item.shopSection == section);

    /// <summary>Whether the player's gems buy the chips that they lack for a fee.</summary>
    public bool HasEnoughHardCurrency(long fee, long chips, long gems) =>
        softCurrencyShopItems.Where(item => item.displayInShop && item.shopSection == ShopSection.SoftCurrency)
            .FindBestFit(fee - chips, CurrencyType.Chips) is { } package
        && package.AmountOf(CurrencyType.Chips) >= fee - chips && gems >= package.price;

    /// <summary>
    /// The shop's product that contains an item, preferably one that doesn't cost real money, and with little else in it.
    /// </summary>
    public ShopItem? GetVisibleShopItem(string itemName) =>
        softCurrencyShopItems.OrderBy(item => item.shopGoods.Count).Concat<ShopItem>(hardCurrencyShopItems)
            .FirstOrDefault(item => item.displayInShop && item.AmountOf(itemName) != null);
}
