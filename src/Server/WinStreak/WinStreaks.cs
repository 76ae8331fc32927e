namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/winstreak.json.</summary>
    public required WinStreakSettings WinStreak { get; init; }
}

/// <param name="Rewards">By the number of wins.</param>
/// <param name="Tables">What a win at each table puts into the bank. Wins at other tables don't count.</param>
/// <param name="HasBank">Without one there are only the rewards.</param>
/// <param name="Save">The product that saves a streak after a lost match.</param>
sealed record WinStreakSettings(int Goal, Dictionary<int, Dictionary<string, long>> Rewards,
    Dictionary<string, Dictionary<string, long>> Tables, string Save, bool HasBank = true);

/// <summary>How often a player has won in a row.</summary>
sealed class WinStreak
{
    public int Wins { get; set; }

    /// <summary>The streak is over unless the player saves it before the next match.</summary>
    public bool IsBroken { get; set; }

    /// <summary>A single win isn't a streak that could be saved. It only stays until the player has seen how it ended.</summary>
    public bool IsLost => IsBroken && Wins == 1;

    /// <summary>For how many wins the player has received the rewards.</summary>
    public int Rewarded { get; set; }

    public int Saves { get; set; }
    public Dictionary<string, long> Bank { get; set; } = [];
}

partial class Player
{
    public WinStreak WinStreak { get; set; } = new();
}

partial class GameOutcomes
{
    public WinStreakOutcome? WinStreakOutcome { get; set; }
}

/// <summary>What the match has put into the bank.</summary>
sealed record WinStreakOutcome(Goods[] WonPiggyBankRewards);

partial class World
{
    public WinStreaks WinStreaks => field ??= new(this);
}

/// <summary>Counts wins in a row and rewards them. A player who loses can save their streak.</summary>
sealed class WinStreaks(World world) : Feature
{
    public override void MatchFinished(FinishedMatch match)
    {
        var (player, settings) = (match.Player, world.Settings.WinStreak);
        if (match.Table == null || !settings.Tables.TryGetValue(match.Table.Id, out var gain)) return;
        if (player.WinStreak.IsBroken) End(player);
        // What a complete streak has brought is given now, if the player hasn't collected it.
        if (player.WinStreak.Wins == settings.Goal) Reward(player);
        var streak = player.WinStreak;
        if (!match.IsWon)
        {
            if (streak.Wins > 0) streak.IsBroken = true;
            else End(player);
            return;
        }
        streak.Wins++;
        CountInARow(player);
        if (!settings.HasBank) return;
        foreach (var (item, amount) in gain) streak.Bank[item] = streak.Bank.GetValueOrDefault(item) + amount;
        match.Outcomes.WinStreakOutcome = new(Goods.Of(gain));
    }

    public override bool Use(Player player, Goods good)
    {
        if (good.Name != world.Settings.WinStreak.Save || player.WinStreak is not { IsBroken: true, IsLost: false }) return false;
        player.WinStreak.IsBroken = false;
        player.WinStreak.Saves++;
        CountInARow(player);
        return true;
    }

    /// <summary>
    /// The result says how long the streak is, so the profile can't name fewer wins in a row, even if the player has saved the streak, or has
    /// lost a match in between that doesn't count for it, such as one in a tower.
    /// </summary>
    static void CountInARow(Player player) => player.WinsInARow = Math.Max(player.WinsInARow, player.WinStreak.Wins);

    /// <summary>Ends the streak. Rewards that the player hasn't collected are given now.</summary>
    public void End(Player player)
    {
        Reward(player);
        player.WinStreak = new();
    }

    /// <summary>Gives what the wins have brought so far. At the goal the bank is paid out too, and the next streak begins.</summary>
    public GoodsUpdate[] Reward(Player player)
    {
        var (streak, settings) = (player.WinStreak, world.Settings.WinStreak);
        var isComplete = streak.Wins == settings.Goal;
        var rewards = Goods.Of(
            settings.Rewards.Where(step => step.Key > streak.Rewarded && step.Key <= streak.Wins).SelectMany(step => step.Value)
                .Concat(isComplete ? streak.Bank : []));
        streak.Rewarded = streak.Wins;
        if (isComplete) player.WinStreak = new();
        return world.Inventory.Grant(player, rewards);
    }
}

partial class Me
{
    public object WinStreak
    {
        get
        {
            var (streak, settings) = (visit.Player.WinStreak, Settings.WinStreak);
            return new
            {
                CurrentProgress = streak.Wins,
                settings.Goal,
                LastGameLost = streak.IsBroken,
                LastRewardedTier = streak.Rewarded,
                SafeStreakUsageCount = streak.Saves,
                DisplayFlameIcon = !streak.IsBroken,
                PiggyBankWinStreak = settings.HasBank,
                PiggyBankContent = Goods.Of(streak.Bank),
                RewardsAtProgress = settings.Rewards.Select(step => new { StreakPosition = step.Key, Rewards = Goods.Of(step.Value) }),
                SafeStreakPurchasable =
                    streak.IsLost ? null : Purchasable(Settings.Shop.Products.First(product => product.Id == settings.Save)),
                WinStreakTableRewardsList = settings.Tables.Select(table => new
                {
                    TableId = table.Key,
                    TableRewardList = Goods.Of(table.Value)
                        .Select(reward => new { Reward = reward, DisplayOnTableSelection = settings.HasBank }),
                }),
            };
        }
    }
}

partial class Mutation
{
    [Asked]
    public object ClaimWinStreakReward()
    {
        var goods = visit.World.WinStreaks.Reward(visit.Player);
        return new { Status = goods.Length > 0 ? "granted" : "nothing", GoodsUpdates = goods };
    }

    /// <summary>The player lets a broken streak go, or leaves a match.</summary>
    [Asked]
    public bool ResetWinStreak()
    {
        // Over a bad connection this may come so late that the player is already on their next streak.
        if (visit.Player.WinStreak.IsBroken || visit.World.Friends.StatusOf(visit.Player) == OnlineStatus.Playing)
            visit.World.WinStreaks.End(visit.Player);
        return true;
    }
}
