namespace GinRummy.Game;

/// <summary>A bar that fills from the left, with a text on it if one is set.</summary>
sealed class ProgressBar : Component, IArranges
{
    Image fill = null!;
    Label? label;
    Func<float, string>? labelFunction;
    Tween glide;

    /// <summary>Green by default.</summary>
    public Tone Tone { get; set { field = value; UpdateBar(); } } = Tone.Go;

    /// <summary>From 0 to 1.</summary>
    public float Progress { get; private set; }

    protected override void Created()
    {
        Object.Attach<Image>().Show(Look.Track);
        fill = Object.Add<Image>("Fill");
    }

    public ProgressBar SetProgress(float value)
    {
        glide.Cancel();
        Fill(value);
        return this;
    }

    /// <summary>Animates the bar to another value.</summary>
    public Tween GlideTo(float value, float seconds)
    {
        glide.Cancel();
        return glide = Stage.Tweens.Value(Progress, value, seconds, Fill, this).Ease(Easing.InOutCubic);
    }

    void Fill(float value)
    {
        Progress = Math.Clamp(value, 0, 1);
        UpdateBar();
        if (labelFunction != null) SetLabel(labelFunction(Progress));
    }

    public ProgressBar SetLabel(string? text)
    {
        if (label == null)
        {
            label = Object.Add<Label>("Text").Write("", Look.OnBar).Fill(8, 0, 8, 0);
            label.Fit = new(SingleLine: true, Overflows: true);
        }
        label.Text = text ?? "";
        return this;
    }

    /// <summary>Sets the function that writes the text whenever the progress changes.</summary>
    public ProgressBar SetLabelFunction(Func<float, string> function)
    {
        labelFunction = function;
        return SetLabel(function(Progress));
    }

    public ProgressBar ShowPercentage() => SetLabelFunction(progress => $"{MathF.Round(progress * 100)}%");

    void UpdateBar()
    {
        var (width, height) = (Object.Width - 4, Object.Height - 4);
        fill.Object.Active = Progress > 0;
        // However small the value is, something is visible, and its ends are round.
        fill.Show(Look.Filling(height, Tone)).Size(Math.Max(height, Progress * width), height).At(Corner.Left, 2);
    }

    void IArranges.Arrange(Axis axis) => UpdateBar();
}
