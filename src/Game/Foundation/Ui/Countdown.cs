namespace GinRummy.Game;

/// <summary>The time until a moment by the server's clock, on a dark pill. A list may hold any number of them.</summary>
/// <example><code>
/// row.AddCountdown().At(Corner.Right, -16).Show(offer.endTs).Finished.AddListener(Refresh);
/// </code></example>
sealed class Countdown : Component
{
    /// <summary>Nobody counts down to what lies so many seconds after 1970: it never ends.</summary>
    const long Never = 250_000_000_000;

    Label label = null!;
    Routine? running;

    /// <summary>
    /// The text that shows the time. If there is none of that name, it is the one that most countdowns share: each inserts its own time just
    /// before it reads the text.
    /// </summary>
    public string Key { get; set; } = "";

    /// <summary>Whether there is a picture of a clock before the time. Turn it off if there is little room.</summary>
    public bool HasClock { get; set; } = true;

    public Signal Finished { get; } = new();

    /// <summary>
    /// Raised when the time runs out while it is shown. Unlike <see cref="Finished"/>, it isn't raised for a moment that had already
    /// passed.
    /// </summary>
    public Signal RanOut { get; } = new();

    protected override void Created() => label = Object.FitPill().AddText("", Look.OnPill);

    /// <summary>Counts down to a moment. Without one the countdown is hidden.</summary>
    /// <param name="endTs">The moment in Unix seconds; 0 or null if there is none, like a time beyond all calendars.</param>
    public Countdown Show(long? endTs)
    {
        running?.Stop();
        Object.Active = endTs is > 0 and < Never;
        if (!Object.Active) return this;
        var services = Object.Above<Context>()!.Container!;
        var (texts, serverTime) = (services.Resolve<LocalizationService>(), services.Resolve<IServerTimeService>());
        running = Stage.Routines.Start(Run(endTs!.Value, texts, serverTime), this);
        return this;
    }

    IEnumerator<object?> Run(long endTs, LocalizationService texts, IServerTimeService serverTime)
    {
        var key = texts.HasContent(Key) ? Key : "countdown";
        var format = new CountdownText(key, texts);
        for (var hasRun = false; ; hasRun = true)
        {
            var remaining = TimeSpan.FromSeconds(Math.Max(0, endTs - serverTime.Now));
            // Seconds are rounded up, so that 0:00 doesn't appear before the time is over.
            var whole = TimeSpan.FromSeconds(Math.Ceiling(remaining.TotalSeconds));
            format.Show(whole, (long)whole.TotalSeconds);
            if (remaining == TimeSpan.Zero) format.Finish();
            label.Text = (HasClock ? TextSpriteTypes.Clock.Write() + " " : "") + texts.LocalizeString(key);
            if (remaining == TimeSpan.Zero)
            {
                Finished.Invoke();
                if (hasRun) RanOut.Invoke();
                yield break;
            }
            yield return Wait.RealSeconds((float)(1 - (whole - remaining).TotalSeconds) + 0.001f);
        }
    }
}
