using SkiaSharp;

namespace GinRummy.Game;

/// <summary>What offers, subscriptions and presents can be built on, in place of their usual panels. The server's styles name them.</summary>
static class ShopTemplates
{
    public static readonly (string Name, ViewTemplate Template)[] All =
    [
        ("OfferPage", parent => parent.Add<Image>("Template").Show(Look.Offer).Fill().Object),
        ("OfferGems", Offer(SKColor.Parse("#6A4BC4"), SKColor.Parse("#33246E"))),
        ("OfferChips", Offer(SKColor.Parse("#2C8A6C"), SKColor.Parse("#12493D"))),
        ("VipWide", parent => AddCrown(parent, 150, Corner.Right, -26)),
        ("VipTile", parent => AddCrown(parent, 110, Corner.TopRight, -6)),
        ("PresentLight", parent => parent.Add<Image>("Light").Show(Light).Size(150, 150).At(Corner.Top, 0, 12).Object),
    ];

    static readonly Picture Light = Picture.Paint(150, 150, canvas =>
    {
        using var paint = new SKPaint
        {
            Shader = SKShader.CreateRadialGradient(new(75, 75), 75, [Look.Gold.WithAlpha(70), Look.Gold.WithAlpha(0)], [0, 1],
                SKShaderTileMode.Clamp),
        };
        canvas.DrawPaint(paint);
    });

    static ViewTemplate Offer(SKColor light, SKColor dark)
    {
        var panel = Shapes.Panel(24, light, dark, Look.Gold.WithAlpha(130));
        return parent => parent.Add<Image>("Template").Show(panel).Fill().Object;
    }

    /// <summary>A large, faint crown.</summary>
    static SceneObject AddCrown(SceneObject parent, float size, Corner corner, float x)
    {
        var crown = parent.AddPicture("Vip", size).At(corner, x, 0).Object;
        crown.Opacity = 0.08f;
        return crown;
    }
}
