namespace GinRummy.Game;

/// <summary>
/// Sells for real money. What was paid for always arrives: at once, when the server can be reached again, or in a later run of the program.
/// </summary>
sealed class Payments(IStoreService store, ShopService shop, AnswerTimeout timeout, IEventStreamDispatcher events)
{
    /// <summary>Each delivery and the task that hands it out. It is handed out once, however many callers wait for it.</summary>
    readonly Dictionary<Task<Purchase>, Task<PurchaseEnd>> receipts = [];

    (string Product, Task<PurchaseEnd> Sale) last = ("", Task.FromResult(PurchaseEnd.Done));

    /// <summary>All who handle the action get the same purchase, even if it is over by then.</summary>
    public Task<PurchaseEnd> Buy(ShopHardCurrencyPurchaseAction wish) =>
        wish.sale ??= Buy(wish.shopItem.externalId, wish.source.sourceParameter);

    /// <summary>An action also tells the outcome. A second tap waits for the same answer, and another product waits for its turn.</summary>
    /// <param name="source">What led to the purchase.</param>
    public Task<PurchaseEnd> Buy(string productId, string? source = null)
    {
        if (last.Sale.IsCompleted || last.Product != productId) last = (productId, Sell(productId, source, last.Sale));
        return last.Sale;
    }

    async Task<PurchaseEnd> Sell(string productId, string? source, Task former)
    {
        await Task.WhenAny(former);
        try
        {
            return await timeout.For(Receive(FindBooked(productId) ?? await store.Purchase(productId, source)));
        }
        catch (StoreException error) when (error.IsCancelled)
        {
            events.Enqueue(new AbortPurchaseAction(error.Message, shop.shopConfig.GetShopItem(productId))
            {
                errorSource = PurchaseErrorSource.AppStore, errorCode = error.Message,
            });
            return PurchaseEnd.Cancelled;
        }
        catch (StoreException error)
        {
            Tell(error, PurchaseErrorSource.AppStore, productId);
            return PurchaseEnd.Failed;
        }
        catch (OperationCanceledException)
        {
            events.Enqueue(new PurchaseLateAction(productId));
            return PurchaseEnd.Late;
        }
    }

    /// <summary>What is paid for and booked, but hasn't reached the player yet. They wait for that, and don't pay again.</summary>
    Task<Purchase>? FindBooked(string productId) => receipts.FirstOrDefault(receipt =>
        !receipt.Value.IsCompleted && receipt.Key.IsCompletedSuccessfully && receipt.Key.Result.productId == productId).Key;

    void Tell(StoreException error, PurchaseErrorSource source, string? productId)
    {
        Log.Warn($"OnPurchaseError {error.Message}: {error.Purchase?.ToString() ?? productId}");
        events.Enqueue(new HardCurrencyPurchaseErrorAction(error.Message, source)
        {
            errorCode = error.Message, productId = productId, purchase = error.Purchase,
        });
    }

    /// <summary>Hands out purchases that were paid for earlier and never arrived.</summary>
    public void Deliver()
    {
        foreach (var delivery in store.DeliverPurchases()) Receive(delivery).Forget();
    }

    Task<PurchaseEnd> Receive(Task<Purchase> delivery) =>
        receipts.TryGetValue(delivery, out var known) ? known : receipts[delivery] = Take(delivery);

    async Task<PurchaseEnd> Take(Task<Purchase> delivery)
    {
        Purchase purchase;
        try { purchase = await delivery; }
        catch (StoreException error)
        {
            Tell(error, PurchaseErrorSource.ServerError, error.Purchase?.productId);
            return PurchaseEnd.Failed;
        }
        Log.Debug($"Purchase delivered: {purchase}");
        var item = shop.shopConfig.hardCurrencyShopItems.Find(item => item.externalId == purchase.productId);
        // Goods that take effect at once do so before the purchase is confirmed. If the program ends before
        // that, the purchase is delivered again.
        if (item != null)
            await shop.UseUp(item, purchase.transactionId,
                error => new HardCurrencyPurchaseErrorAction(error, PurchaseErrorSource.AutoConsumeError)
                {
                    errorCode = "1", productId = item.externalId,
                });
        store.ConfirmPurchase(purchase);
        await shop.UpdateAfterPurchase();
        events.Enqueue(new HardCurrencyValidationSuccessAction(purchase));
        return PurchaseEnd.Done;
    }
}

/// <summary>Waits for the catalogue, which says what each product contains.</summary>
sealed class DeliverPaymentsCommand(Payments payments) : ICommand<PaymentDataReadyAction>
{
    public void Execute(AppState state, PaymentDataReadyAction action) => payments.Deliver();
}
