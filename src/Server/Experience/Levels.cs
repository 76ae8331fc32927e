using System.Globalization;

namespace GinRummy.Server;

partial record Settings
{
    public required MatchExperience MatchExperience { get; init; }

    /// <summary>What reaching a level brings, besides the tables and features that it opens.</summary>
    public required Dictionary<int, Dictionary<string, long>> LevelRewards { get; init; }
}

/// <summary>What a match is worth.</summary>
/// <param name="Round">Added for each round after the first, so that long matches are worth their time.</param>
/// <param name="WinAfterWin">Added if the previous match was won too.</param>
/// <param name="Booster">A factor, like the table's.</param>
sealed record MatchExperience(int Win, int Loss, int Round, int FirstWinOfTheDay, int WinAfterWin, int Booster);

partial class World
{
    public Levels Levels => field ??= new(this);
}

/// <summary>Counts experience, and rewards each new level.</summary>
sealed class Levels(World world)
{
    /// <summary>Gives experience, and the rewards for each new level.</summary>
    public XpOutcome Grant(Player player, XpIncrement[] increments, string variant)
    {
        var gain = increments.Sum(increment => long.Parse(increment.Value, CultureInfo.InvariantCulture));
        var (rewards, bonus) = (new List<LevelReward>(), world.Boxes.BonusOf(player));
        for (player.Experience += gain; player.Experience >= world.Settings.StepOf(player.Level); rewards.Add(Reward(player, variant)))
            player.Experience -= world.Settings.StepOf(player.Level++);
        return new(new(gain, increments), new(player.Level, new(world.Settings.StepOf(player.Level), player.Experience)), [.. rewards])
        {
            // Clients only look for the level that the player has now.
            ChestUpgrades = world.Boxes.BonusOf(player) > bonus ? [new(player.Level, Upgraded: true)] : [],
        };
    }

    LevelReward Reward(Player player, string variant)
    {
        var features =
            world.Settings.FeatureLevels.Where(feature => feature.Value == player.Level).Select(feature => feature.Key).ToArray();
        var tables = world.Settings.Tables.Where(table => table.Level == player.Level && !player.BoughtTables.Contains(table.Id))
            .Select(table => new OpenedTable(table.Id, table.Level, variant)).ToArray();
        var goods = Goods.Of(RewardOf(player.Level));
        foreach (var feature in features) player.Inbox.Add(new("xp:unlock:feature", $"xp:unlock:feature:{feature}", world.Now, []));
        foreach (var table in tables) world.Tables.Announce(player, table.TableId);
        return new(player.Level, features, [.. goods.SelectMany(good => Give(player, good, goods))], tables);
    }

    /// <summary>After the last level that the settings name, every tenth brings the same again.</summary>
    Dictionary<string, long> RewardOf(int level)
    {
        var last = world.Settings.LevelRewards.Keys.DefaultIfEmpty().Max();
        return world.Settings.LevelRewards.GetValueOrDefault(level > last && (level - last) % 10 == 0 ? last : level, []);
    }

    /// <summary>A card back that the player already has is listed with the amount 0, followed by the chips that they get instead.</summary>
    IEnumerable<Goods> Give(Player player, Goods good, Goods[] all)
    {
        if (player.Has(good.Name) == 0 || world.Catalogue.Find(good.Name)!.Type != "cardBack")
        {
            world.Inventory.Grant(player, good);
            return [good];
        }
        return [good with { Amount = 0 }, new("chips", world.Boxes.GrantCard(player, good.Name, all)[0].ChangeAmount)];
    }
}
