using System.Collections;

namespace GinRummy.Framework;

/// <summary>
/// Connects the services to the stage: tells them what happens to the program, and runs their routines. Those of statecharts
/// wait for the first frame, when all services stand.
/// </summary>
public sealed class LifeCycleHost : IRoutineRunner, IFsmRoutineRunner, ILifeCycleEventSource, IDisposable
{
    readonly Stage stage;
    readonly ObservableProperty<bool> appInFocus, appInGamePlay;
    List<RunningRoutine>? pending = [];

    public LifeCycleHost(Stage stage)
    {
        this.stage = stage;
        appInFocus = new(true, stage.Context);
        appInGamePlay = new(false, stage.Context);
        stage.CameToForeground += EnterForeground;
        stage.WentToBackground += EnterBackground;
        stage.Quitting += OnQuitApplicationEvent.Invoke;
        stage.Keyboard.Unhandled += Press;
        stage.Post(Start);
    }

    public Signal OnQuitApplicationEvent { get; } = new();
    public Signal OnEnterForegroundEvent { get; } = new();
    public Signal OnEnterBackgroundEvent { get; } = new();
    public Signal OnBackButtonEvent { get; } = new();
    public Signal OnGamePlayStart { get; } = new();
    public Signal OnGamePlayFinish { get; } = new();

    public bool InFocus { get; private set; } = true;
    public IObservableProperty<bool> AppInFocus => appInFocus;
    public IObservableProperty<bool> AppInGamePlay => appInGamePlay;

    public bool InGamePlay
    {
        get;
        set
        {
            if (field == value) return;
            field = value;
            appInGamePlay.OnNext(value);
            (value ? OnGamePlayStart : OnGamePlayFinish).Invoke();
        }
    }

    public Routine StartRoutine(IEnumerator routine) => stage.Routines.Start(routine, this);
    public void StopRoutine(Routine? routine) => routine?.Stop();

    IFsmRunningRoutine IFsmRoutineRunner.StartRoutine(IEnumerator routine)
    {
        var running = new RunningRoutine(this, routine);
        if (pending == null) running.Start();
        else pending.Add(running);
        return running;
    }

    void Start()
    {
        var waiting = pending!;
        pending = null;
        foreach (var routine in waiting) routine.Start();
    }

    void EnterForeground() => SetFocus(true, OnEnterForegroundEvent);
    void EnterBackground() => SetFocus(false, OnEnterBackgroundEvent);

    void SetFocus(bool hasFocus, Signal signal)
    {
        appInFocus.OnNext(hasFocus);
        InFocus = hasFocus;
        signal.Invoke();
    }

    void Press(KeyEvent key)
    {
        if (key is { Kind: KeyEventKind.Released, Key: Key.Escape }) OnBackButtonEvent.Invoke();
    }

    public void Dispose()
    {
        stage.CameToForeground -= EnterForeground;
        stage.WentToBackground -= EnterBackground;
        stage.Quitting -= OnQuitApplicationEvent.Invoke;
        stage.Keyboard.Unhandled -= Press;
        pending?.Clear();
        stage.Routines.StopAll(this);
    }

    /// <summary>A statechart's routine. Stopped while it waits for the first frame, it never starts.</summary>
    sealed class RunningRoutine(LifeCycleHost host, IEnumerator steps) : IFsmRunningRoutine
    {
        Routine? running;
        bool stopped;

        public void Start()
        {
            if (!stopped) running = host.StartRoutine(steps);
        }

        public void Stop()
        {
            stopped = true;
            running?.Stop();
        }
    }
}
