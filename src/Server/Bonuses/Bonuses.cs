namespace GinRummy.Server;

partial record Settings
{
    /// <summary>The bonuses that players may take again and again, by kind. See assets/server/bonuses.json.</summary>
    public required Dictionary<string, Bonus> Bonuses { get; init; }
}

/// <param name="Hours">How long it takes until the bonus can be taken again.</param>
/// <param name="Feature">Only players whose subscription includes this feature may take the bonus.</param>
/// <param name="IsForVideo">It rewards watching a video. While adverts are off, it isn't offered.</param>
sealed record Bonus(double Hours, Dictionary<string, long> Goods, string? Feature = null, bool IsForVideo = false);

partial class Player
{
    /// <summary>When the player may take each kind again, in Unix seconds.</summary>
    public Dictionary<string, long> NextBonuses { get; set; } = [];
}

partial class World
{
    public Bonuses Bonuses => field ??= new(this);
}

/// <summary>Bonuses that players may take again and again.</summary>
sealed class Bonuses(World world) : Feature
{
    public override void CatchUp(Player player)
    {
        foreach (var (type, next) in player.NextBonuses.ToArray())
            if (world.Settings.Bonuses.TryGetValue(type, out var bonus))
                player.NextBonuses[type] = world.AtMost(next, TimeSpan.FromHours(bonus.Hours));
    }

    /// <summary>Boxes are opened at once.</summary>
    public GoodsUpdate[] Grant(Player player, Bonus bonus) => [.. Goods.Of(bonus.Goods).SelectMany(good =>
        world.Boxes.IsBox(good.Name) ? world.Boxes.Unpack(player, good.Name) : world.Inventory.Grant(player, good))];

    public bool MayTake(Player player, Bonus bonus) =>
        (world.Settings.Adverts.AreOn || !bonus.IsForVideo) && (bonus.Feature == null || world.Subscriptions.Has(player, bonus.Feature));
}

partial class Me
{
    public object ActivityBonusList => Settings.Bonuses.Where(bonus => Goods.Of(bonus.Value.Goods).Length > 0).Select(bonus => new
    {
        Type = bonus.Key,
        Interactable = visit.World.Bonuses.MayTake(visit.Player, bonus.Value),
        NextClaimingTs = visit.Player.NextBonuses.GetValueOrDefault(bonus.Key),
        Rewards = Goods.Of(bonus.Value.Goods),
    });
}

partial class Mutation
{
    /// <returns>Nothing if it isn't time yet.</returns>
    [Asked]
    public object? ClaimActivityBonusOfType(string? type)
    {
        var (player, world) = (visit.Player, visit.World);
        if (type == null || !world.Settings.Bonuses.TryGetValue(type, out var bonus)) return null;
        if (!world.Bonuses.MayTake(player, bonus) || player.NextBonuses.GetValueOrDefault(type) > world.Now) return null;
        var next = player.NextBonuses[type] = world.In(TimeSpan.FromHours(bonus.Hours));
        return new { NextClaimingTsInSec = next, GoodsUpdates = world.Bonuses.Grant(player, bonus) };
    }
}
