namespace GinRummy.Game;

/// <summary>Does something later, unless it is stopped before. Code that just waits awaits <see cref="Stage.Delay"/> instead.</summary>
sealed class TimerService(IEventStreamDispatcher events, IRoutineRunner routines, DateTimeProvider clock, Lazy<LocalizationService> texts)
{
    /// <summary>Enqueues an action after some seconds of real time. Even with 0 seconds, this happens in a later frame.</summary>
    public TimerTask? StartTimer(float time, Action? action)
    {
        if (action != null) return Start(time, () => events.Enqueue(action));
        Log.Warn("Timer called without action.");
        return null;
    }

    /// <inheritdoc cref="StartTimer(float, Action?)"/>
    public TimerTask? StartTimer(float time, System.Action? callback)
    {
        if (callback != null) return Start(time, callback);
        Log.Warn("Timer called without callback.");
        return null;
    }

    TimerTask? Start(float time, System.Action callback)
    {
        if (time >= 0) return new(routines.StartRoutine(WaitAndCall()));
        Log.Error($"Timer called with negative time value: {time}");
        return null;

        IEnumerator<object?> WaitAndCall()
        {
            yield return Wait.RealSeconds(time);
            callback();
        }
    }

    /// <param name="task">Null: no timer was started, and nothing happens.</param>
    public void Stop(TimerTask? task) => routines.StopRoutine(task?.Routine);

    /// <summary>For moments on this device. What the server ends is counted down by its own clock, see <see cref="Countdown"/>.</summary>
    /// <param name="localeId">The text that shows the countdown, which is kept up to date while it is running.</param>
    public CountdownTask StartCountdown(double seconds, string? localeId = null)
    {
        var text = localeId == null ? null : new CountdownText(localeId, texts.Value);
        var countdown = new CountdownTask(clock.UtcNow.AddSeconds(seconds), clock, text);
        routines.StartRoutine(countdown.Run());
        return countdown;
    }
}

/// <summary>A running timer, for <see cref="TimerService.Stop"/>.</summary>
sealed record TimerTask(Routine Routine);
