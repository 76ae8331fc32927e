using System.Numerics;

namespace GinRummy.Engine;

/// <remarks>
/// The rectangle is attached to its parent's by two anchors (fractions of the parent's rectangle): where they are apart, the size follows
/// the parent. The pivot (a fraction of its own rectangle) is the point that position, scale and rotation act on, and the origin of the
/// object's own space.
/// </remarks>
public sealed partial class SceneObject
{
    static readonly Vector2 Middle = new(0.5f, 0.5f);

    Vector2 anchorMin = Middle, anchorMax = Middle, pivot = Middle;
    Vector2 position, shift, sizeDelta = new(100, 100), scale = Vector2.One;
    float rotation, opacity = 1, light;

    long ignoresTapsUntil;
    bool placed;
    Vector2 size;
    Matrix3x2 toParent, toWorld;

    /// <summary>The lower left anchor, as a fraction of the parent's rectangle.</summary>
    public Vector2 AnchorMin { get => anchorMin; set => Reshape(ref anchorMin, value); }

    /// <summary>The upper right anchor.</summary>
    public Vector2 AnchorMax { get => anchorMax; set => Reshape(ref anchorMax, value); }

    public Vector2 Pivot { get => pivot; set => Reshape(ref pivot, value); }

    /// <summary>From the anchors to the pivot.</summary>
    public Vector2 Position { get => position; set => Place(ref position, value); }

    /// <summary>
    /// How far an animation has moved the object away from its place. Layouts and screens set the place and needn't know about this.
    /// </summary>
    public Vector2 Shift { get => shift; set => Place(ref shift, value); }

    /// <summary>The size, less what the anchors span.</summary>
    public Vector2 SizeDelta { get => sizeDelta; set => Reshape(ref sizeDelta, value); }

    public Vector2 Scale { get => scale; set => Place(ref scale, value); }

    /// <summary>In degrees, anticlockwise.</summary>
    public float Rotation
    {
        get => rotation;
        set
        {
            if (rotation == value) return;
            rotation = value;
            Moved();
        }
    }

    /// <summary>Fades the object and everything below it.</summary>
    public float Opacity
    {
        get => opacity;
        set
        {
            if (opacity == value) return;
            opacity = value;
            Invalidate();
        }
    }

    /// <summary>Makes the object and everything below it lighter, up to 1, or darker, down to -1.</summary>
    public float Light
    {
        get => light;
        set
        {
            if (light == value) return;
            light = value;
            Invalidate();
        }
    }

    /// <summary>Shows nothing of the children outside this rectangle; touches outside miss them too.</summary>
    public bool Clips { get; set { field = value; Invalidate(); } }

    /// <summary>
    /// An object with a lift above 0 is drawn, and touched, above everything in its scene with a lower lift, wherever it is in the tree.
    /// </summary>
    public int Lift { get; set { field = value; Stage.Invalidate(); } }

    /// <summary>Set while something else moves the object, such as a finger. Tweens leave it alone in the meantime.</summary>
    public bool IsHeld { get; set; }

    /// <summary>If off, the object and everything below it let touches through.</summary>
    public bool Touchable
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            Invalidate();
        }
    } = true;

    /// <summary>
    /// The <see cref="Meaning"/> of whatever only continues what is being shown. Players who are in a hurry keep tapping at the same place.
    /// </summary>
    public static readonly object GoOn = new();

    /// <summary>
    /// What a tap on the object means. When something with another meaning appears below the player's finger, it can't be tapped for a
    /// moment. Objects that mean the same can take each other's place, such as a button that is on several screens. By default an object
    /// means something of its own, or nothing if it is only in the way.
    /// </summary>
    public object? Meaning
    {
        get => field ?? (Get<TouchBlocker>() == null ? field = new() : null);
        set
        {
            field = value;
            Invalidate();
        }
    }

    /// <summary>
    /// Whether it comes up by itself, where players may be tapping already. Those have two seconds to look at it, or one if they
    /// pause. Not for what they could regret.
    /// </summary>
    public bool ComesByItself { get; set; }

    /// <summary>If off, buttons and fields on it and below it are shown, but don't respond.</summary>
    public bool Interactable { get; set; } = true;

    public bool IsInteractable => Interactable && !IgnoresTapsItself && (Parent?.IsInteractable ?? true);

    internal bool IgnoresTaps => IgnoresTapsItself || Parent is { IgnoresTaps: true };

    bool IgnoresTapsItself => ignoresTapsUntil > 0 && Stage.Time.GetTimestamp() < ignoresTapsUntil;

    /// <summary>
    /// Ignores taps on the object for a moment. A tap that was meant for something else in the same place is ignored anyway. This is for a
    /// button that now does something else, and for questions that come up by themselves and cost something.
    /// </summary>
    public void IgnoreTaps(float seconds = 0.5f)
    {
        ignoresTapsUntil = Stage.Time.GetTimestamp() + (long)(seconds * Stage.Time.TimestampFrequency);
        // The stage may be asleep by then, but under a resting pointer the object should light up.
        Stage.Tweens.Call(seconds + 0.05f, static () => { }, this);
    }

    public Vector2 Size
    {
        get { Update(); return size; }
        set => SizeDelta += value - Size;
    }

    public float Width { get => Size.X; set => Size = new(value, Size.Y); }
    public float Height { get => Size.Y; set => Size = new(Size.X, value); }

    /// <summary>The rectangle in the object's own space, whose origin is the pivot.</summary>
    public Rect Rect => new(-pivot.X * Size.X, -pivot.Y * Size.Y, Size.X, Size.Y);

    /// <summary>The pivot in the parent's own space.</summary>
    public Vector2 LocalPosition
    {
        get { Update(); return toParent.Translation; }
        set => Position += value - LocalPosition;
    }

    public Vector2 WorldPosition
    {
        get => ToWorld.Translation;
        set => LocalPosition = Parent?.FromWorld(value) ?? value;
    }

    public float WorldRotation
    {
        get => rotation + (Parent?.WorldRotation ?? 0);
        set => Rotation = value - (Parent?.WorldRotation ?? 0);
    }

    public Vector2 WorldScale
    {
        get => scale * (Parent?.WorldScale ?? Vector2.One);
        set => Scale = value / (Parent?.WorldScale ?? Vector2.One);
    }

    public Matrix3x2 ToWorld { get { Update(); return toWorld; } }

    public Vector2 FromWorld(Vector2 point) =>
        Matrix3x2.Invert(ToWorld, out var inverse) ? Vector2.Transform(point, inverse) : Vector2.Zero;

    /// <summary>Whether a point of the stage lies in the rectangle. Nothing does if it is scaled to zero.</summary>
    public bool Contains(Vector2 point) => Matrix3x2.Invert(ToWorld, out var inverse) && Rect.Contains(Vector2.Transform(point, inverse));

    /// <summary>Lower left, upper left, upper right, lower right.</summary>
    public void WorldCorners(Span<Vector2> corners)
    {
        var (rect, matrix) = (Rect, ToWorld);
        corners[0] = Vector2.Transform(new(rect.Left, rect.Bottom), matrix);
        corners[1] = Vector2.Transform(new(rect.Left, rect.Top), matrix);
        corners[2] = Vector2.Transform(new(rect.Right, rect.Top), matrix);
        corners[3] = Vector2.Transform(new(rect.Right, rect.Bottom), matrix);
    }

    /// <summary>The upright box around the rectangle on the stage.</summary>
    public Rect WorldBounds
    {
        get
        {
            Span<Vector2> corners = stackalloc Vector2[4];
            WorldCorners(corners);
            var (lower, upper) = (corners[0], corners[0]);
            foreach (var corner in corners[1..]) (lower, upper) = (Vector2.Min(lower, corner), Vector2.Max(upper, corner));
            return Rect.Between(lower, upper);
        }
    }

    void Place(ref Vector2 field, Vector2 value)
    {
        if (field == value) return;
        field = value;
        Moved();
    }

    void Reshape(ref Vector2 field, Vector2 value)
    {
        if (field == value) return;
        field = value;
        Reshaped();
    }

    void Moved()
    {
        Forget();
        Invalidate();
    }

    /// <summary>The size may have changed, and with it the layout of what is inside and around.</summary>
    internal void Reshaped()
    {
        Moved();
        Stage.Layouts.Resized(this);
    }

    void Forget()
    {
        if (!placed) return;
        placed = false;
        foreach (var child in children) child.Forget();
    }

    void Update()
    {
        if (placed) return;
        placed = true;
        var around = Parent?.Rect ?? Stage.Canvas;
        size = around.Size * (anchorMax - anchorMin) + sizeDelta;
        var origin = around.At(anchorMin + (anchorMax - anchorMin) * pivot) + position + shift;
        toParent = Matrix3x2.CreateScale(scale) * Matrix3x2.CreateRotation(rotation * MathF.PI / 180);
        toParent.Translation = origin;
        toWorld = toParent * (Parent?.ToWorld ?? Matrix3x2.Identity);
    }
}
