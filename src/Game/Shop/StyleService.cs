namespace GinRummy.Game;

/// <summary>Finds the look of things by their names.</summary>
sealed class StyleService
{
    Styles current = new();

    /// <summary>What the game has added itself stays.</summary>
    public void SetStyles(Styles styles)
    {
        styles.styles.AddRange(current.styles.FindAll(style => style.isManuallyAdded && !styles.styles.Contains(style)));
        current = styles;
    }

    public void AddSpecialOfferPopupStyle(string offerName, SpecialOfferStyle style) =>
        current.styles.Add(style with { name = offerName, isManuallyAdded = true });

    /// <summary>The text file that tells how an offer's popup looks.</summary>
    public string? GetSpecialOfferPopupStyle(string? offerName) => FindOffer(offerName)?.popup;

    /// <summary>The templates of an offer: its tile in the shop, and at home.</summary>
    public string? GetShopOfferTemplateStyle(string? offerName) => FindOffer(offerName)?.template;
    public string? GetOfferHomeTemplateStyle(string? offerName) => FindOffer(offerName)?.home;

    public StickerTabStyle? GetStickerTabStyle(string name) => current.stickerTabs.Find(tab => tab.name == name);

    public HomeSceneStyle? GetHomeStyle() => current.home;

    ShopOffer? FindOffer(string? name) => current.shop?.offerStyles.offers.Find(offer => offer.styleName == name);
}

