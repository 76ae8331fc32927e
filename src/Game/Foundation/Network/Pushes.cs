using System.Globalization;
using System.Text.Json.Nodes;

namespace GinRummy.Game;

/// <summary>Turns one kind of push, which the server sends without being asked, into an action. Features bind their own.</summary>
/// <param name="Key">The kind of push.</param>
/// <param name="IsType">The push says so in its "type", and may have any "key".</param>
sealed record Push(string Key, Func<PushValues, Action> Read, bool IsType = false);

static class PushBindings
{
    /// <summary>Turns pushes of a kind into actions. A push that lacks a value its reader needs is logged and dropped.</summary>
    public static void Push(this Bindings bindings, string key, Func<PushValues, Action> read, bool isType = false) =>
        bindings.Instance(new Push(key, read, isType));
}

/// <summary>The values of a push. Servers send numbers either as numbers or as texts.</summary>
sealed class PushValues(JsonNode? values)
{
    /// <exception cref="FormatException">The push came without values. All members below throw this too.</exception>
    public JsonObject All => values as JsonObject ?? throw new FormatException("Its values are missing");

    /// <summary>Null if there is none.</summary>
    public string? Text(string name) => All[name]?.ToString();

    /// <exception cref="FormatException">It is missing, or isn't a whole number.</exception>
    public long Number(string name) => long.Parse(Text(name) ?? "", CultureInfo.InvariantCulture);

    public PushValues Part(string name) => new(All[name]);
}
