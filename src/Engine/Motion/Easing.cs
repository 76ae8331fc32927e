namespace GinRummy.Engine;

/// <summary>
/// How a movement is spread over its time: each turns a progress from 0 to 1 into the part of the way that is done. "In" starts slowly,
/// "out" ends slowly. A <see cref="Curve"/> works as well: <c>Ease(curve.At)</c>.
/// </summary>
public static class Easing
{
    /// <summary>How far the back easings go beyond their ends: a tenth of the way.</summary>
    const float Swing = 1.70158f;

    /// <summary>Used where no easing is chosen: it starts fast and ends softly.</summary>
    public static float Default(float t) => OutCubic(t);

    public static float Linear(float t) => t;
    public static float InOutSine(float t) => (1 - MathF.Cos(t * MathF.PI)) / 2;
    public static float OutSine(float t) => MathF.Sin(t * MathF.PI / 2);
    public static float InQuad(float t) => t * t;
    public static float InCubic(float t) => t * t * t;
    public static float OutCubic(float t) => 1 - InCubic(1 - t);
    public static float InOutCubic(float t) => t < 0.5f ? InCubic(2 * t) / 2 : 1 - InCubic(2 - 2 * t) / 2;
    public static float InQuint(float t) => InQuad(t) * InCubic(t);
    public static float InBack(float t) => t * t * ((Swing + 1) * t - Swing);
    public static float OutBack(float t) => 1 - InBack(1 - t);
}
