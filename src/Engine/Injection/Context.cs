namespace GinRummy.Engine;

/// <summary>
/// The root of a screen that has services of its own: opens a scope of the game's container for the screen's installer,
/// injects the screen's components, and closes the scope with the screen.
/// </summary>
public sealed class Context : Component
{
    Container? parent;
    IInstaller? installer;

    public Container? Container { get; private set; }

    /// <summary>A context that waits runs when <see cref="Run"/> is called; any other runs as soon as its screen is shown.</summary>
    public Context Use(Container parent, IInstaller installer, bool waits = false)
    {
        (this.parent, this.installer) = (parent, installer);
        if (!waits && IsRunning) Run();
        Waits = waits;
        return this;
    }

    public bool Waits { get; private set; }

    protected override void OnEnabled()
    {
        if (!Waits && installer != null) Run();
    }

    /// <summary>Runs the installer, once.</summary>
    public void Run()
    {
        if (Container != null) return;
        Container = parent!.Open(installer!.Install);
        foreach (var root in Object.Scene.Roots.ToArray()) Container.Inject(root);
        Container.Start();
    }

    protected override void Destroyed() => Container?.Dispose();
}
