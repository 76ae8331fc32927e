namespace GinRummy.Server;

/// <summary>
/// What a feature brings that the server has to call: its addresses, and what becomes due while time passes. The rest of it joins by
/// itself: its parts of <see cref="Player"/>, <see cref="Me"/>, <see cref="Query"/>, <see cref="Mutation"/> and <see cref="Settings"/>.
/// </summary>
abstract class Feature
{
    /// <summary>A new feature adds its line.</summary>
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
    ];

    public virtual void Map(Routes routes) { }

    /// <summary>
    /// A match is over for a player. What happens here is saved together with the winnings, and is told to the client with them if it
    /// stands in <see cref="FinishedMatch.Outcomes"/>. A feature that fails is left out; the player has their winnings in any case.
    /// </summary>
    public virtual void MatchFinished(FinishedMatch match) { }

    /// <summary>A player deletes the account. Nobody should find them among friends or in a club any more.</summary>
    public virtual void Forget(Player player) { }

    /// <summary>A player uses a thing up, such as a ticket, or buys its effect. False: it is none of this feature's.</summary>
    public virtual bool Use(Player player, Goods good) => false;

    /// <summary>
    /// Asked at the start and every minute: what should have happened by now? The server may have been off for a week, and goes on as
    /// if it had not.
    /// </summary>
    public virtual void CatchUp() { }

    /// <summary>What is due for one player, asked whenever the player's client asks for something.</summary>
    public virtual void CatchUp(Player player) { }
}
