using System.Text.Json;
using System.Text.Json.Nodes;

namespace GinRummy.Game;

/// <summary>A card as the game server writes it.</summary>
sealed record GameServerCard(string? rank, string? suit);

/// <summary>A group of cards of one hand, as the game server writes it.</summary>
sealed record GameServerMeld(string? type, GameServerCard[]? cards);

/// <summary>
/// Reads how the server has sorted a hand: it sends several ways to do so, each an array of groups, and only the first one counts.
/// </summary>
static class SortingsHelper
{
    public static List<GameServerCard> Deadwoods(GameServerMeld[]?[]? sortings) => CardsOf(sortings, MeldHelper.IsDeadwood);

    /// <summary>What is left of the deadwood after laying off.</summary>
    public static List<GameServerCard> LayoffDeadwoods(GameServerMeld[]?[]? sortings) => CardsOf(sortings, MeldHelper.IsLayoffDeadwood);

    public static List<List<GameServerCard>> Melds(GameServerMeld[]?[]? sortings) =>
        [.. First(sortings).Where(meld => MeldHelper.IsMeld(meld.type)).Select(meld => (List<GameServerCard>)[.. meld.cards ?? []])];

    public static List<GameServerCard> All(GameServerMeld[]?[]? sortings) =>
        CardsOf(sortings, type => MeldHelper.IsDeadwood(type) || MeldHelper.IsMeld(type));

    public static List<List<Card>> ToMeldCards(List<List<GameServerCard>> melds) => [.. melds.Select(CardHelper.ToCardlist)];
    public static List<Card> ToDeadwoodCards(List<GameServerCard> cards) => CardHelper.ToCardlist(cards);

    static List<GameServerCard> CardsOf(GameServerMeld[]?[]? sortings, Func<string?, bool> wanted) =>
        [.. First(sortings).Where(meld => wanted(meld.type)).SelectMany(meld => meld.cards ?? [])];

    static GameServerMeld[] First(GameServerMeld[]?[]? sortings) => sortings is [{ } first, ..] ? first : [];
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
