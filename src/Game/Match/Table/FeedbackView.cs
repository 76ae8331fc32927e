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
            IsSilent = state.Is("Hidden");
            explanation?.FadeTo(IsSilent ? 1 : 0, 0.2f);
        });
    }

    /// <summary>There is no message to be read.</summary>
    public bool IsSilent { get; private set; } = true;

    public bool IsExplaining => explanation != null;

    /// <summary>Explains something at length, in the same place. Messages come first, and then the explanation is back.</summary>
    /// <param name="after">Seconds until it appears.</param>
    public void Explain(string text, float after)
    {
        var panel = explanation = canvas.Add<Image>("Explanation").Show(Look.Menu).Size(460, 96).At(0, 196).Object;
        (panel.Touchable, panel.Opacity) = (false, 0);
        panel.AddText(text, Look.OnTab with { LineHeight = 1.25f }).Fill(20, 10, 20, 10).Fit = new(Shrinks: true);
        panel.After(after, () => panel.FadeTo(IsSilent ? 1 : 0, 0.2f));
    }

    public void EndExplaining()
    {
        explanation?.Destroy();
        explanation = null;
    }

    /// <summary>Shows a message for a moment, or longer if there is more to read. Completes when it has gone again.</summary>
    public Task Show(string reason)
    {
        Write(reason);
        animator.ResetTrigger("Out");
        return pill.Width > Width ? animator.Play("Long", "Staying") : animator.Play("Both", "Passing");
    }

    /// <summary>Shows a message until it is hidden.</summary>
    public void Keep(string reason)
    {
        Write(reason);
        animator.SetTrigger("In");
    }

    /// <summary>The words of a message. They stay as they are, since it may still be fading when the next one is chosen.</summary>
    public string Say(string reason)
    {
        texts.SetLocaleData(LocaleDataKeys.FeedbackReason, reason);
        return texts.Say("table.feedback");
    }

    void Write(string reason)
    {
        label.Text = Say(reason);
        pill.Width = Math.Clamp(label.PreferredWidth + 2 * Margin, Width, Most);
        IsSilent = false;
    }

    public void Hide()
    {
        animator.ResetTrigger("In");
        animator.SetTrigger("Out");
    }

    static readonly Picture Plate = Shapes.Pill(SKColor.Parse("#1D2B49"), Look.Deep, new(255, 255, 255, 50));

    static readonly Machine FeedbackMachine = new Machine()
        .Any("Passing", "Both").Any("Staying", "Long").Any("Shown", "In").Any("Hidden", "Out")
        .State("Hidden", new Clip(0.18f).Fade(0).Move(0, 10))
        // The message appears with a delay, so that it isn't seen if it is hidden again right away.
        .State("Shown", new Clip(1.5f).Fade(1).During(1.3f, 0.2f).Move(0, 0).From(0, -14).During(1.28f, 0.22f))
        .State("Passing", Pass(2)).Then("Hidden")
        .State("Staying", Pass(4)).Then("Hidden");

    static Clip Pass(float seconds) => new Clip(seconds)
        .Fade(1).During(0, 0.2f).Move(0, 0).From(0, -14).During(0, 0.22f)
        .Fade(0).During(seconds - 0.2f, 0.2f);
}

partial class LocaleDataKeys { public const string FeedbackReason = "feedbackReason"; }
