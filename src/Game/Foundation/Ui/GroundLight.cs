using SkiaSharp;

namespace GinRummy.Game;

/// <summary>For buttons and rows without a panel of their own: lights up their ground while the pointer is there.</summary>
sealed class GroundLight : Graphic
{
    static readonly Picture Ground = Shapes.Panel(12, new(143, 180, 255, 32));

    public override void Draw(Painter painter)
    {
        if (painter.Light == 0) return;
        var area = SKRect.Create(painter.Size);
        area.Inflate(-4, -4);
        painter.Draw(Ground, area, SKColors.White.WithAlpha((byte)(255 * Math.Abs(painter.Light))));
    }
}
