namespace GinRummy.Game;

/// <summary>Raised with the remaining seconds, rounded up.</summary>
sealed class TimerTickEvent : Signal<long>;

/// <summary>Counts down to a moment by the device's clock. It ends at that moment, or when its owner stops it.</summary>
sealed class CountdownTask(DateTime endTime, DateTimeProvider clock, CountdownText? text)
{
    bool isRunning = true;

    public Signal onCountdownFinished { get; } = new();

    /// <summary>Raised once for each second.</summary>
    public TimerTickEvent onCountdownTick { get; } = new();

    public bool GetIsRunning() => isRunning;

    /// <summary>Ends the countdown. Its listeners aren't called any more.</summary>
    public void Stop()
    {
        isRunning = false;
        onCountdownFinished.RemoveAllListeners();
        onCountdownTick.RemoveAllListeners();
    }

    /// <summary>Looks at the clock just after each full second, so that the game can sleep in between.</summary>
    internal IEnumerator<object?> Run()
    {
        Show();
        yield return null;
        while (isRunning)
        {
            var (remaining, seconds) = Show();
            onCountdownTick.Invoke(seconds);
            if (remaining == TimeSpan.Zero) Finish();
            yield return Wait.RealSeconds(remaining.Milliseconds / 1000f + 0.001f);
        }
    }

    (TimeSpan Remaining, long Seconds) Show()
    {
        var remaining = endTime - clock.UtcNow;
        if (remaining < TimeSpan.FromMilliseconds(1)) remaining = TimeSpan.Zero;
        var seconds = (long)remaining.TotalSeconds + (remaining.Milliseconds > 0 ? 1 : 0);
        text?.Show(remaining, seconds);
        return (remaining, seconds);
    }

    void Finish()
    {
        if (!isRunning) return;
        text?.Finish();
        onCountdownFinished.Invoke();
        Stop();
    }
}
