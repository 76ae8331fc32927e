namespace GinRummy.Game;

/// <summary>The player wants to be shown something about the tables once more: what the list says, or what is different in Oklahoma.</summary>
sealed record RepeatTableLessonAction(OnboardingFlag lesson) : Action;

sealed class RepeatTableLessonCommand(OnboardingService onboarding, TablesService tables, SceneService scenes, IEventStreamDispatcher events)
    : ICommand<RepeatTableLessonAction>
{
    public void Execute(AppState state, RepeatTableLessonAction action)
    {
        onboarding.Repeat(action.lesson);
        // Who is about to play there is told the rules.
        if (action.lesson == OnboardingFlag.Oklahoma && tables.FindFirst(GameVariant.Oklahoma) is { } table) events.Enqueue(new OpenTableAction(table, GameVariant.Oklahoma));
        else scenes.Open(SceneNames.TableSelection);
    }
}
