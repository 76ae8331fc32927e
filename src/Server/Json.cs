using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;

namespace GinRummy.Server;

static class Json
{
    /// <summary>For our own records.</summary>
    public static readonly JsonSerializerOptions Stored = new(JsonSerializerDefaults.Web)
    {
        AllowTrailingCommas = true,
        ReadCommentHandling = JsonCommentHandling.Skip,
        Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        TypeInfoResolver = JsonTypeInfoResolver.Combine(NeededAtStart.Default, new DefaultJsonTypeInfoResolver()),
    };

    /// <summary>For everything that clients and designers read and write.</summary>
    public static readonly JsonSerializerOptions Options = new(Stored) { Converters = { new NeverShown() } };

    static readonly JsonSerializerOptions Unique = new(Options) { AllowDuplicateProperties = false };

    public static T Read<T>(string file)
    {
        using var stream = File.OpenRead(file);
        try { return JsonSerializer.Deserialize<T>(stream, Unique)!; }
        catch (JsonException error)
        {
            // .NET counts lines from 0, and editors from 1.
            throw SettingsFiles.Mistake($"{NameOf(file)}, line {error.LineNumber + 1}: {error.Message.Split(" Path: ")[0]}", error);
        }
        // A name stands twice in one place. .NET doesn't say in which line.
        catch (ArgumentException error) { throw SettingsFiles.Mistake($"{NameOf(file)}: {error.Message}", error); }
    }

    /// <summary>The path of an asset as designers know it: they edit the original, and not the copy beside the program.</summary>
    public static string NameOf(string asset) => asset.Replace(AppContext.BaseDirectory, "");
}

/// <summary>Keeps whole players out of answers: they hold more than others may see.</summary>
sealed class NeverShown : JsonConverter<Player>
{
    public override Player Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => throw new NotSupportedException();

    public override void Write(Utf8JsonWriter writer, Player value, JsonSerializerOptions options) =>
        throw new InvalidOperationException($"Send a {nameof(PublicProfile)}, not the player with all their data.");
}

/// <summary>The code that reads these is generated when we build, not when we start: that saves 30 ms.</summary>
[JsonSerializable(typeof(Settings))]
[JsonSerializable(typeof(Dictionary<string, Category>))]
[JsonSerializable(typeof(JsonObject))]
[JsonSerializable(typeof(Player))]
[JsonSerializable(typeof(Device))]
[JsonSerializable(typeof(GuestBook))]
sealed partial class NeededAtStart : JsonSerializerContext;
