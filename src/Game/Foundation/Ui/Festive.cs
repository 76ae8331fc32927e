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

    public static readonly Picture Rays = Fan(560, 14, 360 / 14f, 0);

    /// <summary>Rays that only go upwards, for whatever has something below it.</summary>
    public static readonly Picture Sunrise = Fan(280, 8, 22.5f, -78.75f);

    static Picture Fan(float height, int rays, float step, float first) => Picture.Paint(560, height, canvas =>
    {
        using var light = new SKPaint
        {
            IsAntialias = true,
            Shader = SKShader.CreateRadialGradient(new(280, 280), 280, [Look.Gold.WithAlpha(150), Look.Gold.WithAlpha(0)],
                SKShaderTileMode.Clamp),
        };
        canvas.RotateDegrees(first, 280, 280);
        for (var i = 0; i < rays; i++)
        {
            using var ray = new SKPathBuilder();
            ray.MoveTo(280, 280);
            ray.LineTo(254, 0);
            ray.LineTo(306, 0);
            ray.Close();
            using var path = ray.Detach();
            canvas.DrawPath(path, light);
            canvas.RotateDegrees(step, 280, 280);
        }
    });

    public static void AddConfetti(this SceneObject show, Corner corner, float x, float y)
    {
        foreach (var piece in Confetti) show.Add<Particles>("Confetti").At(corner, x, y).Picture = piece;
    }

    /// <summary>Sparks that wait for a burst.</summary>
    public static Particles AddSparks(this SceneObject show, float speed, float life) =>
        show.Add("Sparks").Attach(new Particles { Picture = Spark, Speed = speed, Life = life });

    /// <summary>Throws the confetti of a show, or its sparks. The air soon slows them down, and then they float to the ground.</summary>
    /// <param name="number">Of each colour.</param>
    public static void Throw(this SceneObject show, int number)
    {
        foreach (var pieces in show.All<Particles>())
        {
            pieces.Speed = 1150;
            pieces.Life = 2.2f;
            pieces.Gravity = new(0, -560);
            pieces.Drag = 2.6f;
            pieces.Spin = pieces.Picture == Spark ? 0 : 300;
            pieces.Burst(number);
        }
    }

    /// <summary>Lets rays burst out behind a dialog that brings good news, and sparks in front of it.</summary>
    /// <param name="source">What they come from, if not the middle of the dialog.</param>
    public static void Celebrate(this SceneObject panel, IPlaced? source = null)
    {
        var rays = panel.Parent!.Add<Rays>("Rays");
        panel.ToFront();
        var sparks = panel.Parent!.AddSparks(900, 0.9f);
        rays.Object.WorldPosition = sparks.Object.WorldPosition = (source?.Object ?? panel).WorldPosition;
        rays.FadeIn();
        rays.After(2.4f, rays.Rest);
        sparks.Burst(24);
    }
}

/// <summary>Rays behind something special, which turn slowly.</summary>
sealed class Rays : Component
{
    /// <summary>How much larger than their picture they are, so that they reach beyond the screen.</summary>
    const float Reach = 1.45f;

    Tween turning;

    protected override void Created()
    {
        Object.Add<Image>("Star").Show(Festive.Rays).Size(560, 560);
        Object.Opacity = 0;
    }

    /// <summary>A first, still gleam around something closed. <see cref="FadeIn"/> lets the rays burst out of it.</summary>
    public void Gleam()
    {
        this.StopTweens();
        this.Turned(0).Object.Scale = new(Reach / 2);
        this.FadeTo(0.7f, 0.2f);
    }

    public void FadeIn()
    {
        turning.Cancel();
        turning = this.Turned(0).TurnTo(360, 36).Ease(Easing.Linear).Repeat();
        Object.Scale = new(Reach / 2);
        this.ScaleTo(Reach, 0.35f).Ease(Easing.OutBack);
        this.FadeTo(1, 0.2f);
    }

    /// <summary>The rays stay visible, but come to rest.</summary>
    public void Rest()
    {
        turning.Cancel();
        this.TurnTo(Object.Rotation + 5, 1.5f);
    }

    public void FadeOut() => this.FadeTo(0, 0.2f).Then(turning.Cancel);
}
