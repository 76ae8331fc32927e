namespace GinRummy.Server;

partial record Settings
{
    /// <summary>The steps of every week's quest. See assets/server/missions.json.</summary>
    public required QuestStep[] Quest { get; init; }

    /// <summary>The steps of the short quest that follows it, again and again until the week is over.</summary>
    public required QuestStep[] Encore { get; init; }
}

/// <param name="Points">How many points it takes after the previous step.</param>
/// <param name="Rewards">One or two.</param>
sealed record QuestStep(int Points, Dictionary<string, long> Rewards);

/// <summary>How far a player has come this week, with the points of their missions.</summary>
sealed class Quest
{
    public long EndTs { get; set; }
    public int Points { get; set; }

    /// <summary>How many quests the player has completed this week. The points are those since the last one.</summary>
    public int Completed { get; set; }
}

partial class Player
{
    public Quest Quest { get; set; } = new();
}

/// <param name="Step">Counted from 1.</param>
sealed record StepGoods(int Step, GoodsUpdate[] GoodsUpdates);

partial class World
{
    public WeeklyQuest WeeklyQuest => field ??= new(this);
}

/// <summary>The quest of the week, which players complete with the points from missions.</summary>
sealed class WeeklyQuest(World world)
{
    /// <summary>In days.</summary>
    public const int Week = 7;

    /// <summary>The first midnight of the next week.</summary>
    public long NextMonday
    {
        get
        {
            // 1970 began on a Thursday.
            const int FirstMonday = 4;
            return world.BeginOf(((world.Today - FirstMonday) / Week + 1) * Week + FirstMonday);
        }
    }

    /// <summary>After the last step the next quest begins, with the points that are left over.</summary>
    /// <returns>The rewards of the steps that these points have reached.</returns>
    public StepGoods[] Add(Player player, int points)
    {
        var (quest, steps) = (player.Quest, StepsOf(player.Quest));
        var before = Reached(steps, quest.Points);
        quest.Points += points;
        StepGoods[] goods = [.. Enumerable.Range(before, Reached(steps, quest.Points) - before)
            .Select(step => new StepGoods(step + 1, world.Inventory.Grant(player, Goods.Of(steps[step].Rewards))))];
        var left = quest.Points - TotalOf(steps);
        if (left < 0 || TotalOf(world.Settings.Encore) == 0) return goods;
        (quest.Points, quest.Completed) = (0, quest.Completed + 1);
        return [.. goods, .. Add(player, left)];
    }

    QuestStep[] StepsOf(Quest quest) => quest.Completed == 0 ? world.Settings.Quest : world.Settings.Encore;

    /// <summary>How many steps are completed with this many points.</summary>
    static int Reached(QuestStep[] steps, int points) => steps.Where((_, step) => TotalOf(steps[..(step + 1)]) <= points).Count();

    static int TotalOf(QuestStep[] steps) => steps.Sum(step => step.Points);

    /// <summary>The quest, as the client is told about it.</summary>
    public object Show(Player player)
    {
        var (quest, steps) = (player.Quest, StepsOf(player.Quest));
        var reached = Reached(steps, quest.Points);
        return new
        {
            quest.EndTs,
            Step = reached,
            StepPoints = reached < steps.Length ? quest.Points - TotalOf(steps[..reached]) : 0,
            TotalPoints = quest.Points,
            AllRewardsCollected = reached == steps.Length,
            StepInfoList = steps.Select((step, index) => new
            {
                Step = index + 1,
                Goal = step.Points,
                TotalPoints = TotalOf(steps[..(index + 1)]),
                RewardCollected = index < reached,
                Rewards = Goods.Of(step.Rewards),
            }),
        };
    }
}

partial class Me
{
    public object Quest => new { Status = "AVAILABLE", Info = visit.World.WeeklyQuest.Show(visit.Player) };
}
