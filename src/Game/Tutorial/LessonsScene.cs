namespace GinRummy.Game;

/// <summary>The list of everything that the game has explained to the player, so that they can see it again.</summary>
sealed class LessonsScene : SceneScreen<LessonsView>
{
    protected override void Install(Bindings bindings) => bindings.AddTopBar(leadsBack: true);

    protected override void Map(DispatcherConfig config) => config
        .AddCommand<OpenLessonAction, OpenLessonCommand>()
        .AddCommand<BackButtonAction, BackCommand>();
}

partial class SceneNames
{
    public const string Tutorial = "Tutorial";
}

/// <summary>The player wants to see the list of lessons.</summary>
sealed record OpenTutorialAction : Action;

sealed class OpenTutorialCommand(SceneService scenes) : ICommand<OpenTutorialAction>
{
    public void Execute(AppState state, OpenTutorialAction action) => scenes.Open(SceneNames.Tutorial);
}

/// <summary>The player wants to see a lesson that is a popup.</summary>
sealed record OpenLessonAction(string popup) : Action;

sealed class OpenLessonCommand(IPopupService popups) : ICommand<OpenLessonAction>
{
    public void Execute(AppState state, OpenLessonAction action) => popups.Show(action.popup);
}

/// <summary>In the order in which players come across them. The names are part of the texts' keys, as in "lesson.game.title".</summary>
enum Lessons { game, boosters, tables, oklahoma, leagues }

/// <param name="Seen">The lesson is offered once the player has seen this introduction; null if it is always offered.</param>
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
        var head = canvas.Add("Title").Along(Edge.Top, 56, TopMenuBarView.Height + 12, margin: 20);
        head.AddText("lessons.title", Look.Title, Corner.Left).Fill(4, 0, 64, 0);
        head.AddIconButton("Help").At(Corner.Right).OnClick(() => events.Enqueue(new RequestHelpAction()));
        var column = canvas.AddScroll(14).Fill(20, TopMenuBarView.Height + 76, 20, 0).Content;
        var isWhole = true;
        foreach (var lesson in lessons.OrderBy(lesson => lesson.Name))
            if (lesson.Seen is { } seen && onboarding.IsDue(seen)) isWhole = false;
            else AddLesson(column, lesson).OnClick(() => events.Enqueue(lesson.Begin));
        if (!isWhole) column.AddPlace(60).AddText("lessons.more", Look.Note).Fill();
    }

    static Button AddLesson(SceneObject column, LessonEntry lesson)
    {
        var row = column.AddPlace(112);
        var button = row.Attach<Button>();
        button.Face = row.AddPanel("Face").Fill();
        button.Face.AddPicture(lesson.Picture, 76, 86).At(Corner.Left, 18);
        var words = button.Face.Add("Words").Fill(114, 8, 50, 8);
        words.Attach(new Line { Alignment = Corner.Left, Gap = 4 });
        words.AddText($"lesson.{lesson.Name}.title", Look.Heading, Corner.Left).Fit = new(SingleLine: true, Shrinks: true);
        words.AddText($"lesson.{lesson.Name}.note", Look.Body with { Colour = Look.Quiet }, Corner.Left).Fit = new(Shrinks: true);
        button.Face.AddArrow();
        return button.WithFeedback();
    }
}
