namespace GinRummy.Game;

/// <summary>A reward for a new level.</summary>
/// <param name="name">The feature, the item, or the table's id.</param>
/// <param name="chips">The chips that the player gets instead, if they already have the item.</param>
sealed record XPReward(XPRewardType type, string name, long amount = 0, long chips = 0);

enum XPRewardType { TableUnlock, Feature, Suitcase, Cardback, ChestUpgrade }

/// <summary>All rewards for the levels that the player has reached in a match, in the order in which they are shown.</summary>
sealed class XpRewardModel
{
    static readonly string[]
        Features = ["doubleUp", "booster", "missions", "clubs", "leagues", "collections"],
        Suitcases = ["box_common", "box_uncommon", "box_rare", "box_epic"];

    public XpRewardModel(XpOutcome? outcome, TableConfigVo[]? tables)
    {
        foreach (var level in outcome?.rewards ?? [])
        {
            foreach (var feature in level.features) Add(feature, 0);
            foreach (var item in level.consumables) Add(item.name, item.amount);
        }
        if (outcome?.chestUpgrades.Exists(chest => chest.upgraded && chest.level == outcome.status?.level) == true)
            Rewards.Add(new(XPRewardType.ChestUpgrade, "", 1));
        foreach (var (id, _, variant) in (outcome?.rewards ?? []).SelectMany(level => level.tables).DistinctBy(table => table.tableId)
            .OrderBy(table => table.tableId, StringComparer.Ordinal))
            if (tables?.Any(table => table.id == id) == true) Rewards.Add(new(XPRewardType.TableUnlock, id));
            else Log.Warn($"No table config available for xp reward table : tableId:{id} variant:{variant}");
    }

    public List<XPReward> Rewards { get; } = [];

    /// <summary>The names of the boxes among the rewards. A name is repeated if the player gets several of that kind.</summary>
    public IEnumerable<string> LevelUpSuitcases =>
        SuitcaseUtil.BoxesIn(Rewards.Where(reward => reward.type == XPRewardType.Suitcase)
            .Select(reward => new Reward(reward.name, Math.Max(1, reward.amount))));

    /// <summary>Leaves out rewards that this version of the game doesn't know.</summary>
    void Add(string name, long amount)
    {
        if (Suitcases.Any(name.StartsWith)) Rewards.Add(new(XPRewardType.Suitcase, name, amount));
        else if (Features.Contains(name)) Rewards.Add(new(XPRewardType.Feature, name, amount));
        else if (name.StartsWith("cardback", StringComparison.Ordinal)) Rewards.Add(new(XPRewardType.Cardback, name, amount));
        // For a card back that the player already has, the server sends the amount 0, followed by the chips that they get instead.
        else if (name == CurrencyType.Chips && Rewards is [.., { type: XPRewardType.Cardback, amount: 0 } twice])
            Rewards[^1] = twice with { chips = amount };
    }
}
