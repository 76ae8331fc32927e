namespace GinRummy.Game;

/// <summary>
/// Holds something that opens over a screen for a moment, like a menu or a hint. A tap outside it or the back key closes it, and does
/// nothing else.
/// </summary>
sealed class Flyout : Component, IPointerTarget, IKeyTarget
{
    double openedAt;

    public Signal Closed { get; } = new();

    public static Flyout Open(Scene scene)
    {
        var flyout = scene.Canvas.Add<Flyout>("Flyout");
        flyout.Object.Attach<WholeWindow>();
        flyout.Object.Attach<TouchBlocker>();
        flyout.Object.Lift = 500;
        flyout.Object.Opacity = 0;
        flyout.FadeTo(1, 0.12f);
        flyout.Stage.Keyboard.SetFocus(flyout);
        return flyout;
    }

    protected override void Created() => openedAt = Stage.RealTime;

    /// <summary>Adds a panel centred on a point of the stage, but moved so that it stays within the canvas.</summary>
    public SceneObject AddPanel(float width, float height, float x, float y)
    {
        var panel = Object.Add<Image>("Panel").Show(Look.Menu).Size(width, height).Object;
        panel.Attach<TouchBlocker>();
        var canvas = Stage.Canvas;
        panel.WorldPosition =
            new(Math.Clamp(x, width / 2 + 8, canvas.Width - width / 2 - 8), Math.Clamp(y, height / 2 + 8, canvas.Height - height / 2 - 8));
        return panel;
    }

    public void Close()
    {
        if (IsDestroyed || !Object.Touchable) return;
        Object.Touchable = false;
        if (Stage.Keyboard.Focus == this) Stage.Keyboard.SetFocus(null);
        Closed.Invoke();
        this.FadeTo(0, 0.12f).Then(Object.Destroy);
    }

    public bool Wants(PointerEventKind kind) => true;

    public void On(PointerEvent touch)
    {
        // Whoever double-clicks wants to see what the first click has opened.
        if (touch.Kind == PointerEventKind.Down && Stage.RealTime - openedAt > Pointer.Reaction) Close();
    }

    public bool On(KeyEvent key)
    {
        if (key.Key != Key.Escape) return false;
        if (key.Kind == KeyEventKind.Released) Close();
        return true;
    }

    public void FocusChanged(bool focused) { }
}
