using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>
/// Lets texts say whatever there is to know about albums and what is in them. Each thing is described just before its texts are read.
/// </summary>
static class CollectionsTexts
{
    /// <summary>The running album.</summary>
    public static void Describe(this LocalizationService texts, AlbumDTO album, bool isEnding)
    {
        texts.SetLocaleData((AlbumName, album.name), (IsAlbumEnding, isEnding), (IsAlbumPrizeCollected, album.IsPrizeCollected));
        texts.List(album.rewardInfo?.albumRewards, AlbumPrizes, AlbumPrizeAmounts);
    }

    /// <summary>What the player has for the running album.</summary>
    public static void Describe(this LocalizationService texts, CollectionsService collections)
    {
        texts.SetLocaleData(
            (AlbumPacks, collections.AvailablePacks), (AvailableJokers, collections.AvailableJokers),
            (HasJokers, collections.AvailableJokers > 0));
        texts.Describe(collections.duplicates);
    }

    public static void Describe(this LocalizationService texts, DuplicatesDTO points) => texts.SetLocaleData(
        (AlbumDuplicates, points.pointsRewardProgress), (AlbumDuplicatesGoal, points.pointsRewardGoal),
        (DuplicatesProgress, points.pointsRewardProgress), (DuplicatesGoal, points.pointsRewardGoal), (AreDuplicatesEnough, points.IsFull));

    public static void Describe(this LocalizationService texts, AlbumOverviewDTO album) => texts.SetLocaleData(
        (PastAlbumName, album.name), (PastAlbumProgress, album.itemsOwnedCount), (PastAlbumProgressMax, album.itemsMaxCount));

    /// <summary>An earlier album that the player has opened.</summary>
    public static void DescribePast(this LocalizationService texts, AlbumDTO album)
    {
        texts.SetLocaleData((PastAlbumName, album.name), (IsPastAlbumPrizeCollected, album.IsPrizeCollected));
        texts.List(album.rewardInfo?.albumRewards, PastAlbumPrizes, PastAlbumPrizeAmounts);
    }

    public static void Describe(this LocalizationService texts, CollectionDTO collection)
    {
        texts.SetLocaleData(
            (CollectionTileName, collection.name), (IsCollectionEnabled, collection.enabled), (IsCollectionNew, collection.hasNewItems),
            (CollectionProgress, collection.itemsOwnedCount), (CollectionProgressMax, collection.itemsMaxCount),
            (PastCollectionName, collection.name), (PastCollectionProgress, collection.itemsOwnedCount),
            (PastCollectionProgressMax, collection.itemsMaxCount),
            (CollectionName, collection.name), (IsCollectionPrizeCollected, collection.rewardInfo?.IsCollected == true));
        texts.List(collection.rewardInfo?.rewardsForCompletion, CollectionPrizes, CollectionPrizeAmounts);
    }

    public static void Describe(this LocalizationService texts, CollectionItemDTO card) => texts.SetLocaleData(
        (CardName, card.name), (CardRarity, card.rarity), (CardSlot, card.clientProperties.ValueOf("slotType")));

    public static void Describe(this LocalizationService texts, PacksByTypeDTO packs, string? modifier) => texts.SetLocaleData(
        (PackType, packs.type), (PackAmount, packs.amount), (PackModifier, modifier));

    public static void Describe(this LocalizationService texts, JokerDTO joker) => texts.SetLocaleData(
        (JokerAmount, joker.amount), (UsableJokerAmount, joker.amount));

    public static void Describe(this LocalizationService texts, ShortAlbumDTO choice)
    {
        texts.SetLocaleData((ShortAlbumId, choice.shortAlbumId), (ShortAlbumName, choice.name));
        texts.List(choice.albumRewards, ShortAlbumPrizes, ShortAlbumPrizeAmounts);
    }

    /// <summary>A full collection or album.</summary>
    public static void Describe(this LocalizationService texts, CompletionPage page) => texts.SetLocaleData(
        (IsCollection, page.isCollection), (page.isCollection ? CompletedCollection : CompletedAlbum, page.name));

    /// <summary>Names a reward for duplicates, or for a full collection or album.</summary>
    /// <param name="key">What the keys of new texts for that begin with.</param>
    public static string NamePrize(this LocalizationService texts, GoodsUpdate good, string key)
    {
        texts.SetLocaleData(
            (CompletionPrize, good.item.name), (CompletionPrizeAmount, good.changeAmount),
            (DuplicatesPrize, good.item.name), (DuplicatesPrizeAmount, good.changeAmount));
        return texts.NameReward(good.reward, key);
    }

    static void List(this LocalizationService texts, List<Reward>? rewards, string names, string amounts)
    {
        rewards ??= [];
        texts.SetLocaleData(names, rewards.Select(reward => reward.name));
        texts.SetLocaleData(amounts, rewards.Select(reward => reward.amount));
    }

    /// <summary>How many out of how many, for a progress bar.</summary>
    public static string Describe(this LocalizationService texts, Tally tally)
    {
        texts.SetLocaleData((CollectionProgress, tally.found), (CollectionProgressMax, tally.all));
        return texts.Say("collections.album.collection.progress");
    }

    /// <summary>The rewards to win, or that they have been won.</summary>
    /// <param name="key">The text before the rewards, or about those that have been won.</param>
    /// <param name="amounts">The list of their amounts. A new text that uses it names the rewards itself.</param>
    public static string DescribePrize(
        this LocalizationService texts, string key, string amounts, List<Reward>? rewards, bool isCollected) =>
        rewards is not { Count: > 0 } ? ""
            : isCollected || texts.Uses(key, amounts) ? texts.Say(key)
            : $"{texts.Say(key)} {string.Join("  ", rewards.Select(texts.DescribeShort))}";
}

static class CollectionsWidgets
{
    public static void Show(this ProgressBar bar, Tally tally, LocalizationService texts) => bar.Show(tally, texts.Describe(tally));
    public static void Show(this ProgressBar bar, Tally tally, string label) => bar.SetProgress(tally.progress).SetLabel(label);

    /// <summary>Shows the new number at once, while the bar glides there.</summary>
    public static void GlideTo(this ProgressBar bar, Tally tally, string label)
    {
        bar.GlideTo(tally.progress, 0.35f);
        bar.SetLabel(label);
    }

    /// <summary>Calls back a moment later: our clock may be a little ahead of the server's.</summary>
    public static void AfterEnd(this Countdown countdown, System.Action callback) =>
        countdown.Finished.AddListener(() => countdown.After(1, callback));

    /// <summary>Makes something bounce a little, as if a card had fallen into it.</summary>
    public static void TakeCard(this IPlaced it)
    {
        it.Object.Scale = new(1.08f);
        it.ScaleTo(1, 0.25f).Ease(Easing.OutBack);
        it.PlaySound("card-place");
    }
}

partial class LocaleDataKeys
{
    public const string
        AreCollectionsLocked = "collections.album.isLocked",
        CollectionsUnlockLevel = "collections.album.locked.level",
        AlbumName = "collections.album.current.name",
        IsAlbumEnding = "collections.album.current.ended",
        IsAlbumPrizeCollected = "collections.album.current.prize.collected",
        AlbumPrizes = "collections.album.current.prize.name.list",
        AlbumPrizeAmounts = "collections.album.current.prize.amount.list",
        AvailableJokers = "collections.album.jokers.availableAmount",
        AlbumDuplicates = "collections.album.duplicates.progress",
        AlbumDuplicatesGoal = "collections.album.duplicates.progressMax",
        AreDuplicatesEnough = "collections.album.duplicates.collectable",
        DuplicatesProgress = "collections.duplicates.progress",
        DuplicatesGoal = "collections.duplicates.progress.max",
        DuplicatesPrize = "collections.duplicates.open.reward.item.name",
        DuplicatesPrizeAmount = "collections.duplicates.open.reward.item.amount",
        PastAlbumName = "collections.album.previous.name",
        PastAlbumProgress = "collections.album.previous.progress",
        PastAlbumProgressMax = "collections.album.previous.progress.max",
        IsPastAlbumPrizeCollected = "collections.previous.album.prize.collected",
        PastAlbumPrizes = "collections.previous.album.prize.name.list",
        PastAlbumPrizeAmounts = "collections.previous.album.prize.amount.list",
        CollectionTileName = "collections.album.collection.name",
        CollectionProgress = "collections.album.collection.progress",
        CollectionProgressMax = "collections.album.collection.progressMax",
        IsCollectionEnabled = "collections.album.collection.enabled",
        IsCollectionNew = "collections.album.collection.new",
        PastCollectionName = "collections.collection.previous.name",
        PastCollectionProgress = "collections.collection.previous.progress",
        PastCollectionProgressMax = "collections.collection.previous.progress.max",
        CollectionName = "collections.items.collection.name",
        IsCollectionPast = "collections.items.collection.isPrevious",
        IsCollectionPrizeCollected = "collections.album.collection.prize.collected",
        CollectionPrizes = "collections.collection.prize.name.list",
        CollectionPrizeAmounts = "collections.collection.prize.amount.list",
        CardName = "collections.collection.item.name",
        CardRarity = "collections.collection.item.rarity",
        CardSlot = "collections.packInventory.collectionItem.slot.type",
        PackType = "collections.packInventory.pack.id",
        PackAmount = "collections.packInventory.pack.amount",
        PackModifier = "collections.packInventory.pack.modifier",
        HasJokers = "collections.jokerInventory.hasJokers",
        JokerAmount = "collections.jokerInventory.item.amount",
        UsableJokerAmount = "collections.useJoker.popup.item.notification.amount",
        ChosenJoker = "collections.useJoker.popup.selectedJoker.name",
        CardForJoker = "collections.useJoker.popup.selected.collectionItem.name",
        WholeAlbumName = "collections.shortAlbum.album.name",
        ShortAlbumId = "collections.shortAlbum.item.id",
        ShortAlbumName = "collections.shortAlbum.item.name",
        ShortAlbumPrizes = "collections.shortAlbum.item.reward.name.list",
        ShortAlbumPrizeAmounts = "collections.shortAlbum.item.reward.amount.list",
        IsCollection = "isCollection",
        CompletedCollection = "collections.collectionCompletion.collection.name",
        CompletedAlbum = "collections.collectionCompletion.album.name",
        CompletionPrize = "collections.collectionCompletion.reward.item.name",
        CompletionPrizeAmount = "collections.collectionCompletion.reward.item.amount";
}
