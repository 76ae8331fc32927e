using SkiaSharp;

namespace GinRummy.Game;

/// <summary>What a wide window shows beside the column: the light fades, and a few cards lie in the dark.</summary>
sealed class Sides : Component
{
    /// <summary>The least room for which it is worth it.</summary>
    const float Least = 40;

    /// <summary>Where cards lie on the right, from the middle of the canvas's edge. The left side is the same, upside down.</summary>
    static readonly (float X, float Y, Picture Face)[] Cards =
    [
        (92, 292, Paint(-12, 1.05f)), (270, 205, Paint(15, 1.15f)), (66, 62, Paint(9, 0.8f)), (214, -42, Paint(-17, 0.95f)),
        (96, -222, Paint(-7, 1.1f)), (330, -252, Paint(19, 0.9f)), (424, 10, Paint(6, 1)), (498, 318, Paint(-9, 0.85f)),
        (560, -190, Paint(12, 1.1f)), (690, 120, Paint(-14, 1)),
    ];

    static readonly SKColor Dark = SKColor.Parse("#B0070D1C");
    static readonly Picture DarkRight = Fade(Dark.WithAlpha(0), Dark), DarkLeft = Fade(Dark, Dark.WithAlpha(0));

    protected override void Created()
    {
        Stage.SizeChanged += Arrange;
        Arrange();
    }

    protected override void Destroyed() => Stage.SizeChanged -= Arrange;

    void Arrange()
    {
        var room = (Stage.View.Width - Stage.Canvas.Width) / 2;
        Object.Active = room >= Least;
        if (!Object.Active) return;
        Object.DestroyChildren();
        foreach (var side in new[] { -1, 1 })
        {
            var edge = side * Stage.Canvas.Width / 2;
            var dark = Object.Add<Image>("Dark").Show(side < 0 ? DarkLeft : DarkRight);
            dark.Size(room, Stage.View.Height).At(edge + side * room / 2, 0);
            foreach (var (x, y, face) in Cards.Where(card => card.X < room + card.Face.Size.Width / 2))
                Object.Add<Image>("Card").Show(face).Size(face.Size.Width, face.Size.Height).At(edge + side * x, side * y);
        }
    }

    static Picture Fade(SKColor left, SKColor right) => Picture.Stretch(new(0, 2), (canvas, size) =>
    {
        using var paint = new SKPaint
        {
            Shader = SKShader.CreateLinearGradient(default, new(size.Width, 0), [left, right], SKShaderTileMode.Clamp),
        };
        canvas.DrawPaint(paint);
    });

    /// <summary>The outlines of a card that lies at an angle.</summary>
    static Picture Paint(float degrees, float scale) => Picture.Paint(200 * scale, 200 * scale, canvas =>
    {
        canvas.Scale(scale);
        canvas.Translate(100, 100);
        canvas.RotateDegrees(degrees);
        using var face = new SKPaint { IsAntialias = true, Color = SKColors.White.WithAlpha(7) };
        using var line = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 2.5f, Color = SKColors.White.WithAlpha(22) };
        var card = new SKRoundRect(SKRect.Create(-54, -78, 108, 156), 10);
        canvas.DrawRoundRect(card, face);
        canvas.DrawRoundRect(card, line);
        canvas.RotateDegrees(45);
        canvas.DrawRect(SKRect.Create(-20, -20, 40, 40), line);
    });
}
