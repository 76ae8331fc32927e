namespace GinRummy.Game;

partial record Styles
{
    public List<SpecialOfferStyle> styles = [];
    public List<ShopItemStyle> shopTiles = [];
    public ShopStyle? shop;
    public MultiOfferShopPopupStyle? multiOfferShopPopup;

    internal partial void KeepAdded(Styles former) =>
        styles.AddRange(former.styles.FindAll(style => style.isManuallyAdded && !styles.Contains(style)));
}

sealed record SpecialOfferStyle
{
    public string name = "";
    public string? foreground;

    /// <summary>A second picture, of the best that the offer brings.</summary>
    public string? highlightedItem;

    /// <summary>The picture before the price, if it isn't the usual one; "none": there is none.</summary>
    public string? priceIconUrl;

    public List<GoodStyle> goods = [];

    /// <summary>Added by the game, so it outlives the server's next list.</summary>
    public bool isManuallyAdded;
}

/// <summary>Where in the shop a present is shown, and how it looks.</summary>
sealed record ShopItemStyle
{
    public string name = "", section = "";
    public List<GoodStyle> goods = [];
}

/// <param name="popup_row_priority">Where an offer lists this item: those with the same number share a row.</param>
/// <param name="icon_large">If the type is "cardback", this is the offer's second picture.</param>
sealed record GoodStyle(
    string name = "", string? icon = null, int popup_row_priority = int.MaxValue, string? type = null, string? icon_large = null);

sealed record ShopStyle { public ShopOfferStyles offerStyles = new(); }

sealed record ShopOfferStyles { public List<ShopOffer> offers = []; }

/// <summary>How an offer looks in the shop, as a popup and at home.</summary>
sealed record ShopOffer
{
    public string styleName = "";
    public string? template, popup;

    /// <summary>Only offers that have this are also shown at home.</summary>
    public string? home;
}

sealed record MultiOfferShopPopupStyle(int maxShownOffers = 0);

/// <summary>What the shop asks about its looks.</summary>
static class ShopStyles
{
    public static void AddSpecialOfferPopupStyle(this StyleService styles, string offerName, SpecialOfferStyle style) =>
        styles.Current.styles.Add(style with { name = offerName, isManuallyAdded = true });

    /// <summary>The picture of an offer, or a plain one if it has none of its own.</summary>
    public static string PictureOf(this StyleService styles, ShopItem offer) =>
        styles.StyleOf(offer)?.foreground is { Length: > 0 } picture ? picture : "Reward_Bundle.png";

    /// <summary>The picture of the best that an offer brings. Null: its style doesn't say what that is.</summary>
    public static string? HighlightOf(this StyleService styles, ShopItem offer) =>
        offer.shopGoods.Select(good => styles.FindGood(good, offer)).LastOrDefault(good => good?.type == "cardback")?.icon_large
            ?? styles.StyleOf(offer)?.highlightedItem;

    /// <summary>The picture before an offer's price, as its style names it.</summary>
    public static string? PriceSignOf(this StyleService styles, ShopItem offer) => styles.StyleOf(offer)?.priceIconUrl;

    /// <summary>The goods of an offer, as they are listed. Three fit into a row, and four look better in two.</summary>
    public static IEnumerable<ShopPurchasableGoods[]> RowsOf(this StyleService styles, ShopItem offer) => offer.shopGoods
        .GroupBy(good => styles.FindGood(good, offer)?.popup_row_priority ?? int.MaxValue).OrderBy(row => row.Key)
        .SelectMany(row => row.Chunk(row.Count() == 3 ? 3 : 2));

    /// <summary>The picture that the offer's style has for one of its goods, if any.</summary>
    public static string? IconOf(this StyleService styles, ShopPurchasableGoods good, ShopItem? offer) => styles.FindGood(good, offer)?.icon;

    /// <summary>The tile of a present that can be collected again and again.</summary>
    public static ShopItemStyle? GetItemStyle(this StyleService styles, string bonusType) =>
        styles.Current.shopTiles.Find(style => style.name == bonusType);

    /// <summary>The text file that describes an offer's popup.</summary>
    public static string? GetSpecialOfferPopupStyle(this StyleService styles, string? offerName) => styles.FindOffer(offerName)?.popup;

    /// <summary>The panel of an offer in the shop.</summary>
    public static string? GetShopOfferTemplateStyle(this StyleService styles, string? offerName) => styles.FindOffer(offerName)?.template;

    public static bool IsShownAtHome(this StyleService styles, ShopItem offer) => !string.IsNullOrEmpty(styles.FindOffer(offer.style)?.home);

    static SpecialOfferStyle? StyleOf(this StyleService styles, ShopItem? offer) =>
        styles.Current.styles.Find(style => style.name == offer?.style);

    static GoodStyle? FindGood(this StyleService styles, ShopPurchasableGoods good, ShopItem? offer) =>
        styles.StyleOf(offer)?.goods.Find(style => style.name == good.itemName);

    static ShopOffer? FindOffer(this StyleService styles, string? name) =>
        styles.Current.shop?.offerStyles.offers.Find(offer => offer.styleName == name);
}
