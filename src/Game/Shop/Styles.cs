namespace GinRummy.Game;

/// <summary>The look of offers, rewards and much else that changes more often than the game. It names pictures and templates.</summary>
sealed partial record Styles
{
    public List<SpecialOfferStyle> styles = [];
    public List<ShopItemStyle> shopTiles = [];
    public List<SubscriptionItemStyle> subscriptionStyles = [];
    public List<OutOfFundsPopupStyle> outOfFundsPopup = [];
    public ShopStyle? shop;
    public MultiOfferShopPopupStyle? multiOfferShopPopup;
}

sealed record SpecialOfferStyle
{
    public string name = "";
    public string? foreground, highlightedItem, priceIconUrl;
    public List<SpecialOfferGoodStyle> goods = [];

    /// <summary>Added by the game, so it outlives the server's next list.</summary>
    public bool isManuallyAdded;
}

sealed record SpecialOfferGoodStyle
{
    public string name = "";
    public string? icon, icon_large, type;

    /// <summary>Goods with the same number share a row; without one they come last.</summary>
    public int popup_row_priority = int.MaxValue;

    /// <summary>"animation::target"; an explicit style goes first.</summary>
    public string? animation;
    public AnimationStyle? animationStyle;
}

sealed record AnimationStyle(string? animation = null, string? animationTarget = null, string? animationIconUrl = null);

sealed record ShopItemStyle
{
    public string name = "", section = "";
    public string? prefab;
    public List<SpecialOfferGoodStyle> goods = [];
}

sealed record SubscriptionItemStyle
{
    public string name = "";
    public string? prefab_single, prefab_multiple, popup_icon, tier;
}

sealed record ShopStyle { public ShopOfferStyles offerStyles = new(); }

sealed record ShopOfferStyles { public List<ShopOffer> offers = []; }

/// <summary>How an offer looks in the shop, as a popup and at home.</summary>
sealed record ShopOffer
{
    public string styleName = "";
    public string? template, popup, home;
}

sealed record MultiOfferShopPopupStyle(int maxShownOffers = 0);

sealed record OutOfFundsPopupStyle
{
    public string name = "";
    public string? mainImage;
    public List<OutOfFundsGoodStyle> shopGoods = [];
}

sealed record OutOfFundsGoodStyle
{
    public string name = "";
    public int popup_row_priority;
    public string? animation, animationTarget, animationIcon;
}

partial record VelloranConfiguration { public Styles special_offer_styles = new(); }
