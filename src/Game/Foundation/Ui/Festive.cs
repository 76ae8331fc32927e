using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Effects for when the player has won something.</summary>
static class Festive
{
    static readonly SKColor[] Colours = [Look.Gold, Tone.Go.Light, SKColor.Parse("#B9A2FF"), Look.Information, SKColor.Parse("#FF7D8A")];

    public static readonly Picture[] Confetti = [.. Colours.Select(colour => Picture.Paint(11, 17, canvas => canvas.Clear(colour)))];

    public static readonly Picture Spark = Picture.Paint(12, 12, canvas =>
    {
        using var light = new SKPaint { IsAntialias = true, Color = Look.Gold };
        canvas.DrawCircle(6, 6, 5, light);
    });

    /// <summary>
    /// Two stars that are shown in turn, so that the rays seem to move. That costs far less than turning so large a picture.
    /// </summary>
    public static readonly Picture[] Rays = [DrawRays(0), DrawRays(0.5f)];

    /// <summary>Lets rays and sparks burst out behind a dialog that brings good news.</summary>
    public static void Celebrate(this SceneObject panel)
    {
        var rays = panel.Parent!.Add<Rays>("Rays");
        var sparks = panel.Parent!.Add<Particles>("Sparks");
        (sparks.Picture, sparks.Speed, sparks.Life) = (Spark, 900, 0.9f);
        panel.ToFront();
        rays.FadeIn();
        rays.After(2.4f, rays.Rest);
        sparks.Burst(24);
    }

    static Picture DrawRays(float turn) => Picture.Paint(560, 560, canvas =>
    {
        canvas.RotateDegrees(turn * 360 / 14f, 280, 280);
        using var light = new SKPaint
        {
            IsAntialias = true,
            Shader = SKShader.CreateRadialGradient(new(280, 280), 280, [Look.Gold.WithAlpha(150), Look.Gold.WithAlpha(0)],
                SKShaderTileMode.Clamp),
        };
        for (var i = 0; i < 14; i++)
        {
            using var ray = new SKPathBuilder();
            ray.MoveTo(280, 280);
            ray.LineTo(254, 0);
            ray.LineTo(306, 0);
            ray.Close();
            using var path = ray.Detach();
            canvas.DrawPath(path, light);
            canvas.RotateDegrees(360 / 14f, 280, 280);
        }
    });
}

/// <summary>Rays behind something special. They seem to turn slowly.</summary>
sealed class Rays : Component
{
    /// <summary>How much larger than their picture they are, so that they reach beyond the screen.</summary>
    const float Reach = 1.45f;

    Tween turning;

    protected override void Created()
    {
        foreach (var star in Festive.Rays) Object.Add<Image>("Star").Show(star).Size(560, 560);
        Turn(0);
        Object.Opacity = 0;
    }

    public void FadeIn()
    {
        turning.Cancel();
        turning = Stage.Tweens.Value(0, MathF.Tau, 2.4f, Turn, this).Ease(Easing.Linear).Repeat();
        Object.Scale = new(Reach / 2);
        this.ScaleTo(Reach, 0.35f).Ease(Easing.OutBack);
        this.FadeTo(1, 0.2f);
    }

    /// <summary>The rays stay visible, but stop moving.</summary>
    public void Rest()
    {
        turning.Cancel();
        foreach (var (i, star) in Object.Children.Index()) star.FadeTo(i == 0 ? 1 : 0, 0.3f);
    }

    public void FadeOut() => this.FadeTo(0, 0.2f).Then(turning.Cancel);

    void Turn(float time)
    {
        foreach (var (i, star) in Object.Children.Index()) star.Opacity = 0.5f + 0.5f * MathF.Cos(time + i * MathF.PI);
    }
}
