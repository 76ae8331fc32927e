namespace GinRummy.Server;

public enum MeldKind { Set, Sequence }

public sealed record Meld(MeldKind Kind, IReadOnlyList<Card> Cards);

/// <summary>How a player may end the round.</summary>
public enum Ending { None, Knock, Gin, BigGin }

/// <summary>A hand sorted into melds and the cards that are left over.</summary>
public sealed class Arrangement
{
    const int HandSize = 10;

    public required IReadOnlyList<Meld> Melds { get; init; }

    /// <summary>The cards in no meld, lowest first.</summary>
    public required IReadOnlyList<Card> Deadwood { get; init; }

    /// <summary>What to throw away from a hand that has just drawn, or null if every card is in a meld.</summary>
    public Card? Discard { get; init; }

    /// <summary>What the deadwood counts, without the discard.</summary>
    public int Points => Deadwood.Sum(card => card.Points) - (Discard?.Points ?? 0);

    /// <summary>
    /// Sorts a hand so that its deadwood counts as little as possible. A hand that has just drawn is sorted for its discard.
    /// </summary>
    /// <param name="taken">The card just taken from the discard pile, which may not be thrown back there at once.</param>
    /// <param name="laysOpen">The player knocks. Of equally good melds they show those where the other player can lay off less.</param>
    /// <param name="lying">The melds that the player has in front of them. They are only broken up for something better.</param>
    public static Arrangement Of(IEnumerable<Card> hand, Card? taken = null, bool laysOpen = false, IReadOnlyList<Meld>? lying = null)
    {
        var cards = Card.Bits(hand);
        return new MeldSearch(cards, ulong.PopCount(cards) > HandSize, taken?.Bit ?? 0, laysOpen,
            [.. (lying ?? []).Select(meld => Card.Bits(meld.Cards))]).Run();
    }

    /// <summary>How a player who has just drawn may end the round.</summary>
    /// <param name="limit">The most points with which a player may knock.</param>
    public Ending EndingWithin(int limit) =>
        Deadwood.Count == 0 ? Ending.BigGin
        : Points == 0 ? Ending.Gin
        : Points <= limit ? Ending.Knock
        : Ending.None;
}
