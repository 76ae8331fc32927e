namespace GinRummy.Game;

/// <summary>Something in the shop: an item for sale, a subscription, or a present that can be collected again and again.</summary>
sealed class ShopTileModel(string id)
{
    /// <summary>The product's id, or the type of the present.</summary>
    public string id { get; } = id;

    public ShopItem? item;
    public SubscriptionConfig? subscription;
    public ActivityBonus? bonus;

    /// <summary>When the item's sale ends, or the present can be collected again, in Unix seconds; 0: never.</summary>
    public long endTs;

    /// <summary>The text that counts down to it.</summary>
    public string countdown = "";

    /// <summary>This subscription is the active one.</summary>
    public bool isActive;

    /// <summary>Only subscribers can collect it.</summary>
    public bool isLocked;

    public bool isAvailable = true, inProgress;

    /// <summary>The player has it. If it can't be bought again, the tile says so.</summary>
    public bool isOwned;

    /// <summary>What was bought or collected is still flying out of the tile.</summary>
    public bool isLeaving;

    /// <summary>The tile has its colours, even if it can't be bought again.</summary>
    public bool IsLit => isAvailable || inProgress || isLeaving;
}

enum ShopRowKind { Header, Tiles, Offer, Subscriptions }

/// <summary>A row of the list.</summary>
sealed record ShopRow(string section, ShopRowKind kind, params ShopTileModel[] tiles)
{
    /// <summary>Whether it is the same row after the shop has been refilled.</summary>
    public bool IsLike(ShopRow other) =>
        (section, kind, tiles.FirstOrDefault()?.id) == (other.section, other.kind, other.tiles.FirstOrDefault()?.id);
}

/// <summary>Puts together what the shop shows.</summary>
sealed class ShopContent(ShopService shop, SubscriptionService subscriptions, ActivityBonusService bonuses, StyleService styles)
{
    const int PerRow = 3;

    /// <summary>The sections in the catalogue's order, each with its presents first.</summary>
    public List<ShopRow> Rows()
    {
        var presents = bonuses.All.Where(bonus => styles.GetItemStyle(bonus.type) != null)
            .ToLookup(bonus => styles.GetItemStyle(bonus.type)!.section, Present);
        var sections = shop.shopConfig.shopSections.Union(presents.Select(section => section.Key))
            .Union(subscriptions.ItemsIn(shop.shopConfig).Select(item => item.shopSection));
        return [.. sections.SelectMany(section => RowsOf(section, presents[section]))];
    }

    IEnumerable<ShopRow> RowsOf(string section, IEnumerable<ShopTileModel> presents)
    {
        // What costs real money comes first, and items of one package are shown together. Subscriptions are sold even if they are hidden.
        var items = shop.shopConfig.Items
            .Where(item => item.shopSection == section && (item.displayInShop || subscriptions.ItemsIn(shop.shopConfig).Contains(item)))
            .GroupBy(item => (item is SoftCurrencyShopItem, item.packageName)).SelectMany(package => package).Select(Sold).ToList();
        if (section == ShopSection.Offer)
            return [.. InRows(ShopRowKind.Tiles, PerRow, presents), .. InRows(ShopRowKind.Offer, 1, items)];
        ShopRow[] rows =
        [
            .. InRows(ShopRowKind.Tiles, PerRow, presents.Concat(items.Where(tile => tile.subscription == null))),
            .. InRows(ShopRowKind.Subscriptions, 2, items.Where(tile => tile.subscription != null)),
        ];
        return rows.Length == 0 ? [] : rows.Prepend(new(section, ShopRowKind.Header));

        IEnumerable<ShopRow> InRows(ShopRowKind kind, int length, IEnumerable<ShopTileModel> tiles) =>
            tiles.Chunk(length).Select(row => new ShopRow(section, kind, row));
    }

    ShopTileModel Sold(ShopItem item)
    {
        var first = item.timerId == null ? item : shop.shopConfig.Items.FirstOrDefault(
            other => other.timerId == item.timerId && other is { displayInShop: true, endTimestamp: > 0 }, item);
        var tile = new ShopTileModel(item.externalId)
        {
            item = item, endTs = first.endTimestamp, countdown = CountdownOf(item.isShopOffer ? item.name : item.timerId ?? item.shopSection),
        };
        if (subscriptions.GetForProduct(item.externalId) is not { } subscription) return tile;
        tile.subscription = subscription;
        tile.countdown = CountdownOf(subscription.id);
        tile.isActive = subscriptions.Active?.config?.id == subscription.id;
        tile.isAvailable = subscription.isPurchasable;
        tile.endTs = tile.isActive ? subscriptions.Active!.expireTimestampSec : 0;
        return tile;
    }

    ShopTileModel Present(ActivityBonus bonus) =>
        new(bonus.type)
        {
            bonus = bonus, countdown = CountdownOf(bonus.type),
            isAvailable = bonuses.IsCollectable(bonus), isLocked = bonuses.IsLocked(bonus),
            // A locked present that is due has nothing to count down to.
            endTs = bonuses.IsLocked(bonus) && bonuses.IsPastCollectTime(bonus) ? 0 : bonus.nextClaimingTs,
        };

    static string CountdownOf(string name) => string.Format(LocaleDataKeys.ShopCountdown, name);
}
