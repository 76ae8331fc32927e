namespace GinRummy.Game;

/// <summary>How good a suitcase is.</summary>
enum SuitcaseTier { Activity, Common, Uncommon, Rare, Epic, Jade }

/// <summary>Suitcases are items whose names begin with "box_", and go on with their tier.</summary>
static class SuitcaseUtil
{
    static readonly (string Prefix, SuitcaseTier Tier)[] Tiers =
    [
        ("box_common", SuitcaseTier.Common), ("box_uncommon", SuitcaseTier.Uncommon), ("box_rare", SuitcaseTier.Rare),
        ("box_epic", SuitcaseTier.Epic), ("box_jade", SuitcaseTier.Jade), ("box_piggybank", SuitcaseTier.Jade),
    ];

    public static bool IsSuitcase(string name) => name.StartsWith("box_", StringComparison.Ordinal);

    public static SuitcaseTier GetSuitcaseTier(string name) =>
        Array.Find(Tiers, tier => name.StartsWith(tier.Prefix, StringComparison.Ordinal)).Tier;

    /// <summary>The best first.</summary>
    public static List<SuitcaseInfo> SortSuitcaseInfoByTier(List<SuitcaseInfo> infos) =>
        [.. infos.OrderByDescending(info => GetSuitcaseTier(info.baseName))];

    /// <inheritdoc cref="SortSuitcaseInfoByTier"/>
    public static List<UserInventoryItem> SortSuitcasesByTier(IEnumerable<UserInventoryItem> items) =>
        [.. items.OrderByDescending(item => GetSuitcaseTier(item.name))];
}
