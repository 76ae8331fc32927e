using System.Globalization;
using System.Text.Json.Nodes;

namespace GinRummy.Game;

/// <summary>What the server tells the player without having been asked becomes an action. Each feature brings its own kinds.</summary>
/// <param name="Key">Tells the kind.</param>
sealed record Push(string Key, Func<PushValues, Action> Read);

static class PushBindings
{
    /// <summary>Has pushes of a kind become actions. One that lacks what its reader asks for is logged and dropped.</summary>
    public static void Push(this Bindings bindings, string key, Func<PushValues, Action> read) => bindings.Instance(new Push(key, read));
}

/// <summary>What came with a push. Servers write numbers as numbers or as texts.</summary>
sealed class PushValues(JsonNode? values)
{
    /// <exception cref="FormatException">The push came without values. All members below fail with it too.</exception>
    public JsonObject All => values as JsonObject ?? throw new FormatException("Its values are missing");

    /// <summary>Null if there is none.</summary>
    public string? Text(string name) => All[name]?.ToString();

    /// <exception cref="FormatException">It is missing, or no whole number.</exception>
    public long Number(string name) => long.Parse(Text(name) ?? "", CultureInfo.InvariantCulture);

    public PushValues Part(string name) => new(All[name]);
}
