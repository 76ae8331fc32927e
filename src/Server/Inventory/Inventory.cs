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
    /// <summary>Changes what a player owns, and tells the client unless it counts by itself.</summary>
    public void SetAmount(Player player, string item, long amount, bool silently = false)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(amount);
        var type = Catalogue.Find(item)?.Type ?? throw new ArgumentException($"There is no item '{item}'.");
        var before = player.Has(item);
        player.Items[item] = amount;
        // An older balance that the client hasn't seen yet must not reach it after this one.
        player.Unseen.RemoveAll(message => message.Key == "balance_update" && (string?)message.Value?["consumable"] == item);
        if (before == 0 && amount > 0 && Catalogue.ActivationOf(type) != "NONE") AnnounceItem(player, item);
        if (silently) return;
        Messages.Push(player, "balance_update", new JsonObject { ["consumable"] = item, ["old_value"] = before, ["new_value"] = amount, ["item_type"] = type });
    }
}

partial class World
{
    /// <summary>The client marks the item as new until the player has seen it.</summary>
    void AnnounceItem(Player player, string item)
    {
        var id = $"inventory:new:{item}";
        player.Inbox.RemoveAll(notice => notice.MessageId == id);
        player.Inbox.Add(new("inventory:new", id, Now, [new("name", item)]));
        Messages.Push(player, "inbox_message_added", null);
    }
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
                ExpireTs = 0,
                item.ClientConfig,
            }),
        }),
    };
}

partial class Mutation
{
    /// <summary>Puts an item to use, in place of the one of its kind that was in use.</summary>
    [Asked]
    public object ActivateItem(string? name)
    {
        var (player, catalogue) = (visit.Player, visit.World.Catalogue);
        if (catalogue.Find(name) is not { } item || player.Has(item.Name) == 0 || catalogue.ActivationOf(item.Type) == "NONE")
            return new { Status = "ERROR", Activated = Array.Empty<object>() };
        if (catalogue.ActivationOf(item.Type) == "SINGLE") player.InUse.ExceptWith(catalogue.Of(item.Type).Select(other => other.Name));
        player.InUse.Add(item.Name);
        // The profile shows the same face.
        if (item.ClientConfig.TryGetValue("legacyAvatarUrl", out var avatar)) player.AvatarUrl = avatar;
        return new { Status = "SUCCESS", Activated = new[] { new { Amount = player.Has(item.Name), item.Name, item.Type } } };
    }
}
