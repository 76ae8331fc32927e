namespace GinRummy.Server;

/// <summary>
/// The parts of a feature that the server has to call: its routes, and what becomes due as time passes. The rest joins by itself: its parts
/// of <see cref="Player"/>, <see cref="Me"/>, <see cref="Query"/>, <see cref="Mutation"/> and <see cref="Settings"/>.
/// </summary>
abstract class Feature
{
    /// <summary>A new feature adds its line here.</summary>
    public static Feature[] All(World world) =>
    [
        world.CardRoom,
        world.Lobby,
        world.OuterAccounts,
        world.Friends,
        new Referrals(world),
        world.Tables,
        world.Shop,
        new Store(world),
        world.Effects,
        world.Loans,
        // Comes before the statistics, which keep the most wins in a row.
        world.WinStreaks,
        world.SpecialEvents,
        world.DailyBonuses,
        world.Bonuses,
        world.Statistics,
        world.Missions,
        world.Clubs,
        world.Leagues,
        world.Albums,
        new Letters(world),
        new Timekeeper(world),
    ];

    public virtual void Map(Routes routes) { }

    /// <summary>
    /// A match is over for a player. What happens here is saved together with the winnings, and the client is told of it with them if it is
    /// in <see cref="FinishedMatch.Outcomes"/>. A feature that fails is left out; the player gets their winnings in any case.
    /// </summary>
    public virtual void MatchFinished(FinishedMatch match) { }

    /// <summary>A player deletes their account. Nobody should find them among friends or in a club any more.</summary>
    public virtual void Forget(Player player) { }

    /// <summary>A player uses up an item, such as a ticket, or buys its effect. False: the item doesn't belong to this feature.</summary>
    public virtual bool Use(Player player, Goods good) => false;

    /// <summary>
    /// Does what should have happened by now. Called at the start and every minute: the server may have been off for a week, and carries on
    /// as if it hadn't.
    /// </summary>
    public virtual void CatchUp() { }

    /// <summary>Does what is due for one player. Called whenever their client asks for something.</summary>
    public virtual void CatchUp(Player player) { }
}
