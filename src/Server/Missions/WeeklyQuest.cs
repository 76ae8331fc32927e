namespace GinRummy.Server;

partial record Settings
{
    /// <summary>The steps of every week's quest. See assets/server/missions.json.</summary>
    public required QuestStep[] Quest { get; init; }
}

/// <param name="Points">How many points it takes after the previous step.</param>
/// <param name="Rewards">One or two.</param>
sealed record QuestStep(int Points, Dictionary<string, long> Rewards);

/// <summary>How far a player has come this week, with the points of their missions.</summary>
sealed class Quest
{
    public long EndTs { get; set; }
    public int Points { get; set; }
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

    readonly QuestStep[] steps = world.Settings.Quest;

    /// <summary>The first midnight of the next week.</summary>
    public long NextMonday
    {
        get
        {
            // 1970 began on a Thursday.
            const int FirstMonday = 4;
            return ((world.Today - FirstMonday) / Week + 1) * Week * World.Day + FirstMonday * World.Day;
        }
    }

    /// <returns>The rewards of the steps that these points have reached.</returns>
    public StepGoods[] Add(Player player, int points)
    {
        var before = Reached(player.Quest.Points);
        player.Quest.Points += points;
        return [.. Enumerable.Range(before, Reached(player.Quest.Points) - before)
            .Select(step => new StepGoods(step + 1, world.Inventory.Grant(player, Goods.Of(steps[step].Rewards))))];
    }

    /// <summary>How many steps are completed with this many points.</summary>
    int Reached(int points) => steps.Select((_, step) => TotalOf(step + 1)).Count(total => total <= points);

    /// <summary>The points that the first steps take together.</summary>
    int TotalOf(int count) => steps.Take(count).Sum(step => step.Points);

    /// <summary>The quest, as the client is told about it.</summary>
    public object Show(Player player)
    {
        var (quest, reached) = (player.Quest, Reached(player.Quest.Points));
        return new
        {
            quest.EndTs,
            Step = reached,
            StepPoints = reached < steps.Length ? quest.Points - TotalOf(reached) : 0,
            TotalPoints = quest.Points,
            AllRewardsCollected = reached == steps.Length,
            StepInfoList = steps.Select((step, index) => new
            {
                Step = index + 1,
                Goal = step.Points,
                TotalPoints = TotalOf(index + 1),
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
