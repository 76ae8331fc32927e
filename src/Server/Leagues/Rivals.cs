namespace GinRummy.Server;

partial class LeagueGroup
{
    /// <summary>The day on which its rivals last looked how people are doing.</summary>
    public long Day { get; set; }
}

partial class LeagueMember
{
    /// <summary>How many trophies a rival wants to have for each one of the best person. Everybody else has 0.</summary>
    public double Ambition { get; set; }

    /// <summary>What a rival does for it until tomorrow.</summary>
    public Spurt? Spurt { get; set; }
}

/// <summary>Matches that a rival plays besides the usual ones, each at any time between begin and end.</summary>
/// <param name="Trophies">For each match. They are lost if it is below 0.</param>
sealed record Spurt(long Begin, long End, int Matches, int Trophies, int Seed)
{
    public long WonUntil(long time)
    {
        var random = new Random(Seed);
        return Trophies * Enumerable.Range(0, Matches).Count(_ => Begin + random.NextDouble() * (End - Begin) <= time);
    }
}

partial class World
{
    public Rivals Rivals => field ??= new(this);
}

/// <summary>
/// Two computer players of each league, who keep up with a person who leads by far: until the last evening, nobody should know who will be
/// first.
/// </summary>
sealed class Rivals(World world)
{
    /// <summary>
    /// After each match that a person plays, the rivals look how many trophies the best person has, and win or lose by tomorrow what it
    /// takes. On the last day they look only once: whoever goes on playing then can still overtake them.
    /// </summary>
    public void KeepUp(LeagueGroup group)
    {
        const int SecondsAMatch = 7 * 60;
        var (now, last) = (world.Now, world.Settings.Leagues.EndOf(group.Season));
        var end = Math.Min(now + World.Day, last);
        if (end == last && group.Day == world.Today) return;
        group.Day = world.Today;
        var best = group.Members.Where(member => !member.IsComputer).Max(member => member.Points);
        var win = world.Settings.Leagues[group.Division].Win;
        if (best < win) return;
        // Whoever doesn't lead by far has rivals enough.
        const double Far = 1.8;
        if (group.Members.Exists(member => member is { IsComputer: true, Ambition: 0 }
            && best < Far * world.LeagueGroups.BalanceOf(member, group, now))) return;
        if (!group.Members.Exists(member => member.Ambition > 0)) Choose(group);
        foreach (var rival in group.Members.Where(member => member.Ambition > 0))
        {
            rival.Points += rival.Spurt?.WonUntil(now) ?? 0;
            rival.Spurt = null;
            // Whoever looks at their profile shouldn't find fewer trophies of a lifetime than of this week.
            var missing = Math.Min(rival.Ambition * best, TrophiesOf(rival) - win) - world.LeagueGroups.BalanceOf(rival, group, end);
            var trophies = missing > 0 ? win : -win / 2;
            var matches = (int)Math.Min(missing / trophies, (end - now) / SecondsAMatch);
            if (matches > 0) rival.Spurt = new(now, end, matches, trophies, world.Random.Next());
        }
    }

    /// <summary>Others every season, who have won enough in their life to be believed.</summary>
    void Choose(LeagueGroup group)
    {
        const int Enough = 1000;
        const double Spread = 0.3;
        double[] ambitions = [1.05, 0.9];
        var computers = group.Members.Where(member => member.IsComputer).OrderByDescending(member => TrophiesOf(member) >= Enough)
            .ThenBy(_ => world.Random.Next());
        foreach (var (rival, ambition) in computers.Zip(ambitions))
            rival.Ambition = ambition + Spread * (2 * world.Random.NextDouble() - 1);
    }

    long TrophiesOf(LeagueMember computer) => world.Players.Find(computer.Player) is { } player ? world.Legends.Of(player).Trophies : 0;
}
