using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>What the window showed before something came or went. It dissolves over the new picture.</summary>
sealed class AfterImage(SKImage picture, Stage stage) : IDisposable
{
    const double Seconds = 0.13;

    long start;

    /// <summary>So far nothing else can be seen.</summary>
    public bool IsNew => start == 0;

    /// <summary>The frame in which something came or went.</summary>
    public long Frame { get; } = stage.FrameCount;

    /// <summary>False once nothing is left of it.</summary>
    public bool Draw(SKCanvas canvas)
    {
        if (IsNew) start = stage.Time.GetTimestamp();
        var way = (float)(stage.Time.GetElapsedTime(start).TotalSeconds / Seconds);
        if (way >= 1) return false;
        using var paint = new SKPaint { ColorF = new(1, 1, 1, 1 - Easing.InOutSine(way)) };
        canvas.ResetMatrix();
        canvas.DrawImage(picture, SKRect.Create(stage.ScreenSize), SKSamplingOptions.Default, paint);
        return true;
    }

    public void Dispose() => picture.Dispose();
}
