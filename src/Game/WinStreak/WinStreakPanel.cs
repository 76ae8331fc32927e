using SkiaSharp;

namespace GinRummy.Game;

/// <summary>The steps of a streak side by side. The step decided by the last match is marked while the player watches.</summary>
sealed class WinStreakPanel : Component
{
    const float Size = 36, Distance = 46, Room = 244;

    static readonly Picture Open = Shapes.Pill(SKColor.Parse("#0B1326"), edge: new(255, 255, 255, 60));

    readonly List<Image> steps = [];
    Label title = null!, note = null!;
    WinStreakDTO streak = new();
    string heading = "";

    /// <summary>The text about the bank, while a part from 0 to 1 of what the last match brought has been counted.</summary>
    Func<float, string> bank = _ => "";

    /// <summary>How many steps aren't open any more: they were taken, or missed just now.</summary>
    int marked;

    /// <summary>The player has seen what the last match means for the streak.</summary>
    public bool IsDecided { get; private set; }

    /// <summary>Which step the last match was about, counted from 0.</summary>
    int Last => streak.lastGameLost ? streak.currentProgress : streak.currentProgress - 1;

    /// <summary>Wins put something into a bank, so there is more to tell.</summary>
    public bool HasBank => streak.piggyBankWinStreak;

    protected override void Created()
    {
        Object.Attach<Image>().Show(Look.Panel);
        Object.Attach<FixedSize>().Height = 74;
        var lines = Object.Add("Texts");
        lines.Attach(new Line { Alignment = Corner.Left, Gap = 2 });
        title = lines.AddText("", Look.OnTab, Corner.Left);
        note = lines.AddText("", Look.Note, Corner.Left);
        title.Fit = note.Fit = new(SingleLine: true, Shrinks: true);
    }

    /// <summary>Shows the streak as it was before the last match.</summary>
    public WinStreakPanel Show(WinStreakDTO config, string heading, string note) => Show(config, heading, heading, _ => note);

    /// <inheritdoc cref="Show(WinStreakDTO, string, string)"/>
    /// <param name="former">The heading until the match's step is marked.</param>
    public WinStreakPanel Show(WinStreakDTO config, string former, string heading, Func<float, string> bank)
    {
        (streak, this.heading, this.bank) = (config, heading, bank);
        marked = Last + 1;
        // The steps of a long streak move together, and then get smaller, so that the texts keep their room.
        var distance = Math.Clamp(Room / config.goal, Size + 2, Distance);
        var length = config.goal * distance;
        title.Object.Parent!.Fill(18, 0, Math.Min(length, Room) + 20, 0);
        var row = Object.Add("Row").Size(Size, Size).At(Corner.Right, -16);
        row.Scale = new(Math.Min(1, Room / length));
        for (var i = 0; i < config.goal; i++)
            steps.Add(row.Add<Image>($"Step {i + 1}").Size(Size, Size).At(Corner.Right, (i + 1 - config.goal) * distance));
        Write(former, bank(0), taken: Last);
        return this;
    }

    /// <summary>Updates the streak after it was saved or given up.</summary>
    /// <param name="end">The text for a complete streak. Its steps stay marked, although the next streak has begun.</param>
    public void Follow(WinStreakDTO now, string heading, string bank, string end)
    {
        note.StopTweens();
        if (streak is { lastGameLost: false } && streak.currentProgress == streak.goal && now.currentProgress < now.goal) note.Text = end;
        else
        {
            (title.Text, note.Text) = (heading, bank);
            // A saved streak gets its missed step back. If it is over, the steps before that one go out as well. Where nobody was asked,
            // the missed step has only just been marked.
            var rest = streak is { lastGameLost: true, safeStreakPurchasable: null } ? 1 : 0;
            // The server's answer may only repeat what the player has decided.
            for (var turn = 0; marked > now.currentProgress; turn++)
            {
                var last = --marked;
                this.After(rest + 0.12f * turn, () => Free(last));
            }
        }
    }

    void Free(int i)
    {
        Write(i, isTaken: false);
        steps[i].Object.Scale = new(0.7f);
        steps[i].ScaleTo(1, 0.25f).Ease(Easing.OutBack);
        this.PlaySound("toggle");
    }

    void Write(string heading, string bank, int taken)
    {
        (title.Text, note.Text) = (heading, bank);
        for (var i = 0; i < steps.Count; i++) Write(i, isTaken: i < taken);
    }

    void Write(int i, bool isTaken)
    {
        var step = steps[i].Show(isTaken ? Look.Filling(Size, Tone.Gold) : Open).Object;
        step.DestroyChildren();
        if (isTaken) step.AddPicture("Check", 20).Tint = Tone.Gold.Ink;
        else if (streak.rewardsAtProgress.FirstOrDefault(reward => reward.streakPosition == i + 1)?.rewards is [var first, ..])
            step.AddPicture(Object.Above<Context>()!.Container!.Resolve<RewardPictures>().IconOf(first.name), 24);
        else step.AddText($"{i + 1}", Look.OnPill).Fill();
    }

    /// <summary>Shows the streak as it is after the last match.</summary>
    public void Settle()
    {
        Mark();
        note.Text = bank(1);
    }

    /// <returns>The step that the match has decided.</returns>
    Image? Mark()
    {
        IsDecided = true;
        title.Text = heading;
        if (steps.ElementAtOrDefault(Last) is not { } step) return null;
        var (sign, tone) = streak.lastGameLost ? ("Close", Tone.Alert) : ("Check", Tone.Gold);
        step.Show(Look.Filling(Size, tone)).Object.DestroyChildren();
        step.Object.AddPicture(sign, 20).Tint = tone.Ink;
        return step;
    }

    /// <summary>Marks the step as reached or missed, and counts what the match has put into the bank.</summary>
    public void Decide()
    {
        Stage.Tweens.Value(0, 1, 0.8f, part => note.Text = bank(part), note).Ease(Easing.OutCubic);
        if (Mark() is not { } step) return;
        step.Object.Scale = new(1.6f);
        step.ScaleTo(1, 0.4f).Ease(Easing.OutBack);
        this.PlaySound(streak.lastGameLost ? "toggle" : "coin");
    }
}
