namespace GinRummy.Game;

/// <summary>
/// The player wants to repeat a lesson about the tables: how to read the list, the rules of Oklahoma, or what to know before a match.
/// </summary>
sealed record RepeatTableLessonAction(OnboardingFlag lesson) : Action;

sealed class RepeatTableLessonCommand(OnboardingService onboarding, TablesService tables, SceneService scenes,
    IEventStreamDispatcher events)
    : ICommand<RepeatTableLessonAction>
{
    public void Execute(AppState state, RepeatTableLessonAction action)
    {
        onboarding.Repeat(action.lesson);
        // The lesson is part of starting a match of its variant.
        var variant = action.lesson == OnboardingFlag.Oklahoma ? GameVariant.Oklahoma : GameVariant.Classic;
        if (action.lesson != OnboardingFlag.TableStakes && tables.FindFirst(variant) is { } table)
            events.Enqueue(new OpenTableAction(table, variant));
        else scenes.Open(SceneNames.TableSelection);
    }
}
