using System.Numerics;

namespace GinRummy.Engine;

/// <remarks>An object is entered and left only while it <see cref="IPointerTarget.Answers"/>.</remarks>
public enum PointerEventKind { Enter, Exit, Down, Up, Click, PotentialDrag, BeginDrag, Drag, EndDrag, Scroll }

/// <summary>
/// A component that reacts to the pointer. It gets an event if its object is the touched one, or the nearest ancestor that wants that kind
/// of event.
/// </summary>
public interface IPointerTarget
{
    bool Wants(PointerEventKind kind);
    void On(PointerEvent touch);

    /// <summary>Whether it would respond to a click now. If so, players see that when the pointer is there.</summary>
    bool Answers => false;
}

/// <summary>What happened to the pointer, in stage units. One object serves all events; copy what has to last.</summary>
public sealed class PointerEvent
{
    public PointerEventKind Kind { get; internal set; }
    public Vector2 Position { get; internal set; }

    /// <summary>
    /// The movement since the last event; for <see cref="PointerEventKind.Scroll"/>, the lines that the wheel has scrolled.
    /// </summary>
    public Vector2 Delta { get; internal set; }

    public Vector2 PressPosition { get; internal set; }

    /// <summary>When it was pressed, in <see cref="Stage.RealTime"/>.</summary>
    public double PressTime { get; internal set; }

    /// <summary>The topmost object under the pointer when it was pressed.</summary>
    public SceneObject? Touched { get; internal set; }

    public bool IsDragging { get; internal set; }

    /// <summary>
    /// The press was cancelled: the player left the window, or something covered the touched object. The press still ends, but nothing is
    /// clicked, and whatever was dragged goes back to where it came from.
    /// </summary>
    public bool IsCancelled { get; internal set; }

    /// <summary>Hands the event on to the nearest ancestor that wants it.</summary>
    public void PassOn(Component from)
    {
        for (var node = from.Object.Parent; node != null; node = node.Parent)
            if (Pointer.Deliver(node, this)) return;
    }
}

/// <summary>The one pointer of the game: the left mouse button, or the first finger.</summary>
public sealed class Pointer(Stage stage)
{
    /// <summary>How far the pointer moves before a press becomes a drag. Some hands tremble while they click.</summary>
    const float DragThreshold = 16;

    /// <summary>How long a finger takes to come down, at most.</summary>
    public const double Reaction = 0.4;

    /// <summary>A tap so soon after another one there is a repetition: it means the same thing.</summary>
    const double RepeatSeconds = 0.5;

    /// <summary>What has happened since the last frame.</summary>
    readonly Queue<Action> incoming = new();
    readonly PointerEvent touch = new();
    readonly RecentTargets recent = new(stage);
    readonly TapRhythm rhythm = new();
    SceneObject? pressed, clicked, dragged, hovered;
    bool isIgnored, isAway = true;

    /// <summary>When it was last moved or pressed, in <see cref="Stage.RealTime"/>.</summary>
    public double LastUse { get; private set; }

    /// <summary>When it was last pressed, in <see cref="Stage.RealTime"/>.</summary>
    public double PressTime => touch.PressTime;

    /// <summary>Where it was last pressed.</summary>
    public Vector2 PressPosition => touch.PressPosition;

    /// <summary>Whether the player has been tapping on and on at this place since before a time, in <see cref="Stage.RealTime"/>.</summary>
    public bool HasTappedSince(double time) => rhythm.GoesOn && rhythm.Began < time;

    /// <inheritdoc cref="TapRhythm.TimeToSee"/>
    public double TimeToSee => rhythm.TimeToSee;

    public Vector2 Position => touch.Position;
    public bool IsDown { get; private set; }

    /// <summary>Whether it is somewhere on an object. A finger that was lifted isn't, nor is a mouse that has left the window.</summary>
    public bool IsOn(SceneObject node) => !isAway && node.Contains(touch.Position);

    /// <summary>Raised with the place of each press, whatever is there.</summary>
    public Signal<Vector2> WentDown { get; } = new();

    /// <summary>Whether what is happening right now follows from a click.</summary>
    public bool IsClicking { get; private set; }

    internal void Moved(Vector2 position) => Enqueue(position, Move);
    internal void Pressed(Vector2 position) => Enqueue(position, _ => Press());

    internal void Released(Vector2 position) => Enqueue(position, delta =>
    {
        // A quick finger may have moved since the last event.
        Move(delta);
        Release();
    });

    internal void Scrolled(Vector2 position, Vector2 lines) => Enqueue(position, _ =>
    {
        // On a bar, where the pointer still is after a click on it, the wheel scrolls what the bar belongs to.
        var turned = Handler(Hit(PlaceOfWheel), PointerEventKind.Scroll) ?? Handler(Hit(stage.Canvas.Center), PointerEventKind.Scroll);
        Send(turned, PointerEventKind.Scroll, lines);
    });

    internal void Left(bool isCancelled) => incoming.Enqueue(() =>
    {
        if (isCancelled) Cancel();
        isAway = true;
    });

    /// <param name="act">Gets the movement since the last event.</param>
    void Enqueue(Vector2 position, Action<Vector2> act) => incoming.Enqueue(() =>
    {
        (isAway, LastUse) = (false, stage.RealTime);
        var delta = position - touch.Position;
        touch.Position = position;
        act(delta);
    });

    internal void Advance()
    {
        if (IsOutOfReach) Cancel();
        while (incoming.TryDequeue(out var next)) next();
    }

    /// <summary>
    /// A wide window shows only backdrop beside the canvas. There, the wheel scrolls what is in the middle of the canvas.
    /// </summary>
    Vector2 PlaceOfWheel => touch.Position.X >= stage.Canvas.Left && touch.Position.X < stage.Canvas.Right
        ? touch.Position : touch.Position with { X = stage.Canvas.Center.X };

    void Press()
    {
        if (IsDown) return;
        IsDown = true;
        rhythm.Add(touch.Position, stage.RealTime);
        var hit = Hit(touch.Position);
        isIgnored = !IsMeant(Handler(hit, WantsTaps));
        if (stage.Keyboard.Focus is Component focused && hit?.IsBelow(focused.Object) != true)
            stage.Guard(() => stage.Keyboard.SetFocus(null));
        touch.Touched = hit;
        touch.PressPosition = touch.Position;
        touch.PressTime = stage.RealTime;
        touch.IsDragging = touch.IsCancelled = false;
        pressed = Handler(hit, PointerEventKind.Down);
        clicked = Handler(hit, PointerEventKind.Click);
        if (isIgnored) pressed = clicked = null;
        dragged = Handler(hit, PointerEventKind.BeginDrag) ?? Handler(hit, PointerEventKind.Drag);
        Send(pressed, PointerEventKind.Down);
        Send(dragged, PointerEventKind.PotentialDrag);
        stage.Guard(() => WentDown.Invoke(touch.Position));
    }

    /// <summary>
    /// A tap counts only if it has meant the same ever since the finger set out. Otherwise it could hit a button that has just appeared, or
    /// what was below a popup that has just closed. Whoever then goes on tapping hasn't looked yet, so until they pause
    /// they can only continue what is being shown, or take what <see cref="SceneObject.ComesByItself"/> once they have had time to see it.
    /// </summary>
    bool IsMeant(SceneObject? target)
    {
        if (target?.Meaning is not { } meaning) return true;
        if (target.IgnoresTaps) return false;
        if (target.ComesByItself && rhythm.GoesOn && meaning != SceneObject.GoOn)
            return !recent.HadOther(meaning, touch.Position, TimeToSee, orNothing: true);
        var isRepeated = rhythm.Pause <= RepeatSeconds;
        if (isRepeated && isIgnored && meaning != SceneObject.GoOn) return false;
        return !recent.HadOther(meaning, touch.Position, seconds: isRepeated ? RepeatSeconds : Reaction);
    }

    /// <summary>Notes what can be tapped where, after the stage has changed.</summary>
    internal void Remember() => recent.Update();

    /// <summary>From now on everything can be tapped at once, because it is the player who moves or turns to something else.</summary>
    public void Forget() => recent.Forget();

    void Move(Vector2 delta)
    {
        if (!IsDown || dragged == null || delta == Vector2.Zero) return;
        if (!touch.IsDragging)
        {
            if (Vector2.Distance(touch.Position, touch.PressPosition) < DragThreshold) return;
            BeginDrag();
        }
        Send(dragged, PointerEventKind.Drag, delta);
    }

    /// <summary>Lets go of what is pressed without clicking it. The press may still become a drag.</summary>
    public void CancelClick()
    {
        var wasPressed = pressed;
        pressed = clicked = null;
        Send(wasPressed, PointerEventKind.Up);
    }

    /// <summary>Turns the current press into a drag before the pointer has moved, for a long press.</summary>
    public void BeginDrag()
    {
        if (!IsDown || dragged == null || touch.IsDragging) return;
        touch.IsDragging = true;
        if (pressed != dragged) CancelClick();
        Send(dragged, PointerEventKind.BeginDrag);
    }

    /// <summary>Ends the press without a click or a drop. What the finger does until it touches the screen again has no effect.</summary>
    public void Cancel()
    {
        if (!IsDown) return;
        touch.IsCancelled = true;
        clicked = null;
        Release();
    }

    /// <summary>Whether something that appeared after the press now covers its place, such as a popup.</summary>
    bool IsOutOfReach =>
        IsDown && touch.Touched is { } touched
        && (touched.Scene.IsCovered || Hit(touch.PressPosition) is { } top && stage.Scenes.IsAbove(top.Scene, touched.Scene));

    void Release()
    {
        if (!IsDown) return;
        IsDown = false;
        var (wasPressed, wasClicked, wasDragged) = (pressed, clicked, touch.IsDragging ? dragged : null);
        pressed = clicked = dragged = null;
        var hit = Hit(touch.Position);
        Send(wasPressed, PointerEventKind.Up);
        if (wasClicked != null && wasClicked == Handler(hit, PointerEventKind.Click))
        {
            IsClicking = true;
            Send(wasClicked, PointerEventKind.Click);
            IsClicking = false;
        }
        Send(wasDragged, PointerEventKind.EndDrag);
        touch.IsDragging = false;
    }

    /// <summary>
    /// Shows what would respond to a click: it is lighter, and darker while it is pressed, unless it can be picked up. That changes not only
    /// when the pointer moves, but also when something else comes to lie under it.
    /// </summary>
    internal void Hover()
    {
        var target = isAway || touch.IsDragging ? null : Handler(Hit(touch.Position), WantsTaps);
        if (IsDown && target != pressed && target != clicked) target = null;
        var answering = Answering(target);
        if (answering == null) target = null;
        if (target != hovered)
        {
            var left = hovered;
            hovered = target;
            if (left != null) stage.Tweens.Value(left.Light, 0, 0.12f, light => left.Light = light);
            Send(left, PointerEventKind.Exit);
            Send(target, PointerEventKind.Enter);
        }
        target?.Light = IsDown && !answering!.Wants(PointerEventKind.BeginDrag) ? -1 : 1;
    }

    static IPointerTarget? Answering(SceneObject? node)
    {
        foreach (var component in node?.Components ?? [])
            if (component.IsRunning && component is IPointerTarget { Answers: true } target) return target;
        return null;
    }

    /// <summary>Sends an event straight to an object, as if the pointer had touched it.</summary>
    public void Send(SceneObject? node, PointerEventKind kind, Vector2 delta = default)
    {
        if (node == null) return;
        // A listener may send another event. Afterwards the first one continues unchanged.
        var before = (touch.Kind, touch.Delta);
        (touch.Kind, touch.Delta) = (kind, delta);
        try { Deliver(node, touch); }
        catch (Exception error) { stage.Report(error); }
        finally { (touch.Kind, touch.Delta) = before; }
    }

    internal static bool Deliver(SceneObject node, PointerEvent touch)
    {
        var found = false;
        for (var i = 0; i < node.Components.Count; i++)
        {
            if (node.IsDestroyed || node.Scene.IsLeaving) break;
            if (node.Components[i] is not IPointerTarget target || !node.Components[i].Enabled || !target.Wants(touch.Kind)) continue;
            found = true;
            target.On(touch);
        }
        return found;
    }

    static SceneObject? Handler(SceneObject? node, PointerEventKind kind) => Handler(node, target => target.Wants(kind));

    static SceneObject? Handler(SceneObject? node, Predicate<IPointerTarget> wants)
    {
        for (; node != null; node = node.Parent)
            foreach (var component in node.Components)
                if (component.IsRunning && component is IPointerTarget target && wants(target)) return node;
        return null;
    }

    internal static bool WantsTaps(IPointerTarget target) => target.Wants(PointerEventKind.Down) || target.Wants(PointerEventKind.Click);

    /// <summary>The topmost object that takes touches at a point.</summary>
    public SceneObject? Hit(Vector2 point)
    {
        var found = Hit(stage.Overlay, point);
        for (var i = stage.Scenes.Loaded.Count - 1; found == null && i >= stage.Scenes.Covered; i--)
            found = Hit(stage.Scenes.Loaded[i], point);
        return found;
    }

    static SceneObject? Hit(Scene scene, Vector2 point)
    {
        var found = (Node: default(SceneObject), Lift: -1);
        for (var i = scene.Roots.Count - 1; i >= 0; i--) Search(scene.Roots[i], 0, isClipped: false);
        return found.Node;

        // From the top down; among those with the greatest lift, the first one counts.
        void Search(SceneObject node, int lift, bool isClipped)
        {
            if (!node.IsActive || !node.Touchable) return;
            if (node.Lift > lift) (lift, isClipped) = (node.Lift, false);
            isClipped |= node.Clips && !node.Contains(point);
            for (var i = node.Children.Count - 1; i >= 0; i--) Search(node.Children[i], lift, isClipped);
            if (lift > found.Lift && !isClipped && TakesTouches(node) && node.Contains(point)) found = (node, lift);
        }
    }

    static bool TakesTouches(SceneObject node)
    {
        for (var i = 0; i < node.Components.Count; i++)
            if (node.Components[i] is { IsRunning: true } and (IPointerTarget or Graphic { TakesTouches: true })) return true;
        return false;
    }
}
