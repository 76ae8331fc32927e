using System.Numerics;

namespace GinRummy.Engine;

/// <summary>
/// Moves long content behind its object's rectangle: by dragging, flinging, the wheel, or from code. At the ends the content gives way a
/// little and springs back. A drag across its direction is passed on to its ancestors.
/// </summary>
public abstract class Scroller : Component, IPointerTarget, IUpdate
{
    /// <summary>How fast a fling slows down: after a second a seventh of its speed is left.</summary>
    const float Friction = 2;

    /// <summary>How strongly the content is pulled back to an end, or to a resting place.</summary>
    const float Pull = 14;

    /// <summary>A press shorter than this is a flick: all of its movement counts as one.</summary>
    const double Flick = 0.1;

    double offset, glideBegan;
    double? rest;
    float speed, moved;
    bool touched, disturbed, wheeled, dragging, passing, swiped;
    Tween glide;
    TaskCompletionSource? arrived;

    public virtual Axis Direction { get; set; } = Axis.Vertical;

    /// <summary>Whether the player can scroll. If not, only code does.</summary>
    public bool IsDraggable { get; set; } = true;

    /// <summary>Raised whenever the content has moved.</summary>
    public Signal Scrolled { get; } = new();

    public Signal DragBegan { get; } = new();

    /// <summary>Also raised for each notch of the wheel.</summary>
    public Signal DragEnded { get; } = new();

    /// <summary>Raised once for a drag across the direction: 1 to the right or up, -1 to the left or down.</summary>
    public Signal<int> Swiped { get; } = new();

    /// <summary>How far the content has been scrolled from its start, in units.</summary>
    public double Offset
    {
        get => offset;
        set
        {
            Stop();
            MoveTo(Math.Clamp(value, 0, Range));
        }
    }

    /// <summary>How far the content can be scrolled.</summary>
    public double Range => Math.Max(0, ContentLength - ViewLength);

    public abstract double ContentLength { get; }
    public float ViewLength => Direction == Axis.Vertical ? Object.Height : Object.Width;

    /// <summary>How far one notch of the wheel scrolls.</summary>
    protected virtual double WheelStep => 90;

    public bool IsMoving => dragging || speed != 0 || rest != null || glide.IsRunning;

    /// <summary>Puts the content where the offset says.</summary>
    protected abstract void Place();

    /// <summary>Where the content should rest if it would roll to a stop at the given offset; null for that offset itself.</summary>
    protected virtual double? RestNear(double end) => null;

    /// <summary>Stops all movement where it is. Tasks that wait for a glide complete.</summary>
    public virtual void Stop()
    {
        speed = 0;
        rest = null;
        wheeled = false;
        glide.Cancel();
        arrived?.TrySetResult();
        arrived = null;
    }

    /// <summary>Scrolls smoothly to an offset. Done on arrival, or when the player takes over.</summary>
    public Task GlideTo(double target, float seconds) => GlideTo(() => target, seconds);

    /// <param name="target">Called in each frame, since the distance may grow or shrink as rows come into sight.</param>
    protected Task GlideTo(Func<double> target, float seconds)
    {
        Stop();
        glideBegan = Stage.Now;
        var done = 0f;
        var waiting = arrived = new();
        glide = Stage.Tweens.Value(0, 1, seconds, part =>
        {
            var step = done < 1 ? (part - done) / (1 - done) : 1;
            done = part;
            MoveTo(offset + (Math.Clamp(target(), 0, Range) - offset) * step);
        }).Ease(Easing.InOutCubic).Then(Stop);
        return waiting.Task;
    }

    /// <summary>Keeps what is in sight in its place when something before it has grown or shrunk.</summary>
    protected void Compensate(double growth)
    {
        offset += growth;
        rest += growth;
    }

    void MoveTo(double value)
    {
        if (offset == value) return;
        offset = value;
        if (disturbed) Stage.Pointer.Forget();
        Place();
        Scrolled.Invoke();
    }

    void IUpdate.Update(float seconds)
    {
        if (dragging)
        {
            if (seconds > 0) speed += (moved / seconds - speed) * 0.4f;
            moved = 0;
            return;
        }
        touched &= Stage.Pointer.IsDown;
        if (touched) return;
        var end = Math.Clamp(rest ?? offset, 0, Range);
        var isStill = rest != null || end != offset ? Spring(end, seconds) : Roll(seconds);
        if (!isStill) return;
        speed = 0;
        // A touch or the wheel may have left the content between two resting places.
        rest = disturbed && RestNear(offset) is { } place && Math.Abs(place - offset) > 0.3 ? place : null;
        disturbed = false;
        if (rest == null) Sleep();
    }

    /// <summary>Pulls the content to its resting place without overshooting. True when it is there.</summary>
    bool Spring(double end, float seconds)
    {
        var (away, decay) = (offset - end, MathF.Exp(-Pull * seconds));
        var drive = speed + Pull * away;
        away = (away + drive * seconds) * decay;
        speed = (float)((speed - drive * Pull * seconds) * decay);
        var isThere = Math.Abs(speed) < 5 && Math.Abs(away) < 0.3;
        MoveTo(isThere ? end : end + away);
        return isThere;
    }

    /// <summary>Lets the content roll to a stop. True when it has stopped.</summary>
    bool Roll(float seconds)
    {
        var decay = MathF.Exp(-Friction * seconds);
        MoveTo(offset + speed * (1 - decay) / Friction);
        speed *= decay;
        return Math.Abs(speed) < 5 && offset >= 0 && offset <= Range;
    }

    public bool Wants(PointerEventKind kind) => IsDraggable && kind is PointerEventKind.PotentialDrag or PointerEventKind.BeginDrag
        or PointerEventKind.Drag or PointerEventKind.EndDrag or PointerEventKind.Scroll;

    public void On(PointerEvent touch)
    {
        switch (touch.Kind)
        {
            case PointerEventKind.PotentialDrag: Press(touch); break;
            case PointerEventKind.BeginDrag: Begin(touch); break;
            case PointerEventKind.Drag when dragging: Drag(Along(touch.Delta)); break;
            case PointerEventKind.EndDrag when dragging: End(touch); break;
            case PointerEventKind.Scroll when TakesWheel(touch.Delta): Wheel(touch.Delta); break;
            default:
                if (passing) Swipe(touch);
                touch.PassOn(this);
                break;
        }
    }

    /// <summary>
    /// Stops moving content. Such a touch is not a tap on whatever happened to pass by, unless the wheel moved the content: then the click
    /// is meant. A glide that has just begun goes on, because the touch was meant for what was there before, as in a double click.
    /// </summary>
    void Press(PointerEvent touch)
    {
        var wasFast = !wheeled && Math.Abs(speed) > 50 || glide.IsRunning;
        if (!glide.IsRunning || Stage.Now - glideBegan >= Pointer.Reaction)
        {
            Stop();
            touched = disturbed = true;
            Wake();
        }
        touch.PassOn(this);
        if (wasFast) Stage.Pointer.CancelClick();
    }

    void Begin(PointerEvent touch)
    {
        var way = touch.Position - touch.PressPosition;
        var isAlong = Math.Abs(Along(way)) >= Math.Abs(Across(way));
        (dragging, passing, swiped) = (isAlong && Range > 0, !isAlong, false);
        if (!dragging)
        {
            touch.PassOn(this);
            return;
        }
        Stop();
        moved = 0;
        disturbed = true;
        Wake();
        DragBegan.Invoke();
    }

    void Drag(float way)
    {
        moved += way;
        var next = offset + way;
        var beyond = (float)(next - Math.Clamp(next, 0, Range));
        // The further the content is beyond the end, the less it follows the finger.
        if (beyond * way > 0) next -= MathF.MinMagnitude(beyond, way) * (1 - 1 / (1 + 6 * Math.Abs(beyond) / ViewLength));
        MoveTo(next);
    }

    void End(PointerEvent touch)
    {
        dragging = false;
        // A flick may be over before any frame has measured its speed.
        var time = Stage.RealTime - touch.PressTime;
        if (time < Flick && !touch.IsCancelled) speed = Along(touch.Position - touch.PressPosition) / (float)Math.Max(time, Flick / 2);
        rest = RestNear(offset + speed / Friction);
        DragEnded.Invoke();
    }

    void Swipe(PointerEvent touch)
    {
        if (touch.Kind == PointerEventKind.EndDrag) passing = false;
        var way = touch.Position - touch.PressPosition;
        if (swiped || !SwipeHelper.IsValid(new(Across(way), Along(way)))) return;
        swiped = true;
        Stage.Pointer.Forget();
        Swiped.Invoke(Math.Sign(Across(way)));
    }

    /// <summary>Most wheels only turn up and down. They move horizontal content only if nothing around it can scroll vertically.</summary>
    bool TakesWheel(Vector2 lines)
    {
        if (Range == 0) return false;
        if (Math.Abs(lines.X) > Math.Abs(lines.Y)) return Direction == Axis.Horizontal;
        if (Direction == Axis.Vertical) return true;
        for (var node = Object.Parent; node != null; node = node.Parent)
            if (node.Get<Scroller>() is { Direction: Axis.Vertical, Range: > 0 }) return false;
        return true;
    }

    void Wheel(Vector2 turned)
    {
        var lines = Math.Abs(turned.X) > Math.Abs(turned.Y) ? -turned.X : turned.Y;
        var from = rest ?? offset;
        Stop();
        rest = Math.Clamp(from - lines * WheelStep, 0, Range);
        disturbed = wheeled = true;
        Wake();
        DragEnded.Invoke();
    }

    /// <summary>Attaches an object to the start of the view, with the view's full width or height.</summary>
    protected void Hang(SceneObject node)
    {
        var isVertical = Direction == Axis.Vertical;
        node.AnchorMin = isVertical ? new(0, 1) : Vector2.Zero;
        node.AnchorMax = isVertical ? Vector2.One : new(0, 1);
        node.Pivot = isVertical ? new(0.5f, 1) : new(0, 0.5f);
    }

    /// <summary>How far a movement of the pointer scrolls: up, or to the left, is forward.</summary>
    float Along(Vector2 way) => Direction == Axis.Vertical ? way.Y : -way.X;

    float Across(Vector2 way) => Direction == Axis.Vertical ? way.X : way.Y;

    protected override void Created() => Object.Clips = true;

    protected override void OnDisabled()
    {
        Stop();
        dragging = passing = false;
    }

    protected override void Destroyed() => Stop();
}
