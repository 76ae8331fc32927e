namespace GinRummy.Game;

/// <summary>The catalogue has been read, with all the prices that the store knows.</summary>
sealed record PaymentDataReadyAction(IReadOnlyDictionary<string, string> productPriceMap) : Action;

/// <summary>Goods that take effect as soon as they are bought have done so.</summary>
sealed record AutoConsumeShopGoodsSuccessAction : Action, IMayGoUnheard;

/// <summary>Knows what can be bought, and buys it. Actions tell how a purchase ended.</summary>
sealed class ShopService(
    IStoreService store, SoftCurrencyShop server, Mutations mutations, AnswerTimeout timeout, Queries queries, LeanplumService marketing,
    SubscriptionService subscriptions, Stage stage, IServerTimeService serverTime, TimerService timers, Dispatcher dispatcher,
    IEventStreamDispatcher events)
{
    /// <summary>How long the news of a purchase waits for the new catalogue.</summary>
    static readonly TimeSpan LongestLoad = TimeSpan.FromSeconds(5);

    static readonly Query<ShopData> Query = Document.Query<ShopData>("shop");

    readonly Reload reload = new();

    /// <summary>Products that should have taken effect at once, and are among the player's things instead.</summary>
    readonly HashSet<string> unused = [];

    List<ShopCategory> categories = [];
    TimerTask? renewal;

    /// <summary>Empty until the player's document has been loaded.</summary>
    public ShopConfig shopConfig { get; private set; } = new();

    /// <summary>Presents that arrive day by day once they have been bought.</summary>
    public LimitedConsecutiveBonusDTO[] DailyPresents { get; set; } = [];

    /// <summary>Where the shop scrolls when it is shown next; null: nowhere.</summary>
    public ShopFocusedSectionData? focusedSection { get; set; }

    /// <summary>
    /// Takes over a catalogue, with the store's prices. <see cref="PaymentDataReadyAction"/> follows, also if the store can't be reached.
    /// </summary>
    public async Task RequestStoreProducts(List<ShopCategory> list)
    {
        categories = list;
        if (!list.Exists(category => category.shopPackages.Count > 0)) Log.Warn("UserData: No ShopPackages");
        var prices = await store.RequestProducts(
            from package in list.SelectMany(category => category.shopPackages)
            from purchasable in package.purchasables
            where purchasable.billing?.currency == HardCurrencyShopItem.Currency
            select purchasable.productId);
        // A newer catalogue has arrived while the store was being asked for prices.
        if (categories != list) return;
        shopConfig = ShopConfig.Read(list, prices, subscriptions.Available.Select(subscription => subscription.productId));
        events.Enqueue(new PaymentDataReadyAction(prices));
        RenewWhenOfferEnds();
    }

    /// <summary>Reloads the catalogue when the first of its offers ends.</summary>
    void RenewWhenOfferEnds()
    {
        timers.Stop(renewal);
        var now = serverTime.Now;
        var ends = shopConfig.Items.Select(item => item.endTimestamp).Where(end => end > now).ToArray();
        renewal = ends.Length == 0 ? null : timers.StartTimer((float)(ends.Min() - now) + 1, () => UpdatePackages().Forget());
    }

    /// <summary>Reloads the catalogue. If that fails, the old one stays.</summary>
    public Task UpdatePackages() => reload.Run(async () =>
    {
        try { await RequestStoreProducts(await queries.Ask(new(Query), (ShopData data) => data.me?.shop)); }
        catch (Exception error) { Log.Debug($"The shop's catalogue couldn't be reloaded: {error.Message}"); }
    });

    /// <summary>The product is no longer sold.</summary>
    public bool IsDeprecated(string productId) => shopConfig.GetShopItem(productId) == null;

    /// <summary>
    /// Buys items for gems or chips, all or none. Players who can't pay are offered what they are short of, and told of a failure. Nobody
    /// waits for longer than <see cref="AnswerTimeout"/> allows; a purchase that succeeds after that has the same effect.
    /// </summary>
    /// <param name="consume">The goods take effect at once, and are not kept.</param>
    /// <param name="offer">How to offer what the player is short of.</param>
    public async Task<PurchaseEnd> Buy(IReadOnlyList<SoftCurrencyShopItem> items, bool consume = false, OutOfFundsAction? offer = null)
    {
        offer = (offer ?? new(items.Sum(item => item.price), "")) with { item = items[0] };
        // A second tap joins the purchase that is under way, so that nobody pays twice. The first may have taken all that the player had.
        var wish = $"have {string.Join(' ', items.Select(item => item.externalId))} {consume}";
        if (!mutations.IsUnderWay(wish) && !HasFunds(items, offer)) return PurchaseEnd.TooDear;
        try
        {
            await timeout.For(mutations.Once(wish, () => Get(items, consume)));
            return PurchaseEnd.Done;
        }
        catch (OperationCanceledException)
        {
            events.Enqueue(new PurchaseLateAction(items[0].externalId));
            return PurchaseEnd.Late;
        }
        catch (PurchaseException error)
        {
            events.Enqueue(new SoftCurrencyPurchaseErrorAction(error.Message) { item = items[0] });
            return PurchaseEnd.Failed;
        }
    }

    async Task Get(IReadOnlyList<SoftCurrencyShopItem> items, bool consume) =>
        await Finish(await server.Purchase(items, consume), consume);

    /// <summary>Uses up what takes effect at once, and reloads the catalogue, before everybody hears of the purchase.</summary>
    /// <param name="isUsedUp">The purchase has done so already. Doing it again would take something that the player had before.</param>
    async Task Finish(List<ShopPurchaseResult> results, bool isUsedUp)
    {
        foreach (var item in results.Select(result => result.shopItem))
        {
            marketing.Track("Client_Purchase", new() { ["product_id"] = item.externalId });
            if (!isUsedUp)
                await UseUp(item, $"{Guid.NewGuid()}",
                    error => new SoftCurrencyPurchaseErrorAction(error, PurchaseErrorSource.AutoConsumeError) { item = item });
        }
        await UpdateAfterPurchase();
        events.Enqueue(new SoftCurrencyPurchaseSuccessAction(results));
    }

    /// <summary>Whether the player can pay for these items. If they can't, they are offered what they are short of.</summary>
    /// <param name="offer">What the player wants the chips or gems for, and how to offer more.</param>
    public bool HasFunds(IReadOnlyList<SoftCurrencyShopItem> items, OutOfFundsAction offer)
    {
        if (dispatcher.AppState.CanPay(items)) return true;
        var wish = offer with { currency = items[0].billingCurrency };
        // Tickets have a section of their own, if they are sold at all.
        if (wish.currency is not (CurrencyType.Chips or CurrencyType.Gems))
            wish.sections = shopConfig.GetVisibleShopItem(wish.currency) is { } ticket ? [ticket.shopSection] : [];
        events.Enqueue(wish);
        return false;
    }

    /// <summary>
    /// Buys what takes effect at once, for callers that have checked <see cref="HasFunds"/> and tell the player themselves how it ends. They
    /// don't wait for the catalogue.
    /// </summary>
    /// <exception cref="PurchaseException"/>
    public async Task Pay(SoftCurrencyShopItem item) =>
        Finish(await server.Purchase([item], consume: true), isUsedUp: true).Forget();

    /// <summary>Uses up the goods of a purchase that take effect at once.</summary>
    /// <param name="purchase">The purchase's id. The server uses up its goods only once, however often it is asked.</param>
    public async Task UseUp(ShopItem item, string purchase, Func<string, Action> fail)
    {
        if (item.autoConsumeItems.Length == 0) return;
        unused.Remove(item.externalId);
        try
        {
            await Task.WhenAll(
                item.autoConsumeItems.Where(name => item.AmountOf(name) != null).Select(name => server.ConsumeItem(name, purchase)));
            events.Enqueue(new AutoConsumeShopGoodsSuccessAction());
        }
        catch (PurchaseException error)
        {
            unused.Add(item.externalId);
            events.Enqueue(fail(error.Message));
        }
    }

    /// <summary>Whether the last purchase of an item should have taken effect at once, and hasn't.</summary>
    public bool IsUnused(ShopItem item) => unused.Contains(item.externalId);

    /// <summary>Reloads the catalogue after a purchase, because some items can be bought only once.</summary>
    public async Task UpdateAfterPurchase()
    {
        try { await UpdatePackages().WaitAsync(LongestLoad, stage.Time); }
        catch (TimeoutException) { }
    }

    /// <summary>The price in the store as a number, for reports.</summary>
    public (double Price, string Currency) GetPriceForProduct(string productId) => store.GetPrice(productId);

    sealed record ShopData(ShopOwner? me = null);

    sealed record ShopOwner(List<ShopCategory>? shop = null);
}

/// <summary>What led the player to buy.</summary>
enum PaymentSource { OutOfFunds, PendingPayment, Shop, SpecialEvent, Deeplink, HomeScreenTile }

/// <param name="sourceParameter">More detail, such as the type of the link.</param>
sealed record PaymentTrackingData(PaymentSource sourceId, string? sourceParameter)
{
    public static readonly PaymentTrackingData Shop = new(PaymentSource.Shop, "shop"),
        OutOfFunds = new(PaymentSource.OutOfFunds, "out_of_currency");
}

/// <param name="scrollToLastEntry">Scrolls to the end of the section, not to its beginning.</param>
sealed record ShopFocusedSectionData(string section, bool scrollToLastEntry = false, float scrollTime = 0.5f)
{
    /// <summary>A link has led here. Players who have never seen the shop are then shown around at their next visit.</summary>
    public bool isLinked;
}

partial record AppError
{
    /// <summary>The store has no price for the item, so it can't be sold.</summary>
    public static readonly AppError NoShopLogin = Technical();
}
