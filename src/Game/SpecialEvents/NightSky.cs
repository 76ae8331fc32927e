using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The sky above the towers.</summary>
static class NightSky
{
    static readonly Picture Sky = Picture.Paint(540, 960, canvas =>
    {
        SKColor[] colours = [SKColor.Parse("#0D1330"), SKColor.Parse("#262660"), SKColor.Parse("#5A3F7E")];
        using var paint =
            new SKPaint { Shader = SKShader.CreateLinearGradient(default, new(0, 960), colours, [0, 0.6f, 1], SKShaderTileMode.Clamp) };
        canvas.DrawPaint(paint);
    });
    static readonly Picture Stars = Picture.Paint(720, 900, canvas =>
    {
        var random = new Random(7);
        using var star = new SKPaint { IsAntialias = true };
        for (var i = 0; i < 90; i++)
        {
            star.Color = SKColors.White.WithAlpha((byte)random.Next(60, 200));
            canvas.DrawCircle(random.Next(720), random.Next(900), 0.7f + random.NextSingle() * 1.3f, star);
        }
    });
    static readonly Picture Moon = Picture.Paint(150, 150, canvas =>
    {
        SKColor[] glow = [SKColor.Parse("#FFE9A8").WithAlpha(90), SKColor.Parse("#FFE9A8").WithAlpha(0)];
        using var light =
            new SKPaint { IsAntialias = true, Shader = SKShader.CreateRadialGradient(new(75, 75), 75, glow, SKShaderTileMode.Clamp) };
        canvas.DrawCircle(75, 75, 75, light);
        using var face = new SKPaint { IsAntialias = true, Color = SKColor.Parse("#FFE9A8") };
        canvas.DrawCircle(75, 75, 38, face);
        face.Color = SKColor.Parse("#F0CE78");
        canvas.DrawCircle(62, 66, 7, face);
        canvas.DrawCircle(88, 84, 9, face);
        canvas.DrawCircle(84, 58, 4, face);
    });

    /// <returns>The moon and the stars, which hardly move when the player scrolls up the tower.</returns>
    public static SceneObject AddNightSky(this SceneObject canvas)
    {
        canvas.AddBackdrop(Sky);
        var heaven = canvas.Add("Heaven").Fill();
        for (var side = -3; side <= 3; side++) heaven.Add<Image>("Stars").Show(Stars).Size(720, 900).At(side * 720, 0);
        heaven.Add<Image>("Moon").Show(Moon).Size(150, 150).At(Corner.Top, 190, -214);
        return heaven;
    }
}
