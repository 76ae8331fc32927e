namespace GinRummy.Game;

/// <summary>How far a collection has come, and what a pack has added to it: a picture, a bar, and the number of new cards.</summary>
/// <example><code>
/// var progress = row.Add("Progress").Size(320, 56).Attach(new CollectionProgressComponent(texts));
/// progress.SetIcon(stage.Pictures.Load(collection.image));
/// progress.SetProgress(owned: 4, max: 9);
/// await progress.Show();
/// await progress.AnimateIncrease(2);
/// </code></example>
sealed class CollectionProgressComponent(LocalizationService texts) : Component
{
    const float ProgressAnimTime = 0.5f, AmountLabelAnimTime = 0.2f, AppearTime = 0.2f;

    Image icon = null!;
    ProgressBar progressBar = null!;
    Label amountIncreaseLabel = null!, completeLabel = null!;
    string currentKey = LocaleDataKeys.CollectionProgress, maxKey = LocaleDataKeys.CollectionProgressMax,
        labelKey = "collections.album.collection.progress";
    int value, max;

    protected override void Created()
    {
        icon = Object.Add<Image>("Icon").Size(48, 48).At(Corner.Left);
        progressBar = Object.AddProgressBar(Tone.Gold).Fill(60, 18, 56, 18);
        amountIncreaseLabel = Object.AddText("", Look.OnTab with { Colour = Look.Gold }, Corner.Right).Size(52, 30).At(Corner.Right);
        completeLabel = Object.AddText("", Look.OnBar).Fill(60, 18, 56, 18);
        amountIncreaseLabel.Object.Opacity = completeLabel.Object.Opacity = Object.Opacity = 0;
        progressBar.SetLabelFunction(Describe);
    }

    /// <summary>The values that the text on the bar shows, and the text itself.</summary>
    public void SetLocalizationKeys(string current, string max, string label) => (currentKey, maxKey, labelKey) = (current, max, label);

    public void SetProgress(int owned, int max)
    {
        (value, this.max) = (owned, max);
        completeLabel.Object.Opacity = 0;
        progressBar.SetProgress(Part(owned));
    }

    public void SetAmountLabel(string text) => amountIncreaseLabel.Text = text;
    public void SetCompleteLabel(string text) => completeLabel.Text = text;
    public void SetIcon(Task<Picture> picture) => icon.Show(picture).Forget();

    public Task Show() => this.FadeTo(1, AppearTime).Task;
    public Task Hide() => this.FadeTo(0, AppearTime).Task;

    /// <summary>The bar glides on, and says so if that completes the collection. What <see cref="SetProgress"/> has set stays.</summary>
    public async Task AnimateIncrease(int gained)
    {
        var all = Math.Min(value + gained, max);
        await progressBar.GlideTo(Part(all), ProgressAnimTime).Task;
        if (Object.IsDestroyed) return;
        _ = amountIncreaseLabel.FadeTo(1, AmountLabelAnimTime);
        if (all < max) return;
        progressBar.SetLabel("");
        await completeLabel.FadeTo(1, AmountLabelAnimTime).Task;
    }

    float Part(int count) => max == 0 ? 0 : (float)count / max;

    string Describe(float progress)
    {
        // A third of nine is 2.9999998 in these numbers.
        texts.SetLocaleData(currentKey, (int)(max * progress + 0.001f));
        texts.SetLocaleData(maxKey, max);
        return texts.Say(labelKey);
    }
}
