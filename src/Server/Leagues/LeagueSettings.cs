namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/leagues.json.</summary>
    public required LeagueSettings Leagues { get; init; }
}

/// <param name="Begin">Of the first season.</param>
/// <param name="Days">How long each season runs.</param>
/// <param name="Group">So many players compete with each other.</param>
/// <param name="Divisions">From the lowest to the highest.</param>
sealed record LeagueSettings(DateTimeOffset Begin, double Days, int Group, Loyalty Loyalty, Division[] Divisions)
{
    public int SeasonAt(long time) => (int)Math.Floor((time - Begin.ToUnixTimeSeconds()) / Length);

    /// <summary>In Unix seconds.</summary>
    public long EndOf(int season) => Begin.ToUnixTimeSeconds() + (long)Math.Ceiling((season + 1) * Length);

    public long BeginOf(int season) => EndOf(season - 1);

    double Length => TimeSpan.FromDays(Days).TotalSeconds;

    /// <param name="division">Counted from 1.</param>
    public Division this[int division] => Divisions[division - 1];
}

/// <summary>For who stays in the highest division.</summary>
/// <param name="Seasons">So many in a row.</param>
sealed record Loyalty(int Seasons, Dictionary<string, long> Reward);

/// <param name="Bonus">So many percent more chips in every box.</param>
/// <param name="Win">The trophies that computer players get for a match.</param>
/// <param name="Wins">How many matches the laziest and the busiest of them win in a whole season.</param>
/// <param name="Up">So many of a group move up at the end.</param>
/// <param name="Down">So many move down.</param>
/// <param name="Rewards">By the last place that gets them.</param>
sealed record Division(int Bonus, int Win, int[] Wins, int Up, int Down, Dictionary<int, Dictionary<string, long>> Rewards)
{
    public Goods[] RewardsOf(int place) => Rewards.OrderBy(step => step.Key).FirstOrDefault(step => place <= step.Key).Value is { } goods
        ? Goods.Of(goods)
        : [];
}
