using R3;

namespace GinRummy.Game;

/// <summary>
/// Whenever the machine has slept, if only for a minute, the server is asked for its time again. All timers stood still meanwhile and would
/// now be late: the hour of a booster would last longer, and the day too. They are set anew with the player's document.
/// </summary>
sealed class ServerTimeAdapter(IServerTimeService serverTime, TimerService timers, IEventStreamDispatcher events)
{
    IDisposable? subscription;

    public void Start()
    {
        if (subscription != null) return;
        subscription = serverTime.Time.Observe().Subscribe(_ => events.Enqueue(new OutOfStepAction()));
        Look();
    }

    /// <summary>A sleep is only noticed when somebody reads the time, and not every scene has a countdown.</summary>
    void Look()
    {
        _ = serverTime.Time;
        timers.StartTimer(1, Look);
    }
}
