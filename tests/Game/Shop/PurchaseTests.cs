namespace GinRummy.Game.Tests;

public sealed class PurchaseTests : IDisposable
{
    const string Products =
        """[{"productId": "gems_1", "title": "70 gems", "price": 0.99}, {"productId": "box", "title": "A box", "price": 1.99}]""";

    static readonly List<ShopCategory> Catalogue =
    [
        new()
        {
            shopPackages =
            [
                new()
                {
                    purchasables =
                    [
                        new() { productId = "gems_1", billing = new("MOBILE_CUR", 1), shopGoods = [new("gems", 70)] },
                        new() { productId = "box", billing = new("MOBILE_CUR", 2), shopGoods = [new("ticket", 1)],
                            businessConfigs = [new("autoConsumeItems", "ticket,other")] },
                        new() { productId = "chips_1", billing = new("gems", 20), shopGoods = [new("chips", 2500)],
                            businessConfigs = [new("autoConsumeItems", "chips")] },
                    ],
                },
            ],
        },
    ];

    readonly string folder = Directory.CreateTempSubdirectory("gin-store").FullName;
    readonly List<string> heard = [];
    FakeBackend backend = new();
    GameStage game;

    public PurchaseTests() => game = Start();

    public void Dispose()
    {
        game.Dispose();
        Directory.Delete(folder, true);
    }

    /// <summary>Starts a game that finds what the previous one stored.</summary>
    GameStage Start()
    {
        var stage = new GameStage(bindings =>
        {
            bindings.Instance(new Device(folder));
            bindings.Instance(backend);
            ConfigInstaller.Install(bindings);
            MarketingInstaller.Install(bindings);
            ShopInstaller.Install(bindings);
        });
        stage.App.AddListener<HardCurrencyValidationSuccessAction>((action, _) => heard.Add("has " + action.purchase.productId));
        stage.App.AddListener<PurchaseLateAction>((_, _) => heard.Add("late"));
        stage.App.AddListener<HardCurrencyPurchaseErrorAction>((action, _) => heard.Add($"{action.errorSource}: {action.error}"));
        stage.App.AddListener<AbortPurchaseAction>((_, _) => heard.Add("cancelled"));
        stage.App.AddListener<SoftCurrencyPurchaseSuccessAction>(
            (action, _) => heard.Add("has " + action.shopPurchaseResults[0].shopItem.externalId));
        stage.App.AddListener<SoftCurrencyPurchaseErrorAction>((action, _) => heard.Add(action.error));
        stage.App.AddListener<PaymentDataReadyAction>((action, _) => heard.Add($"{action.productPriceMap.Count} prices"));
        return stage;
    }

    ShopService Shop => game.Game.Resolve<ShopService>();
    Payments Payments => game.Game.Resolve<Payments>();
    LocalStore Store => game.Game.Resolve<LocalStore>();

    PurchaseTests Open()
    {
        Shop.RequestStoreProducts(Catalogue).Forget();
        backend.Answer("store/products", Products);
        game.Test.Frame();
        Assert.Equal(["2 prices"], heard);
        heard.Clear();
        return this;
    }

    void Pay(string product)
    {
        game.Assume(state => state with { chosenShopItem = Shop.shopConfig.GetShopItem(product) });
        Payments.Buy(product).Forget();
        // A second tap changes nothing.
        Payments.Buy(product).Forget();
        Store.Answer(StoreAnswer.Buy);
        Store.Answer(StoreAnswer.Buy);
    }

    /// <summary>Ends the game and starts it again. Nothing is written at the end, so it is as if the program had been killed.</summary>
    PurchaseTests Restart()
    {
        game.Dispose();
        heard.Clear();
        backend = new();
        game = Start();
        return Open();
    }

    [Fact]
    public void A_payment_is_booked_before_the_player_is_told()
    {
        Open().Pay("gems_1");
        Assert.Empty(heard);
        backend.Answer("store/purchase", """{"state": "accepted"}""");
        game.Test.Frame();
        Assert.Empty(Directory.GetFiles(Path.Combine(folder, "purchases")));
        // The new catalogue doesn't arrive, and the purchase counts anyway.
        backend.Fail("{me {shop");
        game.Test.Frame();
        Assert.Equal(["has gems_1"], heard);
        Assert.Null(game.Dispatcher.AppState.chosenShopItem);
        Assert.Single(backend.Requests, request => request.Contains("store/purchase"));
    }

    [Theory]
    [InlineData("accepted", "has gems_1"), InlineData("rejected", "ServerError: ProductUnavailable")]
    public void A_purchase_ends_even_if_its_note_cannot_be_deleted(string state, string end)
    {
        Open().Pay("gems_1");
        var copy = Assert.Single(Directory.GetFiles(Path.Combine(folder, "purchases"), "*.copy"));
        File.Delete(copy);
        Directory.CreateDirectory(copy);
        backend.Answer("store/purchase", $$"""{"state": "{{state}}"}""");
        game.Test.Play(6);
        Assert.Equal([end], heard);
    }

    [Fact]
    public void A_catalogue_that_never_comes_does_not_hold_up_the_news()
    {
        Open().Pay("gems_1");
        backend.Answer("store/purchase", """{"state": "accepted"}""");
        game.Test.Play(6);
        Assert.Equal(["has gems_1"], heard);
    }

    [Theory]
    [InlineData("paid"), InlineData("booked"), InlineData("used up")]
    public void A_paid_purchase_arrives_exactly_once_whenever_the_program_ends(string moment)
    {
        Open().Pay("box");
        if (moment != "paid") backend.Answer("store/purchase", """{"state": "accepted"}""");
        game.Test.Frame();
        if (moment == "used up") Assert.Contains("ticket", backend.Requests[^1]);
        var note = Assert.Single(Directory.GetFiles(Path.Combine(folder, "purchases"), "*.json"));
        var transaction = Path.GetFileNameWithoutExtension(note);
        // The disk may lose half of the note, since there is a copy.
        File.WriteAllText(note, File.ReadAllText(note)[..50]);

        Restart();
        Assert.Contains(transaction, backend.Requests[^1]);
        backend.Answer("store/purchase", """{"state": "accepted"}""");
        game.Test.Frame();
        // The server may have forgotten its answer since.
        if (moment == "used up") backend.Fail("v3/consume", status: 410);
        else backend.Answer("v3/consume", """[{"state": "accepted"}]""");
        game.Test.Frame();
        backend.Fail("{me {shop");
        game.Test.Frame();
        Assert.Equal(["has box"], heard);

        Restart();
        Assert.DoesNotContain(backend.Requests, request => request.Contains("store/purchase"));
    }

    [Fact]
    public void Each_purchase_uses_up_its_own_goods()
    {
        var server = game.Game.Resolve<SoftCurrencyShop>();
        foreach (var purchase in new[] { "first", "second", "first" }) server.ConsumeItem("ticket", purchase).Forget();
        Assert.Equal(["first-ticket", "second-ticket"], backend.Ids);
    }

    [Fact]
    public void An_unreachable_server_is_told_later_and_the_player_need_not_wait()
    {
        Open().Pay("gems_1");
        backend.Fail("store/purchase");
        game.Test.Play(14);
        Assert.Empty(heard);
        game.Test.Play(2);
        Assert.Equal(["late"], heard);
        Assert.Null(game.Dispatcher.AppState.chosenShopItem);
        // A player who buys it again is told the same, and doesn't pay twice.
        Payments.Buy("gems_1").Forget();
        game.Test.Play(16);
        Assert.Equal(["late", "late"], heard);
        Assert.Null(Store.Offered);
        backend.Answer("store/purchase", """{"state": "accepted"}""");
        game.Test.Play(6);
        Assert.Equal(["late", "late", "has gems_1"], heard);
        Assert.Single(backend.Ids.Distinct());
    }

    [Fact]
    public async Task Nobody_pays_again_for_what_has_been_booked_late_and_is_still_being_used_up()
    {
        Open().Pay("box");
        game.Test.Play(16);
        backend.Answer("store/purchase", """{"state": "accepted"}""");
        game.Test.Frame();
        var second = Payments.Buy("box");
        Assert.Null(Store.Offered);
        backend.Answer("v3/consume", """[{"state": "accepted"}]""");
        backend.Fail("{me {shop");
        game.Test.Frame();
        Assert.Equal(["late", "has box"], heard);
        Assert.Equal(PurchaseEnd.Done, await second);
    }

    [Fact]
    public void Players_who_do_not_pay_get_nothing_and_can_choose_again()
    {
        Open();
        foreach (var answer in new[] { StoreAnswer.Cancel, StoreAnswer.Fail })
        {
            game.Assume(state => state with { chosenShopItem = Shop.shopConfig.GetShopItem("gems_1") });
            Payments.Buy("gems_1").Forget();
            Store.Answer(answer);
            game.Test.Frame();
            Assert.Null(game.Dispatcher.AppState.chosenShopItem);
        }
        Payments.Buy("unknown").Forget();
        Assert.Equal(["cancelled", "AppStore: PaymentDeclined", "AppStore: Store not Initialized"], heard);
        Assert.Equal(["User Cancelled", "PaymentDeclined", "Store not Initialized"],
            game.Tracking.Events.Where(told => told.Name == "Payment_Error").Select(told => told.Parameters!["error_code"]));
        Assert.Single(backend.Requests);
    }

    [Fact]
    public void An_offer_is_gone_when_its_time_is_up()
    {
        var end = (long)game.Game.Resolve<IServerTimeService>().Now + 100;
        var product = new ShopPurchasable { productId = "offer", billing = new("gems", 1), shopGoods = [new("chips", 1)] };
        Shop.RequestStoreProducts([new() { shopPackages = [new() { endTs = end, purchasables = [product] }] }]).Forget();
        game.Test.Play(99);
        Assert.DoesNotContain(backend.Requests, request => request.Contains("{me {shop"));
        game.Test.Play(3);
        backend.Answer("{me {shop", """{"data": {"me": {"shop": []}}}""");
        game.Test.Frame();
        Assert.Empty(Shop.shopConfig.Items);
    }

    [Fact]
    public void An_unreachable_store_leaves_the_shop_without_prices()
    {
        var reloads = 0;
        game.App.AddListener<OutOfStepAction>((_, _) => reloads++);
        Shop.RequestStoreProducts(Catalogue).Forget();
        backend.Fail("store/products");
        game.Test.Frame();
        Assert.Equal(["0 prices"], heard);
        Assert.Equal([null, null], Shop.shopConfig.hardCurrencyShopItems.Select(item => item.priceString));

        Shop.RequestStoreProducts([.. Catalogue]).Forget();
        game.Test.Play(9);
        Assert.Equal(["0 prices", "0 prices"], heard);
        Assert.Equal(2, reloads);

        // This server has no store, and won't have one after a reload.
        Shop.RequestStoreProducts([.. Catalogue]).Forget();
        backend.Fail("store/products", status: 404);
        game.Test.Frame();
        Assert.Equal((3, 2), (heard.Count, reloads));
    }

    [Theory]
    [InlineData("""[{"state": "accepted", "goodsUpdates": [{"item": {"name": "chips"}, "changeAmount": 2500}]}]""", "has chips_1")]
    [InlineData("""[{"state": "broke", "goodsUpdates": []}]""", "SoftPurchaseFailed: broke no goods")]
    [InlineData("[]", "SoftPurchaseFailed: 0 answers for 1 products")]
    [InlineData("{}", "SoftPurchaseError: ")]
    [InlineData(null, "SoftPurchaseError: no")]
    public void Every_answer_of_the_server_ends_a_purchase_for_gems(string? answer, string expected)
    {
        Open();
        game.Assume(state => state with { hardCurrencyBalance = 20, chosenShopItem = Shop.shopConfig.softCurrencyShopItems[0] });
        Shop.Buy(Shop.shopConfig.softCurrencyShopItems, consume: true).Forget();
        const string Request = """shop/v4/purchase[{"productId":"chips_1","consume":"True"}]""";
        if (answer == null) backend.Fail(Request, "no", status: 400);
        else backend.Answer(Request, answer);
        game.Test.Play(6);
        Assert.StartsWith(expected, Assert.Single(heard));
        Assert.Null(game.Dispatcher.AppState.chosenShopItem);
    }

    [Fact]
    public void A_receipt_can_be_read_and_stays_out_of_the_log()
    {
        var purchase =
            ReceiptForms.Signed("gems_1", "t", """{"Store":"S","Payload":"{\"json\":\"data\",\"signature\":\"secret\"}","TransactionID":"t"}""");
        Assert.Equal(("data", "secret"), (purchase.originalJson, purchase.signature));
        Assert.Equal("gems_1, transaction t", purchase.ToString());
        // Other stores send a proof that only they can read.
        Assert.Equal(new("gems_1", "t", "proof"), ReceiptForms.Enclosed("gems_1", "t", """{"Payload": "proof"}"""));
    }
}
