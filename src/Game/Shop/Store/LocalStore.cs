using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;

namespace GinRummy.Game;

/// <summary>
/// Plays the store, for there is none on this machine: it asks the player, and takes no real money. What is "paid" lies in a file of its own
/// until the game has confirmed it, and the server hands it out once, so neither is lost wherever the program ends.
/// </summary>
sealed class LocalStore(IBackendService backend, Lazy<IAccountService> account, IPopupService popups, Device device, Stage stage) : IStoreService
{
    const string Address = "social/rest/gin/store/";

    /// <summary>So long the start of the game waits for prices.</summary>
    static readonly TimeSpan patience = TimeSpan.FromSeconds(8);

    /// <summary>Until the server is told once more what was paid.</summary>
    const float Pause = 5;

    static readonly CultureInfo dollars = CultureInfo.GetCultureInfo("en-US");

    readonly string folder = Path.Combine(device.DataFolder, "purchases");
    readonly Dictionary<string, StoreProduct> products = [];
    readonly HashSet<string> delivered = [];
    bool isDelivering;

    /// <summary>The payment whose end somebody waits for.</summary>
    string? awaited;

    public Signal<Purchase> onPurchase { get; } = new();
    public Signal<StoreError> onPurchaseFailed { get; } = new();

    /// <summary>For testers, who want to see a purchase come again at the next start.</summary>
    public bool LeavesPurchasesOpen { get; set; }

    /// <summary>What the player is being asked about.</summary>
    public StoreProduct? Offered { get; private set; }

    public async Task<IReadOnlyDictionary<string, string>> RequestProducts(IEnumerable<string> productIds)
    {
        var unknown = productIds.Except(products.Keys).ToArray();
        if (unknown.Length > 0)
            try
            {
                using var end = new CancellationTokenSource(patience, stage.Time);
                foreach (var product in await Call<List<StoreProduct>>("products", unknown, end.Token)) products[product.productId] = product;
            }
            catch (Exception error) when (error is ResponseException or JsonException or OperationCanceledException)
            {
                Log.Error($"The store tells no prices: {error.Message}");
            }
        return products.ToDictionary(product => product.Key, product => product.Value.PriceText);
    }

    public (double Price, string Currency) GetPrice(string productId) =>
        ((double)(products.GetValueOrDefault(productId)?.price ?? 0), new RegionInfo(dollars.Name).ISOCurrencySymbol);

    public void Purchase(string productId)
    {
        // The question is open already, and its answer counts for both.
        if (Offered != null) return;
        if (!products.TryGetValue(productId, out var product))
        {
            onPurchaseFailed.Invoke(new("Store not Initialized"));
            return;
        }
        Offered = product;
        popups.ShowSurely(PopupNames.LocalStore);
    }

    /// <summary>The player has answered. Without a question nothing happens.</summary>
    public void Answer(StoreAnswer answer)
    {
        if (Offered is not { } product) return;
        Offered = null;
        if (answer == StoreAnswer.Buy) Pay(product.productId);
        else onPurchaseFailed.Invoke(answer == StoreAnswer.Cancel ? new("User Cancelled", isCancelled: true) : new("PaymentDeclined"));
    }

    void Pay(string productId)
    {
        var payment = new Payment(productId, Guid.NewGuid().ToString(), account.Value.UserId.Value);
        try
        {
            Directory.CreateDirectory(folder);
            SafeFile.Write(FileOf(payment.transactionId), JsonSerializer.Serialize(payment));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"Nothing was paid, since it can't be written down: {error.Message}");
            onPurchaseFailed.Invoke(new("PaymentDeclined"));
            return;
        }
        awaited = payment.transactionId;
        DeliverPurchases();
    }

    public void DeliverPurchases()
    {
        if (!isDelivering) Deliver().Forget();
    }

    /// <summary>Goes on until the server knows of all that this player has paid.</summary>
    async Task Deliver()
    {
        isDelivering = true;
        try
        {
            while (Payments().Find(payment => payment.playerId == account.Value.UserId.Value && !delivered.Contains(payment.transactionId)) is { } payment)
                try
                {
                    var state = (await Call<Booking>("purchase", new { payment.productId, payment.transactionId })).state;
                    // What is paid is given up only when the server says so.
                    if (state is not ("accepted" or "rejected")) throw new JsonException($"state '{state}'");
                    delivered.Add(payment.transactionId);
                    if (state == "accepted") onPurchase.Invoke(Game.Purchase.Read(payment.productId, payment.transactionId, WriteReceipt(payment)));
                    else
                    {
                        File.Delete(FileOf(payment.transactionId));
                        onPurchaseFailed.Invoke(new("ProductUnavailable"));
                    }
                }
                catch (Exception error) when (error is ResponseException or JsonException)
                {
                    error.Log($"{payment.productId}, transaction {payment.transactionId} is paid, but the server doesn't know it yet: {{0}}");
                    if (awaited == payment.transactionId) onPurchaseFailed.Invoke(new(StoreErrors.Late));
                    awaited = null;
                    await stage.Delay(Pause);
                }
        }
        finally
        {
            isDelivering = false;
        }
    }

    public void ConfirmPurchase(Purchase purchase)
    {
        if (!LeavesPurchasesOpen) File.Delete(FileOf(purchase.transactionId));
    }

    /// <summary>Confirms what was left open.</summary>
    public void ConfirmPurchases()
    {
        foreach (var transaction in delivered) File.Delete(FileOf(transaction));
    }

    List<Payment> Payments() => Directory.Exists(folder) ? [.. Directory.GetFiles(folder, "*.json").Select(Read).OfType<Payment>()] : [];

    static Payment? Read(string file)
    {
        try { return Json.Read<Payment>(File.ReadAllText(file)); }
        catch (JsonException error)
        {
            Log.Error($"{file} can't be read: {error.Message}");
            return null;
        }
    }

    string FileOf(string transactionId) => Path.Combine(folder, transactionId + ".json");

    async Task<T> Call<T>(string path, object body, CancellationToken cancellation = default) =>
        Json.Read<T>((await backend.MakeRequest(new(Address + path) { body = JsonSerializer.Serialize(body) }, cancellation)).Data)
        ?? throw new JsonException("There is no answer.");

    string WriteReceipt(Payment payment)
    {
        var json = JsonSerializer.Serialize(new { orderId = payment.transactionId, payment.productId });
        var signature = Convert.ToBase64String(HMACSHA256.HashData(device.SecretKey, Encoding.UTF8.GetBytes(json)));
        return JsonSerializer.Serialize(new { Store = "Local", Payload = JsonSerializer.Serialize(new { json, signature }), TransactionID = payment.transactionId });
    }

    /// <param name="playerId">Who gets it.</param>
    sealed record Payment(string productId = "", string transactionId = "", string? playerId = null);

    sealed record Booking(string state = "");
}

sealed record StoreProduct(string productId = "", string title = "", decimal price = 0)
{
    public string PriceText => price.ToString("C", CultureInfo.GetCultureInfo("en-US"));
}

enum StoreAnswer { Buy, Cancel, Fail }

static class StoreErrors
{
    /// <summary>It is paid, and arrives as soon as the server can be reached.</summary>
    public const string Late = "PaymentPending";
}
