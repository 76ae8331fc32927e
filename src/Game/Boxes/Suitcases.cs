namespace GinRummy.Game;

/// <summary>How good a suitcase is.</summary>
enum SuitcaseTier { Activity, Common, Uncommon, Rare, Epic, Jade }

/// <summary>Suitcases are items whose names begin with "box_", followed by their tier.</summary>
static class SuitcaseUtil
{
    public const string ActivityBonusName = "box_free";

    const int MostAtOnce = 1000;

    static readonly (string Prefix, SuitcaseTier Tier)[] Tiers =
    [
        ("box_common", SuitcaseTier.Common), ("box_uncommon", SuitcaseTier.Uncommon), ("box_rare", SuitcaseTier.Rare),
        ("box_epic", SuitcaseTier.Epic), ("box_jade", SuitcaseTier.Jade), ("box_piggybank", SuitcaseTier.Jade),
    ];

    public static bool IsSuitcase(string name) => name.StartsWith("box_", StringComparison.Ordinal);

    public static SuitcaseTier GetSuitcaseTier(string name) =>
        Array.Find(Tiers, tier => name.StartsWith(tier.Prefix, StringComparison.Ordinal)).Tier;

    /// <summary>How the names of a tier's suitcases begin.</summary>
    public static string GetSuitcaseTierPrefix(SuitcaseTier tier) =>
        Array.Find(Tiers, entry => entry.Tier == tier).Prefix ?? ActivityBonusName;

    public static string GetSuitcaseTierPrefix(string name) => GetSuitcaseTierPrefix(GetSuitcaseTier(name));

    /// <summary>The key of the text that names a suitcase.</summary>
    public static string GetNameKey(string name) => "inventory.tile.name." + GetSuitcaseTierPrefix(name);

    public static string GetMediumIconUrl(string name) => $"RewardTier{(int)GetSuitcaseTier(name):00}_Medium.png";
    public static TextSpriteTypes GetTextSprite(string name) => TextSpriteTypes.ChestFree + (int)GetSuitcaseTier(name);

    /// <summary>The boxes among some goods, each as many times as it is there. If there are very many, the others wait at home.</summary>
    public static IEnumerable<string> BoxesIn(IEnumerable<Reward> goods) =>
        goods.Where(good => IsSuitcase(good.name)).SelectMany(good => Enumerable.Repeat(good.name, (int)Math.Min(good.amount, MostAtOnce)));

    public static long Count(IEnumerable<UserInventoryItem>? items) => items?.Sum(item => item.amount) ?? 0;
    public static long Count(UserInventory inventory) => Count(inventory.GetItemsOf(InventoryItemType.Box));

    /// <summary>Lets texts say what is in each of the player's suitcases.</summary>
    public static void UpdateSuitcaseRewardValues(LocalizationService texts, IEnumerable<SuitcaseInfo> infos)
    {
        foreach (var info in infos)
        {
            Set("chips", info.chipsMin, info.chipsMax);
            Set("gems", info.gemsMin, info.gemsMax);
            Set("vanity", info.cardsMin, info.cardsMax);
            Set("booster", info.boostersMin, info.boostersMax);

            void Set(string reward, int least, int most)
            {
                texts.SetLocaleData(string.Format(LocaleDataKeys.SuitcaseRewardMin, info.baseName, reward), least);
                texts.SetLocaleData(string.Format(LocaleDataKeys.SuitcaseRewardMax, info.baseName, reward), most);
            }
        }
    }

    /// <summary>Whether an item shows what its owner reached in a league.</summary>
    public static bool IsLeagueAchievement(IReadOnlyDictionary<string, string> clientConfig) =>
        clientConfig.GetValueOrDefault(ItemProperties.Category) switch
        {
            null => false,
            "avatar_frame" => clientConfig.GetValueOrDefault(ItemProperties.IsTemporary) == "true",
            var category => category.StartsWith("cardback_leagues", StringComparison.Ordinal),
        };

    /// <summary>The best first.</summary>
    public static List<SuitcaseInfo> SortSuitcaseInfoByTier(List<SuitcaseInfo> infos) =>
        [.. infos.OrderByDescending(info => GetSuitcaseTier(info.baseName))];

    /// <inheritdoc cref="SortSuitcaseInfoByTier"/>
    public static List<UserInventoryItem> SortSuitcasesByTier(IEnumerable<UserInventoryItem> items) =>
        [.. items.OrderByDescending(item => GetSuitcaseTier(item.name))];
}
