using System.Numerics;

namespace GinRummy.Game;

/// <summary>The pictures of the deck.</summary>
static class CardPictures
{
    /// <summary>The size of a card on the table.</summary>
    public static readonly Vector2 Size = new(102, 148.75f);

    static readonly string[] Others =
        ["card-back", "card-lift", "card-glow", "card-group-1", "card-group-2", "card-shade", "card-lock", "stock-edge", "counter-plate"];

    public static Picture? Of(Stage stage, Card card) => Find(stage, NameOf(card));

    /// <summary>If a picture is missing or damaged, the match goes on without it.</summary>
    public static Picture? Find(Stage stage, string name)
    {
        try { return stage.Pictures.Get(name); }
        catch (Exception error)
        {
            stage.Complain($"Can't show the picture {name}: {error.Message}");
            return null;
        }
    }

    /// <summary>Prepares the whole deck, so that no card has to be drawn in the middle of an animation.</summary>
    public static Task Load(Stage stage) =>
        Task.WhenAll(Others.Concat(Deck.Select(NameOf)).Select(name => stage.Pictures.Load(name)));

    static IEnumerable<Card> Deck =>
        from suit in Enum.GetValues<CardSuit>()
        from rank in Enum.GetValues<CardRank>()
        where suit != CardSuit.Unknown && rank != CardRank.Unknown
        select new Card(rank, suit);

    static string NameOf(Card card) => $"cards/{card.suit}-{card.rank}";
}
