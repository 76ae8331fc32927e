using System.Text.Json.Serialization;

namespace GinRummy.Game;

enum CardRank { Ace, Two, Three, Four, Five, Six, Seven, Eight, Nine, Ten, Jack, Queen, King, Unknown }

enum CardSuit { Diamonds, Spades, Hearts, Clubs, Unknown }

sealed record Card(
    [property: JsonConverter(typeof(WireText<CardRank>))] CardRank rank = CardRank.Unknown,
    [property: JsonConverter(typeof(WireText<CardSuit>))] CardSuit suit = CardSuit.Unknown)
{
    /// <summary>What the card counts for as deadwood.</summary>
    [JsonIgnore]
    public int points => rank == CardRank.Unknown ? 0 : Math.Min((int)rank + 1, 10);

    public override string ToString() => $"Card({suit} {rank})";
}

/// <summary>
/// How the server groups a hand. Cards in no meld are <see cref="DeadwoodRank"/>; after a knock, those of the other player are
/// <see cref="Deadwood"/>.
/// </summary>
enum MeldType { Unknown, Set, Sequence, Deadwood, DeadwoodRank }

enum RoundResult { Unknown, Continue, Draw, Knock, Undercut, Gin, BigGin }

enum Player { LocalPlayer, Opponent }

/// <summary>The shape of the player's own hand.</summary>
enum CardLayout { Straight, Arch }
