using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace GinRummy.Server;

/// <summary>
/// What a designer may change: settings.json, configuration.json and items.json. A feature may keep its share of them in its own file, such
/// as <c>{ "settings": { "leagues": … }, "items": { "currency": … } }</c> in leagues.json.
/// </summary>
/// <param name="more">Another file of this kind. It overrides the others.</param>
sealed class SettingsFiles(string folder, string? more)
{
    static readonly string[] Common = ["settings", "configuration", "items"];

    /// <summary>Whatever has been left out, emptied or misspelt is reported at the start, and not by the first player who needs it.</summary>
    static readonly JsonSerializerOptions Strict = new(Json.Options)
    {
        RespectRequiredConstructorParameters = true,
        RespectNullableAnnotations = true,
        UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
    };

    readonly ILookup<string, JsonObject> parts =
        (from file in Directory.GetFiles(folder, "*.json").Order(StringComparer.Ordinal)
            .Where(file => !Common.Contains(Path.GetFileNameWithoutExtension(file)))
            .Concat(more == null ? [] : [more])
         from part in Json.Read<JsonObject>(file)
         select (part.Key, Value: Common.Contains(part.Key) && part.Value is JsonObject value ? value : throw Mistake(
             $"{Json.NameOf(file)}: {part.Key} has to be one of {string.Join(", ", Common)}, with braces.")))
        .ToLookup(part => part.Key, part => part.Value);

    /// <summary>May be called on several threads at once.</summary>
    public T Read<T>(string name)
    {
        var all = Json.Read<JsonObject>(Path.Combine(folder, name + ".json"));
        foreach (var part in parts[name]) Merge(all, part);
        try { return all.Deserialize<T>(Strict)!; }
        catch (JsonException error)
        {
            var files = Json.NameOf(folder) + (more == null ? "" : $" with {more}");
            throw Mistake($"{files}, {name}{error.Path?[1..]}: {error.Message.Split(" Path: ")[0]}", error);
        }
    }

    /// <summary>By this the game knows that somebody has to correct a setting. Deleting the file would help nobody.</summary>
    public static InvalidDataException Mistake(string message, Exception? cause = null) =>
        new(message, cause) { Data = { ["IsSetting"] = true } };

    static void Merge(JsonObject all, JsonObject part)
    {
        foreach (var (name, value) in part)
            if (all[name] is JsonObject before && value is JsonObject more) Merge(before, more);
            else all[name] = value?.DeepClone();
    }
}
