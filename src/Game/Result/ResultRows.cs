using System.Globalization;

namespace GinRummy.Game;

/// <summary>One thing that the match has brought. Its parts are added up while the player watches.</summary>
sealed class ResultRowView : Component
{
    /// <summary>How high a row is if there are many, and if there are few.</summary>
    public const float LowHeight = 48, UsualHeight = 60;

    const float SecondLine = 18;

    static readonly TextStyle Amount = new(24, 800) { EqualDigits = true };

    Label title = null!, value = null!, note = null!, more = null!;
    ResultRow row = null!;
    int shownParts;
    Tween counting;

    public Image Icon { get; private set; } = null!;

    protected override void Created()
    {
        Object.Attach<Image>().Show(Look.Panel);
        Object.Attach<FixedSize>().Height = UsualHeight;
        Icon = Object.Add<Image>("Icon").Size(36, 36).At(Corner.Left, 16);
        var lines = Object.Add("Texts").Fill(66, 0, 130, 0);
        lines.Attach(new Line { Alignment = Corner.Left, Gap = 1 });
        title = lines.AddText("", Look.OnTab with { LineHeight = 1.1f }, Corner.Left);
        note = lines.AddText("", Look.Note with { LineHeight = 1.1f }, Corner.Left);
        more = lines.AddText("", Look.Note with { LineHeight = 1.1f }, Corner.Left);
        note.Fit = more.Fit = new(SingleLine: true, Shrinks: true);
        value = Object.AddText("", Amount, Corner.Right).Size(120, 34).At(Corner.Right, -18);
        value.Fit = new(SingleLine: true, Shrinks: true);
    }

    public ResultRowView Show(ResultRow content)
    {
        row = content;
        Icon.Show(row.picture);
        title.SetText(row.title);
        shownParts = 1;
        Write(row.parts[0].amount);
        Note(row.parts[0]);
        return this;
    }

    /// <summary>How much higher than other rows it is, since there is more to tell.</summary>
    public float ExtraHeight => row.parts[^1].more == "" ? 0 : SecondLine;

    /// <summary>Adds the next part to the number, and says what it is for. Returns false if there are no more parts.</summary>
    public bool AddPart()
    {
        if (shownParts == row.parts.Length) return false;
        var sum = row.parts.Take(shownParts).Sum(part => part.amount);
        var part = row.parts[shownParts++];
        Note(part);
        counting = Stage.Tweens.CountUp(sum, sum + part.amount, 0.35f, Write, this);
        value.Object.Scale = new(1.2f);
        value.ScaleTo(1, 0.35f);
        this.PlaySound("tick");
        return true;
    }

    public void Settle()
    {
        counting.Cancel();
        shownParts = row.parts.Length;
        Write(row.Sum);
        Note(row.parts[^1]);
    }

    void Write(long number)
    {
        value.Text = number.ToString("+#,0;−#,0;0", CultureInfo.InvariantCulture);
        value.Colour = number > 0 ? Look.Gold : null;
    }

    void Note(ResultPart part)
    {
        note.SetText(part.reason).Hidden(part.reason == "");
        more.SetText(part.more).Hidden(part.more == "");
    }
}

/// <summary>The player's level and the progress to the next one.</summary>
sealed class XpBar : Component
{
    public const float Seconds = 0.7f;

    static readonly TextStyle Number = new(20, 800) { EqualDigits = true };

    Label level = null!, next = null!;
    ProgressBar bar = null!;

    protected override void Created()
    {
        Object.Attach<Image>().Show(Look.Panel);
        Object.Attach<FixedSize>().Height = ResultRowView.UsualHeight;
        var star = Object.Add<Image>("Level").Show(Look.Badge).Size(40, 40).At(Corner.Left, 14);
        star.Show(Look.Filling(40, Tone.Gold));
        level = star.Object.AddText("", Number with { Colour = Look.OnGold }).Fill(3, 0, 3, 0);
        level.Fit = new(SingleLine: true, Shrinks: true, Overflows: true);
        bar = Object.AddProgressBar(Tone.Gold).Size(350, 22).At(Corner.Left, 68).ShowPercentage();
        next = Object.AddText("", Number with { Colour = Look.Quiet }).Size(50, 30).At(Corner.Right, -16);
        next.Fit = new(SingleLine: true, Shrinks: true);
    }

    public void Show(XpAnimationLoop loop)
    {
        ShowLevel(loop.fromLevel);
        bar.SetProgress(loop.fromProgress);
    }

    void ShowLevel(long current) => (level.Text, next.Text) = ($"{current}", $"{current + 1}");

    /// <summary>Fills the bar. When it is full, the player reaches a new level.</summary>
    public void Run(XpAnimationLoop loop)
    {
        Show(loop);
        bar.GlideTo(loop.toProgress, Seconds - 0.1f).Then(() =>
        {
            if (loop.toLevel == loop.fromLevel) return;
            ShowLevel(loop.toLevel);
            var badge = level.Object.Parent!;
            badge.Scale = new(1.5f);
            badge.ScaleTo(1, 0.4f).Ease(Easing.OutBack);
            this.PlaySound("notice");
        });
    }

    public void Settle(XpAnimationLoop last)
    {
        ShowLevel(last.toLevel);
        bar.SetProgress(last.toProgress);
    }
}
