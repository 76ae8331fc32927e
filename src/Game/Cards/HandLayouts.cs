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

    public static HandLayout Straight(float width, Vector2 card, float deadwoodScale, float meldScale) => new(
        new StraightLayoutCalculator(width, card.X, deadwoodScale, 0),
        new StraightLayoutCalculator(width, card.X, meldScale, -MeldDrop * meldScale * card.Y));

    public static HandLayout Arch(Curve arch, Vector2 container, Vector2 card, float deadwoodScale, float meldScale) => new(
        new AnimationCurveLayoutCalculator(arch, container, card.X, deadwoodScale, 0),
        new AnimationCurveLayoutCalculator(arch, container, card.X, meldScale, -MeldDrop * meldScale * card.Y));
}

/// <summary>Shares the width of a hand out among its cards: in ten steps, or eleven when a drawn card is in it.</summary>
abstract class CardLayoutCalculator(float scaleFactor)
{
    const int MinNumCards = 10, MaxNumCards = 11;

    protected int TotalCards { get; private set; } = MinNumCards;
    public float ScaleFactor => scaleFactor;

    public void SetTotalCards(int count) => TotalCards = count > MinNumCards ? MaxNumCards : MinNumCards;

    public abstract CardPosition GetPosition(int index);
}

/// <summary>Cards side by side.</summary>
sealed class StraightLayoutCalculator(float width, float cardWidth, float scaleFactor, float y) : CardLayoutCalculator(scaleFactor)
{
    public override CardPosition GetPosition(int index)
    {
        var start = cardWidth / 2;
        return new(start + (width - start) / TotalCards * index, y, ScaleFactor);
    }
}

/// <summary>Cards along an arch, each turned with it.</summary>
/// <param name="arch">From 0 at the left end of the hand to 1 at its right end: the height, as a part of the container's.</param>
sealed class AnimationCurveLayoutCalculator(Curve arch, Vector2 container, float cardWidth, float scaleFactor, float y) : CardLayoutCalculator(scaleFactor)
{
    public override CardPosition GetPosition(int index)
    {
        // A turned card reaches further than its width: a quarter of it stays free at both ends.
        var margin = cardWidth / 4;
        var start = cardWidth / 2 + margin;
        var step = (container.X - start - 2 * margin) / TotalCards;
        var x = start + step * index;
        var slope = MathF.Atan2(HeightAt(x + step) - HeightAt(x - step), 2 * step);
        return new(x, HeightAt(x) + y, ScaleFactor, slope * 180 / MathF.PI);
    }

    float HeightAt(float x) => container.Y * arch.At(Math.Clamp(x / container.X, 0, 1));
}
