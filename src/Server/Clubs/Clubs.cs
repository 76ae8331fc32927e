namespace GinRummy.Server;

partial class World
{
    public Clubs Clubs => field ??= new(this);
}

/// <summary>
/// Counts matches for the players' clubs, and founds new clubs. What the computer players do in theirs is in <see cref="ClubLife"/>.
/// </summary>
sealed class Clubs(World world) : Feature
{
    readonly ClubLife life = new(world);

    ClubSettings Settings => world.Settings.Clubs;

    public override void MatchFinished(FinishedMatch match)
    {
        life.CatchUp();
        if (match is { Table: null, Tower: null } || world.Membership.ClubOf(match.Player) is not { } club) return;
        if (match.IsPlayed && Task.Counts(match.Variant, match.IsWon)) club.Find(match.Player.Id)!.Progress++;
        // Its trophies have changed, too.
        world.Membership.Refresh(club);
    }

    /// <summary>
    /// A ticket founds the club that the player has planned. If somebody else has taken its name in the meantime, the player keeps the
    /// ticket.
    /// </summary>
    public override bool Use(Player player, Goods good)
    {
        if (good.Name != Settings.Ticket || good.Amount != 1) return false;
        if (player.PlannedClub is not { } card || world.ClubRegister.IsNameTaken(card.Name, player)) return false;
        world.Membership.Found(player, card);
        world.ClubRegister.EndPlan(player);
        return true;
    }

    public override void Forget(Player player)
    {
        world.ClubRegister.EndPlan(player);
        world.Membership.Withdraw(player);
        foreach (var club in world.Records.All<Club>()) world.Membership.EndInvitation(player, club, player.Id);
        world.Membership.Leave(player);
    }

    public override void CatchUp() => life.CatchUp();

    public override void CatchUp(Player player) => life.CatchUp(player);

    /// <summary>To be called when a match, a new season or a new member has changed them.</summary>
    public void CountTrophies() => life.CountTrophies();

    /// <summary>The mission that all clubs have at the moment.</summary>
    public ClubTask Task => Settings.TaskAt(world.Now);

    public ClubPlace[] Rank() =>
    [
        .. world.Records.All<Club>().Select(club => (Club: club, Score: club.Score(Settings.Counting)))
            .OrderByDescending(entry => entry.Score).ThenBy(entry => entry.Club.Number)
            .Select((entry, index) => new ClubPlace(
                entry.Club.Id, entry.Club.Card.Name, entry.Club.Card.Emblem, entry.Score, index + 1, entry.Club.SeasonsWon)),
    ];
}
