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
    public int albumId, itemsMaxCount;
    public long itemsOwnedCount;
    public List<CollectionClientProperty> clientProperties = [];
}

sealed record CollectionClientProperty(string name = "", string? value = null);

sealed record AlbumDTO
{
    public int id;
    public List<CollectionClientProperty> clientProperties = [];
    public long endTs, expireTs;

    /// <summary>The album's first packs wait to be granted.</summary>
    public bool initialInventoryItemsAvailable;

    public int? shortAlbumId;
    public List<CollectionDTO> collectionList = [];
    public PackInfoDTO? packInfo;
    public AlbumRewardInfoDTO? rewardInfo;
    public ShortAlbumChoiceInfoDTO? shortAlbumChoiceInfo;
    public DuplicatesDTO? duplicates;
    public JokerInfoDTO? jokerInfo;
}

sealed record CollectionDTO
{
    public int collectionId, itemsMaxCount, itemsOwnedCount;
    public List<CollectionClientProperty> clientProperties = [];
    public bool enabled, hasNewItems, completableWithJokers;
    public List<CollectionItemDTO> items = [];
    public CollectionRewardInfoDTO? rewardInfo;
}

sealed record CollectionItemDTO
{
    public string name = "";
    public List<CollectionClientProperty> clientProperties = [];

    /// <summary>1 to 5; the highest is the rarest.</summary>
    public int rarity;

    /// <summary>"NOT_OWNED", "OWNED", "OWNED_NEW" or "DUPLICATE".</summary>
    public string? status;
}

sealed record CollectionRewardInfoDTO
{
    /// <summary>"COLLECTED" once it is paid.</summary>
    public string? status;

    public List<Reward> rewardsForCompletion = [];
}

sealed record PackInfoDTO
{
    public int availablePackAmount;
    public List<PacksByTypeDTO> packsByTypeList = [];
}

sealed record PacksByTypeDTO
{
    public string type = "";

    /// <summary>Their names contain the type. The best come first.</summary>
    public List<Reward> packItemList = [];
}

sealed record AlbumRewardInfoDTO { public List<Reward> albumRewards = [], allRewards = [], collectedRewards = []; }

/// <summary>The player may choose a shorter album.</summary>
sealed record ShortAlbumChoiceInfoDTO
{
    public bool available;
    public List<ChoicesDTO> choices = [];
}

sealed record ChoicesDTO
{
    public int shortAlbumId;
    public List<int> enabledCollections = [];
    public List<Reward> albumRewards = [], allRewards = [];
    public List<CollectionClientProperty> clientProperties = [];
}

/// <summary>Items found twice bring points, and enough points a reward: the next slot of a wheel.</summary>
sealed record DuplicatesDTO
{
    public long collectCooldownUntilTs;
    public int pointsRewardGoal, pointsRewardProgress;
    public List<CollectionsDuplicatesRewardSlotTypeDTO> rewardSlotTypeList = [];
}

sealed record CollectionsDuplicatesRewardSlotTypeDTO(int slot = 0, string type = "");

/// <summary>Jokers stand for missing items, up to their rarity, until they expire.</summary>
sealed record JokerInfoDTO
{
    public long availableJokerAmount, nextExpireTs;
    public List<CollectionsJokerItemDTO> itemList = [];
}

sealed record CollectionsJokerItemDTO
{
    public string name = "";
    public long amount, expireTs;
    public int rarity;
}

partial record VelloranUserData
{
    [Asks("""
        previousAlbumOverviewList {albumId clientProperties {name value} itemsMaxCount itemsOwnedCount} currentAlbumOverview
        {albumId clientProperties {name value} itemsMaxCount itemsOwnedCount} currentAlbum {id endTs expireTs
        initialInventoryItemsAvailable shortAlbumId clientProperties {name value} collectionList {collectionId enabled
        clientProperties {name value} completableWithJokers hasNewItems itemsMaxCount itemsOwnedCount items {clientProperties {name
        value} name rarity status} rewardInfo {rewardsForCompletion {amount name} status}} packInfo {availablePackAmount
        packsByTypeList {type packItemList {amount name}}} rewardInfo {albumRewards {amount name} allRewards {amount name}
        collectedRewards {amount name}} shortAlbumChoiceInfo {available choices {shortAlbumId enabledCollections albumRewards
        {amount name} allRewards {amount name} clientProperties {name value}}} duplicates {collectCooldownUntilTs pointsRewardGoal
        pointsRewardProgress rewardSlotTypeList {slot type}} jokerInfo {availableJokerAmount itemList {name amount expireTs rarity}
        nextExpireTs}}
        """)]
    public CollectionsDTO? collections;
}

partial record AppError { public static readonly AppError CollectionsDataLoadingFailed = new(); }
