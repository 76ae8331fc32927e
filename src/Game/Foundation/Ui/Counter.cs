using System.Globalization;

namespace GinRummy.Game;

/// <summary>How much the player has of something, beside its picture. If it has a plus, a tap leads to where they can get more.</summary>
sealed class Counter : Component
{
    /// <summary>The largest amount that there is room for. Larger ones are abbreviated, as in "123.4M".</summary>
    long most = 99_999_999;

    Tween counting;
    long goal;
    LocalizationService? texts;

    public Image Icon { get; private set; } = null!;
    public Label Number { get; private set; } = null!;

    /// <summary>The id under which texts can say what the counter shows while it counts. Most counters have none.</summary>
    public string? Id { get; set; }

    protected override void Created()
    {
        this.Size(150, 38);
        Object.Attach<Image>().Show(Look.Counter);
        Icon = Object.Add<Image>("Icon").Size(30, 30).At(Corner.Left, 5);
        Number = Object.Add<Label>("Number").Write("", Look.Number).Fill(38, 0, 14, 0);
        Number.Fit = new(SingleLine: true, Shrinks: true);
    }

    public Counter WithPlus(System.Action more)
    {
        Object.Attach<Button>().WithFeedback().OnClick(more);
        Object.Add<Image>("Plus").Show("Plus").Size(28, 28).At(Corner.Right, -5);
        return WithRoomForPlus();
    }

    /// <summary>The number stands where it does beside a plus, even if there is none.</summary>
    public Counter WithRoomForPlus()
    {
        Number.Fill(38, 0, 38, 0);
        most = 9_999_999;
        return this;
    }

    public Counter Show(long amount)
    {
        counting.Cancel();
        Write(amount);
        return this;
    }

    /// <summary>Keeps the amount that is shown, whatever becomes of the text that has written it.</summary>
    public void Hold()
    {
        Number.SetText(Number.Text);
        Tell(Shown);
    }

    /// <summary>Animates the counter from the amount that is shown to another one.</summary>
    public Tween CountTo(long amount, float seconds = 0.6f)
    {
        counting.Cancel();
        return counting = Stage.Tweens.CountUp(Shown, goal = amount, seconds, Write, this);
    }

    /// <summary>Counts up by an amount. If the counter is still running, the amount is added to the one that it was counting to.</summary>
    public Tween CountOn(long amount) => CountTo((counting.IsRunning ? goal : Shown) + amount);

    /// <summary>The amount that is shown. It is read from the label, since a localized text may have written it.</summary>
    public long Shown
    {
        get
        {
            var text = Number.Text;
            var unit = text.LastOrDefault() switch { 'K' => 1e3, 'M' => 1e6, 'B' => 1e9, _ => 1 };
            _ = double.TryParse(text.TrimEnd('K', 'M', 'B'), NumberStyles.Number, CultureInfo.InvariantCulture, out var number);
            return (long)Math.Round(number * unit);
        }
    }

    void Tell(long amount)
    {
        if (Id == null) return;
        texts ??= Object.Above<Context>()!.Container!.Resolve<LocalizationService>();
        texts.SetLocaleData(Id, amount);
    }

    void Write(long amount)
    {
        Tell(amount);
        if (amount > most)
        {
            Number.Text = LocaleNumberFormatter.Shorten(amount);
            return;
        }
        Span<char> text = stackalloc char[32];
        amount.TryFormat(text, out var length, "N0", CultureInfo.InvariantCulture);
        Number.Set(text[..length]);
    }
}
