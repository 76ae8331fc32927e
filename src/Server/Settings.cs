using System.Text.Json;
using System.Text.Json.Serialization;

namespace GinRummy.Server;

/// <summary>The numbers behind the game, as written in assets/server/settings.json. A feature adds its part in its own folder.</summary>
sealed partial record Settings(
    Version OldestClient,
    NewGuest Guest,
    Stake[] Tables,
    string[] Variants,
    string DefaultTable,
    int RematchSeconds,
    long[] LevelSteps,
    Dictionary<string, int> FeatureLevels,
    string[] Features) : IJsonOnDeserialized
{
    void IJsonOnDeserialized.OnDeserialized()
    {
        CheckLength("levelSteps", LevelSteps.DefaultIfEmpty().Min());
        // Whoever sat down at the second one would pay the entry of the first one, and play for its prize.
        foreach (var (id, count) in Tables.Append(Leagues.Table?.Stake).OfType<Stake>().CountBy(table => table.Id))
            if (count > 1) throw new JsonException($"There are {count} tables with the id {id}.");
    }

    /// <summary>Refuses lengths of 0: a level that takes no experience, for example, would never let a match end.</summary>
    public static void CheckLength(string name, double length)
    {
        if (length <= 0) throw new JsonException($"{name} must be above 0.");
    }

    /// <summary>Whether a player's level is high enough for a feature, or for the "events", which no new level announces.</summary>
    public bool IsOpen(string feature, Player player) =>
        player.Level >= (feature == "events" ? EventLevel : FeatureLevels.GetValueOrDefault(feature));

    /// <summary>How much experience it takes to get through the level. The last step repeats.</summary>
    public long StepOf(int level) => LevelSteps[Math.Min(level, LevelSteps.Length) - 1];

    /// <summary>All experience since the player's first game.</summary>
    public long TotalOf(Player player) => player.Experience + Enumerable.Range(1, player.Level - 1).Sum(StepOf);
}

/// <param name="Items">How many of each item the guest owns.</param>
/// <param name="InUse">Which of these items are in use.</param>
/// <param name="Avatars">One of them becomes the guest's face.</param>
sealed record NewGuest(Dictionary<string, long> Items, string[] InUse, string[] Avatars, string[] OnboardingFlags);

/// <summary>A table, with what it costs and what it brings to play there.</summary>
/// <param name="Level">The level from which players may sit there.</param>
/// <param name="Trophies">For a win. A loss costs half of them.</param>
/// <param name="Look">Which set of table pictures it has.</param>
/// <param name="Room">How luxurious the room is that it stands in.</param>
sealed record Stake(string Id, int Entry, int Prize, int Level, int Trophies, int MaxTrophies, int Experience, int Look, int Room);
