using System.Globalization;
using System.Text.Json.Serialization;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>After this many matches, guests choose a name and a face before they go on.</summary>
    public required int NameAfterMatches { get; init; }
}

/// <summary>What we know about a player, as stored in the data folder. Each feature keeps its own part in its own folder.</summary>
sealed partial class Player
{
    public long Id { get; set; }

    [JsonIgnore] public string UserId => Id.ToString(CultureInfo.InvariantCulture);

    /// <summary>Empty until the player chooses one: the client then says "guest" in its own language.</summary>
    public string Name { get; set; } = "";

    /// <summary>One of the game's pictures, such as "DEFAULT:3", or the address of the player's own.</summary>
    public string AvatarUrl { get; set; } = "";

    /// <summary>The key of the <see cref="Server.Device"/> that the player first came with. Computer players have none.</summary>
    public string? Device { get; set; }

    public int Level { get; set; } = 1;

    /// <summary>Experience within the level.</summary>
    public long Experience { get; set; }

    public HashSet<string> OnboardingFlags { get; set; } = [];
    public HashSet<string> TemporaryFlags { get; set; } = [];
}
