namespace GinRummy.Game.Tests;

/// <summary>What players see in the shop, whatever the server sells.</summary>
public sealed class ShelfTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;

    public ShelfTests() => game = GameStage.WithShop(bindings => bindings.Instance(backend));

    public void Dispose() => game.Dispose();

    SceneObject List => game.Test.Stage.Scenes[SceneNames.Shop]!.Canvas.Named("List")!;

    string[] Texts => TextsOf(List);

    static string[] TextsOf(SceneObject place) =>
        [.. place.All<Label>(inactiveToo: false).Select(label => label.Text).Where(text => text != "")];

    /// <summary>Opens a shop with these things, each in its section.</summary>
    void Sell(params (string Section, ShopPurchasable Product)[] things) => Sell(listed: true, things);

    /// <param name="listed">The catalogue lists the sections.</param>
    void Sell(bool listed, params (string Section, ShopPurchasable Product)[] things)
    {
        game.Game.Resolve<ShopService>().RequestStoreProducts([.. things.GroupBy(thing => thing.Section).Select(section => new ShopCategory
        {
            category = listed ? section.Key : "",
            shopPackages = [.. section.Select(thing => new ShopPackage
            {
                packageName = thing.Product.productId, category = section.Key, purchasables = [thing.Product],
            })],
        })]).Forget();
        game.Open(SceneNames.Shop).Test.Play(2);
    }

    static ShopPurchasable Product(string id, string good, params (string Name, string Value)[] look) => new()
    {
        productId = id, billing = new("gems", 20), shopGoods = [new(good, 1)],
        businessConfigs =
            [new("displayInShop", "true"), .. look.Select(entry => new ShopPurchasableBusinessConfig(entry.Name, entry.Value))],
    };

    [Theory]
    [InlineData(true), InlineData(false)]
    public void Every_subscription_on_offer_is_sold_under_its_name_and_for_as_long_as_it_lasts(bool isSectionListed)
    {
        game.Reword("shop.item.name.gold", "Gold rush");
        SellSubscriptions(ShopSection.Subscription, isSectionListed, ("silver", 30), ("gold", 30), ("bronze", 15));
        Assert.Equal(["30 days", "All VIP benefits", "Gold rush", "All VIP benefits", "15 days", "All VIP benefits"],
            Texts[2..].Where(text => !text.EndsWith(" 20")));
    }

    void SellSubscriptions(string section, bool listed, params (string Id, int Days)[] subscriptions)
    {
        game.Game.Resolve<SubscriptionService>().SetSubscriptionData(new()
        {
            availableSubscriptions = [.. subscriptions.Select(subscription => new SubscriptionInfoDTO
            {
                subscriptionId = subscription.Id, durationInDays = subscription.Days, isPurchasable = true,
                subscriptionPurchasable = new(subscription.Id + "_vip"), features = [new(SubscriptionFeature.ExtraMissions)],
            })],
        }, null);
        // They may bring no goods, and the catalogue may have them again for other places.
        Sell(listed, [.. new[] { section, "RENEWALS" }.SelectMany(part => subscriptions.Select(subscription =>
            (part, Product(subscription.Id + "_vip", "", ("displayInShop", "false")) with { shopGoods = [] })))]);
    }

    static ShopPurchasable ForMoney(ShopPurchasable product) => product with { billing = new(HardCurrencyShopItem.Currency, 1) };

    [Fact]
    public void Offers_can_be_for_home_alone_and_each_has_its_page_there()
    {
        game.Game.Resolve<StyleService>().SetStyles(new()
        {
            shop = new() { offerStyles = new() { offers = [new() { styleName = "cosy", home = "OfferPage" }] } },
        });
        Sell([.. new[] { "one", "two" }.Select(offer =>
            (ShopSection.Offer, ForMoney(Product(offer, "chips", ("displayInShop", "false"), ("style", "cosy")))))]);
        backend.Answer("store/products", """[{"productId": "one", "price": 1}, {"productId": "two", "price": 2}]""");
        game.Test.Frame();
        Assert.Equal([("1 toy dollar", "one"), ("2 toy dollars", "two")], game.Game.Resolve<OfferPages>().Find(game.Dispatcher.AppState)
            .Select(page => (page.Button, ((OfferItemClickedAction)page.Clicked).offerItem.externalId)));
        Assert.Empty(game.Game.Resolve<ShopService>().shopConfig.BestOffers);
    }

    [Fact]
    public void A_new_section_needs_no_more_than_its_name()
    {
        game.Reword("shop.sectionName.HATS", "Hats");
        game.Reword("shop.item.name.chips", "A hatful");
        Sell(("HATS", Product("hat", "chips", ("useName", "true"))));
        Assert.Equal(["Hats", "A hatful", "1", "<sprite=1> 20"], Texts);
        game.Enqueue(new PurchaseTopicAction(new(game.Game.Resolve<ShopService>().shopConfig.softCurrencyShopItems[0])));
        Assert.Equal(["A hatful", "<sprite=0>\u00A01", "<sprite=1> 20"], Asked());
        var inventory = UserInventory.From(new() { inventoryCategories = [new() { items = [new() { name = "ticket" }] }] });
        game.Assume(state => state with { inventory = inventory });
        game.Enqueue(new OutOfFundsAction(5, "") { currency = "ticket", sections = ["HATS"] });
        Assert.Equal("Hats", Asked()[^1]);

        string[] Asked()
        {
            game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.Shop)).Play(1);
            var texts = TextsOf(game.Test.Stage.Scenes[PopupNames.Shop]!.Canvas);
            game.Popups.CloseAll();
            return texts;
        }
    }

    [Fact]
    public void A_tile_shows_what_it_brings()
    {
        game.Game.Resolve<StyleService>().SetStyles(new()
        {
            shopTiles =
                [new() { name = "common", section = "FREE", goods = [new("chips", "ShopChips1.png"), new("gems", "ShopGems2.png")] }],
        });
        game.Game.Resolve<ActivityBonusService>().SetBonusData([new() { type = "common", rewards = [new("gems", 5)] }]);
        var pictures = Array.ConvertAll(["Reward_Chips", "ShopGems2"], game.Test.Stage.Pictures.Get);
        Sell((ShopSection.SoftCurrency, Product("handful", "chips", ("amountIconUrl", "Lost.png"))));
        Assert.Equal(pictures, List.All<ShopTile>(inactiveToo: false).Select(tile => tile.Picture.Picture));
        // The picture beside the amount is missing, and the thing itself stands in for it.
        Assert.Equal(pictures[0], List.Named("Amount icon")!.Get<Image>()!.Picture);
    }

    [Fact]
    public void Whoever_waits_in_the_shop_for_a_present_can_take_it_as_soon_as_it_is_there()
    {
        string[] types = ["common", ActivityBonusTypes.Subscription];
        game.Game.Resolve<StyleService>().SetStyles(
            new() { shopTiles = [.. types.Select(type => new ShopItemStyle { name = type, section = "FREE" })] });
        game.Game.Resolve<ActivityBonusService>().SetBonusData([.. types.Select(type => new ActivityBonus
        {
            type = type, rewards = [new("chips", 5)], interactable = type == "common",
            nextClaimingTs = game.Test.Time.GetUtcNow().ToUnixTimeSeconds() + 60,
        })]);
        Sell((ShopSection.SoftCurrency, Product("handful", "chips")));
        Assert.Equal(["5", "<sprite=16> 0:58", "5", "VIP only", "<sprite=16> 0:58"], Texts[^5..]);
        game.Test.Play(60);
        Assert.Equal(["5", "Take it", "5", "VIP only"], Texts[^4..]);
    }

    [Fact]
    public void Players_read_what_is_sold_and_how_many_in_a_section_without_a_name_too()
    {
        ShopPurchasableGoods[] goods =
            [new("box_rare_5", 1), new("ticket_4_xp$", 5), new("hat", 3), new("box_common_xp3", 2), new("xp_boost_xp$", 10)];
        Sell([(ShopSection.Offer, Product("offer", "") with { shopGoods = [.. goods] }),
            .. goods.Select(good => ("HATS", Product(good.itemName, "") with { shopGoods = [good] }))]);
        string[] names = ["Rare box", "Riverboat ticket ×5", "3", "Common box ×2", "10"];
        Assert.Equal(names, Texts[0].Replace('\u00A0', ' ').Split("   ").Select(name => name[(name.IndexOf('>') + 2)..]));
        Assert.EndsWith(TextSpriteTypes.XpBooster.Write() + "\u00A010", Texts[0]);
        Assert.Equal(names, Texts[1..].Where(text => !text.EndsWith(" 20")));
    }

    [Fact]
    public void Players_read_what_comes_day_by_day_and_what_comes_at_once()
    {
        game.Game.Resolve<ShopService>().DailyPresents =
            [new() { itemNameToEnableFeature = "gem_week", collectableItemsPerDay = [new("gems", 20), new("gems", 60)] }];
        Sell((ShopSection.Offer, Product("offer", "") with { shopGoods = [new("gem_week", 1), new("chips", 5000)] }));
        Assert.Equal("<sprite=1> 20 · 60   <sprite=0> 5,000", Texts[0].Replace('\u00A0', ' '));
    }

    [Fact]
    public void The_first_heading_leads_to_an_explanation_even_below_an_offer()
    {
        Sell((ShopSection.Offer, Product("offer", "chips")), (ShopSection.SoftCurrency, Product("handful", "chips")));
        Assert.True(List.All<ShopHeaderRow>().Single().Object.Named("Info")!.Active);
    }

    [Fact]
    public void However_many_offers_there_are_each_can_be_bought()
    {
        var numbers = Enumerable.Range(1, 6).ToArray();
        Sell([.. numbers.Select(number => (ShopSection.Offer, ForMoney(Product($"{number}", "chips"))))]);
        var prices = numbers.Select(number => $$"""{"productId": "{{number}}", "price": {{number}}}""");
        backend.Answer("store/products", $"[{string.Join(',', prices)}]");
        game.Enqueue(new OpenMultiOfferPopupDeeplinkAction());
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.MultiOffer)).Play(1);
        var canvas = game.Test.Stage.Scenes[PopupNames.MultiOffer]!.Canvas;
        var middle = canvas.WorldBounds.Center;
        for (var i = 0; i < 2; i++) game.Test.Drag(middle, middle + new System.Numerics.Vector2(0, 400)).Play(1);
        var price = canvas.All<Label>().Single(label => label.Text == "6 toy dollars").Object.WorldBounds.Center;
        ShopHardCurrencyPurchaseAction? bought = null;
        game.App.AddListener<ShopHardCurrencyPurchaseAction>((action, _) => bought = action);
        game.Test.TapAt(price).Play(0.1);
        Assert.Equal("6", bought?.shopItem.externalId);
    }

    [Fact]
    public void Players_who_want_a_subscription_are_led_to_where_there_are_some_and_read_what_each_one_brings()
    {
        string? section = null;
        game.App.AddListener<RequestShopWithSectionAction>((action, _) => section = action.focusedSection);
        SellSubscriptions("CLUB", listed: true, ("silver", 7), ("gold", 30));
        Assert.Equal((true, true), Read(null));
        game.Test.Tap("subscription.choose").Play(1);
        Assert.Equal("CLUB", section);
        Assert.Equal((true, false), Read("gold"));

        (bool Missions, bool Boosters) Read(string? subscription)
        {
            game.Enqueue(new StartSubscriptionPurchaseAction(subscription, isRenewal: false));
            game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.Subscription)).Play(1);
            var texts = TextsOf(game.Test.Stage.Scenes[PopupNames.Subscription]!.Canvas);
            return (texts.Contains("More missions"), texts.Contains("Free XP boosters"));
        }
    }
}
