namespace GinRummy.Game.Tests;

/// <summary>Players pay real money in three popups, which all have to end with the purchase.</summary>
public sealed class PaymentPopupTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;

    public PaymentPopupTests()
    {
        game = GameStage.WithShop(bindings => bindings.Instance(backend));
        game.Game.Resolve<StyleService>().SetStyles(new() { multiOfferShopPopup = new() { maxShownOffers = 1 } });
        game.Game.Resolve<SubscriptionService>().SetSubscriptionData(new()
        {
            availableSubscriptions =
                [new() { subscriptionId = "week", durationInDays = 7, isPurchasable = true, subscriptionPurchasable = new() { productId = "vip" } }],
        }, null);
        game.Game.Resolve<ShopService>().RequestStoreProducts(
        [
            Sell(ShopSection.Offer, new()
            {
                productId = "hour", shopGoods = [new("xp_hour", 1)],
                businessConfigs = [new("displayInShop", "true"), new("autoConsumeItems", "xp_hour")],
            }),
            Sell(ShopSection.Subscription, new()
            {
                productId = "vip", shopGoods = [new("week", 1)], businessConfigs = [new("displayInShop", "true")],
            }),
            Sell(ShopSection.HardCurrency, new() { productId = "gems", shopGoods = [new("gems", 70)] }),
        ]).Forget();
        game.Open(SceneNames.Home).Test.Play(0.5);

        static ShopCategory Sell(string section, ShopPurchasable product) => new()
        {
            category = section,
            shopPackages =
                [new() { category = section, purchasables = [product with { billing = new(HardCurrencyShopItem.Currency, 1) }] }],
        };
    }

    public void Dispose() => game.Dispose();

    void Price() => backend.Answer("store/products",
        """[{"productId": "hour", "price": 1}, {"productId": "vip", "price": 2}, {"productId": "gems", "price": 3}]""");

    void Open(string popup)
    {
        game.Enqueue(popup switch
        {
            PopupNames.MultiOffer => new OpenMultiOfferPopupDeeplinkAction(),
            PopupNames.Subscription => new StartSubscriptionPurchaseAction(null, isRenewal: false),
            _ => new OfferItemClickedAction(game.Game.Resolve<ShopService>().shopConfig.GetShopItem("gems")!),
        });
        game.Test.PlayUntil(() => game.Popups.IsVisible(popup)).Play(1);
    }

    void Tap(string popup, string price) => game.Test.TapAt(game.Test.Stage.Scenes[popup]!.Canvas.All<Label>()
        .Single(label => label.Text == price).Object.WorldBounds.Center).Play(1);

    void Buy(string popup) =>
        Tap(popup, popup switch { PopupNames.MultiOffer => "1 toy dollar", PopupNames.Subscription => "2 toy dollars", _ => "3 toy dollars" });

    IEnumerable<string> Told => game.Test.Stage.Scenes[PopupNames.Shop]!.Canvas.All<Label>().Select(label => label.Text);

    public static readonly MatrixTheoryData<string, string> Ends = new(
        [PopupNames.Shop, PopupNames.MultiOffer, PopupNames.Subscription], ["bought", "cancelled", "declined", "rejected", "late"]);

    [Theory, MemberData(nameof(Ends))]
    public void However_a_purchase_ends_its_popup_ends_with_it_and_another_one_stays(string popup, string end)
    {
        Price();
        var other = popup == PopupNames.MultiOffer ? PopupNames.Subscription : PopupNames.MultiOffer;
        Open(other);
        Open(popup);
        Buy(popup);
        game.Test.Tap(end switch { "cancelled" => "store.cancel", "declined" => "store.fail", _ => "store.buy" }).Play(1);
        if (end == "bought") backend.Answer("store/purchase", """{"state": "accepted"}""");
        if (end == "rejected") backend.Answer("store/purchase", """{"state": "rejected"}""");
        game.Test.Play(end == "late" ? 16 : 1);
        if (end == "bought" && popup == PopupNames.MultiOffer)
        {
            // The player has the goods, even if they don't take effect at once.
            backend.Fail("v3/consume", status: 400);
            game.Test.Play(1);
            Assert.True(game.Popups.IsVisible(popup));
        }
        game.Test.Play(25);
        var hasFailed = end is "declined" or "rejected";
        Assert.Equal((hasFailed, true), (game.Popups.IsVisible(PopupNames.Shop), game.Popups.IsVisible(other)));
        if (hasFailed)
        {
            Assert.Contains("That didn’t work", Told);
            game.Test.Tap("shopPopup.error.button").Play(1);
        }
        Assert.False(game.Popups.IsVisible(popup));
        // The other one isn't busy.
        game.Test.Tap("Close").Play(1);
        Assert.False(game.Popups.IsAnyVisible);
    }

    [Theory]
    [InlineData(PopupNames.Shop), InlineData(PopupNames.MultiOffer), InlineData(PopupNames.Subscription)]
    public void Whoever_has_left_the_popup_gets_what_is_paid_for_and_is_not_disturbed(string popup)
    {
        var bought = 0;
        game.App.AddListener<HardCurrencyValidationSuccessAction>((_, _) => bought++);
        Price();
        foreach (var isPaid in new[] { false, true })
        {
            Open(popup);
            Buy(popup);
            if (isPaid) game.Test.Tap("store.buy").Play(1);
            game.Popups.CloseAll();
            game.Test.Play(1);
        }
        backend.Answer("store/purchase", """{"state": "accepted"}""");
        game.Test.Play(1);
        if (popup == PopupNames.MultiOffer) backend.Answer("v3/consume", """[{"state": "accepted"}]""");
        game.Test.Play(8);
        Assert.Equal((1, false), (bought, game.Popups.IsAnyVisible));
    }

    [Fact]
    public void A_store_that_refuses_at_once_is_asked_only_once()
    {
        var refusals = 0;
        game.App.AddListener<HardCurrencyPurchaseErrorAction>((_, _) => refusals++);
        backend.Fail("store/products");
        game.Test.Play(1);
        Open(PopupNames.Subscription);
        Tap(PopupNames.Subscription, "No price");
        Assert.Contains("That didn’t work", Told);
        Assert.False(game.Popups.IsVisible(PopupNames.Subscription));
        Assert.Equal(1, refusals);
    }

    [Fact]
    public void A_popup_that_asks_about_a_renewal_remembers_that_whatever_else_wants_to_open()
    {
        SubscriptionPopupClosedAction? end = null;
        game.App.AddListener<SubscriptionPopupClosedAction>((action, _) => end = action);
        Price();
        game.Enqueue(new StartSubscriptionPurchaseAction("week", isRenewal: true));
        game.Test.Play(1);
        game.Enqueue(new StartSubscriptionPurchaseAction("week", isRenewal: false));
        game.Test.Tap("Close").Play(1);
        Assert.Equal(new(subscriptionPurchased: false, isAutoRenewal: true), end);
    }

    [Fact]
    public void Whoever_has_bought_a_subscription_waits_for_the_document_only_once()
    {
        Price();
        Open(PopupNames.Subscription);
        Buy(PopupNames.Subscription);
        game.Test.Tap("store.buy").Play(1);
        backend.Answer("store/purchase", """{"state": "accepted"}""");
        game.Test.Play(6);
        Assert.True(game.Popups.IsVisible(PopupNames.Subscription));
        backend.Answer("subscriptionsInfo", """
            {"data": {"me": {"subscriptionsInfo": {"userSubscription": {"subscriptionId": "week", "expireTsInSec": 9999999999}}}, "configuration": {}}}
            """);
        game.Test.Play(0.5);
        Assert.False(game.Popups.IsAnyVisible);
    }

    [Fact]
    public void A_subscription_is_not_sold_again_while_the_document_with_it_is_late()
    {
        Price();
        game.Open(SceneNames.Shop).Test.Play(2);
        Tap(SceneNames.Shop, "2 toy dollars");
        Buy(PopupNames.Subscription);
        game.Test.Tap("store.buy").Play(1);
        backend.Answer("store/purchase", """{"state": "accepted"}""");
        game.Test.Play(25);
        Assert.False(game.Popups.IsAnyVisible);
        Tap(SceneNames.Shop, "2 toy dollars");
        // They can still read what it brings.
        var texts = game.Test.Stage.Scenes[PopupNames.Subscription]!.Canvas.All<Label>(inactiveToo: false).Select(label => label.Text);
        Assert.Contains("VIP", texts);
        Assert.DoesNotContain("2 toy dollars", texts);
    }

    [Theory]
    [InlineData("accepted", "The clock is running. Go and play!"), InlineData("rejected", "You’ll find it under your items.")]
    public void What_the_shop_says_about_a_purchase_stays_true_whatever_the_player_looks_at_next(string state, string text)
    {
        Price();
        game.Open(SceneNames.Shop).Test.Play(2);
        Tap(SceneNames.Shop, "1 toy dollar");
        game.Test.Tap("store.buy").Play(1);
        backend.Answer("store/purchase", """{"state": "accepted"}""");
        game.Test.Play(1);
        backend.Answer("v3/consume", $$"""[{"state": "{{state}}"}]""");
        game.Test.Frame();
        // It could be bought only once.
        backend.Answer("{me {shop", """{"data": {"me": {"shop": []}}}""");
        game.Test.PlayUntil(() => game.Test.Stage.Scenes.Named("Toast") != null);
        game.Game.Resolve<LocalizationService>().Describe("tableunlock_100", 1);
        game.Test.Play(0.1);
        Assert.Equal(text, game.Test.Stage.Scenes.Named("Toast")!.Find<Label>()!.Text);
    }
}
