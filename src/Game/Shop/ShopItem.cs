using System.Globalization;

namespace GinRummy.Game;

/// <summary>Something that the player can buy, whatever it is paid with.</summary>
abstract class ShopItem
{
    /// <summary>The product's id in the store and on the server.</summary>
    public string externalId = "";

    public string packageName = "", shopSection = "", billingCurrency = "", name = "";
    public List<ShopPurchasableGoods> shopGoods = [];

    /// <summary>When it is no longer sold, in Unix seconds; 0: it stays.</summary>
    public long endTimestamp;

    /// <summary>Without this it is sold in other places only.</summary>
    public bool displayInShop;

    public string? iconId, promotionTag, style;

    /// <summary>A small picture of what there is so much of.</summary>
    public string? amountIconUrl;

    /// <summary>What flies to the player when they have bought it, if it isn't the goods' own picture.</summary>
    public string? animationIconUrl;

    /// <summary>Things with the same one count down to the end of the first.</summary>
    public string? timerId;

    /// <summary>The shop shows its name as the title, and the amount apart from that.</summary>
    public bool useName;

    /// <summary>It bears the sign of VIPs.</summary>
    public bool isVip;

    /// <summary>How much more than usual it brings, in percent or as an amount.</summary>
    public double percentFree;
    public long offerAmount;

    /// <summary>Items that are used up as soon as they are bought.</summary>
    public string[] autoConsumeItems = [];

    /// <summary>The price as the player reads it; none if nobody knows.</summary>
    public abstract string? priceString { get; }

    public bool isShopOffer => shopSection == ShopSection.Offer;

    /// <summary>How much of an item it brings; null: none.</summary>
    public long? AmountOf(string item) => shopGoods.Find(good => good.itemName == item)?.amount;

    protected void Take(ShopPurchasable purchasable, ShopPackage? package)
    {
        externalId = purchasable.productId;
        billingCurrency = purchasable.billing?.currency ?? "";
        shopGoods = purchasable.shopGoods;
        (packageName, shopSection, endTimestamp) = (package?.packageName ?? "", package?.category ?? "", package?.endTs ?? 0);
        foreach (var setting in purchasable.businessConfigs) Take(setting.name, setting.value ?? "");
    }

    void Take(string setting, string value)
    {
        switch (setting)
        {
            case "displayInShop": displayInShop = IsTrue(value); break;
            case "name": name = value; break;
            case "style": style = value; break;
            case "iconId": iconId = value; break;
            case "amountIconUrl": amountIconUrl = value; break;
            case "timerId": timerId = value; break;
            case "useName": useName = IsTrue(value); break;
            case "isVip": isVip = IsTrue(value); break;
            // Only the picture counts. The second part, the place where it flies to, follows from the goods.
            case "animation":
                animationIconUrl = value.Split("::", StringSplitOptions.RemoveEmptyEntries) is [var icon, _, ..]
                && icon.EndsWith(".png", StringComparison.Ordinal) ? icon : null; break;
            case "promotionTag": promotionTag = value.ToLowerInvariant(); break;
            case "percentFree": _ = double.TryParse(value, CultureInfo.InvariantCulture, out percentFree); break;
            case "freeAmount": _ = long.TryParse(value, CultureInfo.InvariantCulture, out offerAmount); break;
            case "autoConsumeItems": autoConsumeItems = value.Split(',', StringSplitOptions.RemoveEmptyEntries); break;
        }
    }

    static bool IsTrue(string value) => bool.TryParse(value, out var isTrue) && isTrue;
}

/// <summary>Costs real money.</summary>
sealed class HardCurrencyShopItem : ShopItem
{
    public const string Currency = "MOBILE_CUR";

    string? price;

    public override string? priceString => price;

    public static HardCurrencyShopItem From(ShopPurchasable purchasable, ShopPackage package, string? price)
    {
        var item = new HardCurrencyShopItem { price = price };
        item.Take(purchasable, package);
        return item;
    }
}

/// <summary>Costs gems, or chips.</summary>
sealed class SoftCurrencyShopItem : ShopItem
{
    public long price;

    public override string priceString => price.ToString(CultureInfo.InvariantCulture);

    /// <param name="package">None for what isn't sold in the shop, such as a place at a table.</param>
    public static SoftCurrencyShopItem From(ShopPurchasable purchasable, ShopPackage? package = null)
    {
        var item = new SoftCurrencyShopItem { price = (long)(purchasable.billing?.price ?? 0) };
        item.Take(purchasable, package);
        return item;
    }
}

/// <summary>The sections of the shop.</summary>
static class ShopSection
{
    public const string
        Offer = "SHOP_OFFER",
        SoftCurrency = "SHOP_CHIPS",
        HardCurrency = "SHOP_GEMS",
        CardBacks = "SHOP_CARDBACKS",
        Boosters = "SHOP_BOOSTS",
        BoostersForMatch = "POPUP_BOOSTS",
        Subscription = "SHOP_SUBSCRIPTION";
}
