using System.Text.Json;
using System.Text.Json.Serialization;

namespace GinRummy.Server;

/// <summary>As in <c>{"rank":"QUEEN","suit":"HEARTS"}</c>.</summary>
sealed class CardJson : JsonConverter<Card>
{
    static readonly string[] Ranks = [.. Enum.GetNames<Rank>().Select(name => name.ToUpperInvariant())];
    static readonly string[] Suits = [.. Enum.GetNames<Suit>().Select(name => name.ToUpperInvariant())];

    public override Card Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
    {
        using var json = JsonDocument.ParseValue(ref reader);
        return new((Rank)Find(Ranks, "rank"), (Suit)Find(Suits, "suit"));

        int Find(string[] names, string name) =>
            json.RootElement.ValueKind == JsonValueKind.Object && json.RootElement.TryGetProperty(name, out var value)
            && value.ValueKind == JsonValueKind.String && Array.IndexOf(names, value.GetString()) is >= 0 and var index
                ? index
                : throw new JsonException($"The card's {name} is missing or unknown.");
    }

    public override void Write(Utf8JsonWriter writer, Card card, JsonSerializerOptions options)
    {
        writer.WriteStartObject();
        writer.WriteString("rank", Ranks[(int)card.Rank]);
        writer.WriteString("suit", Suits[(int)card.Suit]);
        writer.WriteEndObject();
    }
}
