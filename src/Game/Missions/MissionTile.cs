using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A mission: how far the player has come, and its reward. When the mission is finished, the reward can be taken here.</summary>
sealed class MissionTile(
    MissionsView view, MissionService missions, MissionPictures pictures, LocalizationService texts, IPopupService popups,
    IEventStreamDispatcher events)
    : Row<MissionsItem, MissionItem>
{
    public const float Width = 500, Height = 112;

    static readonly Picture Ready = Shapes.Panel(22, SKColor.Parse("#2D4573"), SKColor.Parse("#22365E"), Look.Gold.WithAlpha(170));

    Image face = null!, picture = null!, check = null!;
    Label description = null!, done = null!;
    ProgressBar bar = null!;
    MissionRewards beside = null!, below = null!;
    Button skip = null!, collect = null!;

    public Mission Mission => Item.Mission;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = Height;
        var button = Object.Add<Button>("Mission").Size(Width, Height).WithFeedback().OnClick(CollectOrExplain);
        face = button.Object.Add<Image>("Face").Fill();
        button.Face = face.Object;
        var content = face.Object;
        content.Add<Image>("Light").Show(Look.Light).Size(68, 68).At(Corner.Left, 16);
        picture = content.Add<Image>("Picture").Size(44, 44).At(Corner.Left, 28);
        description = content.AddText("", Look.OnTab, Corner.Left).Fill(100, 14, 168, 52);
        description.Fit = new(Shrinks: true);
        bar = content.AddProgressBar().Size(232, 20).At(Corner.BottomLeft, 100, 22);
        done = content.AddText("", Look.Note, Corner.Left).Size(232, 20).At(Corner.BottomLeft, 100, 22);
        beside = content.Add("Rewards").Size(92, 68).At(Corner.Right, -64).Attach(new MissionRewards(pictures, texts));
        below = content.Add("Waiting rewards").Size(192, 31).At(Corner.BottomLeft, 100, 16)
            .Attach(new MissionRewards(pictures, texts) { Direction = Axis.Horizontal });
        check = content.AddPicture("Check", 36).At(Corner.Right, -36);
        check.Tint = Tone.Go.Light;
        skip = button.Object.AddIconButton("Refresh").Size(44, 44).At(Corner.Right, -12)
            .OnClick(Skip);
        collect = button.Object.AddButton("missions.collect").Size(128, 60).At(Corner.Right, -16)
            .OnClick(() => events.Enqueue(new CollectMissionRewardAction(Mission)));
    }

    void CollectOrExplain()
    {
        if (Mission.IsClaimable)
        {
            events.Enqueue(new CollectMissionRewardAction(Mission));
            return;
        }
        missions.selected = Mission;
        popups.Show(PopupNames.MissionInfo);
    }

    void Skip()
    {
        if (Mission.progress == 0)
        {
            events.Enqueue(new SkipMissionAction(Mission));
            return;
        }
        missions.selected = Mission;
        popups.Show(PopupNames.SwapMission);
    }

    protected override void Show(MissionItem item)
    {
        var (mission, hasQuest) = (Mission, missions.quest?.Ladder != null);
        face.Show(mission.IsClaimable ? Ready : Look.Panel);
        face.Object.Opacity = mission.claimed ? 0.55f : 1;
        picture.Show(pictures.Of(mission));
        description.Text = texts.Describe(mission);
        bar.Hidden(mission.IsFinished).SetProgress(mission.Part).SetLabel(texts.CountProgress(mission.progress, mission.goal));
        beside.Hidden(mission.IsFinished).Show(mission, hasQuest);
        below.Hidden(!mission.IsClaimable).Show(mission, hasQuest);
        Object.Interactable = !mission.claimed;
        done.Hidden(!mission.claimed).Text = texts.Say("missions.collected");
        check.Hidden(!mission.claimed);
        collect.SetText(texts.Say("missions.collect")).Hidden(!mission.IsClaimable).SetBusy(mission.IsClaimable && view.IsBusy(mission));
        skip.Hidden(mission.IsFinished || missions.data!.skipRemaining < 1).SetBusy(!mission.IsFinished && view.IsBusy(mission));
        collect.Interactable = skip.Interactable = !missions.IsDayOver;
    }

    protected override void Leave()
    {
        Object.StopTweens();
        (Object.Opacity, Object.Shift) = (1, default);
    }

    /// <summary>The reward has been taken, and the mission is over.</summary>
    /// <returns>Where its reward flies from.</returns>
    public IPlaced Collect()
    {
        Mission.claimed = true;
        ShowAgain();
        check.Object.Scale = new(0.3f);
        check.ScaleTo(1, 0.3f).Ease(Easing.OutBack);
        return collect;
    }
}

/// <summary>When there will be new missions, and how many the player has finished so far.</summary>
sealed class TimerTile(MissionService missions, LocalizationService texts, IPopupService popups, System.Action ended)
    : Row<MissionsItem, TimerItem>
{
    Countdown countdown = null!;
    Label title = null!, done = null!, next = null!;

    protected override void Created()
    {
        Object.Attach<FixedSize>().Height = 52;
        var shelf = Object.Add("Shelf").Size(MissionTile.Width, 52);
        title = shelf.AddText("", Look.Note, Corner.Left).Size(200, 20).At(Corner.TopLeft, 4);
        countdown = shelf.AddCountdown("missions.countdown").At(Corner.BottomLeft, 0, -2);
        countdown.Finished.AddListener(ended);
        done = shelf.AddText("", Look.OnTab, Corner.Right).Size(220, 22).At(Corner.TopRight, -64, -4);
        next = shelf.AddText("", Look.Note, Corner.Right).Size(220, 20).At(Corner.BottomRight, -64, 3);
        shelf.AddIconButton("Info").Size(48, 48).At(Corner.Right).OnClick(() => popups.Show(PopupNames.MissionsInfo));
    }

    protected override void Show(TimerItem item)
    {
        var (data, finished) = (missions.data, missions.data?.missionsFinishedAmountInfo);
        countdown.Show(missions.IsOutdated ? null : data?.endTsInSec);
        title.Hidden(!missions.IsOutdated && !countdown.Object.Active).SetText(missions.IsOutdated ? "missions.late" : "missions.next");
        texts.SetLocaleData(LocaleDataKeys.MissionsFinished, finished?.missionsFinishedAmount ?? 0);
        texts.SetLocaleData(LocaleDataKeys.MissionsNextGoal,
            finished?.missionsFinishedGoals.Where(goal => goal.rewardGoal > finished.missionsFinishedAmount)
                .MinBy(goal => goal.rewardGoal)?.rewardGoal ?? 0);
        done.Text = $"{texts.LocalizeNumber(finished?.missionsFinishedAmount ?? 0)} {texts.Say("missions.complete.badge.label")}";
        next.Text = texts.Say("missions.complete.badge.next");
    }
}

partial class LocaleDataKeys
{
    public const string MissionsFinished = "missions.complete.count", MissionsNextGoal = "missions.complete.next";
}
