namespace GinRummy.Game;

/// <summary>The time until a moment, on a dark pill. A list may hold any number of them.</summary>
/// <example><code>
/// row.AddCountdown().At(Corner.Right, -16).Show(offer.endTs).Finished.AddListener(Refresh);
/// </code></example>
sealed class Countdown : Component
{
    /// <summary>The text that shows all of them, each when its second comes.</summary>
    const string Key = "countdown";

    Label label = null!;
    Routine? running;

    public Signal Finished { get; } = new();

    protected override void Created() => label = Object.FitPill().AddText("", Look.OnPill);

    /// <param name="endTs">In Unix seconds.</param>
    public Countdown Show(long endTs)
    {
        running?.Stop();
        var services = Object.Above<Context>()!.Container!;
        running = Stage.Routines.Start(Run(endTs, services.Resolve<LocalizationService>(), services.Resolve<DateTimeProvider>()), this);
        return this;
    }

    IEnumerator<object?> Run(long endTs, LocalizationService texts, DateTimeProvider clock)
    {
        var format = new CountdownText(Key, texts);
        while (true)
        {
            var remaining = TimeSpan.FromSeconds(Math.Max(0, endTs - clock.TimestampNow.TotalSeconds));
            // A begun second counts, so that nobody sees 0:00 before it is over.
            var whole = TimeSpan.FromSeconds(Math.Ceiling(remaining.TotalSeconds));
            format.Show(whole, (long)whole.TotalSeconds);
            label.Text = "<sprite=16> " + texts.LocalizeString(Key);
            if (remaining == TimeSpan.Zero) break;
            yield return Wait.RealSeconds((float)(1 - (whole - remaining).TotalSeconds) + 0.001f);
        }
        Finished.Invoke();
    }
}
