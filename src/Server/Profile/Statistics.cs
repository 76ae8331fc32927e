using System.Globalization;

namespace GinRummy.Server;

partial class Player
{
    /// <summary>
    /// For the profile. Rules go by <see cref="MatchesPlayed"/> and <see cref="MatchesWon"/>, which already include the match that is being
    /// booked, and also those from before there were statistics.
    /// </summary>
    public Tally Matches { get; set; } = new();

    /// <summary>The matches of the last days on which the player has played, by day, counted from 1970.</summary>
    public Dictionary<long, Tally> MatchesByDay { get; set; } = [];
}

partial class World
{
    public Statistics Statistics => field ??= new(this);
}

/// <summary>Counts what players achieve in their matches, for their profiles.</summary>
sealed class Statistics(World world) : Feature
{
    public const int Month = 30;

    /// <summary>A day that has yet to come was counted while the machine's clock was wrong.</summary>
    public override void CatchUp(Player player)
    {
        if (player.LastWin > world.Today) player.LastWin = 0;
    }

    public override void MatchFinished(FinishedMatch match)
    {
        var (chips, trophies) =
            (match.Outcomes.CurrencyOutcome?.Winnings ?? 0, Math.Max(0, match.Outcomes.TrophyOutcome?.TrophiesDiff ?? 0));
        Add(match.Player, match.IsWon, chips, trophies, match.Player.WinsInARow, match.WonRounds);
        if (match.Opponent.Computer == null) return;
        if (match.IsWon) Add(match.Opponent, false, 0, 0, 0, []);
        else Add(match.Opponent, true, match.Table?.Prize ?? 0, match.Table?.Trophies ?? 0, 1, []);
    }

    void Add(Player player, bool isWon, long chips, long trophies, int streak, IEnumerable<WonRound> rounds)
    {
        var tally = new Tally
        {
            Played = 1,
            Won = isWon ? 1 : 0,
            Gins = rounds.Count(round => round.Result is RoundResult.Gin or RoundResult.BigGin),
            BigGins = rounds.Count(round => round.Result == RoundResult.BigGin),
            Undercuts = rounds.Count(round => round.Result == RoundResult.Undercut),
            Streak = streak,
            Chips = chips,
            BestPrize = chips,
            Trophies = trophies,
        };
        player.Matches += tally;
        player.MatchesByDay[world.Today] = player.MatchesByDay.GetValueOrDefault(world.Today, new()) + tally;
        foreach (var day in player.MatchesByDay.Keys.Order().SkipLast(Month).ToArray()) player.MatchesByDay.Remove(day);
    }

    public object[] Of(Player player)
    {
        var (ever, lately) = (player.Matches, player.MatchesByDay
            .Where(day => day.Key > world.Today - Month && day.Key <= world.Today).Aggregate(new Tally(), (sum, day) => sum + day.Value));
        if (player.Computer != null) (ever, lately) = (ever + world.Legends.Of(player), lately + world.Legends.MonthOf(player));
        return [Show("alltime", ever), Show("30days", lately)];

        static object Show(string category, Tally tally) => new
        {
            Category = category,
            StatsList = tally.Figures.Select(figure => new { figure.Name, Value = figure.Value.ToString(CultureInfo.InvariantCulture) }),
        };
    }
}

partial class Me
{
    public object[] Statistics => visit.World.Statistics.Of(visit.Player);
}

partial class PublicProfile
{
    public object[] Statistics => visit.World.Statistics.Of(player);
}
