using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A mission's name, the club's progress, and its steps with their rewards, each below the point where the bar reaches it.</summary>
sealed class ClubMissionPanel(LocalizationService texts, ClubMissionPictures pictures) : Component
{
    /// <summary>In parts of the panel, so that a few steps have room to stand where the bar reaches them.</summary>
    const float WidestStep = 0.2f;

    Label name = null!, progress = null!;
    ProgressBar bar = null!;
    SceneObject steps = null!;

    protected override void Created()
    {
        name = Object.AddText("", Look.Heading, Corner.Left).Along(Edge.Top, 28, 14, margin: 20);
        progress = Object.AddText("", Look.Note, Corner.Left).Along(Edge.Top, 20, 44, margin: 20);
        name.Fit = progress.Fit = new(SingleLine: true, Shrinks: true);
        bar = Object.AddProgressBar(Tone.Gold).Along(Edge.Top, 22, 76, margin: 20);
        steps = Object.Add("Steps").Fill(16, 106, 16, 10);
    }

    public void Show(ClubMissionDTO mission)
    {
        texts.Describe(mission);
        name.Text = texts.Say("clubs.mission.panel.missionName");
        progress.Text = texts.Say("clubs.mission.panel.clubProgress");
        var (goal, count) = (Math.Max(1, mission.Goal), mission.tiers.Length);
        bar.SetProgress((float)mission.clubProgress / goal).SetLabel(texts.CountProgress(mission.clubProgress, mission.Goal));
        steps.DestroyChildren();
        // Steps that are close together move apart, so that their rewards don't overlap.
        var (place, width) = (0f, Math.Min(WidestStep, 1f / count));
        foreach (var (i, tier) in mission.tiers.Index())
        {
            place = Math.Min(Math.Max(place, (float)tier.goal / goal - width / 2), 1 - (count - i) * width);
            var step = steps.Add("Step").Fill(2, 0, 2, 0);
            (step.AnchorMin, step.AnchorMax) = (new(place, 0), new(place += width, 1));
            Fill(step, tier, counts: tier == mission.ReachedTier);
        }
    }

    void Fill(SceneObject step, ClubMissionTierConfigDTO tier, bool counts)
    {
        texts.Describe(tier);
        var colour = counts ? Look.Gold : SKColors.White;
        var goal = step.AddText(texts.LocalizeNumber(tier.goal), Look.OnPill with { Colour = colour }).Along(Edge.Top, 20);
        goal.Fit = new(SingleLine: true, Shrinks: true);
        step.Add<Image>("Reward").Size(60, 60).At(Corner.Top, 0, -20).Show(pictures.Of(tier));
        if (counts) step.AddTick(22).At(Corner.Top, 30, -60);
        var style = Look.Note with { Colour = colour, LineHeight = 1.15f };
        var rewards = step.AddText(string.Join(" ", tier.rewards.Select(Describe)), style, Corner.Top);
        rewards.Along(Edge.Bottom, 38).Fit = new(Shrinks: true);
    }

    /// <summary>Large amounts are abbreviated, so that six steps fit side by side.</summary>
    string Describe(Reward reward) =>
        RewardPictures.SignOf(reward.name).Write() + (reward.amount > 1 ? $"\u00A0{texts.LocalizeNumber(reward.amount, 6)}" : "");
}
