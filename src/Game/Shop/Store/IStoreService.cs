namespace GinRummy.Game;

/// <summary>The store that sells for real money.</summary>
interface IStoreService
{
    /// <summary>
    /// The prices of all products known so far, as the text "store.price" shows them. Those of a store that can't be reached are missing.
    /// </summary>
    Task<IReadOnlyDictionary<string, string>> RequestProducts(IEnumerable<string> productIds);

    /// <summary>
    /// Asks the player to pay. The outer task ends when they have paid, the inner one when the goods are here, however late that is.
    /// </summary>
    /// <param name="source">What led the player to buy.</param>
    /// <exception cref="StoreException">The player hasn't paid.</exception>
    Task<Task<Purchase>> Purchase(string productId, string? source);

    /// <summary>Purchases that were paid for in an earlier run of the program and never confirmed.</summary>
    IReadOnlyList<Task<Purchase>> DeliverPurchases();

    void ConfirmPurchase(Purchase purchase);

    /// <summary>The price is 0 for products that the store doesn't sell.</summary>
    (double Price, string Currency) GetPrice(string productId);
}

/// <summary>The store hasn't sold the product.</summary>
sealed class StoreException(string message, bool isCancelled = false) : Exception(message)
{
    /// <summary>The player has cancelled the purchase.</summary>
    public bool IsCancelled => isCancelled;

    /// <summary>What the player has paid for; null: nothing.</summary>
    public Purchase? Purchase { get; init; }
}
