namespace GinRummy.Game.Tests;

public class CatalogueTests
{
    static ShopPurchasable Product(string id, string currency, float price, string goods, params (string, string?)[] settings) => new()
    {
        productId = id,
        billing = new(currency, price),
        shopGoods = [.. goods.Split(' ').Select(good => good.Split('='))
            .Select(good => new ShopPurchasableGoods(good[0], long.Parse(good[1])))],
        businessConfigs = [.. settings.Select(setting => new ShopPurchasableBusinessConfig(setting.Item1, setting.Item2))],
    };

    static ShopConfig Read(params ShopPurchasable[] products) => ShopConfig.Read(
        [new() { category = "A",
            shopPackages = [new() { packageName = "package", category = "SHOP_CHIPS", purchasables = [.. products] }] }],
        new Dictionary<string, string> { ["priced"] = "$1.99" });

    [Fact]
    public void Products_with_a_store_price_cost_real_money_and_so_do_those_that_say_so()
    {
        var config = Read(Product("priced", "gems", 5, "gems=1"), Product("unpriced", "MOBILE_CUR", 5, "gems=1"),
            Product("cheap", "gems", 49.9f, "chips=1"));
        Assert.Equal([("priced", "$1.99"), ("unpriced", null)],
            config.hardCurrencyShopItems.Select(item => (item.externalId, item.priceString)));
        var cheap = Assert.Single(config.softCurrencyShopItems);
        Assert.Equal(("49", "SHOP_CHIPS", "package"), (cheap.priceString, cheap.shopSection, cheap.packageName));
        Assert.Equal(["A"], config.shopSections);
    }

    [Fact]
    public void Nothing_is_not_for_sale() =>
        Assert.Empty(Read(new() { productId = "priced" }, new() { productId = "empty", billing = new("gems", 5) }).Items);

    [Fact]
    public void Whoever_looks_for_a_thing_finds_it_on_its_own_and_not_in_a_bundle()
    {
        var config = Read(Product("bundle", "gems", 60, "chips=5 xp_boost=5", ("displayInShop", "true")),
            Product("boosters", "gems", 15, "xp_boost=3", ("displayInShop", "true")));
        Assert.Equal("boosters", config.GetVisibleShopItem("xp_boost")?.externalId);
    }

    [Fact]
    public void Faulty_settings_of_a_product_are_tolerated_and_the_last_one_counts()
    {
        var item = Read(Product("a", "gems", 1, "chips=1",
            ("displayInShop", "1"), ("displayInShop", "TRUE"), ("promotionTag", "Best"), ("percentFree", "x"), ("freeAmount", "20"),
            ("autoConsumeItems", ",a,,b,"), ("unknown", null), ("name", null), ("useName", "True"), ("animation", "Star.png::gems"),
            ("animation", "chest"))).softCurrencyShopItems[0];
        Assert.Equal((true, "best", 0, 20), (item.displayInShop, item.promotionTag, item.percentFree, item.offerAmount));
        Assert.Equal(["a", "b"], item.autoConsumeItems);
        Assert.Equal((true, null), (item.useName, item.flight.animationIconUrl));
    }

    [Theory]
    [InlineData("gems::counter", "gems", "counter", null), InlineData("Box.png::home", null, "home", "Box.png"), InlineData("gems", null, null, null)]
    [InlineData(null, null, null, null)]
    public void Styles_say_what_flies_and_where_to(string? text, string? animation, string? target, string? icon) =>
        Assert.Equal(new(animation, target, icon), AnimationStyle.Parse(text));

    [Fact]
    public void What_players_have_run_out_of_looks_as_its_style_says()
    {
        var styles = new StyleService();
        styles.SetStyles(new()
        {
            outOfFundsPopup =
            [
                new() { name = "chips", mainImage = "Purse.png" },
                new() { name = "feast", shopGoods = [new("gems", 2), new("chips", 1), new("xp_boost", 2)] },
            ],
            styles = [new() { name = "starter", foreground = "Starter.png" }],
        });
        Assert.Equal("Purse.png", styles.GetOutOfFundsPopupStyle(Item("chips=5"))?.mainImage);
        Assert.Null(styles.GetOutOfFundsPopupStyle(Item("chips=5 gems=1")));
        var starter = Item("chips=5");
        starter.style = "starter";
        Assert.Equal("Starter.png", styles.GetOutOfFundsPopupStyle(starter)?.mainImage);
        var feast = Item("gems=3 cardback_gold=1 chips=5 xp_boost=2");
        feast.style = "feast";
        Assert.Equal("chips / gems xp_boost", string.Join(" / ", styles.GetOutOfFundsPopupStyle(feast)!.RowsOf(feast.shopGoods)!
            .Select(row => string.Join(' ', row.Select(good => good.itemName)))));

        SoftCurrencyShopItem Item(string goods) => Read(Product("a", "gems", 1, goods)).softCurrencyShopItems[0];
    }

    [Theory]
    [InlineData("gem_week=1", "20 60"), InlineData("gem_week=1 gems=5 xp_boost=3", "5 20 60 xp_boost"), InlineData("chips=1", null),
        InlineData("gem_week=1 chip_week=1", null)]
    public void Daily_goods_are_described_day_by_day(string goods, string? expected)
    {
        LimitedConsecutiveBonusDTO[] all =
        [
            new() { itemNameToEnableFeature = "gem_week", collectableItemsPerDay = [new("gems", 20), new("gems", 60)] },
            new() { itemNameToEnableFeature = "chip_week", collectableItemsPerDay = [new("chips", 1)] },
        ];
        var days = DailyGoods.Of(Read(Product("a", "gems", 1, goods)).softCurrencyShopItems[0], all);
        Assert.Equal(expected, days == null ? null : string.Join(' ',
            [.. days.Days.Select(day => $"{day.amount}"), .. days.Others.Select(good => good.itemName)]));
    }
}
