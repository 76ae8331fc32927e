namespace GinRummy.Game;

/// <param name="About">The thing that stays lit; null if the step is about the whole screen.</param>
/// <param name="Answers">Whether the lit thing and all its buttons can be tapped.</param>
sealed record LessonStep(string Text, IPlaced? About = null, bool Answers = false)
{
    /// <summary>Whether a tap anywhere continues, and the words say so. Otherwise only the lit thing does.</summary>
    public bool IsChoice { get; init; } = !Answers;

    /// <summary>Called when the player gets to this step.</summary>
    public System.Action? Begun { get; init; }

    /// <summary>Finds the lit thing when the step begins, in case something has to be scrolled or turned first.</summary>
    public Func<IPlaced?>? Find { get; init; }
}

/// <summary>
/// Explains a screen to players who see it for the first time: everything except one thing goes dark, and a few words say what it is. A tap
/// continues.
/// </summary>
static class Lesson
{
    const int Lift = 400;
    const float Width = 420;

    /// <summary>The seconds in which taps are ignored, since a quick second tap was meant for the previous step.</summary>
    const float Breath = 0.5f;

    public static Task Teach(this SceneObject canvas, params LessonStep[] steps) => canvas.Teach(steps, _ => { });

    /// <summary>Completes when the player has tapped through all steps.</summary>
    /// <param name="begin">Called with the index of each step as it begins.</param>
    public static async Task Teach(this SceneObject canvas, LessonStep[] steps, Action<int> begin)
    {
        var veil = canvas.AddVeil(new(4, 8, 20, 180), "Lesson");
        (veil.Object.Lift, veil.Object.Opacity) = (Lift, 0);
        veil.Object.Attach<BannerPause>();
        foreach (var (i, step) in steps.Index())
        {
            begin(i);
            await Show(canvas, veil, step);
            // This gives the screen time to show what the tap has changed, before the next step points at it.
            if (step.Answers) await canvas.Stage.Delay(0.1f);
        }
        await veil.FadeTo(0, 0.15f);
        veil.Object.Destroy();
    }

    static async Task Show(SceneObject canvas, Shade veil, LessonStep step)
    {
        step.Begun?.Invoke();
        if (step.Find != null) step = step with { About = step.Find() };
        // As long as nothing is lit, the player can look around.
        _ = veil.FadeTo(step.About == null ? 0.5f : 1, 0.2f);
        var (words, tapped) = (AddWords(canvas, step), new TaskCompletionSource());
        var next = canvas.Add<Button>("Go on").OnClick(GoOn);
        next.Object.Attach<WholeWindow>();
        next.Object.Meaning = SceneObject.GoOn;
        next.Object.Lift = step.Answers ? Lift : Lift + 2;
        var breath = canvas.Add<TouchBlocker>("Breath");
        breath.Object.Attach<WholeWindow>();
        breath.Object.Lift = Lift + 2;
        var choice = canvas.AddGoOn().Hidden().OnClick(GoOn);
        choice.Object.Lift = Lift + 4;
        _ = breath.After(Breath, () =>
        {
            breath.Object.Destroy();
            if (!step.IsChoice) return;
            var place = words.WorldBounds;
            choice.Hidden(false).Object.WorldPosition = new(place.Right - 70, place.Bottom + 8);
        });
        if (step.About is { } about)
        {
            about.Object.Lift = Lift + 1;
            if (step.Answers)
                foreach (var button in about.Object.All<Button>()) button.OnClick(End);
        }
        // Players who don't want to tap it can still leave.
        var back = step.IsChoice ? null : canvas.Named("Back");
        back?.Lift = Lift + 1;
        await tapped.Task;
        if (step.About is { } shown) shown.Object.Lift = 0;
        back?.Lift = 0;
        foreach (var it in new[] { words, next.Object, choice.Object }) it.Destroy();

        void GoOn()
        {
            // The lit thing may have gone in the meantime.
            if (step.IsChoice || step.About is not { Object.IsActive: true }) End();
        }

        void End() => tapped.TrySetResult();
    }

    /// <summary>The button that continues what is being explained. A tap anywhere else may do so, too.</summary>
    public static Button AddGoOn(this SceneObject parent)
    {
        var button = parent.AddButton("lesson.next", ButtonKind.Go with { Letters = ButtonKind.Go.Letters with { Size = 20 } }).Size(104, 44);
        button.Object.Meaning = SceneObject.GoOn;
        return button;
    }

    /// <summary>Puts the words above or below the lit thing, wherever there is more room.</summary>
    static SceneObject AddWords(SceneObject canvas, LessonStep step)
    {
        var panel = canvas.Add<Image>("Words").Show(Look.Menu).Size(Width, 100).Object;
        panel.Lift = Lift + 3;
        (panel.Touchable, panel.Opacity) = (false, 0);
        var text = panel.AddText(step.Text).Fill(24, 18, 24, step.IsChoice ? 44 : 18);
        panel.Height = text.Measure(Axis.Vertical).Preferred + (step.IsChoice ? 62 : 36);
        if (step.About?.Object.WorldBounds is { } place)
        {
            var isAbove = place.Center.Y < canvas.Stage.Canvas.Center.Y;
            panel.WorldPosition =
                new(canvas.Stage.Canvas.Center.X, isAbove ? place.Top + panel.Height / 2 + 20 : place.Bottom - panel.Height / 2 - 20);
        }
        panel.FadeTo(1, 0.2f);
        return panel;
    }
}
