using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Where the player comes from and returns to between matches.</summary>
sealed class HomeScene : SceneScreen<HomeSceneView>
{
    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar();
        bindings.AddBottomBar("home");
    }
}

partial class SceneNames
{
    public const string Home = "Home";
}

static class HomeInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Screen<HomeScene>(SceneNames.Home, SceneKind.OpensByName | SceneKind.EndsStart);
        bindings.BottomBarItem("home", SceneNames.Home);
    }
}

sealed class HomeSceneView
{
    static readonly string[] fan = ["hearts-ten", "hearts-jack", "hearts-queen", "hearts-king"];

    /// <summary>A corner of the table, under the lamp.</summary>
    static readonly Picture table = Picture.Paint(500, 400, canvas =>
    {
        var area = new SKRoundRect(new(0, 0, 500, 400), 28);
        Shapes.Shadow(canvas, area.Rect, 28, 8);
        canvas.ClipRoundRect(area, antialias: true);
        SKColor[] colours = [SKColor.Parse("#1E8467"), SKColor.Parse("#115744"), SKColor.Parse("#062A24")];
        using var felt = new SKPaint { Shader = SKShader.CreateRadialGradient(new(250, 184), 375, colours, [0, 0.55f, 1], SKShaderTileMode.Clamp) };
        canvas.DrawPaint(felt);
        using var line = new SKPaint { IsAntialias = true, IsStroke = true, StrokeWidth = 4, Color = SKColors.White.WithAlpha(30) };
        canvas.DrawOval(250, 160, 205, 128, line);
        canvas.DrawRoundRect(area, line);
    }, bleed: 24);

    public HomeSceneView(SceneObject canvas)
    {
        canvas.AddBackdrop(Look.Night);
        var panel = canvas.Add<Image>("Table").Show(table).Size(500, 400).At(0, 17).Object;
        for (var i = 0; i < fan.Length; i++)
        {
            var place = i - 1.5f;
            panel.AddPicture("cards/" + fan[i], 110, 161).At(place * 66, 42 - 7 * place * place).Turned(-9 * place);
        }
        panel.AddText("home.title", Look.Title).Along(Edge.Bottom, 44, 56);
    }
}
