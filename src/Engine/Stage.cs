using System.Numerics;
using SkiaSharp;

namespace GinRummy.Engine;

/// <summary>
/// The running engine: scenes of objects, a clock that moves them, and a pointer that touches them. One thread does it all,
/// frame by frame: window events, work from other threads, routines, components, tweens, layout, drawing.
/// </summary>
/// <remarks>
/// The canvas is 960 units high and 540 to 720 wide, whatever the window's size; y points up. Several stages can live in one
/// process, each on its own thread.
/// </remarks>
public sealed class Stage : IWindowContent, IDisposable
{
    /// <summary>Longer pauses than this (a slow disk, a halted program) stop the game's clock instead of skipping its animations.</summary>
    const double LongestStep = 0.1;

    readonly WorkQueue work;
    readonly List<Action> beforeFrame = [], starts = [], endOfFrame = [];
    readonly List<SceneObject> graves = [];
    readonly long start;
    long last;
    double planned;
    bool changed = true;
    (Scene Scene, SKSizeI Size, Picture Picture)? still;

    public Stage(IWindow window, TimeProvider? time = null)
    {
        Window = window;
        Time = time ?? TimeProvider.System;
        start = last = Time.GetTimestamp();
        work = new WorkQueue(window.Wake);
        // A picture taken in memory has to be right at once; a window may be for a moment behind.
        var rasters = new Rasters(window is MemoryWindow ? null : () => Post(Invalidate));
        Painter = new Painter(rasters);
        Pictures = new Pictures(rasters, () => PixelsPerUnit);
        Sounds = new Sounds(this, window is GameWindow ? new Speaker() : null);
        Layouts = new Layouts(this);
        Routines = new Routines(this);
        Updates = new Updates(this);
        Tweens = new Tweens(this);
        Pointer = new Pointer(this);
        Keyboard = new Keyboard(this);
        Scenes = new Scenes(this);
        Ground = new Scene(this, "Main");
        Scenes.Add(Ground);
        Overlay = new Scene(this, "Overlay") { IsLoaded = true };
        Overlay.Show();
    }

    public IWindow Window { get; }
    public TimeProvider Time { get; }
    public Scenes Scenes { get; }

    /// <summary>The scene that is always there, below all others.</summary>
    public Scene Ground { get; }

    /// <summary>Stands above all scenes, popups too, for what has to be seen at any time. It doesn't count as one of the loaded scenes.</summary>
    public Scene Overlay { get; }

    public Routines Routines { get; }
    public Updates Updates { get; }
    public Tweens Tweens { get; }
    public Layouts Layouts { get; }
    public Pointer Pointer { get; }
    public Keyboard Keyboard { get; }

    /// <summary>Seconds of game time since the start; follows <see cref="TimeScale"/>.</summary>
    public double Now { get; private set; }

    /// <summary>Seconds since the start by the clock on the wall.</summary>
    public double RealTime { get; private set; }

    public float TimeScale { get; set; } = 1;
    public int FrameRate { get; set; } = 60;
    public long FrameCount { get; private set; }

    /// <summary>Where screens are laid out.</summary>
    public Rect Canvas { get; private set; } = new(0, 0, 540, 960);

    /// <summary>All that the window shows: the canvas and the backdrop around it.</summary>
    public Rect View { get; private set; } = new(0, 0, 540, 960);

    /// <summary>Pixels of the window for each unit of the stage.</summary>
    public float PixelsPerUnit { get; private set; } = 1;

    /// <summary>The window's size in pixels.</summary>
    public SKSizeI ScreenSize { get; private set; } = new(540, 960);

    public float DotsPerInch { get; private set; } = 96;

    /// <summary>The part of the canvas that nothing of the device covers.</summary>
    public Rect SafeArea => Canvas;

    public event Action? SizeChanged, WentToBackground, CameToForeground, Quitting;

    /// <summary>Told of errors that escaped from a callback. The frame goes on without it.</summary>
    public event Action<Exception>? Failed;

    /// <summary>Runs something on the main thread in the next frame. May be called from any thread.</summary>
    public void Post(Action action) => work.Post(static state => ((Action)state!)(), action);

    /// <summary>Where awaits go on: the main thread.</summary>
    public SynchronizationContext Context => work;

    /// <summary>Asks for the picture to be drawn again. The engine's own objects do so by themselves.</summary>
    public void Invalidate() => changed = true;

    public void Wake() => Window.Wake();
    public void Quit() => Window.Close();

    public Pictures Pictures { get; }
    public Sounds Sounds { get; }
    internal Painter Painter { get; }
    internal List<(SceneObject Node, float Opacity)> Lifted { get; } = [];

    public void AtEndOfFrame(Action action) => endOfFrame.Add(action);

    /// <summary>Await it to go on in the next frame.</summary>
    public Task NextFrame()
    {
        var (next, frame) = (new TaskCompletionSource(), FrameCount);
        beforeFrame.Add(GoOn);
        return next.Task;

        // Work from other threads comes before this in each frame, and may have asked in the same one.
        void GoOn()
        {
            if (FrameCount == frame) beforeFrame.Add(GoOn);
            else next.SetResult();
        }
    }

    /// <summary>Await it to go on after some seconds of game time.</summary>
    public Task Delay(float seconds, CancellationToken cancellation = default) =>
        Tweens.Call(seconds, static () => { }).Task.WaitAsync(cancellation);

    internal void BeforeItIsSeen(Action start) => starts.Add(start);
    internal void Bury(SceneObject node) => graves.Add(node);

    public void Report(Exception error)
    {
        // Whoever waited for something that was called off need not go on.
        if (error is OperationCanceledException) return;
        if (Failed is { } handlers) handlers(error);
        else EngineConsole.Crash(error);
    }

    /// <summary>Set in tests: a name that doesn't exist is an error then. For players it is a warning in the log, and the game goes on.</summary>
    public bool IsStrict { get; set; }

    /// <summary>Says that something refers to what isn't there.</summary>
    public void Complain(string text)
    {
        if (IsStrict) throw new InvalidOperationException(text);
        EngineConsole.Warn(text);
    }

    /// <summary>Runs a callback; an error in it is reported and ends nothing else.</summary>
    internal void Guard(Action action)
    {
        try { action(); }
        catch (Exception error) { Report(error); }
    }

    public bool Advance()
    {
        using var _ = work.Enter();
        var seconds = Tick();
        FrameCount++;
        Pointer.Advance();
        Keyboard.Advance();
        work.Run(this);
        Run(beforeFrame);
        Routines.Advance();
        StartAll();
        Updates.Advance(seconds);
        Tweens.Advance();
        Settle();
        Routines.EndFrame();
        Run(endOfFrame);
        work.Run(this);
        BuryTheDead();
        Settle();
        if (still is { Scene.IsFrozen: false }) still = null;
        var draw = changed;
        changed = false;
        planned = UntilNextFrame.TotalSeconds;
        return draw;
    }

    /// <summary>Moves the clocks; returns the game seconds since the last frame.</summary>
    float Tick()
    {
        var now = Time.GetTimestamp();
        var seconds = Time.GetElapsedTime(last, now).TotalSeconds;
        last = now;
        RealTime = Time.GetElapsedTime(start, now).TotalSeconds;
        seconds = Math.Min(seconds, planned + LongestStep) * TimeScale;
        Now += seconds;
        return (float)seconds;
    }

    void Run(List<Action> actions)
    {
        var count = actions.Count;
        for (var i = 0; i < count; i++) Guard(actions[i]);
        actions.RemoveRange(0, count);
    }

    /// <summary>Gets everything ready to be seen.</summary>
    void Settle()
    {
        do
        {
            StartAll();
            Layouts.Advance();
        }
        while (starts.Count > 0);
    }

    void StartAll()
    {
        for (var i = 0; i < starts.Count; i++) Guard(starts[i]);
        starts.Clear();
    }

    void BuryTheDead()
    {
        for (var i = 0; i < graves.Count; i++) graves[i].Remove();
        graves.Clear();
    }

    public TimeSpan UntilNextFrame
    {
        get
        {
            var frame = 1.0 / FrameRate;
            var busy = changed || Updates.Count > 0 || beforeFrame.Count + endOfFrame.Count + graves.Count + work.Count > 0 || !Layouts.IsSettled;
            var seconds = busy ? frame : Math.Clamp(Math.Min(Routines.UntilNext(), Tweens.UntilNext()), frame, 3600);
            return TimeSpan.FromSeconds(seconds) - Time.GetElapsedTime(last) is { Ticks: > 0 } rest ? rest : TimeSpan.Zero;
        }
    }

    public void Resized(int width, int height, float density)
    {
        if (width <= 0 || height <= 0) return;
        ScreenSize = new(width, height);
        DotsPerInch = 96 * density;
        PixelsPerUnit = Math.Min(height / 960f, width / 540f);
        var view = new Vector2(width, height) / PixelsPerUnit;
        var canvas = new Vector2(Math.Clamp(view.X, 540, 720), 960);
        Canvas = new(0, 0, canvas.X, canvas.Y);
        View = new((canvas.X - view.X) / 2, (canvas.Y - view.Y) / 2, view.X, view.Y);
        foreach (var scene in Scenes.Loaded.Append(Overlay))
            foreach (var root in scene.Roots) root.Reshaped();
        Invalidate();
        using var _ = work.Enter();
        if (SizeChanged is { } handlers) Guard(handlers);
    }

    /// <summary>From pixels of the window, y down, to the stage.</summary>
    public Vector2 FromWindow(SKPoint point) => new(View.Left + point.X / PixelsPerUnit, View.Top - point.Y / PixelsPerUnit);

    public SKPoint ToWindow(Vector2 point) => new((point.X - View.Left) * PixelsPerUnit, (View.Top - point.Y) * PixelsPerUnit);

    public void Draw(SKCanvas canvas) => new TreePainter(this, canvas).Draw();

    /// <summary>The blurred picture of the scenes up to one, taken when it is first needed and again when the window changes.</summary>
    internal Picture Still(int last)
    {
        var scene = Scenes.Loaded[last];
        if (still is { } known && known.Scene == scene && known.Size == ScreenSize) return known.Picture;
        var picture = Backdrop.Take(ScreenSize, PixelsPerUnit, canvas => new TreePainter(this, canvas).Draw(0, last));
        still = (scene, ScreenSize, picture);
        return picture;
    }

    void IWindowContent.PointerMoved(SKPoint position) => Pointer.Moved(FromWindow(position));
    void IWindowContent.PointerPressed(SKPoint position) => Pointer.Pressed(FromWindow(position));
    void IWindowContent.PointerReleased(SKPoint position) => Pointer.Released(FromWindow(position));
    void IWindowContent.Scrolled(SKPoint position, float x, float y) => Pointer.Scrolled(FromWindow(position), new(x, y));
    void IWindowContent.KeyPressed(Key key, KeyModifiers modifiers, bool repeated) => Keyboard.Add(new(KeyEventKind.Pressed, key, modifiers));
    void IWindowContent.KeyReleased(Key key) => Keyboard.Add(new(KeyEventKind.Released, key));
    void IWindowContent.TextEntered(string text) => Keyboard.Add(new(KeyEventKind.Text, Text: text));
    void IWindowContent.TextComposed(string text, int cursor) => Keyboard.Add(new(KeyEventKind.Composition, Text: text, Cursor: cursor));
    void IWindowContent.Minimised() => Post(() => WentToBackground?.Invoke());
    void IWindowContent.Restored() => Post(() => CameToForeground?.Invoke());

    void IWindowContent.Closing()
    {
        using var _ = work.Enter();
        if (Quitting is { } handlers) Guard(handlers);
        Dispose();
    }

    /// <summary>Takes everything off the stage, so that all components end their work.</summary>
    public void Dispose()
    {
        using var _ = work.Enter();
        foreach (var scene in Scenes.Loaded.Append(Overlay).Reverse().ToArray()) scene.Clear();
        Sounds.Silence();
    }
}
