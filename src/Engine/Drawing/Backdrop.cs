using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>A small, blurred picture of what was on the screen, to be shown behind a popup.</summary>
static class Backdrop
{
    /// <summary>Blurring hides the missing pixels, and a sixteenth of them can be blurred quickly even without a graphics card.</summary>
    const float Scale = 0.25f;

    public static Picture Take(SKSizeI size, float pixelsPerUnit, Action<SKCanvas> draw)
    {
        using var recorder = new SKPictureRecorder();
        draw(recorder.BeginRecording(SKRect.Create(size)));
        using var picture = recorder.EndRecording();

        var info = new SKImageInfo((int)MathF.Ceiling(size.Width * Scale), (int)MathF.Ceiling(size.Height * Scale));
        using var surface = SKSurface.Create(info);
        using var blur = SKImageFilter.CreateBlur(3, 3, SKShaderTileMode.Clamp, null, SKRect.Create(info.Width, info.Height));
        using var paint = new SKPaint { ImageFilter = blur };
        surface.Canvas.SaveLayer(paint);
        surface.Canvas.Scale(Scale);
        surface.Canvas.DrawPicture(picture);
        surface.Canvas.Restore();
        return Picture.FromImage(surface.Snapshot(), pixelsPerUnit * Scale);
    }
}
