using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>Stretchable pictures that panels, bars and buttons are made of. Make each once and share it.</summary>
public static class Shapes
{
    /// <summary>A rounded panel, lit from above if it has two colours.</summary>
    /// <param name="edge">A hairline around it.</param>
    /// <param name="shadow">How far its shadow falls.</param>
    public static Picture Panel(float radius, SKColor top, SKColor? bottom = null, SKColor edge = default, float shadow = 0) =>
        Picture.Stretch(new(radius + 2, bottom == null ? radius + 2 : 0), (canvas, size) =>
        {
            var area = SKRect.Create(size);
            if (shadow > 0) Shadow(canvas, area, radius, shadow);
            using var paint = new SKPaint { IsAntialias = true, Color = top, Shader = Gradient(size.Height, top, bottom) };
            canvas.DrawRoundRect(area, radius, radius, paint);
            if (edge.Alpha == 0) return;
            area.Inflate(-0.75f, -0.75f);
            using var line = new SKPaint { IsAntialias = true, Color = edge, IsStroke = true, StrokeWidth = 1.5f };
            canvas.DrawRoundRect(area, radius - 0.75f, radius - 0.75f, line);
        }, bleed: shadow * 2.5f);

    /// <summary>A bar or counter with round ends.</summary>
    public static Picture Pill(SKColor top, SKColor? bottom = null, SKColor edge = default) =>
        Picture.Stretch(default, (canvas, size) =>
        {
            var radius = Math.Min(size.Width, size.Height) / 2;
            using var paint = new SKPaint { IsAntialias = true, Color = top, Shader = Gradient(size.Height, top, bottom) };
            canvas.DrawRoundRect(SKRect.Create(size), radius, radius, paint);
            if (edge.Alpha == 0) return;
            using var line = new SKPaint { IsAntialias = true, Color = edge, IsStroke = true, StrokeWidth = 1.5f };
            canvas.DrawRoundRect(new(0.75f, 0.75f, size.Width - 0.75f, size.Height - 0.75f), radius, radius, line);
        });

    /// <summary>The face of a button. Its darker foot is a <see cref="Panel"/> that lies a little lower.</summary>
    /// <param name="gleam">The light on its upper half.</param>
    public static Picture ButtonFace(float radius, SKColor top, SKColor bottom, SKColor gleam) =>
        Picture.Stretch(new(radius + 2, 0), (canvas, size) =>
        {
            using var face = new SKPaint { IsAntialias = true, Shader = Gradient(size.Height, top, bottom) };
            canvas.DrawRoundRect(SKRect.Create(size), radius, radius, face);
            using var light = new SKPaint { IsAntialias = true, Color = gleam };
            var inner = radius * 0.55f;
            canvas.DrawRoundRect(new(size.Height * 0.1f, size.Height * 0.07f, size.Width - size.Height * 0.1f, size.Height * 0.45f), inner,
                inner, light);
        });

    public static void Shadow(SKCanvas canvas, SKRect area, float radius, float depth)
    {
        using var blur = SKMaskFilter.CreateBlur(SKBlurStyle.Normal, depth);
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.Black.WithAlpha(110), MaskFilter = blur };
        area.Offset(0, depth);
        canvas.DrawRoundRect(area, radius, radius, paint);
    }

    static SKShader? Gradient(float height, SKColor top, SKColor? bottom) =>
        bottom is { } end ? SKShader.CreateLinearGradient(default, new(0, height), [top, end], SKShaderTileMode.Clamp) : null;
}
