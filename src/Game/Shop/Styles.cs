namespace GinRummy.Game;

partial record Styles
{
    public List<SpecialOfferStyle> styles = [];
    public List<ShopItemStyle> shopTiles = [];
    public List<SubscriptionItemStyle> subscriptionStyles = [];
    public List<OutOfFundsPopupStyle> outOfFundsPopup = [];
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

    /// <summary>What the tile is built on.</summary>
    public string? prefab;

    public List<GoodStyle> goods = [];
}

/// <param name="popup_row_priority">Where an offer lists this item: those with the same number share a row.</param>
/// <param name="icon_large">If the type is "cardback", this is the offer's second picture.</param>
/// <param name="animation">How it flies to the player, as "what::where to".</param>
/// <param name="animationStyle">The same in full. It counts instead.</param>
sealed record GoodStyle(
    string name = "", string? icon = null, int popup_row_priority = int.MaxValue, string? type = null, string? icon_large = null,
    string? animation = null, AnimationStyle? animationStyle = null);

/// <summary>How a subscription looks. An item of the shop names it.</summary>
/// <param name="prefab_single">What its tile is built on if it is the only one in its row.</param>
/// <param name="prefab_multiple">The same beside others.</param>
/// <param name="tier">The colours of the tile: "copper", "silver" or "gold".</param>
sealed record SubscriptionItemStyle(
    string name = "", string? prefab_single = null, string? prefab_multiple = null, string? popup_icon = null, string? tier = null);

/// <summary>How a package looks to players who have run out of something. It is named after the package, or after the only thing in it.</summary>
sealed record OutOfFundsPopupStyle
{
    public string name = "";
    public string? mainImage;
    public List<OutOfFundsGoodStyle> shopGoods = [];

    /// <summary>The goods as they are listed: those with the same number share a row. Null: the style names none of them.</summary>
    public ShopPurchasableGoods[][]? RowsOf(IEnumerable<ShopPurchasableGoods> goods)
    {
        ShopPurchasableGoods[][] rows =
        [
            .. from good in goods
               let style = shopGoods.Find(style => style.name == good.itemName)
               where style != null
               group good by style.popup_row_priority into row
               orderby row.Key
               select row.ToArray(),
        ];
        return rows.Length > 0 ? rows : null;
    }
}

/// <inheritdoc cref="GoodStyle"/>
sealed record OutOfFundsGoodStyle(
    string name = "", int popup_row_priority = 0, string? animation = null, string? animationTarget = null, string? animationIcon = null)
{
    public AnimationStyle Flight => new(animation, animationTarget, animationIcon);
}

sealed record ShopStyle { public ShopOfferStyles offerStyles = new(); }

sealed record ShopOfferStyles { public List<ShopOffer> offers = []; }

/// <summary>How an offer looks in the shop, as a popup and at home.</summary>
sealed record ShopOffer
{
    public string styleName = "";
    public string? template, popup;

    /// <summary>The panel of the offer's page at home. Only offers that have one are shown there.</summary>
    public string? home;
}

sealed record MultiOfferShopPopupStyle(int maxShownOffers = int.MaxValue);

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
    public static string? PriceSignOf(this StyleService styles, ShopItem offer) => styles.StyleOf(offer)?.priceIconUrl switch
    {
        { Length: > 0 } and not "none" and var sign when offer is SoftCurrencyShopItem { billingCurrency: var currency } =>
            $"{sign}|{TextSprites.PictureOf(RewardPictures.SignOf(currency))}",
        var sign => sign,
    };

    /// <summary>The goods of an offer, as they are listed. Three fit into a row, and four look better in two.</summary>
    public static IEnumerable<ShopPurchasableGoods[]> RowsOf(this StyleService styles, ShopItem offer) => offer.shopGoods
        .GroupBy(good => styles.FindGood(good, offer)?.popup_row_priority ?? int.MaxValue).OrderBy(row => row.Key)
        .SelectMany(row => row.Chunk(row.Count() == 3 ? 3 : 2));

    /// <summary>The picture that the offer's style has for one of its goods, if any.</summary>
    public static string? IconOf(this StyleService styles, ShopPurchasableGoods good, ShopItem? offer) => styles.FindGood(good, offer)?.icon;

    /// <summary>The tile of a present that can be collected again and again.</summary>
    public static ShopItemStyle? GetItemStyle(this StyleService styles, string bonusType) =>
        styles.Current.shopTiles.Find(style => style.name == bonusType);

    public static SubscriptionItemStyle? GetSubscriptionItemStyle(this StyleService styles, string? name) =>
        styles.Current.subscriptionStyles.Find(style => style.name == name);

    /// <summary>How the goods of a present fly to the player.</summary>
    public static AnimationStyle? GetPresentAnimation(this StyleService styles, string bonusType, string good) =>
        styles.GetItemStyle(bonusType)?.goods.Find(style => style.name == good) is { } found
            ? found.animationStyle ?? AnimationStyle.Parse(found.animation) : null;

    /// <summary>Null: the package looks as it does in the shop.</summary>
    public static OutOfFundsPopupStyle? GetOutOfFundsPopupStyle(this StyleService styles, ShopItem item)
    {
        return Find(item.style) ?? Find(item.name) ?? LikeAnOffer() ?? (item.shopGoods is [var only] ? Find(only.itemName) : null);

        OutOfFundsPopupStyle? LikeAnOffer() => styles.StyleOf(item) is not { } style ? null : new()
        {
            mainImage = style.foreground,
            shopGoods = item.shopGoods.ConvertAll(
                good => new OutOfFundsGoodStyle(good.itemName, styles.FindGood(good, item)?.popup_row_priority ?? int.MaxValue)),
        };

        OutOfFundsPopupStyle? Find(string? name) => styles.Current.outOfFundsPopup.Find(style => style.name == name);
    }

    /// <summary>The text file that describes an offer's popup.</summary>
    public static string? GetSpecialOfferPopupStyle(this StyleService styles, string? offerName) => styles.FindOffer(offerName)?.popup;

    /// <summary>The panel of an offer in the shop.</summary>
    public static string? GetShopOfferTemplateStyle(this StyleService styles, string? offerName) => styles.FindOffer(offerName)?.template;

    /// <summary>The panel of an offer's page at home. Offers without one aren't shown there.</summary>
    public static string? GetOfferHomeTemplateStyle(this StyleService styles, string? offerName) => styles.FindOffer(offerName)?.home;

    static SpecialOfferStyle? StyleOf(this StyleService styles, ShopItem? offer) =>
        styles.Current.styles.Find(style => style.name == offer?.style);

    static GoodStyle? FindGood(this StyleService styles, ShopPurchasableGoods good, ShopItem? offer) =>
        styles.StyleOf(offer)?.goods.Find(style => style.name == good.itemName);

    static ShopOffer? FindOffer(this StyleService styles, string? name) =>
        styles.Current.shop?.offerStyles.offers.Find(offer => offer.styleName == name);
}
