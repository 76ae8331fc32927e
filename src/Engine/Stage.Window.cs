using System.Numerics;
using SkiaSharp;

namespace GinRummy.Engine;

/// <remarks>The canvas is 960 units high and 540 to 720 wide, whatever the window's size; y points up.</remarks>
public sealed partial class Stage : IWindowContent
{
    readonly StagePainter painter;

    /// <summary>The objects that have to be drawn again, if it isn't everything.</summary>
    readonly List<(SceneObject Node, float Margin)> outdated = [];
    bool isAllOutdated = true;

    public IWindow Window { get; }

    /// <summary>Where screens are laid out.</summary>
    public Rect Canvas { get; private set; } = new(0, 0, 540, 960);

    /// <summary>Everything that the window shows: the canvas and the backdrop around it.</summary>
    public Rect View { get; private set; } = new(0, 0, 540, 960);

    /// <summary>The part of the canvas that no part of the device covers.</summary>
    public Rect SafeArea => Canvas;

    /// <summary>The window's size in pixels.</summary>
    public SKSizeI ScreenSize { get; private set; } = new(540, 960);

    /// <summary>Pixels of the window for each unit of the stage.</summary>
    public float PixelsPerUnit { get; private set; } = 1;

    public float DotsPerInch { get; private set; } = 96;

    public bool IsMinimised { get; private set; }

    public event Action? SizeChanged, WentToBackground, CameToForeground, Quitting;

    /// <summary>
    /// Called when the player wants to close the window; false keeps it open. The end of the system, or of the terminal, never waits for an
    /// answer.
    /// </summary>
    public Func<bool>? MayClose { get; set; }

    public void Quit() => Window.Close();

    /// <summary>Asks for the picture to be drawn again. The engine's own objects do so by themselves.</summary>
    public void Invalidate()
    {
        changed = isAllOutdated = true;
        // They aren't needed now, and may belong to a scene that is gone.
        outdated.Clear();
    }

    /// <summary>Asks for the part of the picture that an object covers to be drawn again, with a margin around it.</summary>
    internal void Invalidate(SceneObject node, float margin = 0)
    {
        if (!changed)
        {
            outdated.Clear();
            isAllOutdated = false;
        }
        changed = true;
        if (!isAllOutdated && !outdated.Contains((node, margin))) outdated.Add((node, margin));
    }

    /// <summary>
    /// Lets the picture that the window shows dissolve over the next ones, so that whatever comes or goes in this frame does so softly.
    /// </summary>
    public void Dissolve() => painter.Dissolve();

    public SKRectI? Outdated
    {
        get
        {
            // Lifted objects are drawn over the edges of what they lie in.
            if (isAllOutdated || painter.HasLifted) return null;
            var all = SKRectI.Empty;
            foreach (var (node, margin) in outdated)
            {
                var bounds = node.WorldBounds;
                var (upper, lower) = (ToWindow(new(bounds.Left - margin, bounds.Top + margin)),
                    ToWindow(new(bounds.Right + margin, bounds.Bottom - margin)));
                var area = SKRectI.Ceiling(new(upper.X, upper.Y, lower.X, lower.Y), true);
                all = all.IsEmpty ? area : SKRectI.Union(all, area);
            }
            return SKRectI.Intersect(all, new(0, 0, ScreenSize.Width, ScreenSize.Height));
        }
    }

    public void Draw(SKCanvas canvas) => painter.Draw(canvas);

    /// <summary>From pixels of the window, y down, to the stage.</summary>
    public Vector2 FromWindow(SKPoint point) => new(View.Left + point.X / PixelsPerUnit, View.Top - point.Y / PixelsPerUnit);

    public SKPoint ToWindow(Vector2 point) => new((point.X - View.Left) * PixelsPerUnit, (View.Top - point.Y) * PixelsPerUnit);

    public void Resized(int width, int height, float density)
    {
        if (width <= 0 || height <= 0) return;
        ScreenSize = new(width, height);
        DotsPerInch = 96 * density;
        PixelsPerUnit = Math.Min(height / 960f, width / 540f);
        var view = new Vector2(width, height) / PixelsPerUnit;
        var canvas = new Vector2(Math.Clamp(view.X, 540, 720), 960);
        Canvas = new(0, 0, canvas.X, canvas.Y);
        View = new((canvas.X - view.X) / 2, (canvas.Y - view.Y) / 2, view.X, view.Y);
        foreach (var scene in Scenes.Loaded.Append(Overlay))
            foreach (var root in scene.Roots) root.Reshaped();
        Invalidate();
        Tell(SizeChanged);
    }

    void IWindowContent.PointerMoved(SKPoint position) => Pointer.Moved(FromWindow(position));
    void IWindowContent.PointerPressed(SKPoint position) => Pointer.Pressed(FromWindow(position));
    void IWindowContent.PointerReleased(SKPoint position) => Pointer.Released(FromWindow(position));
    void IWindowContent.PointerLeft(bool isCancelled) => Pointer.Left(isCancelled);
    void IWindowContent.Scrolled(SKPoint position, float x, float y) => Pointer.Scrolled(FromWindow(position), new(x, y));
    void IWindowContent.KeyPressed(Key key, KeyModifiers modifiers) =>
        Keyboard.Add(new(KeyEventKind.Pressed, key, modifiers));
    void IWindowContent.KeyReleased(Key key) => Keyboard.Add(new(KeyEventKind.Released, key));
    void IWindowContent.TextEntered(string text) => Keyboard.Add(new(KeyEventKind.Text, Text: text));
    void IWindowContent.TextComposed(string text) => Keyboard.Add(new(KeyEventKind.Composition, Text: text));
    void IWindowContent.Left() => CancelPress();

    void IWindowContent.Minimised()
    {
        IsMinimised = true;
        CancelPress();
        Tell(WentToBackground);
    }

    void IWindowContent.Restored()
    {
        IsMinimised = false;
        Tell(CameToForeground);
    }

    /// <summary>Only the music pauses. Sounds still call players who do something else until it is their turn.</summary>
    void IWindowContent.Seen(bool isSeen) => Sounds.Music.Fade(isSeen ? "UnMute" : "Mute", 0.3f);

    void IWindowContent.SoundDeviceRemoved(uint device) => Sounds.DeviceRemoved(device);

    bool IWindowContent.MayClose()
    {
        using var _ = work.Enter();
        var may = true;
        if (MayClose is { } ask) Guard(() => may = ask());
        return may;
    }

    void IWindowContent.Closing()
    {
        Tell(Quitting);
        Dispose();
    }

    void CancelPress()
    {
        using var _ = work.Enter();
        Pointer.Cancel();
    }

    /// <summary>Calls each listener, even if another one fails.</summary>
    void Tell(Action? listeners)
    {
        using var _ = work.Enter();
        foreach (var listener in Delegate.EnumerateInvocationList(listeners)) Guard(listener);
    }
}
