using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A mission's name, the club's progress, and below it the steps with their rewards, side by side.</summary>
sealed class ClubMissionPanel(LocalizationService texts, ClubMissionPictures pictures) : Component
{
    Label name = null!, progress = null!;
    ProgressBar bar = null!;
    SceneObject steps = null!;

    protected override void Created()
    {
        name = Object.AddText("", Look.Heading, Corner.Left).Along(Edge.Top, 28, 14, margin: 20);
        progress = Object.AddText("", Look.Note, Corner.Left).Along(Edge.Top, 20, 44, margin: 20);
        name.Fit = progress.Fit = new(SingleLine: true, Shrinks: true);
        bar = Object.AddProgressBar(Tone.Gold).Along(Edge.Top, 22, 76, margin: 20);
        steps = Object.Add("Steps").Fill(12, 106, 12, 10);
    }

    public void Show(ClubMissionDTO mission)
    {
        texts.Describe(mission);
        name.Text = texts.Say("clubs.mission.panel.missionName");
        progress.Text = texts.Say("clubs.mission.panel.clubProgress");
        bar.SetProgress((float)mission.clubProgress / Math.Max(1, mission.Goal))
            .SetLabel(texts.CountProgress(mission.clubProgress, mission.Goal));
        steps.DestroyChildren();
        foreach (var (i, tier) in mission.tiers.Index()) AddStep(i, mission.tiers.Length, tier, counts: tier == mission.ReachedTier);
    }

    void AddStep(int index, int count, ClubMissionTierConfigDTO tier, bool counts)
    {
        texts.Describe(tier);
        var step = steps.Add("Step").Fill(4, 0, 4, 0);
        (step.AnchorMin, step.AnchorMax) = (new((float)index / count, 0), new((index + 1f) / count, 1));
        step.Add<Image>("Reward").Size(64, 64).At(Corner.Top).Show(pictures.Of(tier));
        if (counts) step.AddTick(22).At(Corner.Top, 30, -42);
        var colour = counts ? Look.Gold : SKColors.White;
        var goal = step.AddText(texts.LocalizeNumber(tier.goal), Look.OnPill with { Colour = colour }).Along(Edge.Bottom, 20, 34);
        goal.Fit = new(SingleLine: true, Shrinks: true);
        var rewards = step.AddText(string.Join(" ", tier.rewards.Select(Describe)), Look.Note with { Colour = colour }, Corner.Top);
        rewards.Along(Edge.Bottom, 34).Fit = new(Shrinks: true);
    }

    /// <summary>Large amounts are abbreviated, so that six steps fit side by side.</summary>
    string Describe(Reward reward) =>
        RewardPictures.SignOf(reward.name).Write() + (reward.amount > 1 ? $"\u00A0{texts.LocalizeNumber(reward.amount, 6)}" : "");
}
