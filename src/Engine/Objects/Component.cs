namespace GinRummy.Engine;

/// <summary>
/// A behaviour of a scene object. Its life: created, enabled, started before its first frame, disabled and enabled again as the object is
/// hidden and shown, destroyed.
/// </summary>
public abstract class Component : IPlaced
{
    bool enabled = true;
    bool running;
    bool started;
    bool asleep;

    public SceneObject Object { get; private set; } = null!;
    public Stage Stage => Object.Stage;

    /// <summary>The component's own switch. It runs while this is on and its object is active.</summary>
    public bool Enabled
    {
        get => enabled;
        set
        {
            if (enabled == value) return;
            enabled = value;
            Refresh();
            Stage.Layouts.Changed(Object);
            Object.Invalidate();
        }
    }

    public bool IsRunning => running;
    public bool IsDestroyed => Object.IsDestroyed;

    protected virtual void Created() { }
    protected virtual void OnEnabled() { }
    protected virtual void Started() { }
    protected virtual void OnDisabled() { }
    protected virtual void Destroyed() { }

    internal void Attach(SceneObject owner)
    {
        Object = owner;
        Created();
        Refresh();
    }

    internal void Refresh()
    {
        var shouldRun = enabled && Object.IsActive && !Object.IsDestroyed;
        if (shouldRun == running) return;
        running = shouldRun;
        if (running)
        {
            if (!started) Stage.BeforeItIsSeen(Start);
            if (!asleep && this is IUpdate update) Stage.Updates.Add(update);
            if (this is IArranges) Stage.Layouts.Changed(Object);
            OnEnabled();
        }
        else
        {
            if (!asleep && this is IUpdate update) Stage.Updates.Remove(update);
            OnDisabled();
        }
    }

    /// <summary>Ends the calls of <see cref="IUpdate"/> until <see cref="Wake"/>, so that the stage can rest.</summary>
    protected void Sleep()
    {
        if (!asleep && running && this is IUpdate update) Stage.Updates.Remove(update);
        asleep = true;
    }

    protected void Wake()
    {
        if (asleep && running && this is IUpdate update) Stage.Updates.Add(update);
        asleep = false;
    }

    internal void Detach()
    {
        enabled = false;
        Stage.Guard(Refresh);
        Stage.Guard(Destroyed);
    }

    void Start()
    {
        if (started || !running) return;
        started = true;
        Started();
    }
}

/// <summary>
/// Called once a frame while the component runs and is awake. Meanwhile the stage never rests, so prefer timers, tweens and signals.
/// </summary>
public interface IUpdate
{
    void Update(float seconds);
}

/// <summary>A component that draws its object's rectangle.</summary>
public abstract class Graphic : Component
{
    /// <summary>Whether this graphic stops touches from reaching what lies below it.</summary>
    public bool TakesTouches { get; set; }

    /// <summary>Draws into (0, 0) to (width, height) in stage units, here with y pointing down as text and pictures do.</summary>
    public abstract void Draw(Painter painter);

    protected void Invalidate() => Object.Invalidate();
}
