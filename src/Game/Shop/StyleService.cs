namespace GinRummy.Game;

/// <summary>Finds styles by name.</summary>
sealed class StyleService
{
    /// <summary>All styles. Each feature finds its own here.</summary>
    public Styles Current { get; private set; } = new();

    /// <summary>Takes over the server's styles. Styles that the game has added itself stay.</summary>
    public void SetStyles(Styles styles)
    {
        styles.styles.AddRange(Current.styles.FindAll(style => style.isManuallyAdded && !styles.styles.Contains(style)));
        Current = styles;
    }

    public void AddSpecialOfferPopupStyle(string offerName, SpecialOfferStyle style) =>
        Current.styles.Add(style with { name = offerName, isManuallyAdded = true });

    /// <summary>The picture of an offer, or a plain one if it has none of its own.</summary>
    public string PictureOf(ShopItem offer) => StyleOf(offer)?.foreground is { Length: > 0 } picture ? picture : "Reward_Bundle.png";

    /// <summary>The picture of the best that an offer brings. Null: its style doesn't say what that is.</summary>
    public string? HighlightOf(ShopItem offer) =>
        offer.shopGoods.Select(good => FindGood(good, offer)).LastOrDefault(good => good?.type == "cardback")?.icon_large
            ?? StyleOf(offer)?.highlightedItem;

    /// <summary>The picture before an offer's price, as its style names it.</summary>
    public string? PriceSignOf(ShopItem offer) => StyleOf(offer)?.priceIconUrl;

    SpecialOfferStyle? StyleOf(ShopItem? offer) => Current.styles.Find(style => style.name == offer?.style);

    /// <summary>The goods of an offer, as they are listed. Three fit into a row, and four look better in two.</summary>
    public IEnumerable<ShopPurchasableGoods[]> RowsOf(ShopItem offer) => offer.shopGoods
        .GroupBy(good => FindGood(good, offer)?.popup_row_priority ?? int.MaxValue).OrderBy(row => row.Key)
        .SelectMany(row => row.Chunk(row.Count() == 3 ? 3 : 2));

    /// <summary>The picture that the offer's style has for one of its goods, if any.</summary>
    public string? IconOf(ShopPurchasableGoods good, ShopItem? offer) => FindGood(good, offer)?.icon;

    GoodStyle? FindGood(ShopPurchasableGoods good, ShopItem? offer) => StyleOf(offer)?.goods.Find(style => style.name == good.itemName);

    /// <summary>The tile of a present that can be collected again and again.</summary>
    public ShopItemStyle? GetItemStyle(string bonusType) => Current.shopTiles.Find(style => style.name == bonusType);

    /// <summary>The text file that describes an offer's popup.</summary>
    public string? GetSpecialOfferPopupStyle(string? offerName) => FindOffer(offerName)?.popup;

    /// <summary>The panel of an offer in the shop.</summary>
    public string? GetShopOfferTemplateStyle(string? offerName) => FindOffer(offerName)?.template;

    public bool IsShownAtHome(ShopItem offer) => !string.IsNullOrEmpty(FindOffer(offer.style)?.home);

    public StickerTabStyle? GetStickerTabStyle(string name) => Current.stickerTabs.Find(tab => tab.name == name);

    public HomeSceneStyle? GetHomeStyle() => Current.home;

    ShopOffer? FindOffer(string? name) => Current.shop?.offerStyles.offers.Find(offer => offer.styleName == name);
}

