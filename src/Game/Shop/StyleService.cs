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
    public string PictureOf(ShopItem offer) =>
        Current.styles.Find(style => style.name == offer.style)?.foreground is { Length: > 0 } picture ? picture : "Reward_Bundle.png";

    /// <summary>The tile of a present that can be collected again and again.</summary>
    public ShopItemStyle? GetItemStyle(string bonusType) => Current.shopTiles.Find(style => style.name == bonusType);

    /// <summary>The text file that describes an offer's popup.</summary>
    public string? GetSpecialOfferPopupStyle(string? offerName) => FindOffer(offerName)?.popup;

    /// <summary>The templates of an offer: its tile in the shop, and at home.</summary>
    public string? GetShopOfferTemplateStyle(string? offerName) => FindOffer(offerName)?.template;
    public string? GetOfferHomeTemplateStyle(string? offerName) => FindOffer(offerName)?.home;

    public StickerTabStyle? GetStickerTabStyle(string name) => Current.stickerTabs.Find(tab => tab.name == name);

    public HomeSceneStyle? GetHomeStyle() => Current.home;

    ShopOffer? FindOffer(string? name) => Current.shop?.offerStyles.offers.Find(offer => offer.styleName == name);
}

