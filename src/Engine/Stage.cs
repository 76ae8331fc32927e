namespace GinRummy.Engine;

/// <summary>
/// The running engine: scenes of objects, a clock that moves them, and a pointer that touches them. A single thread does everything, frame
/// by frame: window events, work from other threads, routines, components, tweens, layout, drawing.
/// </summary>
/// <remarks>Several stages can live in one process, each on its own thread.</remarks>
public sealed partial class Stage : IDisposable
{
    /// <summary>Longer pauses than this (a slow disk, a halted program) stop the game's clock instead of skipping its animations.</summary>
    const double LongestStep = 0.1;

    readonly WorkQueue work;
    readonly RasterCache rasters;
    readonly List<Action> beforeFrame = [], starts = [], endOfFrame = [];
    readonly List<SceneObject> graves = [];
    readonly long start;
    long last;
    double planned;
    bool changed = true;

    /// <param name="rasters">Pictures that have already been rasterised, if there are any.</param>
    public Stage(IWindow window, TimeProvider? time = null, RasterCache? rasters = null)
    {
        Window = window;
        Time = time ?? TimeProvider.System;
        start = last = Time.GetTimestamp();
        work = new WorkQueue(window.Wake);
        this.rasters = rasters ??= new();
        // A picture taken in memory has to be sharp at once; in a window it may be blurred for a moment.
        if (window is not MemoryWindow) rasters.Sharpened = () => Post(Invalidate);
        painter = new StagePainter(this, new Painter(rasters));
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
        Overlay = new Scene(this, "Overlay");
        Overlay.Show();
    }

    /// <summary>Makes an empty stage that takes this one's place in the window. The music goes on.</summary>
    public Stage Next()
    {
        var next = new Stage(Window, Time, rasters);
        next.Sounds.GoOn(Sounds);
        return next;
    }

    public Scenes Scenes { get; }

    /// <summary>The scene that is always there, below all others.</summary>
    public Scene Ground { get; }

    /// <summary>
    /// A scene above all others, even popups, for things that must always be visible. It doesn't count as one of the loaded scenes.
    /// </summary>
    public Scene Overlay { get; }

    public Pointer Pointer { get; }
    public Keyboard Keyboard { get; }
    public Routines Routines { get; }
    public Updates Updates { get; }
    public Tweens Tweens { get; }
    public Layouts Layouts { get; }
    public Pictures Pictures { get; }

    /// <summary>A list is giving an item to a row. What the row's pictures still show belongs to another item.</summary>
    internal bool IsFillingRow { get; set; }

    public Sounds Sounds { get; }

    public TimeProvider Time { get; }

    /// <summary>Seconds of game time since the start; follows <see cref="TimeScale"/>.</summary>
    public double Now { get; private set; }

    /// <summary>Seconds of real time since the start.</summary>
    public double RealTime { get; private set; }

    public float TimeScale { get; set; } = 1;
    public int FrameRate { get; set; } = 60;
    public long FrameCount { get; private set; }

    /// <summary>Frames since the start, including those that were skipped because nothing had changed.</summary>
    public double ShownFrames { get; private set; }

    /// <summary>Runs everything that is due. True if the picture changed and has to be drawn.</summary>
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
        Run(endOfFrame);
        work.Run(this);
        BuryTheDead();
        Settle();
        Pointer.Hover();
        var draw = changed;
        if (draw) Pointer.Remember();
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
        ShownFrames += Math.Max(1, Math.Min(seconds, planned) * FrameRate);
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

    /// <summary>How long the stage may sleep: until the next frame while there is work to do, else until something is due.</summary>
    public TimeSpan UntilNextFrame
    {
        get
        {
            var frame = 1.0 / FrameRate;
            var busy =
                changed || Updates.Count > 0 || beforeFrame.Count + endOfFrame.Count + graves.Count + work.Count > 0 || !Layouts.IsSettled;
            var seconds = busy ? frame : Math.Clamp(Math.Min(Routines.UntilNext(), Tweens.UntilNext()), frame, 3600);
            return TimeSpan.FromSeconds(seconds) - Time.GetElapsedTime(last) is { Ticks: > 0 } rest ? rest : TimeSpan.Zero;
        }
    }

    internal void BeforeItIsSeen(Action start) => starts.Add(start);
    internal void Bury(SceneObject node) => graves.Add(node);
    public void AtEndOfFrame(Action action) => endOfFrame.Add(action);

    /// <summary>Runs something on the main thread in the next frame. May be called from any thread.</summary>
    public void Post(Action action) => work.Post(static state => ((Action)state!)(), action);

    /// <summary>Where code continues after an await: on the main thread.</summary>
    public SynchronizationContext Context => work;

    /// <summary>Await it to continue in the next frame.</summary>
    public Task NextFrame()
    {
        var (next, frame) = (new TaskCompletionSource(), FrameCount);
        beforeFrame.Add(GoOn);
        return next.Task;

        // Posted work runs earlier in a frame than this. If such work asked for the next frame, the current one doesn't count.
        void GoOn()
        {
            if (FrameCount == frame) beforeFrame.Add(GoOn);
            else next.SetResult();
        }
    }

    /// <summary>Await it to continue after some seconds of game time.</summary>
    public Task Delay(float seconds, CancellationToken cancellation = default) =>
        Tweens.Call(seconds, static () => { }).Task.WaitAsync(cancellation);

    /// <summary>Raised for errors that escaped from a callback. The rest of the frame goes on.</summary>
    public event Action<Exception>? Failed;

    public void Report(Exception error)
    {
        // A cancelled wait is not an error.
        if (error is OperationCanceledException { InnerException: null }) return;
        if (Failed is { } handlers) handlers(error);
        else EngineConsole.Crash(error);
    }

    /// <summary>Runs a callback; an error in it is reported and stops nothing else.</summary>
    internal void Guard(Action action)
    {
        try { action(); }
        catch (Exception error) { Report(error); }
    }

    /// <summary>
    /// Set in tests, where a name that doesn't exist is an error. For players it is a warning in the log, and the game goes on.
    /// </summary>
    public bool IsStrict { get; set; }

    /// <summary>Reports that something refers to a name that doesn't exist.</summary>
    public void Complain(string text)
    {
        if (IsStrict) throw new InvalidOperationException(text);
        EngineConsole.Warn(text);
    }

    /// <summary>Takes everything off the stage, so that all components finish their work.</summary>
    public void Dispose()
    {
        using var _ = work.Enter();
        Sounds.Silence();
        foreach (var scene in Scenes.Loaded.Append(Overlay).Reverse().ToArray()) scene.Clear();
        painter.EndDissolving();
    }
}
