using System.Collections;

namespace GinRummy.Framework;

/// <summary>Connects the services to the stage: tells them what happens to the program, and runs their routines.</summary>
public sealed class LifeCycleHost : IRoutineRunner, ILifeCycleEventSource, IDisposable
{
    readonly Stage stage;
    readonly ObservableProperty<bool> appInFocus, appInGamePlay;

    public LifeCycleHost(Stage stage)
    {
        this.stage = stage;
        InFocus = !stage.IsMinimised;
        appInFocus = new(InFocus, stage.Context);
        appInGamePlay = new(false, stage.Context);
        stage.CameToForeground += EnterForeground;
        stage.WentToBackground += EnterBackground;
        stage.Quitting += OnQuitApplicationEvent.Invoke;
        stage.Keyboard.Unhandled += Press;
    }

    public Signal OnQuitApplicationEvent { get; } = new();
    public Signal OnEnterForegroundEvent { get; } = new();
    public Signal OnEnterBackgroundEvent { get; } = new();
    public Signal OnBackButtonEvent { get; } = new();
    public Signal OnGamePlayStart { get; } = new();
    public Signal OnGamePlayFinish { get; } = new();

    public bool InFocus { get; private set; }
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
        stage.Routines.StopAll(this);
    }
}
