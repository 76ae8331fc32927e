using System.Text.Json;
using System.Text.Json.Serialization;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/shop.json.</summary>
    public required ShopSettings Shop { get; init; }
}

/// <param name="Sections">The sections of the shop in the order in which the player sees them, with what each sells.</param>
/// <param name="Subscriptions">What lasts for a number of days once it is bought, by the name of the goods.</param>
/// <param name="DealDays">The days of the week on which home has one page for all offers.</param>
sealed record ShopSettings(
    Dictionary<string, Product[]> Sections, Dictionary<string, Subscription> Subscriptions, DayOfWeek[] DealDays) : IJsonOnDeserialized
{
    public IEnumerable<Product> Products => Sections.Values.SelectMany(products => products);

    /// <summary>
    /// A product may stand in two sections. An order only names its id, so it must cost and bring the same in both. A price below 0 would be
    /// paid to the player.
    /// </summary>
    void IJsonOnDeserialized.OnDeserialized()
    {
        if (Sections.FirstOrDefault(section => section.Value == null).Key is { } empty)
            throw new JsonException($"The section {empty} in the shop needs a list, or [] to sell nothing.");
        foreach (var same in Products.GroupBy(product => product.Id))
            if (!same.Skip(1).All(same.First().IsLike))
                throw new JsonException($"There are different products with the id {same.Key} in the shop.");
        if (Products.FirstOrDefault(product => product.Price < 0) is { } wrong)
            throw new JsonException($"The price of {wrong.Id} in the shop is below 0.");
    }
}

/// <summary>Something to buy.</summary>
/// <param name="Look">What else the client has to know: its picture, words of praise and the like.</param>
/// <param name="Title">What the store calls it when asking for real money.</param>
/// <param name="Limit">How often a player may buy it; 0: as often as they like.</param>
/// <param name="Sale">When it is on sale, if not always.</param>
/// <param name="Feature">Only for players who have this by subscription.</param>
sealed record Product(
    string Id, decimal Price, Dictionary<string, long> Goods, Dictionary<string, string> Look, string Currency = "gems", string Title = "",
    int Limit = 0, Sale? Sale = null, string? Feature = null)
{
    public const string RealMoney = "MOBILE_CUR";

    /// <summary>Whether both cost and bring the same, however they look, and whenever they are on sale.</summary>
    public bool IsLike(Product other) =>
        (Currency, Price) == (other.Currency, other.Price) && Goods.ToHashSet().SetEquals(other.Goods);

    /// <summary>What takes effect as soon as it is paid for.</summary>
    public string[] UsedAtOnce => Look.GetValueOrDefault("autoConsumeItems", "").Split(',', StringSplitOptions.RemoveEmptyEntries);
}

/// <summary>On sale for some days, again and again.</summary>
/// <param name="Every">How many days pass from one time to the next.</param>
/// <param name="Days">How many of them it is on sale.</param>
/// <param name="From">One of the days on which the sale begins, counted from 1970.</param>
sealed record Sale(int Every, int Days, int From) : IJsonOnDeserialized
{
    void IJsonOnDeserialized.OnDeserialized() => Settings.CheckLength("shop.sections.sale.every", Every);

    /// <summary>The first day of the latest sale, and the first one after it.</summary>
    public (long Start, long End) At(long day)
    {
        // The day in the settings may still be to come.
        var start = day - ((day - From) % Every + Every) % Every;
        return (start, start + Days);
    }
}

partial class Player
{
    /// <summary>How often the player has bought each product that has a limit. The count starts again with each sale.</summary>
    public Dictionary<string, int> Bought { get; set; } = [];

    /// <summary>The temporary offers that the player was last told about. Null: a new player, who finds them on their own.</summary>
    public HashSet<string>? KnownOffers { get; set; }
}

partial class World
{
    public Shop Shop => field ??= new(this);
}

/// <summary>Sells for chips and gems. What costs real money is paid for in the <see cref="Store"/>.</summary>
sealed class Shop(World world) : Feature
{
    const string News = "shop:packages:new";

    /// <summary>Some days have one page for all offers at home, and the others a page for each.</summary>
    public override void CatchUp() =>
        world.Configuration["special_offer_styles"]!["home"]!["showSpecialDealCarouselItem"] =
            world.Settings.Shop.DealDays.Contains(DateTime.UnixEpoch.AddDays(world.Today).DayOfWeek);

    /// <summary>Announces new offers, until the player has been to the shop.</summary>
    public override void CatchUp(Player player)
    {
        // When a day begins, the games load the configuration before the server's minute is over.
        CatchUp();
        var offers = world.Settings.Shop.Products.Where(product => product.Sale != null && MayBuy(player, product)).DistinctBy(SaleOf)
            .ToDictionary(SaleOf, product => $"{News}:{product.Id}");
        if (player.KnownOffers?.SetEquals(offers.Keys) == true) return;
        player.Inbox.RemoveAll(message => message.Type == News && !offers.ContainsValue(message.MessageId));
        var news = offers.Where(offer => player.KnownOffers?.Contains(offer.Key) == false).Select(offer => offer.Value)
            .Except(player.Inbox.Select(message => message.MessageId)).ToArray();
        player.KnownOffers = [.. offers.Keys];
        foreach (var id in news) world.Messages.Add(player, News, id);
    }

    public override void Map(Routes routes)
    {
        routes.Call<Order?[]>("/shop/v4/purchase", Purchase);
        routes.Call<Goods?[]>("/shop/v3/consume", Consume);
    }

    /// <summary>Sells everything that is ordered, or nothing.</summary>
    object Purchase(Visit visit, Order?[] orders)
    {
        var player = visit.Player;
        var products = orders.Select(order => Find(player, order?.ProductId)).OfType<Product>().ToArray();
        var isOnSale = products.Length == orders.Length
            && products.CountBy(product => product)
                .All(entry => entry.Key.Currency != Product.RealMoney && MayBuy(player, entry.Key, entry.Value));
        var costs = products.GroupBy(product => product.Currency, product => (long)product.Price)
            .ToDictionary(prices => prices.Key, prices => prices.Sum());
        var state = !isOnSale ? "not_available" : costs.Any(cost => player.Has(cost.Key) < cost.Value) ? "not_enough_funds" : "accepted";
        if (state != "accepted") return Refuse(state);

        foreach (var (currency, cost) in costs) world.Inventory.Grant(player, new Goods(currency, -cost));
        return products.Zip(orders, (product, order) => new
        {
            OperationTs = world.Now,
            State = state,
            GoodsUpdates = Sell(player, product, isUsedAtOnce: order!.Consume == "True") ?? throw new Refusal(Refuse("not_available")),
            Receipt = new { product.Currency, Balance = player.Has(product.Currency), Cost = (long)product.Price },
        }).ToArray();

        object Refuse(string state) =>
            orders.Select(_ => new { OperationTs = world.Now, State = state, GoodsUpdates = Array.Empty<GoodsUpdate>() }).ToArray();
    }

    /// <summary>The product with this id. It may be on sale in only one of the sections that it stands in.</summary>
    public Product? Find(Player player, string? id) =>
        world.Settings.Shop.Products.Where(product => product.Id == id).MaxBy(product => MayBuy(player, product));

    object Consume(Visit visit, Goods?[] goods) => goods.Length == 0
        ? [new { State = "rejected" }]
        : goods.Select(good => new { State = UseUp(visit.Player, good) ? "accepted" : "rejected" }).ToArray();

    /// <summary>An item that has no effect isn't used up.</summary>
    bool UseUp(Player player, Goods? good)
    {
        if (good is not { Name: not null, Amount: > 0 } || player.Has(good.Name) < good.Amount || !world.Inventory.Use(player, good))
            return false;
        world.Inventory.Grant(player, good with { Amount = -good.Amount });
        return true;
    }

    /// <param name="Consume">"True": the goods take effect, and are not kept.</param>
    sealed record Order(string ProductId, string Consume = "False");

    /// <summary>Whether the player may buy the product this many more times. A ticket is of no use before its table is open.</summary>
    public bool MayBuy(Player player, Product product, int times = 1) =>
        product.Goods.Values.Any(amount => amount > 0)
        && (product.Sale == null || world.Today < product.Sale.At(world.Today).End)
        && (product.Limit == 0 || player.Bought.GetValueOrDefault(SaleOf(product)) + times <= product.Limit)
        && !product.Goods.Keys.Any(good => IsOwnedForGood(player, good))
        && (product.Feature == null || world.Subscriptions.Has(player, product.Feature))
        && !product.UsedAtOnce.Any(item => IsOfNoUse(player, item))
        && (!product.Goods.ContainsKey(Tables.Key) || product.Price < PriceOfTables(player))
        && !world.Settings.Tables.Any(table =>
            world.Tables.TicketOf(table) is { } ticket && product.Goods.ContainsKey(ticket) && !player.MaySitAt(table));

    /// <summary>What a section sells to the player. While they may have something for less, they don't see its usual price.</summary>
    public IEnumerable<Product> OnSale(Player player, Product[] section)
    {
        var products = Array.FindAll(section, product => MayBuy(player, product));
        return products.Where(product => !Array.Exists(
            products, other => other.Price < product.Price && other.IsLike(product with { Price = other.Price })));
    }

    /// <summary>Whether the player's level hasn't yet opened what an item is for. Its time would be lost.</summary>
    bool IsOfNoUse(Player player, string item) =>
        world.Catalogue.Find(item)?.ClientConfig.GetValueOrDefault("feature") is { } feature && !world.Settings.IsOpen(feature, player);

    /// <summary>What the tables that are still closed for the player cost one by one.</summary>
    decimal PriceOfTables(Player player)
    {
        var closed = world.Settings.Tables.Where(table => !player.MaySitAt(table)).Select(table => Tables.Goods + table.Id).ToArray();
        return world.Settings.Shop.Products.Where(product => closed.Any(product.Goods.ContainsKey)).Sum(product => product.Price);
    }

    /// <summary>
    /// Whether the player has something that nobody needs twice, such as a card back or access to a table, wherever they got it from.
    /// </summary>
    bool IsOwnedForGood(Player player, string good) =>
        world.Inventory.HasForGood(player, good)
        || Array.Exists(world.Settings.Tables, table => good == Tables.Goods + table.Id && player.MaySitAt(table));

    /// <summary>How many percent more a product brings than its price buys in the smallest packages. 0 if it is sold for chips.</summary>
    public decimal PercentFree(Product product)
    {
        var gem = product.Currency switch { "gems" => 1, Product.RealMoney => UnitPrice("gems", Product.RealMoney), _ => 0 };
        var worth = gem * product.Goods.Sum(good => good.Value * InGems(good.Key));
        return product.Price == 0 || worth <= product.Price ? 0 : Math.Round(100 * (worth / product.Price - 1));
    }

    decimal InGems(string good) =>
        good == "gems" ? 1
        : Array.Find(world.Settings.Tables, table => good == world.Tables.TicketOf(table)) is { } table ? table.Entry * InGems("chips")
        : world.Effects.PresentsOf(good) is { Length: > 0 } presents ? presents.Sum(present => present.Amount * InGems(present.Name))
        : UnitPrice(good, "gems");

    /// <summary>
    /// What one of them costs in the smallest package that holds nothing else, and is always on sale if any is. 0: there is none.
    /// </summary>
    decimal UnitPrice(string good, string currency) =>
        world.Settings.Shop.Products
            .Where(product => product is { Price: > 0, Goods.Count: 1 } && product.Currency == currency
                && product.Goods.GetValueOrDefault(good) > 0)
            .MinBy(product => (product.Sale != null, product.Goods[good], product.Price)) is { } smallest
            ? smallest.Price / smallest.Goods[good] : 0;

    /// <summary>Hands out a product that is paid for.</summary>
    /// <returns>Null if something can neither take effect now nor be kept, such as entry to a tower that has just closed.</returns>
    public GoodsUpdate[]? Sell(Player player, Product product, bool isUsedAtOnce = false)
    {
        // An order doesn't say in which section the player has seen the product, so it counts in all of them.
        var limited = world.Settings.Shop.Products.Where(other => other.Id == product.Id && other.Limit > 0);
        foreach (var sale in limited.Select(SaleOf).Distinct())
            player.Bought[sale] = player.Bought.GetValueOrDefault(sale) + 1;
        var given = product.Goods.Select(entry => Give(new(entry.Key, entry.Value))).ToArray();
        return given.Contains(null) ? null : [.. given.SelectMany(updates => updates!)];

        GoodsUpdate[]? Give(Goods good)
        {
            var isItem = world.Catalogue.Find(good.Name) != null;
            if (world.Subscriptions.Begin(player, good) || (isUsedAtOnce || !isItem) && world.Inventory.Use(player, good))
                return [new(new(good.Name, 0, "", []), good.Amount, new("", ""))];
            return isItem ? world.Inventory.Grant(player, good) : null;
        }
    }

    /// <summary>The name of a sale in players' files. It is the same in all time zones: a journey lets nobody buy more.</summary>
    public string SaleOf(Product product) =>
        product.Sale == null ? product.Id : $"{product.Id}@{product.Sale.At(world.Today).Start * World.Day}";
}

partial class Me
{
    public object Shop => Settings.Shop.Sections.Select(section => new
    {
        Category = section.Key,
        ShopPackages = visit.World.Shop.OnSale(visit.Player, section.Value).Select(product => new
        {
            BuyLimit = product.Limit,
            Category = section.Key,
            StartTs = product.Sale == null ? 0 : visit.World.BeginOf(product.Sale.At(visit.World.Today).Start),
            EndTs = product.Sale == null ? 0 : visit.World.BeginOf(product.Sale.At(visit.World.Today).End),
            PackageName = product.Id,
            Purchasables = new[] { Purchasable(product) },
        }),
    });

    /// <summary>A product as the client wants it, in the shop or anywhere else.</summary>
    object Purchasable(Product product) => new
    {
        ProductId = product.Id,
        Billing = new { product.Currency, product.Price },
        ShopGoods = product.Goods.Select(
            good => new { ItemName = good.Key, Amount = good.Value, AdditionalProperties = Array.Empty<object>() }),
        // Of two entries with the same name the client takes the last, so the settings can keep a product out of the shop.
        BusinessConfigs = product.Look
            .Prepend(new("displayInShop", "true"))
            .Prepend(new("percentFree", $"{visit.World.Shop.PercentFree(product)}"))
            .Select(entry => new { Name = entry.Key, entry.Value }),
    };
}
