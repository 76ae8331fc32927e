namespace GinRummy.Server;

partial record Settings
{
    /// <summary>What players are only ever lent, and for how many days. See assets/server/inventory.json.</summary>
    public required Dictionary<string, double> Loans { get; init; }
}

/// <param name="Until">In Unix seconds.</param>
/// <param name="Before">What was in use when the player put this to use. It is back in use in the end.</param>
sealed record Loan(long Until, string? Before = null);

partial class Player
{
    /// <summary>By the names of the items.</summary>
    public Dictionary<string, Loan> Loans { get; set; } = [];
}

partial class World
{
    public Loans Loans => field ??= new(this);
}

/// <summary>Things that players have only for a while.</summary>
sealed class Loans(World world) : Feature
{
    /// <summary>
    /// Computer players have no client that would ask for something. If the clock was wrong when they were lent a thing, it is over at once.
    /// </summary>
    public override void CatchUp()
    {
        foreach (var computer in world.Computers.All)
            foreach (var (item, loan) in computer.Loans.ToArray())
                if (!world.IsAhead(loan.Until, LengthOf(item))) TakeBack(computer, item, loan);
    }

    public override void CatchUp(Player player)
    {
        foreach (var (item, loan) in player.Loans.ToArray())
            if (loan.Until <= world.Now) TakeBack(player, item, loan);
    }

    /// <summary>Lends a player something. If they still have it, they keep it for longer.</summary>
    /// <param name="begin">In Unix seconds; null: now.</param>
    public GoodsUpdate Lend(Player player, string item, long? begin = null)
    {
        var until = (begin ?? world.Now) + (long)LengthOf(item).TotalSeconds;
        player.Loans[item] = new(until, player.Loans.GetValueOrDefault(item)?.Before);
        world.Inventory.Set(player, item, 1);
        return world.Inventory.Describe(player, new(item, 1));
    }

    TimeSpan LengthOf(string item) => TimeSpan.FromDays(world.Settings.Loans.GetValueOrDefault(item));

    void TakeBack(Player player, string item, Loan loan)
    {
        player.Loans.Remove(item);
        if (player.InUse.Contains(item))
        {
            // What was in use before may be gone, too. Then it is what everybody begins with.
            var all = world.Catalogue.Of(world.Catalogue.Find(item)!.Type).Select(other => other.Name);
            world.Inventory.PutToUse(player,
                loan.Before is { } before && player.Has(before) > 0 ? before : all.First(world.Settings.Guest.InUse.Contains));
        }
        world.Inventory.Set(player, item, 0);
    }
}
