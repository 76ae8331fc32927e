using System.Drawing;
using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>Reads colours as web pages write them: "#RRGGBB", with the opacity at the end if need be, or a name such as "white".</summary>
public static class Colours
{
    /// <returns>Null if the text isn't a colour.</returns>
    public static SKColor? Read(string? text)
    {
        // Skia expects the opacity at the beginning.
        if (text is ['#', _, _, _, var opacity]) text = $"#{opacity}{text[1..4]}";
        if (text is ['#', .. { Length: 8 }]) text = $"#{text[7..]}{text[1..7]}";
        if (SKColor.TryParse(text, out var colour)) return colour;
        var name = text?.Replace("grey", "gray", StringComparison.OrdinalIgnoreCase) ?? "";
        return Color.FromName(name) is { IsKnownColor: true, IsSystemColor: false } named ? (uint)named.ToArgb() : null;
    }
}
