using System.Globalization;
using System.Security.Cryptography;
using System.Text;
using System.Text.Json;

namespace GinRummy.Game;

/// <summary>
/// Stands in for the store, since there is none on this machine: it asks the player, and takes no real money. What is "paid" is kept in its
/// own file until the game has confirmed it, and the server hands it out once, so nothing is lost, whenever the program ends.
/// </summary>
sealed class LocalStore(IBackendService backend, Mutations mutations, Lazy<IAccountService> account, IPopupService popups, Device device,
    Stage stage, IEventStreamDispatcher events) : IStoreService
{
    const string Address = "social/rest/gin/store/";

    /// <summary>How long the start of the game waits for prices.</summary>
    static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(8);

    /// <summary>Seconds until the server is told again about a payment that it couldn't book.</summary>
    const float Pause = 5;

    readonly string folder = Path.Combine(device.DataFolder, "purchases");
    readonly Dictionary<string, StoreProduct> products = [];

    /// <summary>Payments on their way to the player, by transaction.</summary>
    readonly Dictionary<string, (Payment Payment, Task<Purchase> Task)> deliveries = [];

    TaskCompletionSource<Task<Purchase>> question = new();
    string? source;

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
                using var end = new CancellationTokenSource(LongestWait, stage.Time);
                var answer = await backend.MakeRequest(new(Address + "products") { body = JsonSerializer.Serialize(unknown) }, end.Token);
                foreach (var product in Json.Read<List<StoreProduct>>(answer.Data) ?? []) products[product.productId] = product;
            }
            catch (Exception error) when (error is ResponseException or JsonException or OperationCanceledException)
            {
                Log.Error($"Can't get prices from the store: {error.Message}");
                // The reloaded document makes the shop ask again. That is no use at a server without a store.
                if (error is not ResponseException { StatusCode: >= 400 and < 500 }) events.Enqueue(new OutOfStepAction());
            }
        return products.ToDictionary(product => product.Key, product => product.Value.PriceText);
    }

    public (double Price, string Currency) GetPrice(string productId) =>
        ((double)(products.GetValueOrDefault(productId)?.price ?? 0), "USD");

    public Task<Task<Purchase>> Purchase(string productId, string? source)
    {
        // The player has paid for this product already and is waiting for it, so they aren't asked to pay again.
        if (deliveries.Values.FirstOrDefault(delivery => delivery.Payment.productId == productId && !delivery.Task.IsCompleted).Task
            is { } open) return Task.FromResult(open);
        if (!products.TryGetValue(productId, out var product)) throw new StoreException("Store not Initialized");
        (Offered, question, this.source) = (product, new(), source);
        popups.ShowSurely(PopupNames.LocalStore);
        return question.Task;
    }

    /// <summary>The player has answered. Without a question nothing happens.</summary>
    public void Answer(StoreAnswer answer)
    {
        if (Offered is not { } product) return;
        Offered = null;
        if (answer == StoreAnswer.Buy) Pay(product.productId);
        else
            question.SetException(answer == StoreAnswer.Cancel
                ? new StoreException("User Cancelled", isCancelled: true) : new StoreException("PaymentDeclined"));
    }

    void Pay(string productId)
    {
        var payment = new Payment(productId, Guid.NewGuid().ToString(), account.Value.UserId.Value, source);
        try
        {
            Directory.CreateDirectory(folder);
            NoteOf(payment.transactionId).Write(JsonSerializer.Serialize(payment));
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"Nothing was paid, because the payment can't be saved: {error.Message}");
            question.SetException(new StoreException("PaymentDeclined"));
            return;
        }
        question.SetResult(Begin(payment));
    }

    public IReadOnlyList<Task<Purchase>> DeliverPurchases() =>
    [
        .. from payment in Payments()
           where payment.playerId == account.Value.UserId.Value && !deliveries.ContainsKey(payment.transactionId)
           select Begin(payment),
    ];

    Task<Purchase> Begin(Payment payment)
    {
        var task = Deliver(payment);
        deliveries[payment.transactionId] = (payment, task);
        return task;
    }

    /// <summary>Tells the server about a payment again and again, until it is booked.</summary>
    async Task<Purchase> Deliver(Payment payment)
    {
        while (true)
            try
            {
                var body = JsonSerializer.Serialize(new { payment.productId, payment.transactionId, payment_source = payment.source });
                var answer = await mutations.Send(new(Address + "purchase") { body = body });
                switch (Json.Read<Booking>(answer)?.state)
                {
                    case "accepted": return ReceiptForms.Signed(payment.productId, payment.transactionId, WriteReceipt(payment));
                    case "rejected":
                        DeleteNote(payment.transactionId);
                        throw new StoreException("ProductUnavailable")
                        {
                            Purchase = ReceiptForms.Signed(payment.productId, payment.transactionId, WriteReceipt(payment)),
                        };
                    // A payment is only given up when the server says so.
                    case var state: throw new JsonException($"state '{state}'");
                }
            }
            // The server books each payment only once.
            catch (Exception error) when (error is ResponseException or JsonException)
            {
                error.Log(
                    $"{payment.productId} is paid (transaction {payment.transactionId}), but the server hasn't confirmed it yet: {{0}}");
                await stage.Delay(Pause);
            }
    }

    public void ConfirmPurchase(Purchase purchase)
    {
        if (!LeavesPurchasesOpen) DeleteNote(purchase.transactionId);
    }

    /// <summary>Confirms the purchases of a product that were left open.</summary>
    public void ConfirmPurchases(string productId)
    {
        foreach (var (transaction, (payment, task)) in deliveries)
            if (payment.productId == productId && task.IsCompletedSuccessfully) DeleteNote(transaction);
    }

    List<Payment> Payments() => Directory.Exists(folder) ? [.. Directory.GetFiles(folder, "*.json").Select(Read).OfType<Payment>()] : [];

    static Payment? Read(string file)
    {
        try { return Json.Read<Payment>(new SureText(file).ReadOrMake(() => "")); }
        catch (JsonException error)
        {
            Log.Error($"{file} can't be read: {error.Message}");
            return null;
        }
    }

    /// <summary>Where a payment is noted until the player has what was paid for.</summary>
    SureText NoteOf(string transactionId) => new(Path.Combine(folder, transactionId + ".json"));

    /// <summary>If that fails, the payment is delivered again at the next start, and the server won't book it twice.</summary>
    void DeleteNote(string transactionId)
    {
        try { NoteOf(transactionId).Delete(); }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error($"The note about payment {transactionId} can't be deleted: {error.Message}");
        }
    }

    string WriteReceipt(Payment payment)
    {
        var json = JsonSerializer.Serialize(new { orderId = payment.transactionId, payment.productId });
        var signature = Convert.ToBase64String(HMACSHA256.HashData(device.SecretKey, Encoding.UTF8.GetBytes(json)));
        return JsonSerializer.Serialize(
            new { Store = "Local", Payload = JsonSerializer.Serialize(new { json, signature }), TransactionID = payment.transactionId });
    }

    /// <param name="playerId">The player who gets the purchase.</param>
    /// <param name="source">What led the player to buy.</param>
    sealed record Payment(string productId = "", string transactionId = "", string? playerId = null, string? source = null);

    sealed record Booking(string state = "");
}

sealed record StoreProduct(string productId = "", string title = "", decimal price = 0)
{
    public string PriceText => price.ToString("#,0.##", CultureInfo.InvariantCulture);
}

enum StoreAnswer { Buy, Cancel, Fail }
