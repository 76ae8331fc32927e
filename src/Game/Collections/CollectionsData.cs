namespace GinRummy.Game;

/// <summary>The player's albums: the running one in full, the earlier ones at a glance.</summary>
sealed record CollectionsDTO
{
    public List<AlbumOverviewDTO> previousAlbumOverviewList = [];
    public AlbumOverviewDTO? currentAlbumOverview;
    public AlbumDTO? currentAlbum;
}

sealed record AlbumOverviewDTO
{
    public const string Fields = "albumId clientProperties {name value} itemsMaxCount itemsOwnedCount";

    public int albumId, itemsMaxCount;
    public long itemsOwnedCount;
    public List<CollectionClientProperty> clientProperties = [];

    public string name => clientProperties.ValueOf("name") ?? "";
    public string image => $"{clientProperties.ValueOf("image")}|AlbumGrandTour";
    public Tally Tally => new(itemsOwnedCount, itemsMaxCount);
}

/// <summary>How many out of how many: cards of an album, or points for a reward.</summary>
readonly record struct Tally(long found, long all)
{
    public bool IsComplete => found >= all;
    public float progress => all > 0 ? (float)found / all : 0;
}

sealed record CollectionClientProperty(string name = "", string? value = null);

static class CollectionsProperties
{
    /// <summary>A display property such as "name" or "image". Null if the server hasn't sent it.</summary>
    public static string? ValueOf(this List<CollectionClientProperty> properties, string name) =>
        properties.Find(property => property.name == name)?.value;
}

sealed record AlbumDTO
{
    public const string Fields = $$"""
        id endTs expireTs initialInventoryItemsAvailable shortAlbumId clientProperties {name value} collectionList { {{CollectionDTO.Fields}} }
        packInfo {availablePackAmount packsByTypeList {type packItemList {amount name} } }
        rewardInfo {albumRewards {amount name} allRewards {amount name} collectedRewards {amount name} }
        shortAlbumChoiceInfo {available choices {shortAlbumId enabledCollections albumRewards {amount name} allRewards {amount name}
        clientProperties {name value} } }
        duplicates { {{DuplicatesDTO.Fields}} } jokerInfo {availableJokerAmount itemList {name amount expireTs rarity} nextExpireTs}
        """;

    public int id;
    public List<CollectionClientProperty> clientProperties = [];
    public long endTs, expireTs;

    /// <summary>The album comes with some packs that the player hasn't got yet.</summary>
    public bool initialInventoryItemsAvailable;

    public int? shortAlbumId;
    public List<CollectionDTO> collectionList = [];
    public PackInfoDTO? packInfo;
    public AlbumRewardInfoDTO? rewardInfo;
    public ShortAlbumChoiceDTO? shortAlbumChoiceInfo;
    public DuplicatesDTO? duplicates;
    public JokerInfoDTO? jokerInfo;

    public string name => clientProperties.ValueOf("name") ?? "";
    public string image => $"{clientProperties.ValueOf("image")}|AlbumGrandTour";

    /// <summary>The collections, without those that a short album leaves out.</summary>
    public List<CollectionDTO> enabledCollections => collectionList.FindAll(collection => collection.enabled);

    public Tally Tally => new(enabledCollections.Sum(collection => collection.itemsOwnedCount),
        enabledCollections.Sum(collection => collection.itemsMaxCount));
    public bool IsComplete => enabledCollections.TrueForAll(collection => collection.IsComplete);

    /// <summary>Before the album begins, the player has to choose between a shorter version and the whole album.</summary>
    public bool HasChoice => shortAlbumChoiceInfo is { available: true, choices.Count: > 0 };

    /// <summary>Whether the player has got the reward for the whole album.</summary>
    public bool IsPrizeCollected => rewardInfo != null && rewardInfo.allRewards.TrueForAll(rewardInfo.collectedRewards.Contains);

    /// <summary>
    /// Until a route is chosen, and once the album is over, the server may say that no collection is in play. None is left out then.
    /// </summary>
    public AlbumDTO WithPages()
    {
        if (enabledCollections.Count == 0) collectionList.ForEach(collection => collection.enabled = true);
        return this;
    }

    public CollectionDTO? Find(int? collectionId) => collectionList.Find(collection => collection.collectionId == collectionId);
}

sealed record CollectionDTO
{
    public const string Fields = $$"""
        collectionId enabled clientProperties {name value} completableWithJokers hasNewItems itemsMaxCount itemsOwnedCount
        items { {{CollectionItemDTO.Fields}} }
        rewardInfo {rewardsForCompletion {amount name} status}
        """;

    public int collectionId, itemsMaxCount, itemsOwnedCount;
    public List<CollectionClientProperty> clientProperties = [];
    public bool enabled, hasNewItems, completableWithJokers;
    public List<CollectionItemDTO> items = [];
    public CollectionRewardInfoDTO? rewardInfo;

    public string name => clientProperties.ValueOf("name") ?? "";
    public string image => $"{clientProperties.ValueOf("image")}|Reward_Cards";
    public Tally Tally => new(itemsOwnedCount, itemsMaxCount);
    public bool IsComplete => Tally.IsComplete;
}

sealed record CollectionItemDTO
{
    public const string Fields = "clientProperties {name value} name rarity status";

    public string name = "";
    public List<CollectionClientProperty> clientProperties = [];

    /// <summary>1 to 5; the highest is the rarest.</summary>
    public int rarity;

    /// <summary>"NOT_OWNED", "OWNED", "OWNED_NEW" or "DUPLICATE".</summary>
    public string? status;

    public string? image => clientProperties.ValueOf("image");
    public bool IsMissing => status == CollectionItemStatus.NotOwned;
    public bool isNew => status == CollectionItemStatus.OwnedNew;
}

static class CollectionItemStatus
{
    public const string NotOwned = "NOT_OWNED", Owned = "OWNED", OwnedNew = "OWNED_NEW", Duplicate = "DUPLICATE";
}

sealed record CollectionRewardInfoDTO
{
    /// <summary>"COLLECTED" once the player has got the reward.</summary>
    public string? status;

    public bool IsCollected => status == "COLLECTED";

    public List<Reward> rewardsForCompletion = [];
}

sealed record PackInfoDTO
{
    public long availablePackAmount;
    public List<PacksByTypeDTO> packsByTypeList = [];
}

sealed record PacksByTypeDTO
{
    public string type = "";

    /// <summary>The packs of this type, best first. Their names contain the type.</summary>
    public List<PackItemDTO> packItemList = [];

    public long amount => packItemList.Sum(pack => pack.amount);

    /// <summary>The pack that is opened next.</summary>
    public PackItemDTO? next => packItemList.Find(pack => pack.amount > 0) ?? packItemList.LastOrDefault();
}

sealed record PackItemDTO
{
    public string name = "";
    public long amount;
}

sealed record AlbumRewardInfoDTO { public List<Reward> albumRewards = [], allRewards = [], collectedRewards = []; }

/// <summary>The player may choose a shorter album.</summary>
sealed record ShortAlbumChoiceDTO
{
    public bool available;
    public List<ShortAlbumDTO> choices = [];
}

sealed record ShortAlbumDTO
{
    public int shortAlbumId;
    public List<int> enabledCollections = [];
    public List<Reward> albumRewards = [], allRewards = [];
    public List<CollectionClientProperty> clientProperties = [];

    public string name => clientProperties.ValueOf("name") ?? "";
}

/// <summary>Duplicates bring points, and enough points bring a reward: the next slot of a wheel.</summary>
sealed record DuplicatesDTO
{
    public const string Fields = "collectCooldownUntilTs pointsRewardGoal pointsRewardProgress rewardSlotTypeList {slot type}";

    public long collectCooldownUntilTs;
    public int pointsRewardGoal, pointsRewardProgress;

    /// <summary>The types of the coming rewards, the next one first.</summary>
    public List<DuplicateRewardSlotDTO> rewardSlotTypeList = [];

    /// <summary>Points beyond the goal count toward the reward after the next one.</summary>
    public Tally Tally => new(Math.Min(pointsRewardProgress, pointsRewardGoal), pointsRewardGoal);
    public bool IsFull => pointsRewardGoal > 0 && Tally.IsComplete;

    public bool IsResting(double now) => now < collectCooldownUntilTs;

    /// <summary>A part of the wheel: some rewards before the next one, then that one and those after it.</summary>
    public List<DuplicateRewardSlotDTO> Around(int before, int from)
    {
        var (all, count) = (rewardSlotTypeList, rewardSlotTypeList.Count);
        return count == 0 ? [] : [.. Enumerable.Range(0, before + from).Select(i => all[((i - before) % count + count) % count])];
    }
}

sealed record DuplicateRewardSlotDTO(int slot = 0, string type = "");

/// <summary>Jokers can replace missing items up to a certain rarity, until they expire.</summary>
sealed record JokerInfoDTO
{
    public long availableJokerAmount, nextExpireTs;
    public List<JokerDTO> itemList = [];
}

sealed record JokerDTO
{
    public string name = "";
    public long amount, expireTs;

    /// <summary>The highest rarity of card that it can replace.</summary>
    public int rarity;
}

partial record VelloranUserData
{
    [Asks($$"""
        previousAlbumOverviewList { {{AlbumOverviewDTO.Fields}} } currentAlbumOverview { {{AlbumOverviewDTO.Fields}} } currentAlbum { {{AlbumDTO.Fields}} }
        """)]
    public CollectionsDTO? collections;
}

