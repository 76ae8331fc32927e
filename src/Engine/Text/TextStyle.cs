using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>How a text looks. Tags in the text change it for some letters.</summary>
public sealed record TextStyle(float Size = 17, int Weight = 500)
{
    public SKColor Colour { get; init; } = SKColors.White;

    /// <summary>From one line to the next, in sizes of the font.</summary>
    public float LineHeight { get; init; } = 1.25f;

    /// <summary>Gives all digits the same width, so that a changing number doesn't jitter.</summary>
    public bool EqualDigits { get; init; }

    /// <summary>The colour of a copy that is drawn behind the text, a little lower. Transparent for none.</summary>
    public SKColor Shadow { get; init; }

    /// <summary>The colour of a line around each letter, for texts that lie on light and dark at once. Transparent for none.</summary>
    public SKColor Outline { get; init; }
}
