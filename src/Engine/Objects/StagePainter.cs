using System.Numerics;
using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>
/// Draws the scenes from the bottom up, and in each one the lifted objects above the others. Covered scenes are replaced by a blurred
/// picture of them.
/// </summary>
sealed class StagePainter(Stage stage, Painter painter)
{
    readonly List<(SceneObject Node, float Opacity, float Light)> lifted = [];
    (Scene Scene, SKSizeI Size, SKImage Picture)? still;
    AfterImage? past;
    SKCanvas canvas = null!;
    Matrix3x2 toPixels;

    /// <summary>Whether the last picture had lifted objects.</summary>
    public bool HasLifted { get; private set; }

    /// <summary>Several things may come and go in one frame.</summary>
    public void Dissolve()
    {
        if (past?.Frame == stage.FrameCount) return;
        EndDissolving();
        if (stage.Window.TakePicture() is { } picture) past = new(picture, stage);
    }

    public void EndDissolving()
    {
        past?.Dispose();
        past = null;
    }

    public void Draw(SKCanvas onto)
    {
        // Whatever comes took this frame to be made, and has the next one to be drawn.
        if (past is { IsNew: true })
        {
            DrawPast(onto);
            return;
        }
        HasLifted = false;
        var (covered, all) = (stage.Scenes.Covered, stage.Scenes.Loaded.Count);
        if (still is { } last && (covered == 0 || last.Scene != stage.Scenes.Loaded[covered - 1] || last.Size != stage.ScreenSize))
        {
            last.Picture.Dispose();
            still = null;
        }
        if (covered > 0 && still == null) TakeStill(covered, isForCard: onto.Context != null);

        var before = onto.Save();
        Begin(onto);
        if (still is { Picture: var picture })
        {
            canvas.ResetMatrix();
            canvas.DrawImage(picture, SKRect.Create(stage.ScreenSize), new SKSamplingOptions(SKFilterMode.Linear));
        }
        for (var i = covered; i < all; i++) Draw(stage.Scenes.Loaded[i]);
        Draw(stage.Overlay);
        painter.End();
        onto.RestoreToCount(before);
        if (past != null) DrawPast(onto);
    }

    void DrawPast(SKCanvas onto)
    {
        if (past!.Draw(onto)) stage.Invalidate();
        else EndDissolving();
    }

    /// <summary>
    /// Takes the blurred picture of the covered scenes. It stays the same until the window's size changes, whatever happens in them.
    /// </summary>
    void TakeStill(int covered, bool isForCard)
    {
        var picture = Backdrop.Take(stage.ScreenSize, isForCard, onto =>
        {
            Begin(onto);
            for (var i = 0; i < covered; i++) Draw(stage.Scenes.Loaded[i]);
        });
        still = (stage.Scenes.Loaded[covered - 1], stage.ScreenSize, picture);
    }

    void Begin(SKCanvas onto)
    {
        canvas = onto;
        var scale = stage.PixelsPerUnit;
        toPixels = Matrix3x2.CreateTranslation(-stage.View.Left, -stage.View.Top) * Matrix3x2.CreateScale(scale, -scale);
        painter.Begin(canvas, scale);
    }

    void Draw(Scene scene)
    {
        lifted.Clear();
        for (var i = 0; i < scene.Roots.Count; i++) Draw(scene.Roots[i], 1, 0, 0);
        while (lifted.Count > 0)
        {
            var lowest = 0;
            for (var i = 1; i < lifted.Count; i++)
                if (lifted[i].Node.Lift < lifted[lowest].Node.Lift) lowest = i;
            var (node, opacity, light) = lifted[lowest];
            lifted.RemoveAt(lowest);
            Draw(node, opacity, light, node.Lift);
        }
    }

    void Draw(SceneObject node, float opacity, float light, int lift)
    {
        if (!node.IsActive || node.Opacity <= 0) return;
        if (node.Lift > lift)
        {
            lifted.Add((node, opacity, light));
            HasLifted = true;
            return;
        }
        opacity *= node.Opacity;
        light = Math.Clamp(light + node.Light, -1, 1);
        var size = node.Size;
        var matrix = MatrixOf(node);
        var components = node.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is Graphic { IsRunning: true } graphic)
            {
                canvas.SetMatrix(matrix);
                (painter.Opacity, painter.Light) = (opacity, light);
                painter.Size = new(size.X, size.Y);
                try { graphic.Draw(painter); }
                catch (Exception error)
                {
                    // Switched off, or it would fail again in each frame.
                    graphic.Enabled = false;
                    stage.Report(error);
                }
            }
        if (node.Children.Count == 0) return;
        if (node.Clips)
        {
            canvas.Save();
            canvas.SetMatrix(matrix);
            // On the same pixels as pictures, or the edge of a panel that fills it could be missing.
            var (upper, lower) = (Painter.Snap(default, matrix), Painter.Snap(new(size.X, size.Y), matrix));
            canvas.ClipRect(new(upper.X, upper.Y, lower.X, lower.Y), SKClipOperation.Intersect, antialias: false);
        }
        for (var i = 0; i < node.Children.Count; i++) Draw(node.Children[i], opacity, light, lift);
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
