namespace GinRummy.Game;

/// <summary>
/// Enumerations as the game server writes them: BigGin is "BIG_GIN". Unknown is an empty text, and every text that means nothing is
/// Unknown.
/// </summary>
static class WireText<T> where T : struct, Enum
{
    static readonly T unknown = Enum.Parse<T>("Unknown");

    static readonly Dictionary<T, string> texts = Enum.GetValues<T>().Except([unknown]).ToDictionary(value => value, Write);
    static readonly Dictionary<string, T> values = texts.ToDictionary(entry => entry.Value, entry => entry.Key, StringComparer.OrdinalIgnoreCase);

    public static string Of(T value) => texts.GetValueOrDefault(value, "");
    public static T Read(string? text) => values.GetValueOrDefault(text ?? "", unknown);

    static string Write(T value) =>
        string.Concat(value.ToString().Select((letter, i) => i > 0 && char.IsUpper(letter) ? $"_{letter}" : char.ToUpperInvariant(letter).ToString()));
}

static class CardHelper
{
    public static string Stringify(CardRank rank) => WireText<CardRank>.Of(rank);
    public static string Stringify(CardSuit suit) => WireText<CardSuit>.Of(suit);
    public static CardRank ToRank(string? text) => WireText<CardRank>.Read(text);
    public static CardSuit ToSuit(string? text) => WireText<CardSuit>.Read(text);

    /// <summary>What a card counts that is in no meld.</summary>
    public static int ToDeadwoodValue(CardRank rank) => rank is >= CardRank.Ace and <= CardRank.King ? Math.Min((int)rank + 1, 10) : 0;

    public static Card ToCard(GameServerCard card) => new(ToRank(card.rank), ToSuit(card.suit));
    public static List<Card> ToCardlist(IEnumerable<GameServerCard> cards) => [.. cards.Select(ToCard)];

    /// <summary>Orders cards by rank, and within a rank by suit.</summary>
    public static int SortCards(Card a, Card b) =>
        (ToSortIndex(a.rank), ToSortIndex(a.suit)).CompareTo((ToSortIndex(b.rank), ToSortIndex(b.suit)));

    static int ToSortIndex(CardRank rank) => rank == CardRank.Unknown ? 0 : (int)rank;
    static int ToSortIndex(CardSuit suit) => suit == CardSuit.Unknown ? 0 : (int)suit;
}

static class MeldHelper
{
    public static string Stringify(MeldType type) => WireText<MeldType>.Of(type);
    public static MeldType ToMeldType(string? text) => WireText<MeldType>.Read(text);

    public static bool IsMeld(string? text) => ToMeldType(text) is MeldType.Set or MeldType.Sequence;
}

static class RoundResultHelper
{
    public static RoundResult ToRoundResult(string? text) => WireText<RoundResult>.Read(text);
}
