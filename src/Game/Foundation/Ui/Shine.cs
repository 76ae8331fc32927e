using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Makes a light run over a panel now and then, so that nobody misses it.</summary>
sealed class Shine : Component
{
    const float Pause = 3.5f, Way = 0.9f, Width = 90;

    /// <summary>Keeps the light off the panel's round corners.</summary>
    const float Margin = 8;

    static readonly Picture Light = Picture.Stretch(default, (canvas, size) =>
    {
        using var slope = new SKPathBuilder();
        slope.AddPoly([new(size.Width * 0.4f, 0), new(size.Width, 0), new(size.Width * 0.6f, size.Height), new(0, size.Height)],
            close: true);
        using var shape = slope.Detach();
        SKColor[] colours = [SKColors.White.WithAlpha(0), SKColors.White.WithAlpha(90), SKColors.White.WithAlpha(0)];
        using var paint = new SKPaint
        {
            IsAntialias = true,
            Shader = SKShader.CreateLinearGradient(default, new(size.Width, 0), colours, SKShaderTileMode.Clamp)
        };
        canvas.DrawPath(shape, paint);
    });

    SceneObject ray = null!;

    protected override void Created()
    {
        Object.Clips = true;
        Object.Touchable = false;
        ray = Object.Add<Image>("Light").Show(Light).Along(Edge.Left, Width).Hidden().Object;
    }

    protected override void OnEnabled() => Run();

    protected override void OnDisabled() => ray.StopTweens();

    void Run()
    {
        ray.Hidden(false).Opacity = 0;
        Stage.Tweens.Value(Margin, Object.Width - Width - Margin, Way, x => ray.Shift = new(x, 0), ray).After(Pause / 2)
            .Ease(Easing.InOutCubic);
        ray.FadeTo(1, Way / 3).After(Pause / 2);
        ray.FadeTo(0, Way / 3).After(Pause / 2 + Way * 2 / 3).Then(() => ray.After(Pause / 2, Run));
    }
}
