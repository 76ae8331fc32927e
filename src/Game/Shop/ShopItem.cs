using System.Globalization;

namespace GinRummy.Game;

/// <summary>Something that the player can buy, whatever it is paid with.</summary>
abstract class ShopItem
{
    /// <summary>The product's id in the store and on the server.</summary>
    public string externalId = "";

    public string packageName = "", shopSection = "", billingCurrency = "", name = "";
    public List<ShopPurchasableGoods> shopGoods = [];

    /// <summary>When its sale ends, in Unix seconds; 0: never.</summary>
    public long endTimestamp;

    /// <summary>If not, it is only sold elsewhere in the game.</summary>
    public bool displayInShop;

    public string? iconId, promotionTag, style;

    /// <summary>The small picture next to the amount.</summary>
    public string? amountIconUrl;

    /// <summary>How it flies to the player after the purchase.</summary>
    public AnimationStyle flight = new();

    /// <summary>Items with the same id count down together, to the end of the first one in the shop. Offers never do.</summary>
    public string? timerId;

    /// <summary>The shop shows its name as the title, and the amount separately.</summary>
    public bool useName;

    /// <summary>It is marked as a VIP item.</summary>
    public bool isVip;

    /// <summary>How much more than usual it brings, in percent or as an amount.</summary>
    public double percentFree;
    public long offerAmount;

    /// <summary>Items that are used up as soon as they are bought.</summary>
    public string[] autoConsumeItems = [];

    /// <summary>The box that is sold, which is opened at once. Boxes that come with other things wait at home.</summary>
    public string? Box => shopGoods is [{ itemName: var only }] && SuitcaseUtil.IsSuitcase(only) ? only : null;

    /// <summary>What the player keeps after the purchase.</summary>
    public IEnumerable<ShopPurchasableGoods> KeptGoods => shopGoods.Where(good => !autoConsumeItems.Contains(good.itemName));

    /// <summary>The price as the player reads it; null if it isn't known.</summary>
    public abstract string? priceString { get; }

    public bool isShopOffer => shopSection == ShopSection.Offer;

    /// <summary>How much of an item it brings; null: none.</summary>
    public long? AmountOf(string item) => shopGoods.Find(good => good.itemName == item)?.amount;

    protected void Take(ShopPurchasable purchasable, ShopPackage? package)
    {
        externalId = purchasable.productId;
        billingCurrency = purchasable.billing?.currency ?? "";
        shopGoods = purchasable.shopGoods;
        packageName = package?.packageName ?? "";
        shopSection = package?.category ?? "";
        endTimestamp = package?.endTs ?? 0;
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
            case "timerId" when !isShopOffer: timerId = value; break;
            case "useName": useName = IsTrue(value); break;
            case "isVip": isVip = IsTrue(value); break;
            case "animation": flight = AnimationStyle.Parse(value); break;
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

    /// <param name="package">Null for items that aren't sold in the shop, such as a place at a table.</param>
    public static SoftCurrencyShopItem From(ShopPurchasable purchasable, ShopPackage? package = null)
    {
        var item = new SoftCurrencyShopItem { price = (long)(purchasable.billing?.price ?? 0) };
        item.Take(purchasable, package);
        return item;
    }
}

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
