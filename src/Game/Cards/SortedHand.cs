using System.Text.Json.Serialization;

namespace GinRummy.Game;

/// <summary>A group of cards in one hand. Not every group is a meld.</summary>
sealed record Meld
{
    [JsonConverter(typeof(WireText<MeldType>))]
    public MeldType type { get; init; }

    public Card[] cards { get; init; } = [];
}

/// <summary>A sorted hand: the cards without a meld, and the melds.</summary>
sealed record SortedHand(IReadOnlyList<Card> deadwood, IReadOnlyList<IReadOnlyList<Card>> melds)
{
    public IEnumerable<Card> cards => deadwood.Concat(melds.SelectMany(meld => meld));

    /// <summary>The server sends several ways to sort a hand, each an array of groups. Only the first one counts.</summary>
    public static SortedHand From(Meld[][]? sortings) => From(sortings?.FirstOrDefault());

    /// <param name="left">The type that the server gives to the cards without a meld.</param>
    public static SortedHand From(Meld[]? groups, MeldType left = MeldType.DeadwoodRank) => new(
        [.. (groups ?? []).Where(group => group.type == left).SelectMany(group => group.cards)],
        [.. (groups ?? []).Where(group => group.type is MeldType.Set or MeldType.Sequence).Select(group => group.cards)]);
}
