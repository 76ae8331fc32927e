namespace GinRummy.Game.Tests;

public sealed class PurchasePopupTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;

    public PurchasePopupTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            bindings.Single<ActivityBonusService>();
            bindings.Instance(backend);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
    }

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_link_from_outside_only_offers_what_a_link_in_a_message_buys()
    {
        Sell();
        // A link that doesn't name an offer buys nothing.
        Follow(Buy, isFromOutside: false);
        Follow(Buy + "&name=handful");
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.Shop)).Play(0.1);
        // Nor does a tap that comes before the price can be read.
        Tap("30");
        Assert.True(game.Popups.IsVisible(PopupNames.Shop));
        Assert.Empty(Bought);

        game.Popups.CloseAll();
        Follow(Buy + "&name=handful", isFromOutside: false);
        game.Test.Play(1);
        Assert.True(game.Popups.IsVisible(PopupNames.Shop));
        Assert.Contains("chips_2", Assert.Single(Bought));
    }

    [Fact]
    public void The_button_buys_what_it_shows_and_a_link_that_comes_meanwhile_is_followed_afterwards()
    {
        Sell();
        game.Enqueue(new ShopPurchaseRequestedAction(game.Game.Resolve<ShopService>().shopConfig.softCurrencyShopItems[0]));
        game.Test.Play(1);
        Follow(Buy + "&name=handful", isFromOutside: false);
        game.Test.Play(1);
        Tap("20");
        Assert.Contains("chips_1", Assert.Single(Bought));
        backend.Answer("v4/purchase", Accepted);
        game.Test.Play(8);
        Assert.Null(game.Dispatcher.AppState.chosenShopItem);
        // Whoever has bought something outside the shop reads what it was.
        Assert.Contains("2,500 chips", Texts);
        game.Test.Tap("shopPopup.bought.button").Play(8);
        // By now, the player is asked again before they pay.
        Assert.Single(Bought);
        Tap("30");
        Assert.Contains("chips_2", Bought[^1]);
    }

    [Fact]
    public void Whoever_asks_again_for_what_is_on_its_way_need_not_pay_once_it_is_there()
    {
        Sell();
        Ask();
        Tap("20");
        game.Test.Play(15);
        Assert.False(game.Popups.IsVisible(PopupNames.Shop));
        Ask();
        backend.Answer("v4/purchase", Accepted);
        game.Test.Play(8);
        Assert.False(game.Popups.IsVisible(PopupNames.Shop));

        void Ask()
        {
            game.Enqueue(new ShopPurchaseRequestedAction(game.Game.Resolve<ShopService>().shopConfig.softCurrencyShopItems[0]));
            game.Test.Play(1);
            Assert.Contains(Shown, text => text.EndsWith("20"));
        }
    }

    [Fact]
    public void Whoever_has_bought_missing_chips_can_pay_with_them_even_if_the_news_of_the_balance_is_lost()
    {
        Sell();
        long chips = 0;
        game.App.AddListener<RequestHelpAction>((_, state) => chips = state.softCurrencyBalance);
        game.Enqueue(new OutOfFundsAction(2000, "table", new RequestHelpAction(HelpSection.ShopError)));
        game.Test.Play(1);
        Tap("20");
        backend.Answer("v4/purchase", Accepted);
        game.Test.Play(8);
        backend.Answer("{me {inventory", """{"data": {"me": {"inventory": {"currencies": {"chips": 2500, "gems": 10}}}}}""");
        game.Test.Play(1);
        Assert.Equal(2500, chips);
    }

    [Fact]
    public void The_popup_closes_by_itself_once_the_player_has_bought_the_missing_chips()
    {
        Sell();
        game.Enqueue(new OutOfFundsAction(2000, "ClubsCreate"));
        game.Test.Play(1);
        Tap("20");
        backend.Answer("v4/purchase", Accepted);
        game.Test.Play(8);
        Assert.False(game.Popups.IsAnyVisible);
    }

    [Fact]
    public void News_waits_until_those_who_have_bought_something_are_where_they_want_to_go()
    {
        Sell();
        game.Enqueue(new OutOfFundsAction(100, "table", new RequestShopWithSectionAction("")));
        game.Test.Play(1);
        Tap("20");
        game.Enqueue(new HardCurrencyPurchaseErrorAction("An old one", PurchaseErrorSource.ServerError) { productId = "gems_1" });
        game.Assume(state => state with { softCurrencyBalance = 100 });
        backend.Answer("v4/purchase", Accepted);
        game.Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Shop).Play(3);
        Assert.Contains("This can’t be bought right now. Try again in a moment.", Shown);
    }

    [Fact]
    public void All_chips_can_be_seen_even_if_there_is_other_news()
    {
        Sell();
        string? section = null;
        game.App.AddListener<RequestShopWithSectionAction>((action, _) => section = action.focusedSection);
        game.Enqueue(new OutOfFundsAction(100, "table"));
        game.Enqueue(new HardCurrencyPurchaseErrorAction("An old one", PurchaseErrorSource.ServerError) { productId = "gems_1" });
        game.Test.Play(1).Tap("shopPopup.all.SHOP_CHIPS").Play(3);
        Assert.Equal((SceneNames.Shop, ShopSection.SoftCurrency), (game.Scenes.currentSceneName, section));
    }

    const string Accepted = """[{"state": "accepted", "goodsUpdates": []}]""";

    const string Buy = "com.velloran.cardgame://?action=purchase&section=SHOP_CHIPS";

    IEnumerable<string> Texts => game.Test.Stage.Scenes[PopupNames.Shop]!.Canvas.All<Label>().Select(label => label.Text);

    string[] Bought => [.. backend.Requests.Where(request => request.Contains("shop/v4/purchase"))];

    void Follow(string link, bool isFromOutside = true) => game.Game.Resolve<DeeplinkDispatcher>().DispatchDeeplink(link, isFromOutside);

    void Tap(string price) => game.Test.TapAt(game.Test.Stage.Scenes[PopupNames.Shop]!.Canvas.All<Label>()
        .Single(label => label.Text.EndsWith(price)).Object.WorldBounds.Center).Play(1);

    /// <summary>Two packages of chips.</summary>
    void Offer() => game.Game.Resolve<ShopService>().RequestStoreProducts(
    [
        new()
        {
            shopPackages =
            [
                new()
                {
                    category = ShopSection.SoftCurrency,
                    purchasables =
                    [
                        new() { productId = "chips_1", billing = new("gems", 20), shopGoods = [new("chips", 2500)],
                            businessConfigs = [new("displayInShop", "true")] },
                        new() { productId = "chips_2", billing = new("gems", 30), shopGoods = [new("chips", 5000)],
                            businessConfigs = [new("name", "handful")] },
                    ],
                },
            ],
        },
    ]).Forget();

    /// <summary>Offers the chips to a player who has the gems for one package.</summary>
    void Sell()
    {
        Offer();
        game.Open(SceneNames.Home).Test.Play(0.5);
        game.Assume(state => state with { hardCurrencyBalance = 30 });
        game.Game.Resolve<DeeplinkDispatcher>().Initialize();
    }

    [Fact]
    public void However_much_there_is_in_an_offer_it_can_be_read_and_its_price_stays_in_sight()
    {
        game.Open(SceneNames.Home).Test.Play(0.5);
        game.Assume(state => state with { hardCurrencyBalance = 30 });
        game.Enqueue(new PurchaseTopicAction(new(new SoftCurrencyShopItem
        {
            externalId = "all", name = "starter", shopSection = ShopSection.Offer, price = 20,
            shopGoods = [.. Enumerable.Repeat(new ShopPurchasableGoods("pack_traveller_lucky", 3), 30)],
        })));
        game.Test.Play(1);
        var canvas = game.Test.Stage.Scenes[PopupNames.Shop]!.Canvas;
        var (panel, list) = (canvas.Named("Panel")!.WorldBounds, canvas.All<ScrollView>().Single());
        Assert.InRange(panel.Height, 300, canvas.Height);
        Assert.Distinct(list.Object.All<Label>().Select(label => label.Object.WorldBounds.Top));
        var before = list.Offset;
        game.Test.Drag(list.Object.WorldBounds.Center, list.Object.WorldBounds.Center + new System.Numerics.Vector2(0, 200)).Play(1);
        Assert.True(list.Offset > before);
        Tap("20");
        Assert.Contains("all", Assert.Single(Bought));
    }

    [Fact]
    public void A_question_keeps_its_words_whatever_the_shop_behind_it_shows()
    {
        var texts = game.Game.Resolve<LocalizationService>();
        game.Open(SceneNames.Home).Test.Play(0.5);
        game.Assume(state => state with { hardCurrencyBalance = 30 });
        game.Enqueue(new ShopPurchaseRequestedAction(
            new SoftCurrencyShopItem
            {
                externalId = "xp", shopSection = ShopSection.Boosters, shopGoods = [new("xp_boost", 3)], price = 20,
            }));
        game.Test.Play(1);
        texts.Describe(new SoftCurrencyShopItem { shopGoods = [new("trophy_boost", 5)] });
        game.Test.Play(0.1);
        Assert.Contains("Each doubles the XP of one match.",
            game.Test.Stage.Scenes[PopupNames.Shop]!.Canvas.All<Label>().Select(label => label.Text));
    }

    [Theory]
    [InlineData(CurrencyType.Gems, "Not enough gems", "You need 20 more to challenge a friend.", "See all gems")]
    [InlineData(CurrencyType.Chips, "Not enough chips", "You need 40 more to challenge a friend.", "See all chips")]
    public void Players_who_cannot_pay_read_what_they_are_short_of_and_where_to_get_it(string currency, string title,
        string body, string way)
    {
        game.Open(SceneNames.Home).Test.Play(0.5);
        game.Assume(state => state with { hardCurrencyBalance = 30, softCurrencyBalance = 10 });
        game.Enqueue(new OutOfFundsAction(50, "challenge") { currency = currency });
        game.Test.Play(1);
        var shown = game.Test.Stage.Scenes[PopupNames.Shop]!.Canvas.All<Label>().Select(label => label.Text).ToArray();
        Assert.Equal([title, body, way], shown.Where(text => text != ""));
    }

    string[] Shown =>
        [.. game.Test.Stage.Scenes[PopupNames.Shop]!.Canvas.All<Label>().Select(label => label.Text).Where(text => text != "")];

    [Theory]
    [InlineData(false, "shopPopup.note.SHOP_CHIPS", "{shopPopup.generic.amount} for {shopPopup.generic.price.value}", "2,500 for 20")]
    [InlineData(false, "shop.item", "{shop.item.amount} {shop.item.name} for {shopPopup.generic.price.value}", "2,500 chips for 20")]
    [InlineData(true, "outOfFunds.body", "{outOfFunds.popup.content.item.amount} for {outOfFunds.popup.price.value} {outOfFunds.popup.price.currency}",
        "2,500 for 20 gems")]
    [InlineData(true, "outOfFunds.popup.row.item", "{outOfFunds.popup.content.item.name}", "<sprite=0>\u00A0chips")]
    public void A_new_text_from_the_server_can_say_more_about_what_is_sold_than_the_old_one(
        bool lacksChips, string key, string text, string expected)
    {
        Sell();
        game.Reword(key, text);
        game.Enqueue(lacksChips ? new OutOfFundsAction(100, "table")
            : new ShopPurchaseRequestedAction(game.Game.Resolve<ShopService>().shopConfig.softCurrencyShopItems[0]));
        game.Test.Play(1);
        Assert.Contains(expected, Shown);
    }

    [Fact]
    public void Whatever_comes_at_the_same_moment_is_read_one_after_the_other()
    {
        Sell();
        game.Enqueue(new OutOfFundsAction(100, "table"));
        game.Enqueue(new HardCurrencyPurchaseErrorAction("An old one", PurchaseErrorSource.ServerError) { productId = "gems_1" });
        game.Test.Play(1);
        Assert.Contains("You need 100 more for this table.", Shown);
        // While chips are being bought, this has nothing to do with them.
        Tap("20");
        game.Enqueue(new HardCurrencyPurchaseErrorAction("Another one", PurchaseErrorSource.ServerError) { productId = "gems_2" });
        game.Test.Play(1);
        Assert.Contains("You need 100 more for this table.", Shown);
        backend.Answer("v4/purchase", """[{"state": "broke", "goodsUpdates": []}]""");
        game.Test.Play(1);
        Assert.Contains("This can’t be bought right now. Nothing was charged.", Shown);
        for (var i = 0; i < 2; i++)
        {
            game.Test.Tap("Close").Play(1);
            Assert.Contains("This can’t be bought right now. Try again in a moment.", Shown);
        }
        game.Test.Tap("Close").Play(1);
        Assert.False(game.Popups.IsVisible(PopupNames.Shop));
    }
}
