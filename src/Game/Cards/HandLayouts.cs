using System.Numerics;

namespace GinRummy.Game;

/// <summary>Where a card lies within its hand or pile.</summary>
readonly record struct CardPosition(float X, float Y, float Scale = 1, float Rotation = 0)
{
    public Vector2 Point => new(X, Y);
}

/// <summary>
/// Where the cards of a hand lie: those without a meld, and the melds, which continue the row a little lower.
/// </summary>
sealed record HandLayout(CardLayoutCalculator Deadwood, CardLayoutCalculator Melds)
{
    /// <summary>How far a row of melds hangs below the other cards, in card heights.</summary>
    const float MeldDrop = 0.2f;

    /// <summary>Side by side, half way up the hand's place.</summary>
    public static HandLayout Straight(Vector2 place, Vector2 card, float deadwoodScale, float meldScale) => new(
        new StraightLayoutCalculator(place, card.X, deadwoodScale, 0),
        new StraightLayoutCalculator(place, card.X, meldScale, -MeldDrop * meldScale * card.Y));

    public static HandLayout Arch(Curve arch, Vector2 place, Vector2 card, float deadwoodScale, float meldScale) => new(
        new AnimationCurveLayoutCalculator(arch, place, card.X, deadwoodScale, 0),
        new AnimationCurveLayoutCalculator(arch, place, card.X, meldScale, -MeldDrop * meldScale * card.Y));
}

/// <summary>Shares the width of a hand out among its cards: ten, or eleven when a drawn card is in it.</summary>
/// <param name="margin">From the end of the hand to the middle of its first or last card.</param>
abstract class CardLayoutCalculator(float width, float margin, float scaleFactor)
{
    const int MinNumCards = 10, MaxNumCards = 11;

    int totalCards = MinNumCards;

    public float ScaleFactor => scaleFactor;

    protected float Step => (width - 2 * margin) / (totalCards - 1);

    public void SetTotalCards(int count) => totalCards = count > MinNumCards ? MaxNumCards : MinNumCards;

    public abstract CardPosition GetPosition(int index);

    protected float XOf(int index) => margin + Step * index;
}

/// <summary>Cards side by side. The frames around melds reach a little over their edges.</summary>
sealed class StraightLayoutCalculator(Vector2 place, float cardWidth, float scaleFactor, float y)
    : CardLayoutCalculator(place.X, cardWidth * 0.56f, scaleFactor)
{
    public override CardPosition GetPosition(int index) => new(XOf(index), place.Y / 2 + y, ScaleFactor);
}

/// <summary>Cards along an arch, each turned with it. A turned card reaches further than its width.</summary>
/// <param name="arch">From 0 at the left end of the hand to 1 at its right end: the height, as a part of the place's.</param>
sealed class AnimationCurveLayoutCalculator(Curve arch, Vector2 place, float cardWidth, float scaleFactor, float y)
    : CardLayoutCalculator(place.X, cardWidth * 0.64f, scaleFactor)
{
    public override CardPosition GetPosition(int index)
    {
        var x = XOf(index);
        var slope = MathF.Atan2(HeightAt(x + Step) - HeightAt(x - Step), 2 * Step);
        return new(x, HeightAt(x) + y, ScaleFactor, slope * 180 / MathF.PI);
    }

    float HeightAt(float x) => place.Y * arch.At(Math.Clamp(x / place.X, 0, 1));
}
