namespace GinRummy.Server;

/// <summary>
/// What happens in the clubs as time passes: the computer players play, missions and seasons end, and members come and go. If the server was
/// off, everything is made up for, in order.
/// </summary>
sealed class ClubLife(World world)
{
    const int Minute = 60;

    /// <summary>How many seconds pass before the clubs are brought up to date again, unless something ends sooner.</summary>
    const int Pause = Minute;

    /// <summary>How many seconds of downtime are made up for at most, besides the season that was running. The rest is skipped.</summary>
    const int MostAtOnce = 60 * World.Day;

    ClubSettings Settings => world.Settings.Clubs;

    public void CatchUp()
    {
        var house = world.Records.The<ClubHouse>();
        if (house.Until == 0) Open(house);
        // The machine's clock may have been ahead when the computer players last played.
        if (world.IsFarAhead(house.Until)) house.Until = world.Now;
        // If it was ahead by some hours only, they wait for that time, but still answer players.
        if (house.Until > world.Now) Meet(seconds: 0);
        if (world.Now - house.Until < Pause && world.Now < NextEnd(house.Until)) return;
        var since = house.Until;
        while (house.Until < world.Now)
        {
            var (from, end) = (house.Until, NextEnd(house.Until));
            house.Until = Math.Min(end, world.Now);
            CountTrophies(house.Until);
            Play(from, house.Until);
            if (house.Until == Settings.MissionTime.EndAfter(from)) EndMission(from);
            if (house.Until != Settings.Season.EndAfter(from)) continue;
            EndSeason(house);
            // In the seasons that are skipped here, nobody has played.
            house.Until = Math.Max(house.Until, world.Now - MostAtOnce);
        }
        Meet(Math.Min(world.Now - since, World.Day));
    }

    long NextEnd(long moment) => Math.Min(Settings.MissionTime.EndAfter(moment), Settings.Season.EndAfter(moment));

    /// <summary>
    /// Founds the clubs of the computer players. They begin one season in the past, so that the first player finds a winner and a ranking.
    /// </summary>
    void Open(ClubHouse house)
    {
        // Only the record of the house was lost, through a fault of the disk.
        if (world.Records.All<Club>().Any())
        {
            house.Until = world.Now;
            return;
        }
        foreach (var founded in Settings.Founded)
        {
            var members = founded.Members.Select(name => Array.Find(world.Computers.All, computer => computer.Name == name))
                .OfType<Player>().ToArray();
            if (members.Length == 0) continue;
            var club =
                world.Membership.Found(members[0], new(founded.Name, founded.Description, founded.Language, founded.Type, founded.Emblem));
            club.SeasonsWon = founded.Won;
            foreach (var member in members.Skip(1))
            {
                member.Club = club.Id;
                club.Members.Add(new() { Player = member.Id });
            }
        }
        house.Until = Math.Max(1, Settings.Season.EndOf(Settings.Season.At(world.Now) - 2));
    }

    /// <summary>
    /// Some play little, others a lot. Who that is changes with their trophies: the most matches are those of the member who has won most this
    /// season, and so on.
    /// </summary>
    void Play(long from, long to)
    {
        var (task, least, most) = (Settings.TaskAt(from), Settings.Pace.Matches[0], Settings.Pace.Matches[1]);
        var members = world.Records.All<Club>().SelectMany(club => club.Members)
            .Where(member => world.Players.Find(member.Player)?.Computer != null).ToArray();
        var players = members.OrderBy(ZealOf).Zip(members.OrderBy(member => member.Score)).ToDictionary();
        foreach (var usual in members)
        {
            var member = players[usual];
            var chance = 0.35 + 0.3 * world.Computers.SettingsOf(PlayerOf(member)).Skill;
            for (var left = Whole((least + (most - least) * ZealOf(usual)) * (to - from) / World.Day); left > 0; left--)
            {
                // Nobody has won a match without having a trophy.
                var isWon = world.Random.NextDouble() < chance && member.Score > 0;
                var variant = world.Settings.Variants[world.Random.Next(world.Settings.Variants.Length)];
                if (task.Counts(variant, isWon)) member.Progress++;
            }
        }

        Player PlayerOf(ClubMember member) => world.Players.Find(member.Player)!;
        double ZealOf(ClubMember member) => PlayerOf(member).Computer!.Value * 7 % 11 / 10.0;
    }

    /// <summary>
    /// A season that ends at this moment is over. If the machine's clock was ahead by some hours, the clubs may already be in the next one.
    /// </summary>
    public void CountTrophies() => CountTrophies(Math.Max(world.Now, world.Records.The<ClubHouse>().Until) + 1);

    /// <summary>Members have the trophies in their club that they have in their league.</summary>
    void CountTrophies(long time)
    {
        foreach (var member in world.Records.All<Club>().SelectMany(club => club.Members))
            if (world.Players.Find(member.Player) is { } player) member.Score = world.LeagueGroups.PointsOf(player, time);
    }

    int Whole(double expected) => (int)expected + (world.Random.NextDouble() < expected % 1 ? 1 : 0);

    /// <summary>Every member who did their part gets the reward that the club has reached.</summary>
    void EndMission(long from)
    {
        var (index, task) = (Settings.MissionTime.At(from), Settings.TaskAt(from));
        foreach (var club in world.Records.All<Club>())
        {
            var (progress, best) = (club.MissionProgress, club.Members.MaxBy(member => member.Progress)!);
            if (task.TierAt(progress) is { } tier)
                foreach (var member in club.Members.Where(member => member.Progress >= task.Qualify))
                    if (world.Players.Find(member.Player) is { Computer: null } player)
                        player.ClubRewards.Add(new(
                            $"{index}", task.Name, progress, Array.IndexOf(task.Tiers, tier) + 1, member.Progress, best.Player,
                            best.Progress, Goods.Of(tier.Rewards)));
            foreach (var member in world.Membership.PeopleIn(club).ToArray()) Notice(club, member, task, index);
            club.ProgressOfOthers = 0;
            foreach (var member in club.Members) member.Progress = 0;
            world.Membership.Refresh(club);
        }
    }

    /// <summary>
    /// Other clubs would like to have whoever does their part, until a computer player hands them this one. In some clubs, whoever hasn't
    /// played during a whole mission makes room for others.
    /// </summary>
    void Notice(Club club, ClubMember member, ClubTask task, long mission)
    {
        if (club.Founder == member.Player) return;
        var player = world.Players.Find(member.Player)!;
        if (member.Progress >= task.Qualify)
        {
            if (++member.Missions < Settings.Pace.Heir) InviteToAnother(player);
            else if (world.Membership.IsLedByComputer(club) && !world.Membership.IsAway(player.Id))
                world.Membership.HandOver(club, player.Id);
        }
        else if (world.Membership.FoundedAs(club) is { MakesRoom: true } && member.Since > 0
            && Math.Max(member.Since, player.LastMatch) < Settings.MissionTime.EndOf(mission - 1))
            world.Membership.Remove(world.Players.Find(club.Founder)!, player.Id);
    }

    void EndSeason(ClubHouse house)
    {
        const int Winners = 3;
        var places = world.Clubs.Rank();
        if (places is [{ Score: > 0 }, ..])
        {
            world.Membership.Find(places[0].ClubId)!.SeasonsWon++;
            places[0] = places[0] with { LeaderboardSeasonWonCounter = places[0].LeaderboardSeasonWonCounter + 1 };
        }
        house.Winner = places.FirstOrDefault(place => place.Score > 0);
        foreach (var place in places)
        {
            var club = world.Membership.Find(place.ClubId)!;
            foreach (var member in club.Members)
            {
                if (world.Players.Find(member.Player) is { Computer: null } player)
                    player.ClubSeason ??= new(place, [.. places.Take(Winners)]);
                member.Score = 0;
            }
            world.Membership.Refresh(club);
        }
    }

    /// <summary>Answers open invitations and requests, and lets the computer players look around for clubs.</summary>
    void Meet(long seconds)
    {
        foreach (var club in world.Records.All<Club>().ToArray())
        {
            // In older records, the strict clubs don't say yet that they are.
            if (world.Membership.FoundedAs(club) is { MakesRoom: true } founded && founded.Description != club.Card.Description)
                club.Card = club.Card with { Description = founded.Description };
            if (world.Membership.IsAway(club.Founder)) world.Membership.ReplaceFounder(club);
            foreach (var invitation in club.Invitations.ToArray()) Answer(club, invitation);
            foreach (var request in club.Requests.ToArray()) Answer(club, request);
            LookAround(club, seconds);
        }
    }

    void Answer(Club club, ClubInvitation invitation)
    {
        var player = world.Players.Find(invitation.Player)!;
        var isAnswered = player.Computer != null && invitation.Answer <= world.Now;
        // A founder doesn't leave their own club for another.
        var accepts = isAnswered && world.Membership.ClubOf(player)?.Founder != player.Id && Agrees();
        if (accepts && world.Membership.AcceptInvitation(player, club) == ClubAnswer.Success) return;
        if (isAnswered || IsOver(invitation.Expires)) world.Membership.EndInvitation(player, club, player.Id);
    }

    void Answer(Club club, ClubRequest request)
    {
        var founder = world.Players.Find(club.Founder)!;
        var isAnswered = founder.Computer != null && request.Answer <= world.Now;
        if (isAnswered && Agrees() && world.Membership.LetIn(founder, club, request.Player) == ClubAnswer.Success) return;
        if (isAnswered || IsOver(request.Expires)) world.Membership.EndRequest(founder, club, request.Player);
    }

    /// <summary>A day more is allowed: the clock may have been put back by some hours since.</summary>
    bool IsOver(long expires) => !world.IsAhead(expires, TimeSpan.FromDays(Settings.InvitationDays + 1));

    bool Agrees() => world.Random.Next(100) < Settings.Pace.Accepts;

    /// <summary>
    /// Now and then a computer player comes to a club with a free seat, and now and then one leaves. They come more often where people are,
    /// but leave a seat for those people's friends.
    /// </summary>
    void LookAround(Club club, long seconds)
    {
        var (hasPeople, isLedByComputer) = (world.Membership.PeopleIn(club).Any(), world.Membership.IsLedByComputer(club));
        var others = club.Members.Count + club.Requests.Count;
        var wait = !isLedByComputer ? Settings.Pace.Arrival * Minute * others * others
            : Settings.Pace.FreeSeat[hasPeople ? 0 : 1] * 60 * Minute;
        var seats = world.Membership.SeatsOf(club) - (hasPeople ? 1 : 0);
        if (others + club.Invitations.Count < seats && Happens(seconds, wait) && FindLonely(hasPeople) is { } lonely)
            _ = !club.IsPublic ? world.Membership.Ask(lonely, club)
                : isLedByComputer ? world.Membership.Invite(world.Players.Find(club.Founder)!, lonely)
                : world.Membership.Join(lonely, club);
        var guests = club.Members.Except(world.Membership.PeopleIn(club)).Where(member => member.Player != club.Founder).ToArray();
        // Those who have been there longest go first, so that whoever has just come stays for some weeks.
        if (guests.Length > 0 && Happens(seconds, Settings.Pace.Stay * World.Day / guests.Length))
            world.Membership.Leave(world.Players.Find(guests[0].Player)!);
    }

    bool Happens(long seconds, long wait) => world.Random.NextDouble() < 1 - Math.Exp(-(double)seconds / wait);

    /// <summary>A computer player without a club, or else, for people, one who leaves a club where none are.</summary>
    Player? FindLonely(bool forPeople)
    {
        var open =
            world.Computers.All.Where(computer => world.Membership.IsOpenTo(computer) && world.Membership.AskedBy(computer) == null
                && !world.Membership.IsInvited(computer)).ToArray();
        var lonely = Array.FindAll(open, computer => computer.Club == null);
        if (lonely.Length == 0 && forPeople)
            lonely = Array.FindAll(open,
                computer => world.Membership.ClubOf(computer) is { Members.Count: > 2 } club && club.Founder != computer.Id
                    && !world.Membership.PeopleIn(club).Any());
        return lonely.Length == 0 ? null : lonely[world.Random.Next(lonely.Length)];
    }

    /// <summary>A player without a club is invited to one now and then, unless they still have an invitation to answer.</summary>
    public void CatchUp(Player player)
    {
        CatchUp();
        ClubNews.ForgetOld(player, world.Now - MostAtOnce);
        player.NextClubInvitation = world.AtMost(player.NextClubInvitation, TimeSpan.FromDays(Settings.InvitationDays));
        if (player.Club != null)
        {
            // Players who leave their club have time to look around before they are invited to another.
            player.NextClubInvitation = 0;
            return;
        }
        // Rewards are shown in the player's club. Players who have none any more get theirs now.
        world.Inventory.Grant(player, player.ClubRewards.SelectMany(done => done.Rewards));
        player.ClubRewards.Clear();
        if (player.Computer != null || !world.Membership.IsOpenTo(player) || player.NextClubInvitation > world.Now) return;
        var isDue = player.NextClubInvitation > 0;
        player.NextClubInvitation = world.In(TimeSpan.FromMinutes(Settings.Pace.Invitation * (isDue ? 24 : 1)));
        if (isDue) InviteToAnother(player);
    }

    void InviteToAnother(Player player)
    {
        if (world.Membership.IsInvited(player)) return;
        var clubs = world.Records.All<Club>().Where(club => club.Id != player.Club && world.Membership.IsLedByComputer(club)
            && world.Membership.FoundedAs(club)?.MakesRoom != true && world.Membership.HasSeat(club, except: player)).ToArray();
        if (clubs.Length > 0) world.Membership.Invite(world.Players.Find(clubs[world.Random.Next(clubs.Length)].Founder)!, player);
    }
}
