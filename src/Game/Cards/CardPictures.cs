using System.Numerics;
using System.Text;

namespace GinRummy.Game;

/// <summary>The pictures of the deck.</summary>
static class CardPictures
{
    /// <summary>The size of a card on the table.</summary>
    public static readonly Vector2 Size = new(102, 148.75f);

    static readonly string[] Others =
        ["card-back", "card-lift", "card-glow", "card-group-1", "card-group-2", "card-shade", "card-lock", "stock-edge", "counter-plate"];

    public static Picture Of(Stage stage, Card card) => Find(stage, NameOf(card)) ?? Draw(card);

    /// <summary>A plain card with its rank and suit, in place of a picture that is missing or damaged.</summary>
    static Picture Draw(Card card)
    {
        var rank = card.rank switch
        {
            CardRank.Ace => "A",
            CardRank.Jack => "J",
            CardRank.Queen => "Q",
            CardRank.King => "K",
            CardRank.Unknown => "",
            _ => $"{(int)card.rank + 1}",
        };
        var (colour, suit) = card.suit switch
        {
            CardSuit.Diamonds => ("#D42B3F", "M0 -12L9 0L0 12L-9 0Z"),
            CardSuit.Hearts => ("#D42B3F", "M0 11L-10 -1A6 6 0 0 1 0 -7A6 6 0 0 1 10 -1Z"),
            CardSuit.Spades => ("#1C2333", "M0 -12L10 1A6 6 0 0 1 1 6L4 11H-4L-1 6A6 6 0 0 1 -10 1Z"),
            CardSuit.Clubs => ("#1C2333", "M-5 -6A5 5 0 1 1 5 -6L4 -2A5 5 0 1 1 1 5L4 11H-4L-1 5A5 5 0 1 1 -4 -2Z"),
            _ => ("none", ""),
        };
        return Picture.FromSvg(new MemoryStream(Encoding.UTF8.GetBytes($"""
            <svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 96 140">
              <rect x=".5" y=".5" width="95" height="139" rx="9.5" fill="#FFFFFF" stroke="#D9D2C2"/>
              <g fill="{colour}">
                <text x="18" y="29" font-family="Inter" font-size="30" font-weight="700" text-anchor="middle">{rank}</text>
                <path d="{suit}" transform="translate(18 46)"/>
              </g>
            </svg>
            """)));
    }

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
