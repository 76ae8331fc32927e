using System.Numerics;

namespace GinRummy.Engine;

/// <summary>Something to tap. It sinks while it is held down and responds when it is let go.</summary>
public class Button : Component, IPointerTarget
{
    /// <summary>How far its face sinks.</summary>
    const float Depth = 4;

    bool interactable = true;
    bool held;

    public Signal Clicked { get; } = new();

    /// <summary>Tells players that their click has arrived, whoever listens to it.</summary>
    public Action? Feedback { get; set; }

    /// <summary>Raised when the button starts or stops responding.</summary>
    public Signal<bool> InteractableChanged { get; } = new();

    /// <summary>The button's own switch; <see cref="SceneObject.Interactable"/> switches whole groups.</summary>
    public bool Interactable
    {
        get => interactable;
        set
        {
            if (interactable == value) return;
            interactable = value;
            if (!value) SetHeld(false);
            InteractableChanged.Invoke(value);
        }
    }

    public bool Answers => interactable && Object.IsInteractable;

    /// <summary>The object that moves down while the button is held; none by default.</summary>
    public SceneObject? Face { get; set; }

    public Button OnClick(Action action)
    {
        Clicked.AddListener(action);
        return this;
    }

    /// <summary>Clicks the button from code, if it is interactable.</summary>
    public void Click()
    {
        if (!IsRunning || !Answers) return;
        Feedback?.Invoke();
        Clicked.Invoke();
    }

    public bool Wants(PointerEventKind kind) =>
        kind is PointerEventKind.Down or PointerEventKind.Up or PointerEventKind.Click or PointerEventKind.Exit;

    public virtual void On(PointerEvent touch)
    {
        switch (touch.Kind)
        {
            case PointerEventKind.Down: SetHeld(Answers); break;
            case PointerEventKind.Up or PointerEventKind.Exit: SetHeld(false); break;
            case PointerEventKind.Click: Click(); break;
        }
    }

    protected override void OnDisabled() => SetHeld(false);

    void SetHeld(bool now)
    {
        if (held == now) return;
        held = now;
        if (Face != null) Face.Position += new Vector2(0, now ? -Depth : Depth);
    }
}

/// <summary>Catches all touches on its rectangle, so that nothing below it responds. Players don't tap it for its own sake.</summary>
public sealed class TouchBlocker : Component, IPointerTarget
{
    public bool Wants(PointerEventKind kind) => true;
    public void On(PointerEvent touch) { }
}

/// <summary>Calls back for the kinds of pointer events that callbacks were added for, and leaves the others to its ancestors.</summary>
public sealed class PointerCallbacks : Component, IPointerTarget
{
    readonly List<(PointerEventKind Kind, Action<PointerEvent> Callback)> callbacks = [];

    public PointerCallbacks On(PointerEventKind kind, Action<PointerEvent> callback)
    {
        callbacks.Add((kind, callback));
        return this;
    }

    public bool Wants(PointerEventKind kind)
    {
        foreach (var (wanted, _) in callbacks)
            if (wanted == kind) return true;
        return false;
    }

    public void On(PointerEvent touch)
    {
        foreach (var (kind, callback) in callbacks.ToArray())
            if (kind == touch.Kind) callback(touch);
    }
}
