using System.Numerics;

namespace GinRummy.SelfPlay;

/// <summary>
/// A new player with a mouse, who sees only what is on the screen. If something doesn't happen in time, the run ends. Time is the stage's,
/// which slows down with an overloaded machine.
/// </summary>
sealed class Guest(Stage stage, OwnServer server, string folder)
{
    /// <summary>Seconds before something is tapped: a person would first have to see it.</summary>
    const float Glance = 0.5f;

    const double Patience = 10;

    public Stage Stage => stage;

    /// <summary>For other clients that want to play there.</summary>
    public OwnServer Server => server;

    /// <summary>The folder for this run's files.</summary>
    public string Folder => folder;

    /// <summary>The last thing that the guest did.</summary>
    public string LastStep { get; private set; } = "the start";

    public Container? Game => stage.Ground.Find<GameRoot>()?.Game;
    public AppState State => Game?.Resolve<Dispatcher>().AppState ?? default;

    /// <summary>The services of the scene that is shown.</summary>
    public T Find<T>() where T : notnull => stage.Scenes[State.currentScene!]!.Find<Context>()!.Container!.Resolve<T>();

    public async Task Until(Func<bool> condition, string description, double seconds = Patience)
    {
        for (var end = stage.Now + seconds; !condition(); await stage.NextFrame())
            if (stage.Now >= end) throw new TimeoutException($"Aborted Yield after {seconds}s: {description}");
    }

    public async Task UntilOpen(string screen, double seconds = 60)
    {
        try { await Until(() => IsOpen(screen), screen, seconds); }
        catch (TimeoutException) { throw new TimeoutException($"scene {screen} failed to load in {seconds}s"); }
        LastStep = $"{screen} opened";
    }

    public Task UntilClosed(string popup) => Until(() => !IsOpen(popup), $"{popup} closes");

    public bool IsOpen(string screen) =>
        stage.Scenes[screen] is { IsLeaving: false } && (State.currentScene == screen || Game!.Resolve<IPopupService>().IsVisible(screen));

    /// <param name="button">Its name, or the key of the text on it.</param>
    public Task Click(string button) => Click(button, () => Reachable(button));

    public async Task Click(string description, Func<SceneObject?> find)
    {
        SceneObject? found = null;
        var since = stage.Now;
        await Until(() =>
        {
            var now = find();
            if (now != found) (found, since) = (now, stage.Now);
            return found != null && stage.Now >= since + Glance;
        }, $"click {description}");
        LastStep = $"click {description}";
        await Tap(found!.WorldBounds.Center);
    }

    public bool CanClick(string button) => Reachable(button) != null;

    SceneObject? Reachable(string button)
    {
        var words = Game?.Resolve<LocalizationService>().LocalizeString(button);
        return stage.Scenes.Loaded.Reverse().SelectMany(scene => scene.Roots).SelectMany(root => root.All<Button>(inactiveToo: false))
            .Select(it => it.Object).FirstOrDefault(it => HasName(it) && IsReachable(it));

        bool HasName(SceneObject it) =>
            it.Name == button || words != null && it.All<Label>(inactiveToo: false).Any(label => label.Text == words);
    }

    /// <summary>Whether the button responds to taps and isn't covered.</summary>
    public bool IsReachable(SceneObject button) =>
        button.Get<Button>() is { IsRunning: true, Answers: true } && stage.Pointer.Hit(button.WorldBounds.Center)?.IsBelow(button) == true;

    public async Task Tap(Vector2 point)
    {
        IWindowContent window = stage;
        window.PointerPressed(stage.ToWindow(point));
        await stage.NextFrame();
        window.PointerReleased(stage.ToWindow(point));
        await stage.NextFrame();
    }

    /// <summary>Turns the wheel by one line, and waits for the list to stop.</summary>
    public Task ScrollDown()
    {
        ((IWindowContent)stage).Scrolled(stage.ToWindow(stage.Canvas.Center), 0, -1);
        return stage.Delay(0.3f);
    }

    /// <summary>All texts that are on the screen.</summary>
    public string Read() => string.Join(" | ", stage.Scenes.Loaded.Append(stage.Overlay)
        .SelectMany(scene => scene.Roots).SelectMany(root => root.All<Label>(inactiveToo: false)).Select(label => label.Text)
            .Where(text => text != ""));

    public static void Assert(bool condition, string description)
    {
        if (!condition) throw new InvalidOperationException(description);
    }
}
