namespace GinRummy.Game;

/// <summary>The store that sells for real money.</summary>
interface IStoreService
{
    /// <summary>
    /// The prices of all products known so far, as players read them. Those of a store that can't be reached are missing.
    /// </summary>
    Task<IReadOnlyDictionary<string, string>> RequestProducts(IEnumerable<string> productIds);

    /// <summary>
    /// Asks the player to pay. What they have paid for is on its way then: the inner task is done when they have it, however late that is.
    /// </summary>
    /// <param name="source">What has made them buy.</param>
    /// <exception cref="StoreException">They haven't paid.</exception>
    Task<Task<Purchase>> Purchase(string productId, string? source);

    /// <summary>What was paid in an earlier run of the program, and wasn't confirmed.</summary>
    IReadOnlyList<Task<Purchase>> DeliverPurchases();

    void ConfirmPurchase(Purchase purchase);

    /// <summary>0 for what it doesn't sell.</summary>
    (double Price, string Currency) GetPrice(string productId);
}

/// <summary>The store doesn't sell it.</summary>
sealed class StoreException(string message, bool isCancelled = false) : Exception(message)
{
    /// <summary>The player has thought better of it.</summary>
    public bool IsCancelled => isCancelled;
}

/// <summary>Something that was paid with real money.</summary>
/// <param name="receipt">The store's own words, which contain the next two.</param>
sealed record Purchase(string productId, string transactionId, string receipt, string? originalJson, string? signature)
{
    public static Purchase Read(string productId, string transactionId, string receipt)
    {
        var payload = Json.Read<Payload>(Json.Read<Receipt>(receipt)?.Payload ?? "{}");
        return new(productId, transactionId, receipt, payload?.json, payload?.signature);
    }

    /// <summary>Receipts belong in no log.</summary>
    public override string ToString() => $"{productId}, transaction {transactionId}";

    sealed record Receipt(string? Payload = null);

    sealed record Payload(string? json = null, string? signature = null);
}
