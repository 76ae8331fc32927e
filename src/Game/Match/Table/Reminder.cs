namespace GinRummy.Game;

/// <summary>Shows an idle player something that can be played: after a while, and then repeatedly until it is stopped.</summary>
/// <param name="show">Plays the hint once.</param>
/// <param name="hide">Ends a hint that is being shown.</param>
sealed class Reminder(Stage stage, CardAnimationRunnerService runner, float startDelay, float repeatDelay, System.Action show,
    System.Action hide)
{
    Tween timer;
    bool isActive, wasStopped;

    /// <summary>The delay starts once everything requested before has been shown.</summary>
    public void Start()
    {
        (isActive, wasStopped) = (true, false);
        Schedule(startDelay);
    }

    void Schedule(float delay) => runner.Run(() =>
    {
        timer.Cancel();
        if (isActive) timer = stage.Tweens.Call(delay, Remind, this);
    });

    void Remind()
    {
        runner.Run(show);
        Schedule(repeatDelay);
    }

    public void Stop()
    {
        if (!isActive) return;
        (isActive, wasStopped) = (false, true);
        timer.Cancel();
        runner.Run(hide);
    }

    /// <summary>Starts the reminder again if it was stopped, but not if it was ended.</summary>
    public void Restart()
    {
        if (wasStopped) Start();
    }

    public void End()
    {
        Stop();
        wasStopped = false;
    }
}
