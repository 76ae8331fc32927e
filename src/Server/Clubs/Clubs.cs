namespace GinRummy.Server;

partial class Snapshot
{
    public List<Club> Clubs { get; set; } = [];
    public ClubHouse ClubHouse { get; set; } = new();
}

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

    public override void GiveBack(Player player, Player then) => player.ClubSeason = then.ClubSeason;

    public override void Keep(Snapshot snapshot) =>
        (snapshot.Clubs, snapshot.ClubHouse) = ([.. world.Records.All<Club>()], world.Records.The<ClubHouse>());

    public override void GiveBack(Snapshot snapshot)
    {
        var house = world.Records.The<ClubHouse>();
        (house.Until, house.Winner) = (snapshot.ClubHouse.Until, snapshot.ClubHouse.Winner);
        foreach (var then in snapshot.Clubs)
        {
            if (world.Membership.Find(then.Id) is not { } club) continue;
            (club.SeasonsWon, club.ProgressOfOthers) = (then.SeasonsWon, then.ProgressOfOthers);
            // Whoever seemed to miss a whole mission has lost their seat, and whoever seemed to be away their club.
            if (world.Membership.FoundedAs(club) is { MakesRoom: true })
                foreach (var player in then.Members.Select(member => world.Players.Find(member.Player)))
                    if (player is { Computer: null, IsGone: false, Club: null }) world.Membership.Enter(player, club);
            if (world.Players.Find(then.Founder) is { Computer: null } founder && founder.Id != club.Founder && club.Find(founder.Id) != null)
            {
                world.Membership.HandOver(club, founder.Id);
                // To them it has always been theirs.
                founder.Inbox.RemoveAll(letter => letter.Type == ClubNews.Leads);
            }
            foreach (var member in club.Members)
            {
                var before = then.Find(member.Player);
                member.Progress = Math.Max(member.Progress, before?.Progress ?? 0);
                member.Since = before?.Since ?? world.Now;
            }
        }
    }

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
