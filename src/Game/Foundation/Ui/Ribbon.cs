using System.Collections.Concurrent;
using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A short text on the corner of an offer, on a ribbon as long as the text.</summary>
static class Ribbon
{
    const float Height = 28, Notch = 9;

    static readonly ConcurrentDictionary<Tone, Picture> Ribbons = new();

    /// <summary>Says what is special about something: "New", "Best value", "−50%".</summary>
    public static Label AddRibbon(this SceneObject parent, string text, Tone? tone = null)
    {
        tone ??= Tone.Alert;
        var ribbon = parent.Add<Image>("Ribbon").Show(Ribbons.GetOrAdd(tone, Paint)).Size(80, Height)
            .At(Corner.TopLeft, -5, -12).Object;
        ribbon.Attach(new FitContent { Width = true, Height = false });
        ribbon.Attach(new Line { Direction = Axis.Horizontal, Padding = new(12, 0, 10 + Notch, 0) });
        return ribbon.AddText(text, tone.Letters(Look.OnRibbon));
    }

    /// <summary>A ribbon with a notched end.</summary>
    static Picture Paint(Tone tone) => Picture.Stretch(new(Notch + 4, 0), (canvas, size) =>
    {
        using var band = new SKPathBuilder();
        band.AddPoly([new(0, 0), new(size.Width, 0), new(size.Width - Notch, size.Height / 2), new(size.Width, size.Height),
            new(0, size.Height)], close: true);
        using var shape = band.Detach();
        using var round = SKPathEffect.CreateCorner(4);
        using var paint = new SKPaint
        {
            IsAntialias = true,
            PathEffect = round,
            Shader = SKShader.CreateLinearGradient(default, new(0, size.Height), [tone.Light, tone.Shade], SKShaderTileMode.Clamp),
        };
        canvas.DrawPath(shape, paint);
    });
}
