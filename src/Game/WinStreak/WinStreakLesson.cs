namespace GinRummy.Game;

/// <summary>Explains win streaks again to players who choose this lesson, using their own streak.</summary>
sealed class WinStreakLessonPopup : PopupScreen<WinStreakLessonView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenPopupAction, ShowWinStreakLessonCommand>()
        .AddCommand<BackButtonAction, ClosePopupCommand>();
}

partial class PopupNames { public const string WinStreakLesson = "Popup_WinStreak_Lesson"; }

/// <summary>The player wants to read about win streaks again.</summary>
sealed record RepeatWinStreakLessonAction : Action;

sealed class OpenWinStreakLessonCommand(IPopupService popups) : ICommand<RepeatWinStreakLessonAction>
{
    public void Execute(AppState state, RepeatWinStreakLessonAction action) => popups.Show(PopupNames.WinStreakLesson);
}

/// <summary>
/// What a streak is; what its steps bring; what is in the bank; and that a loss starts it over. A streak without a bank has a list of its
/// rewards in the third place.
/// </summary>
static class WinStreakLesson
{
    public const int Rewards = 3, End = 4;

    /// <summary>Chooses the words of a step, counted from 1.</summary>
    public static void SetStep(LocalizationService texts, int step) => texts.SetLocaleData(LocaleDataKeys.WinStreakOnboardingStep, step);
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
        var step = 1;
        WinStreakLesson.SetStep(texts, step);
        panel.AddBody("winStreak.lesson");
        var next = panel.AddButton("winStreak.lesson.next");
        next.OnClick(() =>
        {
            if (step == WinStreakLesson.End)
            {
                popup.Close();
                return;
            }
            // The list of rewards lies in front of the last step.
            if (++step == WinStreakLesson.Rewards && !streak.piggyBankWinStreak)
            {
                popups.Show(PopupNames.WinStreakInfo);
                step++;
            }
            WinStreakLesson.SetStep(texts, step);
            if (step == WinStreakLesson.End) next.SetText("lesson.done");
        });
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
