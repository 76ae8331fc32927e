namespace GinRummy.Server;

partial class World
{
    public Legends Legends => field ??= new(this);
}

/// <summary>
/// What computer players are said to have done among themselves, as it fits their level. Nobody really plays these matches, and none of them
/// have to be stored: they follow from who the player is and from the clock.
/// </summary>
sealed class Legends(World world)
{
    /// <summary>All matches that brought a computer player to their level.</summary>
    public Tally Of(Player player) => Matches(player, MatchesOf(player));

    /// <summary>
    /// Those of the last month. Some months are better than others, but in each one they play as much as their clubs see. Whoever hasn't
    /// played more than that in their life has just begun.
    /// </summary>
    public Tally MonthOf(Player player)
    {
        const int Least = 70, Most = 400;
        var share = 0.3 + 0.15 * Math.Sin(world.Today / 10.0 + player.Id);
        var all = MatchesOf(player);
        return Matches(player, Math.Max(Math.Min(all, Least), (int)(Math.Min(all, Most) * share)));
    }

    int MatchesOf(Player player)
    {
        const int First = 2, ExperienceOfAMatch = 20;
        return (int)(First + world.Settings.TotalOf(player) / ExperienceOfAMatch);
    }

    /// <summary>Whether a computer player can have climbed to the division. It takes a level each time.</summary>
    public bool MayBeIn(int division, Player player) => player.Level >= world.Settings.FeatureLevels["leagues"] + division - 1;

    /// <summary>The place in the leagues of a computer player who is in no group with people.</summary>
    public object? LeagueOf(Player player)
    {
        if (player.Computer == null || !MayBeIn(1, player)) return null;
        const int LevelsToClimb = 3;
        var division = Math.Clamp(player.Level / LevelsToClimb, 1, world.Settings.Leagues.Divisions.Length);
        var zeal = LeagueGroups.ZealOf(player, world.Settings.Leagues.SeasonAt(world.Now));
        var place = 1 + (int)((1 - zeal) * world.Settings.Leagues.Group);
        return new { DivisionId = $"{division}", DivisionInstanceInfo = new { Position = place } };
    }

    /// <summary>Random numbers that are the same each time for the same player and number.</summary>
    public static Random ChanceOf(Player player, long of) => new((int)((player.Id * 1009 + of) * 2654435761 >> 8 & int.MaxValue));

    /// <summary>The figures for this many matches, given the player's skill. More matches never bring less.</summary>
    Tally Matches(Player player, int count)
    {
        var (skill, chance) = (world.Computers.SettingsOf(player).Skill, ChanceOf(player, 0));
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
            Streak = Math.Min(won, Math.Max(1, (int)(Math.Log2(won + 1) * (0.7 + skill)))),
            Chips = (long)won * table.Prize * 3 / 5 / 10 * 10,
            BestPrize = won == 0 ? 0 : table.Prize,
            Trophies = (long)won * table.Trophies,
        };

        int Part(int of, double share) => (int)(of * share * (0.9 + 0.2 * chance.NextDouble()) + chance.NextDouble());
    }
}
