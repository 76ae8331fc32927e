using System.Text.Json.Nodes;

namespace GinRummy.Server;

partial class Player
{
    /// <summary>How much the player has of each item. Chips and gems are items too.</summary>
    public Dictionary<string, long> Items { get; set; } = [];

    public HashSet<string> InUse { get; set; } = [];

    public long Has(string item) => Items.GetValueOrDefault(item);
}

partial class World
{
    public Inventory Inventory => field ??= new(this);
}

/// <summary>Gives and takes things, and tells the clients.</summary>
sealed class Inventory(World world)
{
    /// <summary>
    /// Gives the player goods, or takes them if the amount is below zero, and tells the client. Nobody can give what they don't have.
    /// </summary>
    /// <returns>The "goodsUpdates" of the answer.</returns>
    public GoodsUpdate[] Grant(Player player, params IEnumerable<Goods> goods) => [.. goods.Select(good => Add(player, good))];

    /// <summary>Gives something without telling the client, which counts it by itself.</summary>
    public GoodsUpdate GrantSilently(Player player, Goods good) => Add(player, good, silently: true);

    GoodsUpdate Add(Player player, Goods good, bool silently = false)
    {
        // A mistake in the settings mustn't cost players the rest of a reward, or keep them from going on.
        if (world.Catalogue.Find(good.Name) == null) world.Log.Error($"A player should get '{good.Name}', but there is no such item.");
        else Set(player, good.Name, player.Has(good.Name) + good.Amount, silently);
        return Describe(player, good);
    }

    /// <summary>What the client is told about goods that the player has been given.</summary>
    public GoodsUpdate Describe(Player player, Goods good) =>
        new(world.Catalogue.Find(good.Name)?.OwnedBy(player) ?? new(good.Name, 0, "", []), good.Amount, new("", ""));

    /// <summary>Changes what a player owns, and tells the client unless it counts by itself.</summary>
    public void Set(Player player, string item, long amount, bool silently = false)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(amount);
        var type = world.Catalogue.Find(item)?.Type ?? throw new ArgumentException($"There is no item '{item}'.");
        var before = player.Has(item);
        player.Items[item] = amount;
        // An older balance that the client hasn't seen yet must not reach it after this one.
        player.Unseen.RemoveAll(push => push.Key == "balance_update" && (string?)push.Value?["consumable"] == item);
        // The client marks the item as new until the player has seen it.
        var news = $"inventory:new:{item}";
        if (amount == 0) player.Inbox.RemoveAll(message => message.MessageId == news);
        else if (before == 0 && world.Catalogue.ActivationOf(type) != "NONE")
            world.Messages.Add(player, "inventory:new", news, new Attribute("name", item));
        if (silently) return;
        world.Pushes.Send(player, "balance_update",
            new JsonObject { ["consumable"] = item, ["old_value"] = before, ["new_value"] = amount, ["item_type"] = type });
    }

    /// <summary>Puts an item to use instead of the one of its kind that was in use.</summary>
    public void PutToUse(Player player, string name)
    {
        var item = world.Catalogue.Find(name)!;
        if (world.Catalogue.ActivationOf(item.Type) == "SINGLE")
        {
            var all = world.Catalogue.Of(item.Type).Select(other => other.Name).ToArray();
            var before = Array.Find(all, player.InUse.Contains);
            if (before != name && player.Loans.TryGetValue(name, out var loan)) player.Loans[name] = loan with { Before = before };
            player.InUse.ExceptWith(all);
        }
        player.InUse.Add(name);
        // The player's profile names the picture, too.
        if (item.ClientConfig.TryGetValue("legacyAvatarUrl", out var avatar)) player.AvatarUrl = avatar;
    }

    /// <summary>Whether the player has it, and nobody needs it twice, such as a card back.</summary>
    public bool HasForGood(Player player, string item) =>
        player.Has(item) > 0 && world.Catalogue.Find(item) is { } owned && world.Catalogue.ActivationOf(owned.Type) == "SINGLE";

    /// <summary>When the player no longer has it, in Unix seconds. 0: they keep it.</summary>
    public long EndOf(Player player, string item) =>
        player.Loans.GetValueOrDefault(item)?.Until ?? player.JokersUntil.GetValueOrDefault(item);

    /// <summary>Lets an item take effect. False: it has none.</summary>
    public bool Use(Player player, Goods good) => world.Features.Any(feature => feature.Use(player, good));
}

partial class Me
{
    public object Inventory => new
    {
        Currencies = new { Chips = visit.Player.Has("chips"), Gems = visit.Player.Has("gems") },
        InventoryCategories = visit.World.Catalogue.Types.Select(type => new
        {
            ActivationGroup = visit.World.Catalogue.ActivationOf(type),
            Category = type,
            Items = visit.World.Catalogue.Of(type).Select(item => new
            {
                item.Name,
                item.Type,
                Amount = visit.Player.Has(item.Name),
                Active = visit.Player.InUse.Contains(item.Name) ? new { Status = "ACTIVE" } : null,
                ExpireTs = visit.World.Inventory.EndOf(visit.Player, item.Name),
                item.ClientConfig,
            }),
        }),
    };
}

partial class Mutation
{
    [Asked]
    public object ActivateItem(string? name)
    {
        var (player, catalogue) = (visit.Player, visit.World.Catalogue);
        if (catalogue.Find(name) is not { } item || player.Has(item.Name) == 0 || catalogue.ActivationOf(item.Type) == "NONE")
            return new { Status = "ERROR", Activated = Array.Empty<OwnedItem>() };
        visit.World.Inventory.PutToUse(player, item.Name);
        if (item.Type is "avatarImg" or "avatarFrame") ShowInClub();
        return new { Status = "SUCCESS", Activated = new[] { item.OwnedBy(player) } };
    }
}
