namespace GinRummy.Game;

/// <summary>All that the game has explained to the player, to be seen once more.</summary>
sealed class LessonsScene : SceneScreen<LessonsView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, BackCommand>();
}

partial class SceneNames
{
    public const string Tutorial = "Tutorial";
}

/// <summary>The player wants to learn.</summary>
sealed record OpenTutorialAction : Action;

sealed class OpenTutorialCommand(SceneService scenes) : ICommand<OpenTutorialAction>
{
    public void Execute(AppState state, OpenTutorialAction action) => scenes.Open(SceneNames.Tutorial);
}

/// <summary>In the order in which players meet them. The keys of their texts have these names, as in "lesson.game.title".</summary>
enum Lessons { game, boosters, tables, oklahoma, winStreak, leagues, clubs }

/// <param name="Seen">Offered when the player has been shown it for the first time; null: always.</param>
sealed record LessonEntry(Lessons Name, string Picture, OnboardingFlag? Seen, Action Begin);

static class LessonBindings
{
    /// <summary>Adds a feature's lesson to the list.</summary>
    public static void Lesson(this Bindings bindings, Lessons name, string picture, OnboardingFlag? seen, Action begin) =>
        bindings.Instance(new LessonEntry(name, picture, seen, begin));
}

sealed class LessonsView
{
    public LessonsView(SceneObject canvas, IEnumerable<LessonEntry> lessons, OnboardingService onboarding, IEventStreamDispatcher events)
    {
        canvas.AddBackdrop(Look.Night);
        canvas.AddHeader("lessons.title").OnClick(() => events.Enqueue(new BackButtonAction()));
        canvas.AddIconButton("Help").At(Corner.TopRight, -16, -12).OnClick(() => events.Enqueue(new RequestHelpAction()));
        var column = canvas.AddScroll(14).Fill(20, 92, 20, 0).Content;
        var isWhole = true;
        foreach (var lesson in lessons.OrderBy(lesson => lesson.Name))
            if (lesson.Seen is { } seen && onboarding.IsDue(seen)) isWhole = false;
            else AddLesson(column, lesson).OnClick(() => events.Enqueue(lesson.Begin));
        if (!isWhole) column.AddPlace(60).AddText("lessons.more", Look.Note).Fill();
    }

    static Button AddLesson(SceneObject column, LessonEntry lesson)
    {
        var row = column.AddPlace(124);
        var button = row.Attach<Button>();
        button.Face = row.AddPanel("Face").Fill();
        button.Face.AddPicture(lesson.Picture, 76, 92).At(Corner.Left, 18);
        button.Face.AddText($"lesson.{lesson.Name}.title", Look.Heading, Corner.Left)
            .Fill(114, 20, 50, 68).Fit = new(SingleLine: true, Shrinks: true);
        button.Face.AddText($"lesson.{lesson.Name}.note", Look.Body with { Colour = Look.Quiet }, Corner.TopLeft)
            .Fill(114, 58, 50, 12).Fit = new(Shrinks: true);
        button.Face.AddArrow();
        return button.WithFeedback();
    }
}
