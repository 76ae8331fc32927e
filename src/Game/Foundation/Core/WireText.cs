using System.Text.Json;
using System.Text.Json.Serialization;

namespace GinRummy.Game;

/// <summary>Enumerations as the servers write them: BigGin is "BIG_GIN". Any other text becomes Unknown.</summary>
sealed class WireText<T> : JsonConverter<T> where T : struct, Enum
{
    static readonly Dictionary<string, T> Values = Enum.GetValues<T>().ToDictionary(Write, StringComparer.OrdinalIgnoreCase);

    public override T Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) =>
        Values.TryGetValue(reader.GetString()!, out var value) ? value : Values["UNKNOWN"];

    public override void Write(Utf8JsonWriter writer, T value, JsonSerializerOptions options) => writer.WriteStringValue(Write(value));

    static string Write(T value) => JsonNamingPolicy.SnakeCaseUpper.ConvertName($"{value}");
}
