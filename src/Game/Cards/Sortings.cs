using System.Text.Json;
using System.Text.Json.Nodes;

namespace GinRummy.Game;

/// <summary>A card as the game server writes it.</summary>
sealed record GameServerCard(string? rank, string? suit);

/// <summary>A group of cards of one hand, as the game server writes it.</summary>
sealed record GameServerMeld(string? type, GameServerCard[]? cards);

/// <summary>A hand as it is sorted: the cards in no meld, and the melds.</summary>
sealed record SortedHand(IReadOnlyList<Card> deadwood, IReadOnlyList<IReadOnlyList<Card>> melds)
{
    public IEnumerable<Card> cards => deadwood.Concat(melds.SelectMany(meld => meld));

    /// <summary>The server sends several ways to sort a hand, each an array of groups. Only the first one counts.</summary>
    /// <param name="left">How it names the cards in no meld.</param>
    public static SortedHand From(GameServerMeld[]?[]? sortings, MeldType left = MeldType.DeadwoodRank)
    {
        var groups = sortings is [{ } first, ..] ? first : [];
        return new(
            [.. groups.Where(group => MeldHelper.ToMeldType(group.type) == left).SelectMany(CardsOf)],
            [.. groups.Where(group => MeldHelper.IsMeld(group.type)).Select(CardsOf)]);
    }

    static List<Card> CardsOf(GameServerMeld group) => CardHelper.ToCardlist(group.cards ?? []);
}

static class GameServerSortingsHelper
{
    /// <summary>Finds the sortings in a message, by default at "value.sortings".</summary>
    public static GameServerMeld[]?[]? ToSortings(string? message, params string[] path)
    {
        if (string.IsNullOrEmpty(message)) return null;
        if (path.Length == 0) path = ["value", "sortings"];
        try
        {
            var node = JsonNode.Parse(message);
            foreach (var name in path) node = (node as JsonObject)?[name];
            return node is not JsonArray ways ? null : [.. ways.Select(way => way is JsonArray ? way.Deserialize<GameServerMeld[]>() : null)];
        }
        catch (JsonException error)
        {
            Log.Error($"Invalid json message : {message} {error.Message}");
            return null;
        }
    }
}
