namespace GinRummy.Engine;

/// <summary>
/// The root of a screen that has services of its own: opens a container within the game's for the screen's bindings, starts its services
/// when the screen is shown, and closes it with the screen.
/// </summary>
public sealed class Context : Component
{
    bool hasRun;

    public Container? Container { get; private set; }

    /// <summary>A context that waits starts when <see cref="Run"/> is called; any other starts as soon as its screen is shown.</summary>
    public Context Use(Container parent, Action<Bindings>? install = null, bool waits = false)
    {
        (Container, Waits) = (parent.Open(install ?? (_ => { })), waits);
        if (!waits && IsRunning) Run();
        return this;
    }

    public bool Waits { get; private set; }

    protected override void OnEnabled()
    {
        if (!Waits && Container != null) Run();
    }

    /// <summary>Starts the screen's services, once.</summary>
    public void Run()
    {
        if (hasRun) return;
        hasRun = true;
        Container!.Start();
    }

    protected override void Destroyed() => Container?.Dispose();
}
