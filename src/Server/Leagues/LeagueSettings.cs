using System.Text.Json.Serialization;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/leagues.json.</summary>
    public required LeagueSettings Leagues { get; init; }
}

/// <param name="Begin">When the first season begins.</param>
/// <param name="Days">How long each season runs.</param>
/// <param name="Group">How many players compete with each other.</param>
/// <param name="Divisions">From the lowest to the highest.</param>
/// <param name="Table">A table that opens for a while, again and again. Null: there is none.</param>
sealed record LeagueSettings(DateTimeOffset Begin, double Days, int Group, Loyalty Loyalty, Division[] Divisions, LeagueTable? Table = null)
    : IJsonOnDeserialized
{
    void IJsonOnDeserialized.OnDeserialized() => Settings.CheckLength("leagues.days", Days);

    public int SeasonAt(long time) => (int)Math.Floor((time - Begin.ToUnixTimeSeconds()) / Length);

    /// <summary>In Unix seconds.</summary>
    public long EndOf(int season) => Begin.ToUnixTimeSeconds() + (long)Math.Ceiling((season + 1) * Length);

    public long BeginOf(int season) => EndOf(season - 1);

    double Length => TimeSpan.FromDays(Days).TotalSeconds;

    /// <param name="division">Counted from 1. A group may still have a division that is no longer there: it counts as the highest.</param>
    public Division this[int division] => Divisions[Math.Min(division, Divisions.Length) - 1];
}

/// <summary>A table where players win more for their league than elsewhere.</summary>
/// <param name="Opens">When it opens for the first time.</param>
/// <param name="Every">From one opening to the next.</param>
/// <param name="Lasts">How long it stays open.</param>
sealed record LeagueTable(DateTimeOffset Opens, TimeSpan Every, TimeSpan Lasts, Stake Stake) : IJsonOnDeserialized
{
    void IJsonOnDeserialized.OnDeserialized() => Settings.CheckLength("leagues.table.every", Every.TotalDays);

    /// <summary>When it closes, in Unix seconds. Null: it is closed.</summary>
    public long? EndAt(long now)
    {
        var since = now - Opens.ToUnixTimeSeconds();
        if (since < 0) return null;
        var end = now - since % (long)Every.TotalSeconds + (long)Lasts.TotalSeconds;
        return now < end ? end : null;
    }
}

/// <summary>The reward for players who stay in the highest division.</summary>
/// <param name="Seasons">How many seasons in a row it takes.</param>
/// <param name="Reward">A frame, a face or a card back. Boxes don't hold it.</param>
sealed record Loyalty(int Seasons, string Reward);

/// <param name="Bonus">How many percent more chips are in every box.</param>
/// <param name="Win">The trophies that computer players get for a win.</param>
/// <param name="Wins">How many matches the laziest and the busiest of them win in a usual season.</param>
/// <param name="Up">How many players of a group move up at the end.</param>
/// <param name="Down">How many move down.</param>
/// <param name="Rewards">By the last place that gets them.</param>
sealed record Division(int Bonus, int Win, int[] Wins, int Up, int Down, Dictionary<int, Dictionary<string, long>> Rewards)
{
    /// <summary>How much of a season the busiest computer player needs for so many trophies.</summary>
    public double PartFor(long trophies) => (double)trophies / (Win * Wins[1]);

    public Goods[] RewardsOf(int place) => Rewards.OrderBy(step => step.Key).FirstOrDefault(step => place <= step.Key).Value is { } goods
        ? Goods.Of(goods)
        : [];
}
