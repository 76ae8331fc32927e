namespace GinRummy.Game;

/// <summary>A section of the shop.</summary>
sealed record ShopCategory
{
    public string category = "";
    public List<ShopPackage> shopPackages = [];
}

/// <summary>Purchasables that are on sale together for some time; an end of 0 means indefinitely.</summary>
sealed record ShopPackage
{
    public string packageName = "", category = "";
    public int buyLimit;
    public long startTs, endTs;
    public List<ShopPurchasable> purchasables = [];
}

/// <summary>Something to buy, in the shop or anywhere else in the game.</summary>
sealed record ShopPurchasable
{
    public const string Fields = "productId billing {currency price} shopGoods {amount itemName} businessConfigs {name value}";

    public string productId = "";
    public ShopPurchasableBilling? billing;
    public List<ShopPurchasableGoods> shopGoods = [];
    public List<ShopPurchasableBusinessConfig> businessConfigs = [];
}

/// <summary>Names a purchasable that the shop's catalogue describes.</summary>
sealed record PurchasableId(string productId = "");

/// <summary>"MOBILE_CUR" is real money; any other currency is an inventory item.</summary>
sealed record ShopPurchasableBilling(string currency = "", float price = 0);

sealed record ShopPurchasableGoods(string itemName = "", long amount = 0);

sealed record ShopPurchasableBusinessConfig(string name = "", string? value = null);

partial record VelloranUserData
{
    [Asks($$"""category shopPackages {buyLimit category endTs packageName purchasables { {{ShopPurchasable.Fields}} } startTs}""")]
    public List<ShopCategory> shop = [];
}
