using SkiaSharp;

namespace GinRummy.Game;

/// <summary>Says in a few words what has just happened at the table. The text chooses its words by the reason.</summary>
sealed class FeedbackView
{
    const float Width = 350, Most = 508, Margin = 20;

    readonly Animator animator;
    readonly SceneObject canvas, pill;
    readonly Label label;
    readonly LocalizationService texts;
    SceneObject? explanation;
    bool isSilent = true;

    public FeedbackView(SceneObject canvas, LocalizationService texts)
    {
        (this.canvas, this.texts) = (canvas, texts);
        pill = canvas.Add<Image>("Feedback").Show(Plate).Size(Width, 46).At(0, 188).Object;
        pill.Touchable = false;
        label = pill.AddText("", new(18, 700)).Fill(Margin, 0, Margin, 0);
        label.Fit = new(SingleLine: true, Shrinks: true);
        animator = pill.Attach(new Animator(FeedbackMachine));
        animator.Entered.AddListener(state =>
        {
            isSilent = state.Is("Hidden");
            explanation?.FadeTo(isSilent ? 1 : 0, 0.2f);
        });
    }

    /// <summary>A message stays until it is hidden.</summary>
    public bool IsKept { get; private set; }

    public bool IsExplaining => explanation != null;

    /// <summary>Explains something at length, in the same place. Messages come first, and then the explanation is back.</summary>
    /// <param name="after">Seconds until it appears.</param>
    public void Explain(string text, float after)
    {
        var panel = explanation = canvas.Add<Image>("Explanation").Show(Look.Menu).Size(460, 96).At(0, 196).Object;
        (panel.Touchable, panel.Opacity) = (false, 0);
        panel.AddText(text, Look.OnTab with { LineHeight = 1.25f }).Fill(20, 10, 20, 10).Fit = new(Shrinks: true);
        panel.After(after, () => panel.FadeTo(isSilent ? 1 : 0, 0.2f));
    }

    public void EndExplaining()
    {
        explanation?.Destroy();
        explanation = null;
    }

    /// <summary>Shows a message for a moment, or longer if there is more to read. Completes when it has gone again.</summary>
    public Task Show(string reason)
    {
        Write(reason, isKept: false);
        animator.ResetTrigger("Out");
        return pill.Width > Width ? animator.Play("Long", "Staying") : animator.Play("Both", "Passing");
    }

    /// <summary>Shows a message until it is hidden.</summary>
    /// <param name="atOnce">If not, it appears with a delay, so that it isn't seen if it is hidden again right away.</param>
    public void Keep(string reason, bool atOnce = false)
    {
        Write(reason, isKept: true);
        animator.SetBool("IsLate", !atOnce);
        animator.SetTrigger("In");
    }

    /// <summary>The words of a message. They stay as they are, since it may still be fading when the next one is chosen.</summary>
    public string Say(string reason)
    {
        texts.SetLocaleData(LocaleDataKeys.FeedbackReason, reason);
        return texts.Say("table.feedback");
    }

    void Write(string reason, bool isKept)
    {
        label.Text = Say(reason);
        pill.Width = Math.Clamp(label.PreferredWidth + 2 * Margin, Width, Most);
        (isSilent, IsKept) = (false, isKept);
    }

    public void Hide()
    {
        IsKept = false;
        animator.ResetTrigger("In");
        animator.SetTrigger("Out");
    }

    static readonly Picture Plate = Shapes.Pill(SKColor.Parse("#1D2B49"), Look.Deep, new(255, 255, 255, 50));

    static readonly Machine FeedbackMachine = new Machine()
        .Any("Passing", "Both").Any("Staying", "Long").Any("Shown", "In", "!IsLate").Any("ShownLate", "In", "IsLate").Any("Hidden", "Out")
        .State("Hidden", new Clip(0.18f).Fade(0).Move(0, 10))
        .State("Shown", Appear(0.22f))
        .State("ShownLate", Appear(1.5f, after: 1.28f))
        .State("Passing", Pass(2)).Then("Hidden")
        .State("Staying", Pass(4)).Then("Hidden");

    static Clip Appear(float seconds, float after = 0) =>
        new Clip(seconds).Fade(1).During(after, 0.2f).Move(0, 0).From(0, -14).During(after, 0.22f);

    static Clip Pass(float seconds) => Appear(seconds).Fade(0).During(seconds - 0.2f, 0.2f);
}

partial class LocaleDataKeys { public const string FeedbackReason = "feedbackReason"; }
