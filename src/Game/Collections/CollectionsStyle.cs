namespace GinRummy.Game;

/// <summary>The names of the pictures for packs, jokers and rewards.</summary>
sealed record CollectionsStyle
{
    public List<PackStyle> packs = [];
    public DuplicateRewardsStyle? duplicateRewards;
    public CollectionTableStyle? table;
    public JokersStyle? jokers;
}

/// <summary>A type of pack, and each pack of that type.</summary>
sealed record PackStyle
{
    public string id = "";
    public string? image;
    public List<PackVariant> variants = [];
}

/// <param name="packInventoryPrefab">The picture of the pack among the player's packs.</param>
/// <param name="grantPrefab">The picture of the pack on the table in a match.</param>
/// <param name="modifier">What is special about the pack, such as "lucky". Null: nothing.</param>
sealed record PackVariant(string id = "", string? packInventoryPrefab = null, string? grantPrefab = null, string? modifier = null);

/// <summary>How many slots of the wheel are shown before and from the current one.</summary>
sealed record DuplicateRewardsStyle
{
    public int previous, next;
    public List<DuplicateRewardStyle> types = [];

    /// <summary>How the rewards fly to the player, and those for full collections too.</summary>
    public List<AnimationStyle> openRewards = [];
}

sealed record DuplicateRewardStyle(string id = "", string? prefab = null);

sealed record CollectionTableStyle { public List<CollectTableModifierStyle> modifiers = []; }

sealed record CollectTableModifierStyle(string id = "", string? prefab = null);

sealed record JokersStyle { public List<JokerItemStyle> types = []; }

sealed record JokerItemStyle(string id = "", string? jokerInventoryPrefab = null);

partial record VelloranConfiguration { public CollectionsStyle? collections_client_pack_config; }
