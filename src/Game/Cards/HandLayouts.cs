using System.Numerics;

namespace GinRummy.Game;

/// <summary>Where a card lies within its hand or pile.</summary>
readonly record struct CardPosition(float X, float Y, float Scale = 1, float Rotation = 0)
{
    public Vector2 Point => new(X, Y);
}

/// <summary>
/// The positions of the cards in a hand: first those without a meld, then the melds, which continue the row a little lower.
/// </summary>
sealed record HandLayout(CardLayoutCalculator Deadwood, CardLayoutCalculator Melds)
{
    /// <summary>How far a row of melds hangs below the other cards, in card heights.</summary>
    const float MeldDrop = 0.2f;

    /// <summary>Side by side, halfway up the hand's area.</summary>
    public static HandLayout Straight(SceneObject hand, Vector2 card, float deadwoodScale, float meldScale) => new(
        new StraightLayoutCalculator(hand, card.X, deadwoodScale, 0),
        new StraightLayoutCalculator(hand, card.X, meldScale, -MeldDrop * meldScale * card.Y));

    public static HandLayout Arch(Curve arch, SceneObject hand, Vector2 card, float deadwoodScale, float meldScale) => new(
        new AnimationCurveLayoutCalculator(arch, hand, card.X, deadwoodScale, 0),
        new AnimationCurveLayoutCalculator(arch, hand, card.X, meldScale, -MeldDrop * meldScale * card.Y));
}

/// <summary>Divides the width of a hand among its cards: ten, or eleven after drawing. The width may change at any time.</summary>
/// <param name="margin">From the end of the hand to the middle of its first or last card.</param>
abstract class CardLayoutCalculator(SceneObject hand, float margin, float scaleFactor)
{
    const int MinNumCards = 10, MaxNumCards = 11;

    int totalCards = MinNumCards;

    public float ScaleFactor => scaleFactor;

    protected SceneObject Hand => hand;
    protected float Step => (hand.Width - 2 * margin) / (totalCards - 1);

    public void SetTotalCards(int count) => totalCards = count > MinNumCards ? MaxNumCards : MinNumCards;

    public abstract CardPosition GetPosition(int index);

    protected float XOf(int index) => margin + Step * index;
}

/// <summary>Cards side by side. The frames around melds extend a little beyond their edges.</summary>
sealed class StraightLayoutCalculator(SceneObject hand, float cardWidth, float scaleFactor, float y)
    : CardLayoutCalculator(hand, cardWidth * 0.56f, scaleFactor)
{
    public override CardPosition GetPosition(int index) => new(XOf(index), Hand.Height / 2 + y, ScaleFactor);
}

/// <summary>A curved hand. Turned cards take up more than their width.</summary>
/// <param name="arch">The height of the arch from the left end of the hand (0) to the right end (1), as a fraction of the area's
/// height.</param>
sealed class AnimationCurveLayoutCalculator(Curve arch, SceneObject hand, float cardWidth, float scaleFactor, float y)
    : CardLayoutCalculator(hand, cardWidth * 0.64f, scaleFactor)
{
    public override CardPosition GetPosition(int index)
    {
        var x = XOf(index);
        var slope = MathF.Atan2(HeightAt(x + Step) - HeightAt(x - Step), 2 * Step);
        return new(x, HeightAt(x) + y, ScaleFactor, slope * 180 / MathF.PI);
    }

    float HeightAt(float x) => Hand.Height * arch.At(Math.Clamp(x / Hand.Width, 0, 1));
}
