using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The weekly quest: its steps with what they bring, and how far it is to the next.</summary>
sealed class QuestTile(MissionPictures pictures, LocalizationService texts) : Row<MissionsItem, QuestItem>
{
    const float Height = 242, WholeWay = 0.8f, LeastOfStep = 0.2f;

    Label title = null!, step = null!, complete = null!;
    Countdown countdown = null!;
    ProgressBar bar = null!;
    Image star = null!;
    ListView<QuestStep> ladder = null!;

    WeeklyQuestInfo Quest => Item.Quest;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = Height;
        var panel = Object.Add<Image>("Quest").Show(Look.Offer).Size(MissionTile.Width, Height).Object;
        title = panel.AddText("missions.weeklyQuest.header", Look.Heading, Corner.Left).Size(240, 28).At(Corner.TopLeft, 22, -16);
        countdown = panel.AddCountdown("missions.weeklyQuest.countdown").At(Corner.TopRight, -16, -14);
        countdown.Finished.AddListener(End);
        ladder = panel.AddList<QuestStep>(_ => new QuestStepTile(pictures, texts), QuestStepTile.Width, gap: 0)
            .Along(Edge.Top, QuestStepTile.Height, 53, margin: 16);
        ladder.Direction = Axis.Horizontal;
        star = panel.AddPicture(pictures.Points, 44).At(Corner.BottomLeft, 18, 14);
        bar = panel.AddProgressBar(Tone.Gold).Along(Edge.Bottom, 24, 24, margin: 72);
        step = panel.AddText("", Look.OnTab, Corner.Right).Size(52, 24).At(Corner.BottomRight, -18, 24);
        complete = panel.AddText("missions.weeklyQuest.complete", Look.Body).Along(Edge.Bottom, 28, 22, margin: 72);
        complete.Fit = new(SingleLine: true, Shrinks: true);
    }

    protected override void Show(QuestItem item)
    {
        var (quest, current) = (Quest, Quest.Current);
        ladder.SetItems(quest.stepInfoList.Select(
            (step, index) => new QuestStep(step, index == quest.step, IsLast: index == quest.stepInfoList.Count - 1, quest.totalPoints)));
        // A short ladder stands in the middle.
        ladder.Before = Math.Max(0, (ladder.Object.Width - ladder.Items.Count * QuestStepTile.Width) / 2);
        ladder.JumpTo(quest.step, 0.5f, 0.5f);
        star.Show(quest.allRewardsCollected ? pictures.PointsReached : pictures.Points);
        bar.Hidden(quest.allRewardsCollected);
        complete.Hidden(!quest.allRewardsCollected).SetText("missions.weeklyQuest.complete");
        Fill(current.step, quest.stepPoints, current.goal);
        countdown.Show(quest.endTs);
    }

    /// <summary>The time of this quest is up. There is nothing more to fill.</summary>
    void End()
    {
        if (Quest.allRewardsCollected) return;
        bar.Hidden();
        complete.Hidden(false).SetText("missions.weeklyQuest.over");
    }

    void Fill(int number, float points, int goal)
    {
        step.Text = $"{number}/{ladder.Items.Count}";
        texts.SetLocaleData((LocaleDataKeys.QuestPoints, (long)MathF.Round(points)), (LocaleDataKeys.QuestGoal, goal));
        bar.SetProgress(goal > 0 ? points / goal : 1).SetLabel(goal > 0 ? texts.Say("missions.weeklyQuest.progress.format") : "");
    }

    /// <summary>The points fly in, and the bar fills all the way to the new state.</summary>
    public async Task Climb(IPlaced from, List<QuestProgress> way)
    {
        var item = Item;
        bar.Hidden(false);
        await from.Fly(star, pictures.Points, 6, "glint");
        var seconds = MathF.Max(WholeWay / way.Count, LeastOfStep);
        foreach (var part in way)
        {
            await Stage.Tweens.Value(part.from, part.to, seconds, points => FillUnlessDone(part, points), bar).Ease(Easing.Linear);
            if (Item != item || IsDestroyed) return;
            if (part.to < part.goal) continue;
            this.PlaySound("reward");
            ladder.JumpTo(part.step - 1, 0.5f, 0.5f);
            (ladder.RowOf(part.step - 1) as QuestStepTile)?.Reach();
        }

        // Players in a hurry see the new state before the bar has reached it.
        void FillUnlessDone(QuestProgress part, float points)
        {
            if (Item == item) Fill(part.step, points, part.goal);
        }
    }
}

/// <summary>A step as its tile shows it.</summary>
sealed record QuestStep(WeeklyQuestStepInfo Info, bool IsCurrent, bool IsLast, int TotalPoints)
{
    public bool IsDone => TotalPoints >= Info.totalPoints;
}

/// <summary>A step of the weekly quest: what it brings, and a line to the next one.</summary>
sealed class QuestStepTile(MissionPictures pictures, LocalizationService texts) : Row<QuestStep>
{
    public const float Width = 93.6f, Height = 136;

    static readonly Picture
        Ahead = Shapes.Panel(18, SKColor.Parse("#241A55"), edge: new(255, 255, 255, 40)),
        Here = Shapes.Panel(18, SKColor.Parse("#5B46A6"), SKColor.Parse("#443087"), Look.Gold),
        Road = Shapes.Pill(new(255, 255, 255, 60)),
        Gone = Shapes.Pill(Tone.Gold.Light);

    Image line = null!, face = null!, first = null!, second = null!, check = null!, final = null!;
    Label amount = null!;

    protected override void Created()
    {
        this.Size(Width, Height);
        line = Object.Add<Image>("Line").Size(Width - 74, 6).At(Corner.TopRight, (Width - 74) / 2, -61);
        face = Object.Add<Image>("Face").Size(74, 74).At(Corner.Top, 0, -27);
        first = face.Object.Add<Image>("First");
        second = face.Object.Add<Image>("Second").Size(38, 38).At(14, -12);
        check = face.Object.AddTick().At(Corner.TopRight, 6, 4);
        amount = Object.AddText("", Look.OnPill).Along(Edge.Bottom, 20, 8, margin: 2);
        amount.Fit = new(SingleLine: true, Shrinks: true);
        final = Object.Add<Image>("Final").Show(Gone).Size(Width, 22).At(Corner.Top, 0, -3);
        final.Object.AddText("missions.weeklyQuest.final", Tone.Gold.Letters(Look.OnRibbon)).Fill(6, 0, 6, 0).Fit =
            new(SingleLine: true, Shrinks: true);
    }

    protected override void Show(QuestStep step)
    {
        var rewards = step.Info.rewards;
        line.Hidden(step.IsLast).Show(step.IsDone ? Gone : Road);
        face.Show(step.IsCurrent ? Here : Ahead);
        first.Hidden(rewards.Count == 0);
        second.Hidden(rewards.Count < 2);
        if (rewards.Count > 0) first.Show(pictures.IconOf(rewards[0].name));
        if (rewards.Count > 1) second.Show(pictures.IconOf(rewards[1].name));
        _ = rewards.Count > 1 ? first.Size(44, 44).At(-12, 10) : first.Size(52, 52).At(0, 0);
        amount.Text = string.Join(" + ", rewards.Select(Count).Where(count => count != ""));
        final.Hidden(!step.IsLast);
        face.Object.Opacity = step.IsDone ? 0.6f : 1;
        check.Hidden(!step.IsDone);
    }

    string Count(Reward reward)
    {
        texts.SetLocaleData((LocaleDataKeys.QuestReward, reward.name), (LocaleDataKeys.QuestRewardAmount, reward.amount));
        return texts.Say("missions.weeklyQuest.reward.foregroundLabel");
    }

    public void Reach()
    {
        check.Hidden(false).Object.Scale = new(0.3f);
        check.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
        line.Show(Gone);
    }
}

partial class LocaleDataKeys
{
    public const string
        QuestPoints = "mission.weeklyQuest.variable.1", QuestGoal = "mission.weeklyQuest.variable.2",
        QuestReward = "missions.weeklyQuest.reward.item.name", QuestRewardAmount = "missions.weeklyQuest.reward.item.amount";
}
