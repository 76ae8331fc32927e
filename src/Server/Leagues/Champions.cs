namespace GinRummy.Server;

partial class World
{
    public Champions Champions => field ??= new(this);
}

/// <summary>Whoever was first in their group may wear a special frame for a while, for all to see.</summary>
sealed class Champions(World world)
{
    const string Frame = "af_champion";

    /// <summary>What the result of a season brings besides the rewards that the ranking lists.</summary>
    public static Goods[] PrizeOf(SeasonResult result) => result is { Position: 1, Rewards.Length: > 0 } ? [new(Frame, 1)] : [];

    /// <summary>Lends players the frame from when they collect it. They put it on themselves, if they like.</summary>
    public IEnumerable<GoodsUpdate> Reward(Player player, SeasonResult result) =>
        PrizeOf(result).Select(prize => world.Loans.Lend(player, prize.Name));

    /// <summary>If a computer player has won the group, they wear the frame from the end of the season.</summary>
    public void Honour(LeagueGroup group)
    {
        var first = world.LeagueGroups.Rank(group, group.Members)[0].Member;
        // When people come back after a long time, its time is over.
        if (!first.IsComputer || group.Season < world.Settings.Leagues.SeasonAt(world.Now) - 1) return;
        var champion = world.Players.Find(first.Player)!;
        world.Loans.Lend(champion, Frame, world.Settings.Leagues.EndOf(group.Season));
        world.Inventory.PutToUse(champion, Frame);
    }
}
