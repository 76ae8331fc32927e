using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;

namespace GinRummy.Server;

static class Json
{
    public static readonly JsonSerializerOptions Options = new(JsonSerializerDefaults.Web)
    {
        AllowTrailingCommas = true,
        ReadCommentHandling = JsonCommentHandling.Skip,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        TypeInfoResolver = JsonTypeInfoResolver.Combine(NeededAtStart.Default, new DefaultJsonTypeInfoResolver()),
    };

    public static T Read<T>(string file)
    {
        using var stream = File.OpenRead(file);
        try { return JsonSerializer.Deserialize<T>(stream, Options)!; }
        catch (JsonException error) { throw new InvalidDataException($"{file}: {error.Message}", error); }
    }
}

/// <summary>How to read these is worked out when we build, not when we start: that saves 30 ms.</summary>
[JsonSerializable(typeof(Settings))]
[JsonSerializable(typeof(Dictionary<string, Category>))]
[JsonSerializable(typeof(JsonObject))]
[JsonSerializable(typeof(Player))]
sealed partial class NeededAtStart : JsonSerializerContext;
