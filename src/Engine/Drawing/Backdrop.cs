using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>A blurred picture of what was on the screen, to be shown behind a popup.</summary>
static class Backdrop
{
    /// <summary>Blurring hides the missing pixels, and a sixteenth of them can be blurred quickly even without a graphics card.</summary>
    const float Scale = 0.25f;

    /// <param name="isForCard">A graphics card enlarges the small picture whenever it draws it. Without one, this is only done once.</param>
    public static SKImage Take(SKSizeI size, bool isForCard, Action<SKCanvas> draw)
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
        if (isForCard) return surface.Snapshot();

        using var small = surface.Snapshot();
        using var whole = SKSurface.Create(info.WithSize(size));
        whole.Canvas.DrawImage(small, SKRect.Create(size), new SKSamplingOptions(SKFilterMode.Linear));
        return whole.Snapshot();
    }
}
