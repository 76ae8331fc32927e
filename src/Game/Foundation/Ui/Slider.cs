namespace GinRummy.Game;

/// <summary>A knob on a track, from 0 at the left to 1. It moves to where it is dragged or where the track is tapped.</summary>
class Slider : Component, IPointerTarget, IArranges
{
    Image fill = null!, knob = null!;
    bool dragging;

    /// <summary>Raised by every movement, including those made by code.</summary>
    public Signal<float> Changed { get; } = new();

    /// <summary>Raised when the player has let go of the knob.</summary>
    public Signal<float> Released { get; } = new();

    public bool Interactable { get; set; } = true;

    public float Value
    {
        get;
        set
        {
            value = Math.Clamp(value, 0, 1);
            if (field == value) return;
            field = value;
            Place();
            Changed.Invoke(value);
        }
    }

    /// <summary>How much thinner the track is than the knob, on each side.</summary>
    protected virtual float Inset => 9;

    protected override void Created()
    {
        Object.Add<Image>("Track").Show(Look.Track).Fill(0, Inset, 0, Inset);
        fill = Object.Add<Image>("Fill");
        knob = Object.Add<Image>("Knob").Show(Look.Knob);
    }

    public bool Wants(PointerEventKind kind) => kind is PointerEventKind.Click or PointerEventKind.PotentialDrag
        or PointerEventKind.BeginDrag or PointerEventKind.Drag or PointerEventKind.EndDrag;

    public bool Answers => Interactable && Object.IsInteractable;

    public void On(PointerEvent touch)
    {
        if (touch.Kind == PointerEventKind.BeginDrag)
        {
            var way = touch.Position - touch.PressPosition;
            dragging = Answers && Math.Abs(way.X) > Math.Abs(way.Y);
        }
        switch (touch.Kind)
        {
            case PointerEventKind.Click when touch.IsDragging || !Answers: break;
            case PointerEventKind.Click: Tap(At(touch)); break;
            case PointerEventKind.BeginDrag or PointerEventKind.Drag when dragging: Value = At(touch); break;
            case PointerEventKind.EndDrag when dragging:
                dragging = false;
                LetGo();
                break;
            // A list below can still be scrolled if the finger came down on a slider.
            default: touch.PassOn(this); break;
        }
    }

    protected virtual void Tap(float at)
    {
        Value = at;
        LetGo();
    }

    protected virtual void LetGo() => Released.Invoke(Value);

    float At(PointerEvent touch) =>
        (Object.FromWorld(touch.Position).X - Object.Rect.Left - Object.Height / 2) / (Object.Width - Object.Height);

    void Place()
    {
        var (side, way) = (Object.Height, Object.Width - Object.Height);
        knob.Size(side, side).At(Corner.Left, Value * way);
        var thickness = side - 2 * Inset - 4;
        fill.Show(Look.Filling(thickness, Tone.Go)).Size(Value * way + side - 4, thickness).At(Corner.Left, 2);
        fill.Object.Opacity = Math.Min(1, Value * 8);
    }

    void IArranges.Arrange(Axis axis) => Place();
}
