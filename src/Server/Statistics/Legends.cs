namespace GinRummy.Server;

/// <summary>The day on which this card room opened, counted from 1970.</summary>
sealed class FirstDay
{
    public long Day { get; set; }
}

partial class World
{
    public Legends Legends => field ??= new(this);
}

/// <summary>
/// The matches that computer players are said to play among themselves. Nobody really plays them, and none of them have to be stored: they
/// follow from who the player is and from the clock.
/// </summary>
sealed class Legends(World world)
{
    /// <summary>All matches that brought a computer player to their level, and those since the card room opened.</summary>
    public Tally Of(Player player)
    {
        const int ExperienceOfAMatch = 15, First = 9;
        var opening = world.Records.The<FirstDay>();
        if (opening.Day == 0 || opening.Day > world.Today) opening.Day = world.Today;
        var youth = Matches(player, (int)(First + world.Settings.TotalOf(player) / ExperienceOfAMatch), ChanceOf(player, 0));
        return Days(player, opening.Day, world.Today).Aggregate(youth + MonthOf(player, opening.Day), (sum, day) => sum + day);
    }

    public Tally MonthOf(Player player) => MonthOf(player, world.Today);

    /// <summary>The month up to that day.</summary>
    Tally MonthOf(Player player, long until) =>
        Days(player, until - Statistics.Month, until).Aggregate(new Tally(), (sum, day) => sum + day);

    /// <summary>What a computer player has played on each day, from the one after the first up to the last.</summary>
    IEnumerable<Tally> Days(Player player, long first, long last)
    {
        for (var day = first + 1; day <= last; day++)
        {
            var chance = ChanceOf(player, day);
            // Players of a higher level play more, and some days are better than others.
            var most = Math.Min(14, 2 + player.Level);
            yield return Matches(player, Math.Max(0, chance.Next(-most / 3, most)), chance);
        }
    }

    /// <summary>The place in the leagues of a computer player who is in no group with people.</summary>
    public object? LeagueOf(Player player)
    {
        const int LevelsToClimb = 3;
        if (player.Computer == null || !world.Settings.IsOpen("leagues", player)) return null;
        var division = Math.Clamp(player.Level / LevelsToClimb, 1, world.Settings.Leagues.Divisions.Length);
        var place = 1 + ChanceOf(player, world.Settings.Leagues.SeasonAt(world.Now)).Next(world.Settings.Leagues.Group);
        return new { DivisionId = $"{division}", DivisionInstanceInfo = new { Position = place } };
    }

    /// <summary>Random numbers that are the same each time for the same player and number.</summary>
    public static Random ChanceOf(Player player, long of) => new((int)((player.Id * 1009 + of) * 2654435761 >> 8 & int.MaxValue));

    /// <summary>The figures for this many matches, given the player's skill.</summary>
    Tally Matches(Player player, int count, Random chance)
    {
        var skill = world.Computers.SettingsOf(player).Skill;
        var table = world.Settings.Tables.Last(table => table.Level <= player.Level);
        var won = Part(count, 0.36 + 0.26 * skill);
        var gins = Part(won, 0.5 + 0.6 * skill);
        return new()
        {
            Played = count,
            Won = won,
            Gins = gins,
            BigGins = Part(gins, 0.06),
            Undercuts = Part(won, 0.12 + 0.3 * skill),
            Streak = Math.Min(won, (int)(Math.Log2(won + 1) * (0.7 + skill))),
            Chips = (long)won * table.Prize * 3 / 5 / 10 * 10,
            BestPrize = won == 0 ? 0 : table.Prize,
            Trophies = (long)won * table.Trophies,
        };

        int Part(int of, double share) => (int)(of * share * (0.9 + 0.2 * chance.NextDouble()) + chance.NextDouble());
    }
}
