namespace GinRummy.Game;

/// <summary>How the screens speak of albums and what is in them.</summary>
static class CollectionsTexts
{
    public static string DescribeProgress(this LocalizationService texts, long progress, long most)
    {
        texts.SetLocaleData(LocaleDataKeys.CollectionProgress, progress);
        texts.SetLocaleData(LocaleDataKeys.CollectionProgressMax, most);
        return texts.Say("collections.album.collection.progress");
    }

    /// <summary>What there is to win, or that it has been won.</summary>
    /// <param name="key">Of the text before the rewards.</param>
    public static string DescribePrize(this LocalizationService texts, string key, List<Reward>? rewards, bool isCollected) =>
        rewards is not { Count: > 0 } ? "" : isCollected ? texts.Say(key + ".collected") : $"{texts.Say(key)} {string.Join("  ", rewards.Select(texts.DescribeShort))}";
}

static class CollectionsCountdowns
{
    /// <summary>Calls back a moment later: our clock may be a little ahead of the server's.</summary>
    public static void AfterEnd(this Countdown countdown, System.Action callback) => countdown.Finished.AddListener(() => countdown.After(1, callback));
}

/// <summary>Finds the pictures of what albums bring.</summary>
sealed class CollectionsPictures(CollectionsStyleService styles, GoodsPictures goods, Stage stage)
{
    public string Of(string item) =>
        item is CurrencyType.Chips ? "Reward_Chips"
        : item is CurrencyType.Gems ? "Reward_Gems"
        : SuitcaseUtil.IsSuitcase(item) ? SuitcaseUtil.GetMediumIconUrl(item)
        : styles.style.jokers?.types.Exists(joker => joker.id == item) == true ? styles.GetJokerImage(item)
        : goods.Of(item) is { } picture && stage.Pictures.Has(picture) ? picture
        : "Reward_Bundle";
}

partial class LocaleDataKeys
{
    public const string
        CollectionProgress = "collections.album.collection.progress",
        CollectionProgressMax = "collections.album.collection.progressMax",
        CollectionsUnlockLevel = "collections.album.locked.level",
        CollectionName = "collections.items.collection.name";
}
