using SkiaSharp;

namespace GinRummy.Game;

/// <summary>A mission's name, and the club's progress towards its rewards.</summary>
sealed class ClubMissionPanel(LocalizationService texts, StyleService styles) : Component
{
    /// <summary>Room for the last reward's text.</summary>
    const float Margin = 62;

    readonly List<SceneObject> steps = [];
    Label name = null!, progress = null!;
    ProgressBar bar = null!;

    protected override void Created()
    {
        name = Object.AddText("", Look.Heading, Corner.Left).Along(Edge.Top, 28, 14, margin: 20);
        progress = Object.AddText("", Look.Note, Corner.Left).Along(Edge.Top, 20, 44, margin: 20);
        name.Fit = progress.Fit = new(SingleLine: true, Shrinks: true);
        bar = Object.AddProgressBar(Tone.Gold).Along(Edge.Bottom, 20, 74, margin: Margin);
    }

    public void Show(ClubMissionDTO mission)
    {
        texts.Describe(mission);
        name.Text = texts.Say("clubs.mission.panel.missionName");
        progress.Text = texts.Say("clubs.mission.panel.clubProgress");
        var goal = Math.Max(1, mission.Goal);
        bar.SetProgress((float)mission.clubProgress / goal);
        foreach (var step in steps) step.Destroy();
        steps.Clear();
        foreach (var tier in mission.tiers) AddStep(tier, (float)tier.goal / goal, counts: tier == mission.ReachedTier);
    }

    void AddStep(ClubMissionTierConfigDTO tier, float place, bool counts)
    {
        texts.Describe(tier);
        var step = Object.Add("Step").Size(104, 146);
        (step.AnchorMin, step.AnchorMax, step.Pivot) = (new(place, 0), new(place, 0), new(0.5f, 0));
        // The steps are spread along the bar, which is narrower than the panel.
        step.Position = new(Margin * (1 - 2 * place), 10);
        var picture = step.Add<Image>("Reward").Size(54, 54).At(Corner.Top, 0, 0);
        picture.Show(styles.PictureOf(tier));
        picture.Grey = counts ? 0 : 0.35f;
        var colour = counts ? Look.Gold : SKColors.White;
        step.AddText(texts.LocalizeNumber(tier.goal), Look.OnPill with { Colour = colour }).Along(Edge.Bottom, 20, 36);
        // Chips and gems stand above the things that come with them.
        var rewards = tier.rewards.ToLookup(reward => reward.name is CurrencyType.Chips or CurrencyType.Gems);
        AddRewards(rewards[true], 18);
        AddRewards(rewards[false], 0);
        if (counts) step.AddTick(22).At(Corner.Top, 26, -36);
        steps.Add(step);

        void AddRewards(IEnumerable<Reward> rewards, float above) =>
            step.AddText(string.Join(" ", rewards.Select(texts.DescribeShort)), Look.Note with { Colour = colour })
                .Along(Edge.Bottom, 18, above).Fit = new(SingleLine: true, Shrinks: true);
    }
}
