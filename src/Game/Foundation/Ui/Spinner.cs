using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Turns for as long as something is loading.</summary>
sealed class Spinner : Component
{
    static readonly Picture Arc = Picture.Paint(48, 48, canvas =>
    {
        using var paint = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 5, StrokeCap = SKStrokeCap.Round };
        paint.Color = SKColors.White.WithAlpha(48);
        canvas.DrawCircle(24, 24, 20, paint);
        paint.Color = SKColors.White;
        canvas.DrawArc(new(4, 4, 44, 44), -90, 100, useCenter: false, paint);
    });

    Image ring = null!;

    public SKColor Colour { set => ring.Tint = value; }

    protected override void Created()
    {
        ring = Object.Add<Image>("Ring").Show(Arc).Fill();
        Colour = Look.Gold;
    }

    protected override void OnEnabled() =>
        Stage.Tweens.Value(0, -360, 0.9f, angle => ring.Turned(angle), this).Ease(Easing.Linear).Repeat();

    protected override void OnDisabled() => this.StopTweens();
}
