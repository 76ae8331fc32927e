using System.Net;
using System.Net.Http.Json;
using System.Text.Json.Nodes;
using Microsoft.Extensions.Time.Testing;

namespace GinRummy.Server.Tests;

public sealed class ShopTests
{
    /// <summary>A Monday.</summary>
    readonly FakeTimeProvider time = new(new DateTimeOffset(2026, 1, 12, 12, 0, 0, TimeSpan.Zero));

    [Fact]
    public async Task Products_are_bought_together_or_not_at_all()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        Assert.Equal("accepted", await Buy(marta, "xp_boost_3", "trophy_boost_3"));
        Assert.Equal((20, 6, 6), (await Has(marta, "gems"), await Has(marta, "xp_boost"), await Has(marta, "trophy_boost")));

        // Too expensive in total, or something that isn't sold for gems.
        foreach (var products in new string[][] { ["xp_boost_3", "trophy_boost_3"], ["xp_boost_3", "nonsense"], ["gems_1"],
            ["xp_boost_3", "gems_1"] })
            Assert.NotEqual("accepted", await Buy(marta, products));
        Assert.Equal((20, 6, 6), (await Has(marta, "gems"), await Has(marta, "xp_boost"), await Has(marta, "trophy_boost")));
        Assert.Equal("accepted", await Buy(marta, "chips_1"));
        Assert.Equal((0, 7500), (await Has(marta, "gems"), await marta.Chips()));
    }

    [Fact]
    public async Task What_a_player_has_for_good_is_not_sold_again_wherever_it_came_from()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        test.Backstage.SetBalance("gems", 1000);
        test.Backstage.SetBalance("cardback_gold", 1);
        Assert.Equal("not_available", await Buy(marta, "cardback_gold"));
        // The bundle that contains it isn't sold either.
        Assert.DoesNotContain("offer_starter", (await marta.Ask("{me {shop {shopPackages {packageName}}}}")).ToJsonString());
        Assert.Equal("accepted", await Buy(marta, "cardback_onyx", "xp_boost_3"));
        Assert.Equal(1000 - 120 - 15, await Has(marta, "gems"));
    }

    [Fact]
    public async Task Tables_can_be_bought_before_the_players_level_opens_them_and_then_tickets_for_them()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        Assert.Equal("table_4 table_5 table_6 table_7 table_8", await ForSale());
        Assert.NotEqual("accepted", await Buy(marta, "table_4", "table_5"));
        test.Backstage.SetBalance("gems", 175);
        Assert.Equal("not_available", await Buy(marta, "ticket_4"));
        Assert.Equal("accepted", await Buy(marta, "table_4", "table_5"));
        Assert.Equal("accepted", await Buy(marta, "ticket_4"));
        Assert.Equal((0, "table_6 table_7 table_8"), (await Has(marta, "gems"), await ForSale()));
        // A client that hasn't heard of the new level yet may still want to buy what it has opened.
        test.Backstage.SetBalance("gems", 300);
        test.World.Transact(() => test.World.Players.Find("1")!.Level = 17);
        Assert.Equal(("not_available", 300), (await Buy(marta, "table_6"), await Has(marta, "gems")));
        Assert.Equal(["xp:reward:table:4", "xp:reward:table:5"], await marta.Get<string[]>("{me {inbox {messageId}}}"));

        async Task<string> ForSale() => string.Join(' ',
            from table in await marta.Get<JsonArray>(
                "{me {tablesSelection {tables {lockState xpTableUnlockShopPurchasable {productId shopGoods {additionalProperties {name} itemName}}}}}}")
            where (string?)table!["lockState"] == "LOCKED"
            select (string?)table["xpTableUnlockShopPurchasable"]!["productId"]);
    }

    [Fact]
    public async Task The_key_to_all_tables_is_sold_as_long_as_it_saves_gems()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        test.Backstage.SetBalance("gems", 5000);
        // Only the last table is closed, and it costs less.
        test.World.Transact(() => test.World.Players.Find("1")!.Level = 30);
        Assert.Equal("not_available", await Buy(marta, "all_tables"));
        test.World.Transact(() => test.World.Players.Find("1")!.Level = 10);
        Assert.Equal("accepted", await Buy(marta, "all_tables"));
        Assert.Equal(1, await Has(marta, "tableunlock_100"));
    }

    [Fact]
    public async Task A_payment_counts_once_and_for_one_player()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        using var paul = await test.SignIn("paul");
        Assert.Equal("""[{"productId":"gems_1","title":"70 gems","price":1}]""",
            (await Call(marta, "/store/products", new[] { "gems_1", "chips_1", "x" })).ToJsonString());
        for (var i = 0; i < 3; i++) Assert.Equal("accepted", await Pay(marta, "gems_1", "payment"));
        Assert.Equal("rejected", await Pay(paul, "gems_1", "payment"));
        Assert.Equal("rejected", await Pay(paul, "chips_1", "other"));
        Assert.Equal((120, 50), (await Has(marta, "gems"), await Has(paul, "gems")));

        // Nobody fills the disk with what is kept for good.
        await marta.Post("/store/purchase", new { productId = "gems_1", transactionId = "long", payment_source = new string('x', 50_000) });
        Assert.Equal(100, test.World.Transact(() => test.World.Records.Find<Receipt>("long")!.Source!.Length));
    }

    [Fact]
    public async Task After_hundreds_of_payments_in_a_day_the_next_ones_are_booked_the_day_after()
    {
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(30) });
        using var marta = await test.SignIn("marta");
        for (var i = 0; i < 500; i++) Assert.Equal("accepted", await Pay(marta, "gems_1", $"{i}"));
        for (var i = 0; i < 2; i++)
            Assert.Equal(HttpStatusCode.TooManyRequests,
                (await marta.Post("/store/purchase", new { productId = "gems_1", transactionId = "late" })).StatusCode);
        // A client that hasn't heard the answer asks again.
        Assert.Equal("accepted", await Pay(marta, "gems_1", "0"));
        Assert.Equal(50 + 500 * 70, await Has(marta, "gems"));
        time.Sleep(days: 1);
        Assert.Equal("accepted", await Pay(marta, "gems_1", "late"));
        Assert.Equal(50 + 501 * 70, await Has(marta, "gems"));
    }

    [Fact]
    public async Task Offers_come_and_go_and_can_be_bought_as_often_as_they_say()
    {
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(30) });
        using var marta = await test.SignIn("marta");
        Assert.Equal(("offer_starter offer_boost", ""), (await Offers(), await News()));
        await Pay(marta, "offer_starter", "payment");
        Assert.Equal("offer_boost", await Offers());
        // Players who have paid get it, whatever the shop says by now.
        Assert.Equal("accepted", await Pay(marta, "offer_starter", "second payment"));

        time.Sleep(days: 4);
        Assert.Equal("offer_weekend", await Offers());
        Assert.Equal("shop:packages:new:offer_weekend", await News());
        await Pay(marta, "offer_weekend", "third payment");
        Assert.Equal(("", ""), (await Offers(), await News()));
        time.Sleep(days: 7);
        Assert.Equal("offer_weekend", await Offers());
        time.Sleep(days: 2.5);
        Assert.Equal("offer_boost", await Offers());
        test.World.Transact(() => test.World.Settings.Shop.Products.First(offer => offer.Id == "offer_boost").Goods.Clear());
        Assert.Equal("", await Offers());
        // Boosters that take effect at once are of no use before they are open.
        time.Sleep(days: 1);
        test.Backstage.SetBalance("gems", 50);
        Assert.Equal("not_available", await Buy(marta, "golden_hour"));
        test.World.Transact(() => test.World.Players.Find("1")!.Level = 2);
        Assert.Equal("accepted", await Buy(marta, "golden_hour"));

        async Task<string> News() => string.Join(' ',
            from message in await marta.Get<JsonArray>("{me {inbox {type messageId}}}")
            where (string)message!["type"]! == "shop:packages:new" && ((string)message["messageId"]!).Contains(":offer_", StringComparison.Ordinal)
            select (string)message["messageId"]!);

        async Task<string> Offers() => string.Join(' ',
            from package in (await marta.Get<JsonArray>(
                "{me {shop {category shopPackages {packageName endTs}}}}"))[1]!["shopPackages"]!.AsArray()
            let name = (string)package!["packageName"]!
            // A week of presents is always on sale.
            where !name.EndsWith("_week", StringComparison.Ordinal)
            select name);
    }

    [Fact]
    public void Packages_say_how_much_more_they_bring_than_the_smallest_ones()
    {
        using var world = new World(new());
        FamiliarNumbers.Set(world.Settings);
        var sections = world.Settings.Shop.Sections;
        sections.Clear();
        sections["ALL"] =
        [
            Sell(1, Product.RealMoney, ("gems", 100)), Sell(3, Product.RealMoney, ("gems", 450)), Sell(20, "gems", ("chips", 2000)),
            Sell(2, Product.RealMoney, ("gems", 200), ("chips", 5000)), Sell(8, "gems", ("ticket_3", 1)), Sell(5, "chips", ("xp_boost", 1)),
            Sell(0, "gems", ("chips", 1)),
            Sell(200, "gems", ("cardback_koi", 1)), Sell(100, "gems", ("cardback_koi", 1)) with { Sale = new(7, 3, 1) },
        ];
        Assert.Equal([0, 50, 0, 25, 25, 0, 0, 0, 100], sections["ALL"].Select(world.Shop.PercentFree));

        static Product Sell(decimal price, string currency, params (string Name, long Amount)[] goods) =>
            new("", price, goods.ToDictionary(), [], currency);
    }

    /// <summary>Players who lack something are offered the first of the smallest packages that bring enough.</summary>
    [Fact]
    public void No_package_costs_as_much_as_a_later_one_that_brings_as_much()
    {
        using var world = new World(new());
        foreach (var packages in new[] { "SHOP_CHIPS", "SHOP_GEMS" }.Select(name => world.Settings.Shop.Sections[name]))
            foreach (var (i, package) in packages.Index())
                Assert.DoesNotContain(packages[(i + 1)..],
                    other => other.Price <= package.Price && other.Goods.Single().Value >= package.Goods.Single().Value);
    }

    [Fact]
    public void A_deal_takes_the_place_of_what_costs_more_until_it_is_bought()
    {
        using var world = new World(new());
        var player = world.Players.Add("marta", world.Players.NewGuest());
        var chips = new Product("usual", 30, new() { ["chips"] = 1000 }, []);
        Product[] section =
        [
            chips with { Id = "deal", Price = 20, Limit = 1 }, chips, chips with { Id = "more", Goods = new() { ["chips"] = 2000 } },
            chips with { Id = "dollars", Price = 1, Currency = Product.RealMoney },
        ];
        Assert.Equal("deal more dollars", OnSale());
        player.Bought["deal"] = 1;
        Assert.Equal("usual more dollars", OnSale());

        string OnSale() => string.Join(' ', world.Shop.OnSale(player, section).Select(product => product.Id));
    }

    [Fact]
    public async Task Home_has_one_page_for_all_offers_from_the_first_second_of_the_weekend()
    {
        var friday = new FakeTimeProvider(new DateTimeOffset(2026, 1, 16, 23, 59, 30, TimeSpan.FromHours(9)).ToUniversalTime());
        friday.SetLocalTimeZone(TimeZoneInfo.CreateCustomTimeZone("Tokyo", TimeSpan.FromHours(9), null, null));
        await using var test = await TestServer.Start(new() { Time = friday });
        using var marta = await test.SignIn("marta");
        friday.Advance(TimeSpan.FromSeconds(31));
        await marta.Ask("{me {inbox {type}}}");
        Assert.True((bool)test.Backstage.Configuration["special_offer_styles"]!["home"]!["showSpecialDealCarouselItem"]!);
    }

    [Theory]
    [InlineData(7)]
    [InlineData(20_468)]
    [InlineData(30_002)]
    public void A_sale_comes_every_week_whichever_of_its_first_days_is_named(int from)
    {
        const int Thursday = 20_461;
        Assert.Equal((Thursday, Thursday + 3), new Sale(Every: 7, Days: 3, from).At(Thursday + 4));
    }

    [Fact]
    public async Task A_subscription_runs_for_its_days_and_makes_boosters_free()
    {
        await using var test = await TestServer.Start(new() { Time = time, TokenLifetime = TimeSpan.FromDays(30) });
        using var marta = await test.SignIn("marta");
        Assert.Null(await Subscription());
        await Pay(marta, "vip_week", "payment");
        time.Sleep(days: 6);
        Assert.Equal("vip_7", await Subscription());
        // Paid twice, so it runs twice as long.
        await Pay(marta, "vip_week", "second payment");
        time.Sleep(days: 7);
        Assert.Equal("vip_7", await Subscription());
        time.Sleep(days: 1);
        Assert.Null(await Subscription());

        Task<string?> Subscription() => marta.Get<string?>("{me {subscriptionsInfo {userSubscription {subscriptionId}}}}");
    }

    [Fact]
    public async Task An_item_without_effect_is_not_used_up()
    {
        await using var test = await TestServer.Start();
        using var marta = await test.SignIn("marta");
        foreach (var goods in new object[][] { [], [new { name = "chips", amount = 1 }], [new { name = "chips", amount = -1 }],
            [new { name = "nonsense", amount = 1 }] })
            Assert.Equal("rejected", (string)(await Call(marta, "/shop/v3/consume", goods))[0]!["state"]!);
        Assert.Equal(5000, await marta.Chips());
    }

    static async Task<string> Buy(Client client, params string[] products)
    {
        var answer =
            (await Call(client, "/shop/v4/purchase", products.Select(productId => new { productId, consume = "False" }))).AsArray();
        Assert.Equal(products.Length, answer.Count);
        return answer.Select(entry => (string)entry!["state"]!).Distinct().Single();
    }

    static async Task<string> Pay(Client client, string productId, string transactionId) =>
        (string)(await Call(client, "/store/purchase", new { productId, transactionId }))["state"]!;

    static async Task<JsonNode> Call(Client client, string path, object body) =>
        (await (await client.Post(path, body)).EnsureSuccessStatusCode().Content.ReadFromJsonAsync<JsonNode>(TestServer.Cancel))!;

    static async Task<long> Has(Client client, string item) => (
        from items in await client.Get<JsonArray[]>("{me {inventory {inventoryCategories {items {name amount}}}}}")
        from entry in items
        where (string)entry!["name"]! == item
        select (long)entry!["amount"]!).Single();
}
