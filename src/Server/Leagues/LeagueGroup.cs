namespace GinRummy.Server;

/// <summary>Players who compete with each other for a season. Computer players fill the places of missing people.</summary>
sealed class LeagueGroup
{
    public required string Id { get; init; }
    public required int Season { get; set; }
    public required int Division { get; init; }

    /// <summary>When its computer players began to play, in Unix seconds.</summary>
    public required long Begin { get; set; }

    public List<LeagueMember> Members { get; set; } = [];

    /// <summary>Computer players who compete in another group of the division.</summary>
    public List<LeagueMember> Others { get; set; } = [];

    /// <summary>How many people have left it, because their season is over or their account was deleted.</summary>
    public int Gone { get; set; }

    /// <summary>Those with whom a player competes, the player included; null if the group doesn't know the player.</summary>
    public List<LeagueMember>? RivalsOf(long player) =>
        Array.Find([Members, Others], rivals => rivals.Exists(member => member.Player == player));
}

/// <summary>The groups of the current season.</summary>
sealed class LeagueSeason
{
    public int Number { get; set; }

    /// <summary>The groups of each division. Only the latest one may have room for people.</summary>
    public Dictionary<int, List<string>> Groups { get; set; } = [];

    /// <summary>The group of each computer player, the first one if there are several.</summary>
    public Dictionary<long, string> Computers { get; set; } = [];
}

/// <summary>Somebody who takes part in a season.</summary>
sealed class LeagueMember
{
    public required long Player { get; init; }

    /// <summary>Trophies from matches in which a person took part.</summary>
    public long Points { get; set; }

    /// <summary>How many matches a computer player wins against others by the end of the season.</summary>
    public int Wins { get; init; }

    /// <summary>The seed that decides when a computer player wins.</summary>
    public int Seed { get; init; }

    /// <summary>
    /// The trophies that a computer player has won so far. They sit down now and then, win a few matches, and do something else for hours.
    /// It always comes out the same, so none of it has to be stored.
    /// </summary>
    /// <param name="part">How much of the group's time has passed, from 0 to 1.</param>
    /// <param name="trophies">For a win at the division's usual table.</param>
    public long WonUntil(double part, TimeSpan time, int trophies)
    {
        const int MatchesAnEvening = 3, MinutesAMatch = 7;
        var random = new Random(Seed);
        var evenings = Enumerable.Range(0, 1 + Wins / MatchesAnEvening).Select(_ => random.NextDouble() * 0.98).ToArray();
        var won = 0L;
        for (var win = 0; win < Wins; win++)
        {
            var end = random.GetItems(evenings, 1)[0] + TimeSpan.FromMinutes(random.Next(1, 2 * MatchesAnEvening) * MinutesAMatch) / time;
            // Some matches are played at a cheaper table.
            var prize = random.Next(3) == 0 ? trophies * 2 / 3 : trophies;
            if (part >= Math.Min(1, end)) won += prize;
        }
        return won;
    }
}

/// <param name="Place">From 1.</param>
sealed record LeagueRow(int Place, long Points, LeagueMember Member, Goods[] Rewards)
{
    /// <summary>The place, as players are told it. 0: nobody has a rank without a trophy.</summary>
    public int Rank => Points > 0 ? Place : 0;
}

partial class World
{
    public LeagueGroups LeagueGroups => field ??= new(this);
}

/// <summary>Brings players together for a season, and ranks them.</summary>
sealed class LeagueGroups(World world)
{
    LeagueSettings League => world.Settings.Leagues;

    /// <summary>
    /// The best come first. With equal trophies, people come before computer players, and without any after them: then the first trophies
    /// always move them up.
    /// </summary>
    public LeagueRow[] Rank(LeagueGroup group, IEnumerable<LeagueMember> members)
    {
        var division = League[group.Division];
        return
        [
            .. members.Select(member => (Member: member, Points: PointsOf(member, group, world.Now)))
                .OrderByDescending(row => row.Points).ThenBy(row => row.Points > 0 ? row.Member.Wins : -row.Member.Wins)
                .Select((row, index) => new LeagueRow(index + 1, row.Points, row.Member, division.RewardsOf(index + 1))),
        ];
    }

    long PointsOf(LeagueMember member, LeagueGroup group, long time)
    {
        var length = TimeSpan.FromSeconds(Math.Max(1, League.EndOf(group.Season) - group.Begin));
        var part = (time - group.Begin) / length.TotalSeconds;
        return Math.Max(0, member.Points + member.WonUntil(part, length, League[group.Division].Win));
    }

    /// <summary>
    /// The trophies that a computer player has in the season that runs until that time, or ends then: those that people see in their group.
    /// </summary>
    public long PointsOf(Player computer, long time)
    {
        var season = League.SeasonAt(time - 1);
        var groups = world.Records.All<LeagueGroup>().Where(group => group.Season == season).ToArray();
        var group = Array.Find(groups, group => group.Members.Exists(IsComputer))
            ?? Array.Find(groups, group => group.Others.Exists(IsComputer));
        if (group != null) return PointsOf(group.RivalsOf(computer.Id)!.Find(IsComputer)!, group, time);
        // The others win as much as they would there. If they won what is usual in the highest division, their clubs couldn't be beaten.
        var (division, begin) = (groups.FirstOrDefault()?.Division ?? 1, League.BeginOf(season));
        var chance = Legends.ChanceOf(computer, season);
        var member = Invite(computer.Id, division, chance.NextDouble(), League.EndOf(season) - begin, chance);
        return PointsOf(member, new() { Id = "", Season = season, Division = division, Begin = begin }, time);

        bool IsComputer(LeagueMember member) => member.Player == computer.Id;
    }

    public LeagueSeason Season
    {
        get
        {
            var (season, number) = (world.Records.The<LeagueSeason>(), League.SeasonAt(world.Now));
            if (season.Number < number) (season.Groups, season.Computers) = ([], []);
            season.Number = number;
            return season;
        }
    }

    /// <summary>Finds a place for a player in a division of the running season.</summary>
    public LeagueGroup Enter(Player player, int division)
    {
        // People are put into the same group, each replacing a computer player, until there are no computer players left in it. A group may
        // be from an earlier season if the machine's clock was ahead in the meantime.
        var latest = world.Records.Find<LeagueGroup>(Season.Groups.GetValueOrDefault(division)?[^1]);
        var group = latest?.Season == Season.Number && latest.Members.Exists(member => member.Wins > 0) ? latest : Gather(player, division);
        if (group.Members.Count == League.Group)
            group.Members.Remove(group.Members.Where(member => member.Wins > 0).MinBy(member => member.Wins)!);
        group.Members.Add(new() { Player = player.Id });
        return group;
    }

    /// <summary>A person leaves the group. After the last one it is removed.</summary>
    public void Leave(LeagueGroup group)
    {
        if (++group.Gone == group.Members.Count(member => member.Wins == 0)) world.Records.Remove<LeagueGroup>(group.Id);
    }

    /// <summary>
    /// Of the computer players who may be in the division, those nearest to the player's level take part, so that the player knows some of
    /// them from matches. The next ones are in another group.
    /// </summary>
    LeagueGroup Gather(Player player, int division)
    {
        // In a group that begins in the middle of a season, the computer players start with this many seconds of play: long enough to have
        // trophies, but not so long that nobody can catch up.
        const int HeadStart = 36 * 60 * 60;
        var season = Season;
        var begin = Math.Max(League.BeginOf(season.Number), world.Now - HeadStart);
        var time = League.EndOf(season.Number) - begin;
        var free = world.Computers.All.Where(computer => world.Legends.MayBeIn(division, computer))
            .OrderBy(computer => season.Computers.ContainsKey(computer.Id))
            .ThenBy(computer => Math.Abs(computer.Level - player.Level)).Select(computer => computer.Id).ToArray();
        var members = free.Take(League.Group - 1).ToArray();
        world.Random.Shuffle(members);
        var id = Guid.NewGuid().ToString("N");
        if (!season.Groups.TryAdd(division, [id])) season.Groups[division].Add(id);
        foreach (var computer in members) season.Computers.TryAdd(computer, id);
        var group = world.Records.Add(id, new LeagueGroup
        {
            Id = id, Season = season.Number, Division = division, Begin = begin,
            Members = [.. members.Select((computer, index) =>
                Invite(computer, division, (index + world.Random.NextDouble()) / members.Length, time, world.Random))],
            Others = [.. free.Skip(members.Length).Take(League.Group)
                .Select(computer => Invite(computer, division, world.Random.NextDouble(), time, world.Random))],
        });
        world.Clubs.CountTrophies();
        return group;
    }

    /// <param name="zeal">How eagerly they play, from 0 to 1. Few play every evening.</param>
    /// <param name="time">How much of the season they play, in seconds.</param>
    LeagueMember Invite(long computer, int division, double zeal, long time, Random random)
    {
        const double Rarity = 1.5;
        var (least, most) = (League[division].Wins[0], League[division].Wins[1]);
        var wins = (least + (most - least) * Math.Pow(zeal, Rarity)) * time / TimeSpan.FromDays(League.Days).TotalSeconds;
        return new() { Player = computer, Wins = Math.Max(1, (int)Math.Round(wins)), Seed = random.Next() };
    }
}
