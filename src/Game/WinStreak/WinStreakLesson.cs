namespace GinRummy.Game;

/// <summary>Explains win streaks again to players who choose this lesson, using their own streak.</summary>
sealed class WinStreakLessonPopup : PopupScreen<WinStreakLessonView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowWinStreakLessonCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string WinStreakLesson = "Popup_WinStreak_Lesson"; }

/// <summary>
/// What a streak is, what its steps bring, and that a loss starts it over. Without a bank, a list of all rewards comes before the last step.
/// </summary>
static class WinStreakLesson
{
    /// <summary>The names by which the text chooses its words.</summary>
    public static string[] StepsOf(bool hasBank) => hasBank
        ? ["Onboarding_PiggyBank_1", "Onboarding_PiggyBank_2", "Onboarding_PiggyBank_3"]
        : ["Base Layer.Step 1", "Base Layer.Step 2", "Base Layer.Step 4"];
}

partial class LocaleDataKeys { public const string WinStreakOnboardingStep = "winStreakOnboardingStep"; }

sealed class WinStreakLessonView
{
    readonly SceneObject panel;
    readonly Popup popup;
    readonly IPopupService popups;
    readonly LocalizationService texts;

    public WinStreakLessonView(SceneObject canvas, Popup popup, IPopupService popups, LocalizationService texts)
    {
        (panel, this.popup, this.popups, this.texts) = (canvas.AddDialog(520), popup, popups, texts);
        panel.AddTitle("lesson.winStreak.title");
        panel.AddCloseButton().OnClick(popup.Close);
    }

    public void Show(WinStreakDTO streak, string title, string note)
    {
        panel.Add<WinStreakPanel>("Steps").Show(streak, title, note).Settle();
        var steps = new Queue<string>(WinStreakLesson.StepsOf(streak.piggyBankWinStreak));
        Say();
        panel.AddBody("winStreak.lesson");
        var next = panel.AddButton("winStreak.lesson.next");
        next.OnClick(() =>
        {
            if (steps.Count == 0)
            {
                popup.Close();
                return;
            }
            Say();
            if (steps.Count > 0) return;
            next.SetText("lesson.done");
            if (!streak.piggyBankWinStreak) popups.Show(PopupNames.WinStreakInfo);
        });

        void Say() => texts.SetLocaleData(LocaleDataKeys.WinStreakOnboardingStep, steps.Dequeue());
    }
}

sealed class ShowWinStreakLessonCommand(WinStreakLessonView view, WinStreakService streak, WinStreakTexts words)
    : ICommand<OpenPopupAction>
{
    public void Execute(AppState state, OpenPopupAction action)
    {
        var config = streak.config?.Next() ?? new();
        view.Show(config, words.NameStreak(config), words.DescribeBank(config));
    }
}
