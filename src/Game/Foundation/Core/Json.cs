using System.Buffers;
using System.Text.Json;
using System.Text.Json.Serialization;
using System.Text.Json.Serialization.Metadata;
using System.Text.RegularExpressions;

namespace GinRummy.Game;

/// <summary>Reads the servers' JSON. If they send null for a missing value, the field keeps its default.</summary>
static partial class Json
{
    static readonly JsonSerializerOptions Options = new()
    {
        IncludeFields = true,
        Converters = { new JsonStringEnumConverter() },
        TypeInfoResolver = new DefaultJsonTypeInfoResolver(),
    };

    /// <exception cref="JsonException">The text isn't JSON, or doesn't fit the type.</exception>
    public static T? Read<T>(string text)
    {
        try { return ReadWhole(text); }
        catch (InvalidOperationException)
        {
            // Somebody's name was cut in the middle of an emoji. Everything else can still be read.
            return ReadWhole(Escape().Replace(text, escape => escape.Groups["half"].Success ? @"\uFFFD" : escape.Value));
        }

        static T? ReadWhole(string text)
        {
            using var json = JsonDocument.Parse(text);
            return JsonSerializer.Deserialize<T>(Write(writer => CopyWithoutNulls(json.RootElement, writer)), Options);
        }
    }

    /// <summary>An escaped character. Emojis are written as two halves, each with its own escape.</summary>
    [GeneratedRegex(@"\\(u[Dd][89ABab]..\\u[Dd][C-Fc-f]..|(?<half>u[Dd][89A-Fa-f]..)|.)")]
    private static partial Regex Escape();

    /// <summary>
    /// Reading the player's document for the first time takes 280 ms, all but 2 of them for compiling code. This does the compiling in
    /// advance on another thread, with a made-up text that contains one of everything.
    /// </summary>
    public static Task Prepare<T>() =>
        Task.Run(() => JsonSerializer.Deserialize<T>(Write(writer => WriteSample(typeof(T), writer)), Options));

    static ReadOnlySpan<byte> Write(Action<Utf8JsonWriter> write)
    {
        var buffer = new ArrayBufferWriter<byte>();
        using (var writer = new Utf8JsonWriter(buffer, new() { SkipValidation = true })) write(writer);
        return buffer.WrittenSpan;
    }

    static void CopyWithoutNulls(JsonElement element, Utf8JsonWriter writer)
    {
        switch (element.ValueKind)
        {
            case JsonValueKind.Object:
                writer.WriteStartObject();
                foreach (var member in element.EnumerateObject())
                {
                    if (member.Value.ValueKind == JsonValueKind.Null) continue;
                    writer.WritePropertyName(member.Name);
                    CopyWithoutNulls(member.Value, writer);
                }
                writer.WriteEndObject();
                break;
            case JsonValueKind.Array:
                writer.WriteStartArray();
                foreach (var item in element.EnumerateArray())
                    if (item.ValueKind != JsonValueKind.Null) CopyWithoutNulls(item, writer);
                writer.WriteEndArray();
                break;
            default:
                element.WriteTo(writer);
                break;
        }
    }

    static void WriteSample(Type type, Utf8JsonWriter writer)
    {
        var info = Options.GetTypeInfo(type);
        if (info.Kind == JsonTypeInfoKind.Enumerable)
        {
            writer.WriteStartArray();
            WriteSample(info.ElementType!, writer);
            writer.WriteEndArray();
        }
        else if (type == typeof(string)) writer.WriteStringValue("");
        else if (type.IsClass)
        {
            writer.WriteStartObject();
            foreach (var member in info.Properties)
            {
                writer.WritePropertyName(member.Name);
                WriteSample(member.PropertyType, writer);
            }
            writer.WriteEndObject();
        }
        else JsonSerializer.Serialize(writer, Activator.CreateInstance(Nullable.GetUnderlyingType(type) ?? type), Options);
    }
}

/// <summary>Reads an object with any keys whose values are texts. Empty texts and all other values are left out.</summary>
sealed class TextsConverter : JsonConverter<Dictionary<string, string>>
{
    public override Dictionary<string, string> Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
    {
        if (reader.TokenType != JsonTokenType.StartObject) throw new JsonException("An object with texts was expected.");
        var texts = new Dictionary<string, string>();
        while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
        {
            var name = reader.GetString()!;
            reader.Read();
            if (reader.TokenType == JsonTokenType.String && reader.GetString() is { Length: > 0 } text) texts[name] = text;
            else reader.Skip();
        }
        return texts;
    }

    public override void Write(Utf8JsonWriter writer, Dictionary<string, string> texts, JsonSerializerOptions options) =>
        JsonSerializer.Serialize(writer, texts, options);
}
