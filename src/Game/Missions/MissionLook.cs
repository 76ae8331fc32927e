namespace GinRummy.Game;

/// <summary>Finds the pictures of missions and of their rewards.</summary>
sealed class MissionPictures(RewardPictures rewards, StyleService styles)
{
    /// <summary>The picture of the points that fill the weekly quest.</summary>
    public string Points => $"{Style?.iconUrl}|QuestPoint";

    public string Of(Mission mission) => mission.id switch
    {
        "quick" => "GameQuick",
        "target" => "GameClassic",
        "oklahoma" => "GameOklahoma",
        var id => $"Mission_{id}|Missions",
    };

    public string Of(string item) => rewards.Of(item);

    public string IconOf(string item) => rewards.IconOf(item);

    /// <summary>The extra reward for many missions. The server may name a picture for it, which is too large for anything else.</summary>
    public string OfExtra(string item) => rewards.Of(item, Style?.rewards.Find(reward => reward.name == item)?.image);

    /// <summary>The picture of the points beside a quest that is completed.</summary>
    public string PointsReached => $"{Style?.completedIconUrl}|{Points}";

    /// <summary>How a reward of the weekly quest flies to the player.</summary>
    public AnimationStyle? QuestFlightOf(string item) =>
        AnimationStyle.Find(styles.Current.weeklyQuests.Find(style => style.name == "default")?.rewards, item);

    MissionsStyle? Style => styles.Current.missions.Find(style => style.name == "default");
}

static class MissionTexts
{
    public static string Describe(this LocalizationService texts, Mission mission)
    {
        texts.SetLocaleData(LocaleDataKeys.MissionFirst, mission.goal);
        return texts.Say($"missions.description.{mission.id}");
    }

    /// <summary>How much of a goal is done, as written on a bar. Empty if there is no goal.</summary>
    public static string CountProgress(this LocalizationService texts, int progress, int goal)
    {
        if (goal < 1) return "";
        texts.SetLocaleData(LocaleDataKeys.MissionFirst, progress);
        texts.SetLocaleData(LocaleDataKeys.MissionSecond, goal);
        return texts.Say("missions.progress.format");
    }
}

partial class LocaleDataKeys
{
    public const string MissionFirst = "mission.variable.1", MissionSecond = "mission.variable.2";
}

/// <summary>What a mission brings: its reward, and below it the points for the weekly quest.</summary>
sealed class MissionRewards(MissionPictures pictures, LocalizationService texts) : Component
{
    Counter reward = null!, points = null!;

    /// <summary>Side by side, or one below the other.</summary>
    public Axis Direction { get; init; } = Axis.Vertical;

    protected override void Created()
    {
        Object.Attach(new Line { Direction = Direction, Gap = 6, Alignment = Corner.Left });
        reward = Add("Reward");
        points = Add("Points");
        points.Icon.Show(pictures.Points);
    }

    Counter Add(string name)
    {
        var counter = Object.Add<Counter>(name);
        counter.Object.Attach(new FixedSize { Width = 92, Height = 31 });
        counter.Icon.Size(24, 24).At(Corner.Left, 5);
        counter.Number.Write("", Look.OnPill).Fill(32, 0, 8, 0);
        return counter;
    }

    public void Show(Mission mission, bool hasQuest)
    {
        var first = mission.rewards.FirstOrDefault(good => good.amount > 0);
        reward.Hidden(first == null);
        if (first != null)
        {
            reward.Icon.Show(pictures.IconOf(first.name));
            reward.Number.Text = texts.LocalizeNumber(first.amount);
        }
        points.Hidden(!hasQuest);
        points.Number.Text = texts.LocalizeNumber(mission.rewardQuestPoints);
    }
}
