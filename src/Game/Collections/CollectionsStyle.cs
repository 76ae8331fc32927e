namespace GinRummy.Game;

/// <summary>The look of packs, jokers and rewards. It names pictures and templates.</summary>
sealed record CollectionsStyle
{
    public List<PackStyle> packs = [];
    public DuplicateRewardsStyle? duplicateRewards;
    public OpenPackCollectionStyle? openPack;
    public CollectionTableStyle? table;
    public JokersStyle? jokers;
}

sealed record PackStyle
{
    public string id = "";
    public string? image;
    public List<PackVariant> variants = [];
}

sealed record PackVariant
{
    public string id = "";
    public string? packInventoryPrefab, grantPrefab, modifier;
}

/// <summary>How many slots of the wheel are shown before and from the current one.</summary>
sealed record DuplicateRewardsStyle
{
    public int previous, next;
    public string? rewardTilePrefab;
    public List<DuplicateRewardStyle> types = [];
    public List<DuplicateOpenRewardStyle> openRewards = [];
}

sealed record DuplicateRewardStyle(string id = "", string? prefab = null);

sealed record DuplicateOpenRewardStyle(string id = "", string? animation = null, string? animationTarget = null);

sealed record OpenPackCollectionStyle
{
    public string? duplicateImage;
    public List<OpenPackCollectionItemStyle> openPackCollectionItems = [];
}

sealed record OpenPackCollectionItemStyle(int rarity = 0, string? basePrefabUrl = null);

sealed record CollectionTableStyle { public List<CollectTableModifierStyle> modifiers = []; }

sealed record CollectTableModifierStyle(string id = "", string? prefab = null);

sealed record JokersStyle
{
    public List<JokerItemStyle> types = [];
    public List<ExchangeItemStyle> exchangeItems = [];
}

sealed record JokerItemStyle
{
    public string id = "";
    public string? jokerInventoryPrefab, jokerMiniInventoryPrefab, jokerExchangePrefab;
}

sealed record ExchangeItemStyle(int rarity = 0, string? prefabUrl = null);

partial record VelloranConfiguration { public CollectionsStyle? collections_client_pack_config; }
