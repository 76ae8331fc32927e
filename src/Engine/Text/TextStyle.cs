using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>How a text looks. Tags in the text change it for some letters.</summary>
public sealed record TextStyle(float Size = 17, int Weight = 500)
{
    public SKColor Colour { get; init; } = SKColors.White;

    /// <summary>From one line to the next, in sizes of the font.</summary>
    public float LineHeight { get; init; } = 1.25f;

    /// <summary>Digits of one width, so that a number that changes does not jitter.</summary>
    public bool EqualDigits { get; init; }

    /// <summary>A copy in this colour below the text, a little lower. None if it is transparent.</summary>
    public SKColor Shadow { get; init; }
}
