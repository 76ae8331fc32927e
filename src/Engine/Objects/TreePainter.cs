using System.Numerics;
using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>Draws the scenes from the bottom up, and in each the lifted objects over the others.</summary>
readonly ref struct TreePainter
{
    readonly Stage stage;
    readonly SKCanvas canvas;
    readonly Painter painter;
    readonly List<(SceneObject Node, float Opacity)> lifted;
    readonly Matrix3x2 toPixels;

    public TreePainter(Stage stage, SKCanvas canvas)
    {
        this.stage = stage;
        this.canvas = canvas;
        painter = stage.Painter;
        lifted = stage.Lifted;
        var scale = stage.PixelsPerUnit;
        toPixels = Matrix3x2.CreateTranslation(-stage.View.Left, -stage.View.Top) * Matrix3x2.CreateScale(scale, -scale);
    }

    public void Draw()
    {
        var first = stage.Scenes.Covered;
        var still = first > 0 ? stage.Still(first - 1) : null;
        var before = canvas.Save();
        painter.Begin(canvas, stage.PixelsPerUnit);
        if (still != null)
        {
            canvas.SetMatrix(SKMatrix.CreateScale(stage.PixelsPerUnit, stage.PixelsPerUnit));
            painter.Opacity = 1;
            painter.Draw(still, new(0, 0, stage.View.Width, stage.View.Height));
        }
        Draw(first, stage.Scenes.Loaded.Count - 1);
        Draw(stage.Overlay);
        painter.End();
        canvas.RestoreToCount(before);
    }

    /// <summary>Draws some scenes only, as they are now.</summary>
    public void Draw(int first, int last)
    {
        painter.Begin(canvas, stage.PixelsPerUnit);
        for (var i = first; i <= last; i++) Draw(stage.Scenes.Loaded[i]);
    }

    void Draw(Scene scene)
    {
        lifted.Clear();
        for (var i = 0; i < scene.Roots.Count; i++) Draw(scene.Roots[i], 1, 0);
        while (lifted.Count > 0)
        {
            var lowest = 0;
            for (var i = 1; i < lifted.Count; i++)
                if (lifted[i].Node.Lift < lifted[lowest].Node.Lift) lowest = i;
            var (node, opacity) = lifted[lowest];
            lifted.RemoveAt(lowest);
            Draw(node, opacity, node.Lift);
        }
    }

    void Draw(SceneObject node, float opacity, int lift)
    {
        if (!node.IsActive || node.Opacity <= 0) return;
        if (node.Lift > lift)
        {
            lifted.Add((node, opacity));
            return;
        }
        opacity *= node.Opacity;
        var size = node.Size;
        var matrix = MatrixOf(node);
        var components = node.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is Graphic { IsRunning: true } graphic)
            {
                canvas.SetMatrix(matrix);
                painter.Opacity = opacity;
                painter.Size = new(size.X, size.Y);
                try { graphic.Draw(painter); }
                catch (Exception error)
                {
                    // Or it would fail again in each frame.
                    graphic.Enabled = false;
                    stage.Report(error);
                }
            }
        if (node.Children.Count == 0) return;
        if (node.Clips)
        {
            canvas.Save();
            canvas.SetMatrix(matrix);
            canvas.ClipRect(new(0, 0, size.X, size.Y), SKClipOperation.Intersect, antialias: false);
        }
        for (var i = 0; i < node.Children.Count; i++) Draw(node.Children[i], opacity, lift);
        if (node.Clips) canvas.Restore();
    }

    /// <summary>From the object's upper left corner, y down, to pixels.</summary>
    SKMatrix MatrixOf(SceneObject node)
    {
        var rect = node.Rect;
        var m = Matrix3x2.CreateScale(1, -1) * Matrix3x2.CreateTranslation(rect.Left, rect.Top) * node.ToWorld * toPixels;
        return new SKMatrix(m.M11, m.M21, m.M31, m.M12, m.M22, m.M32, 0, 0, 1);
    }
}
