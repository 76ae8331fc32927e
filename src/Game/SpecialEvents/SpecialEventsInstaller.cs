namespace GinRummy.Game;

/// <summary>Towers that are open for some days, and are climbed by winning.</summary>
static class SpecialEventsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<SpecialEventsService>();
        bindings.Single<ShownEvent>();
        bindings.Screen<SpecialEventScene>(SceneNames.SpecialEvent, SceneKind.OpensByName | SceneKind.HasBars);
        bindings.Screen<SpecialEventInfoPopup>(PopupNames.SpecialEventInfo);
        bindings.Screen<SpecialEventIntroductionPopup>(PopupNames.SpecialEventIntroduction);
        bindings.Single<SpecialEventTiles>();
        bindings.Link("goto=special", link => new GotoSpecialEventsDeeplinkAction(link.arguments), LinkScenes.Usual);
        bindings.Map(Map);
        bindings.MapHome(home => home.AddCommand<SpecialEventsChangedAction, UpdateHomeSceneCommand>());
    }

    static void Map(DispatcherConfig app) => app
        .AddCommand<UserDataReadyAction, TakeSpecialEventsCommand>()
        .AddCommand<GameResultAvailableAction, FetchSpecialEventsCommand>()
        .Add<OpenSpecialEventSceneAction, OpenSpecialEventSceneReducer, OpenSpecialEventSceneCommand>()
        .Add<GotoSpecialEventsDeeplinkAction, GoToSpecialEventDeeplinkReducer, GotoSpecialEventsDeeplinkCommand>()
        .AddCommand<ResultFlowSpecialEventCompleteAction, ReturnToSpecialEventCommand>();
}

sealed class TakeSpecialEventsCommand(SpecialEventsService specialEvents) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action) => specialEvents.SetData(action.userData.specialEventsWinStreak);
}

/// <summary>Loads the events after a match that was played for one, because the result shows what it has changed.</summary>
sealed class FetchSpecialEventsCommand(SpecialEventsService specialEvents) : ICommand<GameResultAvailableAction>
{
    public void Execute(AppState state, GameResultAvailableAction action)
    {
        if (state.match.IsTower) Fetch().Forget();
    }

    async Task Fetch()
    {
        try { await specialEvents.UpdateConfig(); }
        catch (ResponseException) { }
    }
}

/// <summary>The player has seen how the match ended.</summary>
sealed record ResultFlowSpecialEventCompleteAction : Action;

sealed class ReturnToSpecialEventCommand(SceneService scenes) : ICommand<ResultFlowSpecialEventCompleteAction>
{
    public void Execute(AppState state, ResultFlowSpecialEventCompleteAction action) =>
        scenes.Open(SceneNames.SpecialEvent, addToHistory: false);
}

/// <summary>A link leads to an event: the one that it names, or one with the mode that it names, or any.</summary>
sealed record GotoSpecialEventsDeeplinkAction(Dictionary<string, string> arguments) : Action;

sealed class GoToSpecialEventDeeplinkReducer(SpecialEventsService specialEvents) : IReducer<GotoSpecialEventsDeeplinkAction>
{
    public AppState Reduce(AppState state, GotoSpecialEventsDeeplinkAction action)
    {
        var (active, wanted) = (specialEvents.GetActiveSpecialEvents().ToList(), action.arguments.GetValueOrDefault("mode"));
        var found = active.Find(one => one.eventName == action.arguments.GetValueOrDefault("event"))
            ?? active.Find(one => one.FindMode(wanted) != null) ?? active.FirstOrDefault();
        if (found != null)
            state.specialEventSceneData = new(found.eventName, (found.FindMode(wanted) ?? found.streakModes.FirstOrDefault())?.modeName);
        return state;
    }
}

/// <summary>If no event is open at the moment, the link leads home, which says when the next one begins.</summary>
sealed class GotoSpecialEventsDeeplinkCommand(SpecialEventsService specialEvents, SceneService scenes, IEventStreamDispatcher events)
    : ICommand<GotoSpecialEventsDeeplinkAction>
{
    public void Execute(AppState state, GotoSpecialEventsDeeplinkAction action)
    {
        var name = state.specialEventSceneData.specialEventParameter;
        if (!string.IsNullOrEmpty(name) && specialEvents.GetSpecialEventState(name) == SpecialEventState.Started)
            events.Enqueue(new OpenSpecialEventSceneAction(name));
        else if (state.currentScene != SceneNames.Home) scenes.Open(SceneNames.Home);
    }
}
