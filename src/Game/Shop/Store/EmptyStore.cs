namespace GinRummy.Game;

/// <summary>A store that sells nothing, for a place where there is none.</summary>
sealed class EmptyStore : IStoreService
{
    public Task<IReadOnlyDictionary<string, string>> RequestProducts(IEnumerable<string> productIds) =>
        Task.FromResult<IReadOnlyDictionary<string, string>>(new Dictionary<string, string>());

    public Task<Task<Purchase>> Purchase(string productId, string? source) =>
        Task.FromException<Task<Purchase>>(new StoreException("Dummy Shop"));

    public IReadOnlyList<Task<Purchase>> DeliverPurchases() => [];

    public void ConfirmPurchase(Purchase purchase) { }

    public (double Price, string Currency) GetPrice(string productId) => (0, "EUR");
}
