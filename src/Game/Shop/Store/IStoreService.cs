namespace GinRummy.Game;

/// <summary>The store that sells for real money.</summary>
interface IStoreService
{
    /// <summary>Something was paid, and the player has it. It is raised again in each run of the program until it is confirmed.</summary>
    Signal<Purchase> onPurchase { get; }

    Signal<StoreError> onPurchaseFailed { get; }

    /// <summary>The prices of all products known so far, as players read them. Those of a store that can't be reached are missing.</summary>
    Task<IReadOnlyDictionary<string, string>> RequestProducts(IEnumerable<string> productIds);

    /// <summary>One of the two signals follows.</summary>
    void Purchase(string productId);

    /// <summary>Hands out what was paid and never arrived, if there is such a thing.</summary>
    void DeliverPurchases();

    void ConfirmPurchase(Purchase purchase);

    /// <summary>0 for what it doesn't sell.</summary>
    (double Price, string Currency) GetPrice(string productId);
}

sealed record StoreError(string message, bool isCancelled = false);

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
