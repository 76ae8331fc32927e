using R3;

namespace GinRummy.Game;

/// <summary>
/// Whenever the machine has slept, if only for a minute, the server is asked for its time again. All timers stood still meanwhile and would
/// now be late: the hour of a booster would last longer, and the day too. They are set anew with the player's document.
/// </summary>
sealed class ServerTimeAdapter(IServerTimeService serverTime, TimerService timers, Dispatcher dispatcher, IEventStreamDispatcher events)
{
    public void Start()
    {
        serverTime.Time.Observe().Subscribe(_ => Renew());
        Look();
    }

    /// <summary>The first answer usually comes before the first scene, when nothing has been loaded yet.</summary>
    void Renew()
    {
        if (dispatcher.AppState.currentScene != null) events.Enqueue(new OutOfStepAction());
    }

    /// <summary>A sleep is only noticed when somebody reads the time, and not every scene has a countdown.</summary>
    void Look()
    {
        _ = serverTime.Time;
        timers.StartTimer(1, Look);
    }
}
