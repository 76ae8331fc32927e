using System.Text.Json.Serialization;

namespace GinRummy.Server;

/// <summary>Players who compete with each other for a season. Computer players fill the places of missing people.</summary>
sealed partial class LeagueGroup
{
    public required string Id { get; init; }
    public required int Season { get; set; }
    public required int Division { get; init; }

    /// <summary>When its computer players began to play, in Unix seconds.</summary>
    public required long Begin { get; set; }

    /// <summary>The first group of a season is 1.</summary>
    public int Number { get; init; }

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

    /// <summary>The division of the latest group, also of an earlier season. A player who comes back starts one below it.</summary>
    [JsonPropertyName("latest")] public int LatestDivision { get; set; }
}

/// <summary>Somebody who takes part in a season.</summary>
sealed partial class LeagueMember
{
    public required long Player { get; init; }

    /// <summary>Trophies from matches in which a person took part, and from a rival's past spurts.</summary>
    public long Points { get; set; }

    /// <summary>How many matches a computer player wins against others by the end of the season: at least one. People have 0.</summary>
    public int Wins { get; init; }

    [JsonIgnore] public bool IsComputer => Wins > 0;

    /// <summary>The seed that decides when a computer player wins.</summary>
    public int Seed { get; init; }

    /// <summary>
    /// The trophies that a computer player has won so far. They sit down now and then, win a few matches, and do something else for hours.
    /// It always comes out the same, so none of it has to be stored.
    /// </summary>
    /// <param name="part">How much of a season they have had for it, from 0 to 1.</param>
    /// <param name="trophies">For a win at the division's usual table.</param>
    public long WonUntil(double part, TimeSpan season, int trophies)
    {
        const int MatchesAnEvening = 3, MinutesAMatch = 7;
        var random = new Random(Seed);
        var evenings = Enumerable.Range(0, 1 + Wins / MatchesAnEvening).Select(_ => random.NextDouble() * 0.98).ToArray();
        var won = 0L;
        for (var win = 0; win < Wins; win++)
        {
            var end = random.GetItems(evenings, 1)[0] + TimeSpan.FromMinutes(random.Next(1, 2 * MatchesAnEvening) * MinutesAMatch) / season;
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

    /// <summary>
    /// Their clubs see computer players play every day. So within hours they win a match or a few at the smallest table, and keep these
    /// trophies however often people beat them. They are so few that whoever wins for the first time passes somebody.
    /// </summary>
    long PointsOf(LeagueMember member, LeagueGroup group, long time)
    {
        const int FirstHours = 5 * 60 * 60, MostWins = 3;
        var hasWon = member.IsComputer && time - group.Begin > member.Seed % FirstHours;
        var least = hasWon ? world.Settings.Tables[0].Trophies * (1 + member.Seed % MostWins) : 0;
        return Math.Max(least, BalanceOf(member, group, time));
    }

    /// <summary>Below 0 if a computer player has lost more trophies than they had.</summary>
    public long BalanceOf(LeagueMember member, LeagueGroup group, long time)
    {
        var season = TimeSpan.FromDays(League.Days);
        time = Math.Min(time, League.EndOf(group.Season));
        var part = (time - group.Begin) / season.TotalSeconds;
        return member.Points + (member.Spurt?.WonUntil(time) ?? 0) + member.WonUntil(part, season, League[group.Division].Win);
    }

    /// <summary>The trophies that a player has in the season that runs until that time, or ends then.</summary>
    public long PointsOf(Player player, long time)
    {
        var season = League.SeasonAt(time - 1);
        var groups = world.Records.All<LeagueGroup>().Where(group => group.Season == season)
            .OrderBy(group => group.Number).ToArray();
        if (player.Computer == null)
            return Array.Find(groups, group => group.RivalsOf(player.Id) != null) is { } own ? PointsOf(own) : 0;
        // All computer players win as much as is usual in the first group: whoever plays later doesn't change their trophies. If they won
        // what is usual in the highest division, their clubs couldn't be beaten.
        return PointsOf(groups.FirstOrDefault()
            ?? new() { Id = "", Season = season, Division = Math.Max(1, Season.LatestDivision - 1), Begin = BeginOf(season, time) });

        long PointsOf(LeagueGroup group) => this.PointsOf(
            group.RivalsOf(player.Id)?.Find(member => member.Player == player.Id) ?? Invite(player, group.Division, season), group, time);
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
        // People are put into the same group until it is full of them, each replacing a computer player. Rivals are the last to go, since they
        // may be leading. A group may be from an earlier season if the machine's clock was ahead in the meantime.
        var latest = world.Records.Find<LeagueGroup>(Season.Groups.GetValueOrDefault(division)?[^1]);
        var group = latest?.Season == Season.Number && latest.Members.Count(member => !member.IsComputer) < League.Group
            ? latest : Gather(player, division);
        if (group.Members.Count == League.Group)
            group.Members.Remove(group.Members.Where(member => member.IsComputer).MinBy(member => (member.Ambition, member.Wins))!);
        group.Members.Add(new() { Player = player.Id });
        return group;
    }

    /// <summary>A person leaves the group. After the last one it is removed.</summary>
    public void Leave(LeagueGroup group)
    {
        if (++group.Gone == group.Members.Count(member => !member.IsComputer)) world.Records.Remove<LeagueGroup>(group.Id);
    }

    /// <summary>How many divisions this place in the group leads up: -1 for one further down.</summary>
    public int ClimbOf(LeagueRow row, LeagueGroup group)
    {
        var division = League[group.Division];
        return row.Place <= division.Up ? 1 : row.Place > group.Members.Count - division.Down ? -1 : 0;
    }

    /// <summary>
    /// Of the computer players who may be in the division, those nearest to the player's level take part, so that the player knows some of
    /// them from matches. The next ones are in another group.
    /// </summary>
    LeagueGroup Gather(Player player, int division)
    {
        var season = Season;
        // Of the player's last group, those whose place has led them here come along. The others are only asked if there is nobody else.
        var last = world.Leagues.GroupOf(player);
        var places = last == null ? [] : Rank(last, last.Members);
        var free = world.Computers.All.Where(computer => world.Legends.MayBeIn(division, computer))
            .OrderBy(computer => season.Computers.ContainsKey(computer.Id))
            .ThenBy(computer => Array.Find(places, row => row.Member.Player == computer.Id) is not { } row ? 1
                : last!.Division + ClimbOf(row, last) == division ? 0 : 2)
            .ThenBy(computer => Math.Abs(computer.Level - player.Level)).ToArray();
        var members = free.Take(League.Group - 1).ToArray();
        var id = Guid.NewGuid().ToString("N");
        if (!season.Groups.TryAdd(division, [id])) season.Groups[division].Add(id);
        season.LatestDivision = division;
        foreach (var computer in members) season.Computers.TryAdd(computer.Id, id);
        return world.Records.Add(id, new LeagueGroup
        {
            Id = id, Season = season.Number, Number = season.Groups.Values.Sum(groups => groups.Count), Division = division,
            Begin = BeginOf(season.Number, world.Now, League[division].PartFor(player.Trophies.Values.Sum())),
            Members = [.. members.Select(Invite)], Others = [.. free.Skip(members.Length).Take(League.Group).Select(Invite)],
        });

        LeagueMember Invite(Player computer) => this.Invite(computer, division, season.Number);
    }

    /// <summary>
    /// When the computer players of a group that is gathered at that time began to play. In the middle of a season they have some hours of
    /// play behind them: enough to have trophies, but not so many that nobody can catch up.
    /// </summary>
    /// <param name="least">How much of a season they have at least had: players who bring trophies find others who have some, too.</param>
    long BeginOf(int season, long time, double least = 0)
    {
        const int HeadStart = 36 * 60 * 60;
        return Math.Max(League.BeginOf(season), time - Math.Max(HeadStart, (long)(least * League.Days * World.Day)));
    }

    /// <summary>
    /// What a computer player does in a season is the same in every group of a division, and without one, however much people play. So
    /// nobody's trophies change when they get into a group, clubs keep their places, and everybody comes to the division that fits them.
    /// </summary>
    LeagueMember Invite(Player computer, int division, int season)
    {
        // In some seasons, everybody plays more than in others.
        const double Swing = 0.3;
        var mood = 1 + Swing * (2 * ZealOf(season) - 1);
        var (least, most) = (League[division].Wins[0], League[division].Wins[1]);
        // All seeds come from one row of random numbers: those that begin alike would give similar evenings.
        var random = new Random(season);
        for (var other = 0; other < computer.Computer; other++) random.Next();
        var wins = (int)Math.Round(mood * (least + (most - least) * ZealOf(computer, season)));
        // Whoever looks at their profile shouldn't find fewer trophies of a lifetime than of this week.
        wins = (int)Math.Min(wins, world.Legends.Of(computer).Trophies / League[division].Win);
        return new() { Player = computer.Id, Wins = Math.Max(1, wins), Seed = random.Next() };
    }

    /// <summary>How eagerly a computer player plays in a season, from 0 to 1. Players with similar ids differ widely.</summary>
    public static double ZealOf(Player computer, int season) => ZealOf(computer.Id + season);

    static double ZealOf(long number)
    {
        const double GoldenRatio = 0.618034;
        return number * GoldenRatio % 1;
    }
}
