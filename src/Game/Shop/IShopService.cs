namespace GinRummy.Game;

/// <summary>Knows what can be bought, and buys it.</summary>
interface IShopService
{
    /// <summary>What is on sale; nothing before the store's prices are known.</summary>
    ShopConfig shopConfig { get; }

    /// <summary>Asks the store for the prices. <see cref="PaymentDataReadyAction"/> follows, also if the store has none.</summary>
    void RequestStoreProducts(List<ShopCategory> categories);
}

sealed record ShopConfig
{
    /// <summary>For real money.</summary>
    public List<IShopPurchasable> hardCurrencyShopItems = [];
}

/// <summary>The store has told its prices, by product.</summary>
sealed record PaymentDataReadyAction(Dictionary<string, string> productPriceMap) : Action;

partial record AppError { public static readonly AppError NoShopLogin = Technical(); }
