using System.Numerics;

namespace GinRummy.Engine;

/// <summary>
/// Stretches its object over the whole window, beyond the canvas. For backgrounds, veils and whatever must catch every touch.
/// </summary>
public sealed class WholeWindow : Component
{
    protected override void Created()
    {
        Stage.SizeChanged += Stretch;
        Stretch();
    }

    protected override void Destroyed() => Stage.SizeChanged -= Stretch;

    void Stretch()
    {
        (Object.AnchorMin, Object.AnchorMax) = (Vector2.Zero, Vector2.One);
        Object.SizeDelta = Stage.View.Size - (Object.Parent?.Size ?? Stage.Canvas.Size);
        Object.Position = Vector2.Zero;
    }
}
