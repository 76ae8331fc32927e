namespace GinRummy.Game.Tests;

public class OutOfFundsTests
{
    const string Money = HardCurrencyShopItem.Currency;

    /// <param name="Price">In gems, if it doesn't cost real money.</param>
    sealed record Product(string Currency, int Price, string Good, int Amount, string Section, bool IsShown = true);

    static ShopConfig Open(IReadOnlyList<Product> products) => ShopConfig.Read(
        [new()
        {
            shopPackages = [.. products.Select((product, i) => new ShopPackage
            {
                category = product.Section,
                purchasables = [new()
                {
                    productId = $"{i}",
                    billing = new(product.Currency, product.Price),
                    shopGoods = [new(product.Good, product.Amount)],
                    businessConfigs = [new("displayInShop", $"{product.IsShown}")],
                }],
            })],
        }],
        products.Index().Where(product => product.Item.Currency == Money && product.Item.Price > 0)
            .ToDictionary(product => $"{product.Index}", product => $"${product.Item.Price}"));

    [Fact]
    public void Money_is_asked_only_of_players_whose_gems_do_not_buy_enough()
    {
        var random = new Random(5);
        var seen = new Dictionary<string, int>();
        for (var round = 0; round < 20_000; round++)
        {
            var products = Enumerable.Range(0, random.Next(8)).Select(_ => random.Next(4) switch
            {
                0 => new Product(Money, random.Next(4), "gems", random.Next(1, 30), ShopSection.HardCurrency),
                1 when random.Next(3) == 0 => new(Money, random.Next(4), "chips", random.Next(1, 60), ShopSection.SoftCurrency),
                _ => new("gems", random.Next(1, 12), "chips", random.Next(1, 30),
                    random.Next(6) == 0 ? "ELSEWHERE" : ShopSection.SoftCurrency, random.Next(6) > 0),
            }).ToArray();
            var (lacksChips, gems, missing) = (random.Next(4) > 0, random.Next(25), random.Next(1, 70));
            var wish = new OutOfFundsAction(missing + (lacksChips ? 3 : gems), "")
            {
                currency = lacksChips ? "chips" : "gems",
                packages = [.. products.Index().Where(_ => random.Next(8) == 0).Select(product => $"{product.Index}")],
            };
            var topic = Open(products).OfferFunds(new() { softCurrencyBalance = 3, hardCurrencyBalance = gems }, wish);
            Assert.Equal((missing, wish), (topic.lack!.missing, topic.lack.wish));

            var forGems = !lacksChips ? [] : products.Where((product, i) => product is { Currency: "gems" }
                && (product is { IsShown: true, Section: ShopSection.SoftCurrency } || wish.packages.Contains($"{i}"))).ToArray();
            var enough = forGems.Where(product => product.Amount >= missing).OrderBy(product => product.Amount).ToArray();
            var forMoney = products.Where(product => product is { Currency: Money, Price: > 0 } && (lacksChips || product.Good == "gems"))
                .ToArray();
            var offered = topic.item == null ? null : products[int.Parse(topic.item.externalId)];
            if (Array.Find(enough, product => product.Price <= gems) is { } affordable)
            {
                Count("for gems");
                Assert.Equal((affordable.Amount, true), (offered?.Amount, topic.lack.isCovered));
            }
            else if (offered != null)
            {
                Count(topic.lack.isCovered ? "for money" : "not enough");
                Assert.Equal(Money, offered.Currency);
                Assert.Equal(forMoney.Any(IsEnough), IsEnough(offered));
                Assert.Equal(topic.lack.isCovered, IsEnough(offered));
            }
            else
            {
                Count("nothing");
                Assert.DoesNotContain(forMoney, product => product.Good == wish.currency || enough.Length > 0);
            }

            bool IsEnough(Product product) => product.Good == wish.currency ? product.Amount >= missing
                : lacksChips && enough is [var dear, ..] && product.Amount >= dear.Price - gems;
        }
        Assert.Equal(["for gems", "for money", "not enough", "nothing"], seen.Keys.Order());
        Assert.All(seen.Values, count => Assert.True(count > 500));

        void Count(string end) => seen[end] = seen.GetValueOrDefault(end) + 1;
    }
}
