namespace GinRummy.Game;

/// <summary>The look of offers, rewards and much else that changes more often than the game. It names pictures and templates.</summary>
sealed partial record Styles
{
    public List<SpecialOfferStyle> styles = [];
    public List<ShopItemStyle> shopTiles = [];
    public ShopStyle? shop;
    public MultiOfferShopPopupStyle? multiOfferShopPopup;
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

partial record VelloranConfiguration { public Styles special_offer_styles = new(); }
