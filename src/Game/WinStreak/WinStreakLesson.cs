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

sealed class WinStreakLessonView
{
    readonly SceneObject panel;
    readonly Popup popup;

    public WinStreakLessonView(SceneObject canvas, Popup popup)
    {
        (panel, this.popup) = (canvas.AddDialog(520), popup);
        panel.AddTitle("lesson.winStreak.title");
        panel.AddCloseButton().OnClick(popup.Close);
    }

    public void Show(WinStreakDTO streak, string title, string note)
    {
        panel.Add<WinStreakPanel>("Steps").Show(streak, title, note).Settle();
        panel.AddBody(streak.piggyBankWinStreak ? "winStreak.lesson" : "winStreak.lesson.presents");
        panel.AddButton("lesson.done").OnClick(popup.Close);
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
