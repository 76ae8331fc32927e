namespace GinRummy.Game;

/// <summary>The whole seconds that remain, a begun one counted.</summary>
sealed class TimerTickEvent : Signal<long>;

/// <summary>Counts towards a moment by the device's clock. It ends with that moment, or when its owner stops it.</summary>
sealed class CountdownTask(DateTime endTime)
{
    bool isRunning = true;

    public Signal onCountdownFinished { get; } = new();

    /// <summary>Raised once for each second.</summary>
    public TimerTickEvent onCountdownTick { get; } = new();

    public bool GetIsRunning() => isRunning;

    /// <summary>Ends the countdown without a word to its listeners.</summary>
    public void Stop()
    {
        isRunning = false;
        onCountdownFinished.RemoveAllListeners();
        onCountdownTick.RemoveAllListeners();
    }

    /// <summary>Looks at the clock just after each full second, so that the game can sleep in between.</summary>
    internal IEnumerator<object?> Run(DateTimeProvider clock)
    {
        for (object? untilNext = null; isRunning;)
        {
            yield return untilNext;
            var remaining = endTime - clock.UtcNow;
            if (isRunning) Update(remaining > TimeSpan.Zero ? remaining : TimeSpan.Zero);
            untilNext = Wait.RealSeconds(remaining.Milliseconds / 1000f + 0.001f);
        }
    }

    void Update(TimeSpan remaining)
    {
        onCountdownTick.Invoke((long)Math.Ceiling(Math.Floor(remaining.TotalMilliseconds) / 1000));
        if (remaining > TimeSpan.Zero) return;
        onCountdownFinished.Invoke();
        Stop();
    }
}
