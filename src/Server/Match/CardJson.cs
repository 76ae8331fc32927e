using System.Text.Json;
using System.Text.Json.Serialization;

namespace GinRummy.Server;

/// <summary>As in <c>{"rank":"QUEEN","suit":"HEARTS"}</c>.</summary>
sealed class CardJson : JsonConverter<Card>
{
    static readonly string[] ranks = [.. Enum.GetNames<Rank>().Select(name => name.ToUpperInvariant())];
    static readonly string[] suits = [.. Enum.GetNames<Suit>().Select(name => name.ToUpperInvariant())];

    public override Card Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options)
    {
        using var json = JsonDocument.ParseValue(ref reader);
        return new((Rank)Find(ranks, "rank"), (Suit)Find(suits, "suit"));

        int Find(string[] names, string name) =>
            json.RootElement.ValueKind == JsonValueKind.Object && json.RootElement.TryGetProperty(name, out var value)
            && value.ValueKind == JsonValueKind.String && Array.IndexOf(names, value.GetString()) is >= 0 and var index
                ? index
                : throw new JsonException($"The card's {name} is missing or unknown.");
    }

    public override void Write(Utf8JsonWriter writer, Card card, JsonSerializerOptions options)
    {
        writer.WriteStartObject();
        writer.WriteString("rank", ranks[(int)card.Rank]);
        writer.WriteString("suit", suits[(int)card.Suit]);
        writer.WriteEndObject();
    }
}
