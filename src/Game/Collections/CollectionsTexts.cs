namespace GinRummy.Game;

/// <summary>How the screens describe albums and what is in them.</summary>
static class CollectionsTexts
{
    public static string Describe(this LocalizationService texts, Tally tally)
    {
        texts.SetLocaleData(LocaleDataKeys.CollectionProgress, tally.found);
        texts.SetLocaleData(LocaleDataKeys.CollectionProgressMax, tally.all);
        return texts.Say("collections.album.collection.progress");
    }

    /// <summary>The rewards to win, or that they have been won.</summary>
    /// <param name="key">The key of the text before the rewards.</param>
    public static string DescribePrize(this LocalizationService texts, string key, List<Reward>? rewards, bool isCollected) =>
        rewards is not { Count: > 0 } ? ""
            : isCollected ? texts.Say(key + ".collected") : $"{texts.Say(key)} {string.Join("  ", rewards.Select(texts.DescribeShort))}";
}

static class CollectionsWidgets
{
    public static void Show(this ProgressBar bar, Tally tally, LocalizationService texts) =>
        bar.SetProgress(tally.progress).SetLabel(texts.Describe(tally));

    /// <summary>Shows the new number at once, while the bar glides there.</summary>
    public static void GlideTo(this ProgressBar bar, Tally tally, LocalizationService texts)
    {
        bar.GlideTo(tally.progress, 0.35f);
        bar.SetLabel(texts.Describe(tally));
    }

    /// <summary>Calls back a moment later: our clock may be a little ahead of the server's.</summary>
    public static void AfterEnd(this Countdown countdown, System.Action callback) =>
        countdown.Finished.AddListener(() => countdown.After(1, callback));

    /// <summary>Makes something bounce a little, as if a card had fallen into it.</summary>
    public static void TakeCard(this IPlaced it)
    {
        it.Object.Scale = new(1.08f);
        it.ScaleTo(1, 0.25f).Ease(Easing.OutBack);
        it.Object.Stage.Sounds.Play("card-place");
    }
}

partial class LocaleDataKeys
{
    public const string
        CollectionProgress = "collections.album.collection.progress",
        CollectionProgressMax = "collections.album.collection.progressMax",
        CollectionsUnlockLevel = "collections.album.locked.level",
        CollectionName = "collections.items.collection.name";
}
