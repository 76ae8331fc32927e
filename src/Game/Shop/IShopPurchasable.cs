namespace GinRummy.Game;

/// <summary>Something that the player can buy, whatever it is paid with.</summary>
interface IShopPurchasable
{
    string packageName { get; }
    long buyLimit { get; }
    string shopSection { get; }
    List<ShopPurchasableGoods> shopGoods { get; }
    string? promotionTag { get; set; }
    string? iconId { get; }

    /// <summary>The price as the player reads it.</summary>
    string? priceString { get; }

    /// <summary>The product in the store.</summary>
    string externalId { get; }

    double percentFree { get; }
    bool percentFreeActive { get; }
    string? animation { get; set; }
    string? animationIconUrl { get; set; }
    string? animationTarget { get; set; }
    string? amountIconUrl { get; }
    string billingCurrency { get; }
    long offerAmount { get; }

    /// <summary>Its tile shows the name in place of the amount.</summary>
    bool useName { get; }

    bool displayInShop { get; }
    string name { get; }
    bool isShopOffer { get; }

    /// <summary>In Unix seconds; 0: it stays.</summary>
    long endTimestamp { get; }

    string? style { get; }
    string? timerId { get; }

    /// <summary>Items that are used up as soon as they are bought.</summary>
    string[] autoConsumeItems { get; }
}

partial struct AppState
{
    /// <summary>What is being bought. The list is shared by all copies of the state.</summary>
    public List<IShopPurchasable>? pendingShopItems;
}
