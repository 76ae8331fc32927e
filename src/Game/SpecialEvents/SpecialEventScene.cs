namespace GinRummy.Game;

/// <summary>
/// The tower of an event: the player pays to enter, plays for one floor after another, and takes the rewards there.
/// </summary>
sealed class SpecialEventScene : SceneScreen<SpecialEventSceneView>
{
    protected override void Map(DispatcherConfig config) => config
        .Add<SceneReadyAction, SpecialEventSceneReadyReducer, SpecialEventSceneReadyCommand>()
        .AddCommand<BackButtonAction, BackCommand>()
        .AddCommand<SpecialEventStateInvalidAction, SpecialEventErrorGotoHomeCommand>()
        .AddCommand<SpecialEventNeededUpdateFailedAction, TellSpecialEventErrorCommand>()
        .AddCommand<SpecialEventErrorConfirmedAction, ReloadOnDataErrorCommand>()
        .AddCommand<SpecialEventEndedAction, TellSpecialEventErrorCommand>()
        .Add<SpecialEventModeSelectedAction, SpecialEventModeSelectedReducer, SpecialEventModeSelectedCommand>()
        .AddCommand<SpecialEventSwipeLeftAction, SpecialEventSwipeCommand>()
        .AddCommand<SpecialEventSwipeRightAction, SpecialEventSwipeCommand>()
        .AddCommand<ShowSpecialEventInfoButtonAction, HandleSpecialEventInfoButtonCommand>()
        .AddCommand<SpecialEventFocusButtonAction, FocusActiveFloorCommand>()
        .AddCommand<InventoryItemBalanceChangedAction, ShowTicketCommand>()
        .AddCommand<SpecialEventsChangedAction, ShowChangedEventsCommand>()
        .AddCommand<SpecialEventAnswerLateAction, ShowChangedEventsCommand>()
        .AddCommand<SpecialEventJoinButtonAction, SpecialEventJoinCommand>()
        .AddCommand<SpecialEventJoinSuccessAction, ShowJoinSuccessCommand>()
        .AddCommand<SpecialEventJoinFailedAction, TellSpecialEventErrorCommand>()
        .Add<SpecialEventPlayButtonAction, SpecialEventPlayReducer, SpecialEventPlayCommand>()
        .AddCommand<SpecialEventRewardClaimedAction, ShowSpecialEventRewardCommand>()
        .AddCommand<SpecialEventRewardClaimFailedAction, TellSpecialEventErrorCommand>()
        .Add<SpecialEventRejoinButtonAction, SpecialEventRejoinButtonReducer, SpecialEventRejoinCommand>()
        .AddCommand<SpecialEventDenySaveSuccessAction, ShowDenySaveCommand>()
        .AddCommand<SpecialEventDenySaveFailedAction, TellSpecialEventErrorCommand>()
        .AddCommand<SpecialEventSaveButtonAction, SaveSpecialEventCommand>()
        .AddCommand<SpecialEventSaveAttemptSuccessAction, ShowSpecialEventSaveCommand>()
        .AddCommand<SpecialEventSaveAttemptFailedAction, TellSpecialEventErrorCommand>();

    protected override void Install(Bindings bindings)
    {
        bindings.AddTopBar(leadsBack: true);
        bindings.AddBottomBar();
        bindings.Single(screen => Earnings.In(screen.Resolve<TopMenuBarView>(), screen.Resolve<BottomNavigationPresenter>()));
        bindings.Single<SpecialEventRequest>();
        bindings.Single<SpecialEventPurchase>();
        bindings.Single<SpecialEventClaimRewardProcess>();
        bindings.Single<NewItem>();
        bindings.Single<SpecialEventShow>();
    }
}

partial class SceneNames { public const string SpecialEvent = "SpecialEvent"; }

/// <summary>The player wants to see an event.</summary>
/// <param name="eventMode">Null: the one that they saw last, or the first.</param>
sealed record OpenSpecialEventSceneAction(string eventName, string? eventMode = null) : Action;

/// <summary>There is no such event now.</summary>
sealed record SpecialEventStateInvalidAction : Action;

/// <summary>The event couldn't be loaded.</summary>
sealed record SpecialEventNeededUpdateFailedAction(string error) : Action;

/// <summary>The player has read what went wrong in the tower, which is then loaded again.</summary>
sealed record SpecialEventErrorConfirmedAction : Action, IMayGoUnheard;

/// <summary>The player looks at another tower of the event.</summary>
sealed record SpecialEventModeSelectedAction(string mode) : Action;

sealed record SpecialEventSwipeLeftAction : Action;
sealed record SpecialEventSwipeRightAction : Action;
sealed record ShowSpecialEventInfoButtonAction : Action;

/// <summary>The player wants to see where they are.</summary>
sealed record SpecialEventFocusButtonAction : Action;

/// <param name="specialEventParameter">The event that is shown.</param>
/// <param name="modeParameter">Its mode.</param>
record struct SpecialEventSceneData(string? specialEventParameter, string? modeParameter);

partial struct AppState { public SpecialEventSceneData specialEventSceneData; }

sealed class OpenSpecialEventSceneReducer : IReducer<OpenSpecialEventSceneAction>
{
    public AppState Reduce(AppState state, OpenSpecialEventSceneAction action)
    {
        state.specialEventSceneData.specialEventParameter = action.eventName;
        if (!string.IsNullOrEmpty(action.eventMode)) state.specialEventSceneData.modeParameter = action.eventMode;
        return state;
    }
}

sealed class OpenSpecialEventSceneCommand(SpecialEventsService specialEvents, SceneService scenes, ITrackingService tracking)
    : ICommand<OpenSpecialEventSceneAction>
{
    public void Execute(AppState state, OpenSpecialEventSceneAction action)
    {
        if (specialEvents.GetSpecialEventState(action.eventName) != SpecialEventState.Started) return;
        tracking.Track("Open_Special_Event", 1, null);
        // A link may lead from one tower to another.
        if (state.currentScene == SceneNames.SpecialEvent) scenes.ReloadCurrentScene();
        else scenes.Open(SceneNames.SpecialEvent);
    }
}

/// <summary>The event on the screen, as the server last described it.</summary>
sealed class ShownEvent(Dispatcher dispatcher, SpecialEventsService specialEvents)
{
    SpecialEventSceneData Data => dispatcher.AppState.specialEventSceneData;

    public SpecialEventData? Event => specialEvents.GetSpecialEvent(Data.specialEventParameter);
    public SpecialEventState State => specialEvents.GetSpecialEventState(Data.specialEventParameter);

    /// <summary>The mode that is shown: the first one if none was chosen.</summary>
    public SpecialEventMode? Mode => Event?.FindMode(Data.modeParameter) ?? Event?.streakModes.FirstOrDefault();
}

sealed class SpecialEventSceneReadyReducer(SpecialEventsService specialEvents) : IReducer<SceneReadyAction>
{
    public AppState Reduce(AppState state, SceneReadyAction action)
    {
        if (specialEvents.GetSpecialEvent(state.specialEventSceneData.specialEventParameter) is { } shown)
            state.specialEventSceneData.modeParameter =
                (shown.FindMode(state.specialEventSceneData.modeParameter) ?? shown.streakModes.FirstOrDefault())?.modeName;
        return state;
    }
}

/// <summary>
/// Loads the tower's pictures, and the event as well, since a match may have ended without this game
/// noticing. Then the player sees what has happened.
/// </summary>
sealed class SpecialEventSceneReadyCommand(
    SpecialEventSceneView view, ShownEvent shown, SpecialEventsService specialEvents, LocalizationService texts, SpecialEventShow show,
    Stage stage, DispatcherConfig scene) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action) => Enter().Forget();

    async Task Enter()
    {
        view.Block();
        try
        {
            await specialEvents.UpdateConfig().WaitAsync(AnswerTimeout.Length, stage.Time);
            if (view.IsLeft) return;
            if (shown is not { Event: { } one, Mode: not null, State: SpecialEventState.Started or SpecialEventState.Ended })
            {
                scene.Enqueue(new SpecialEventStateInvalidAction());
                return;
            }
            texts.Describe(one, shown.State);
            view.SetData(one, shown.State);
            specialEvents.HasFailed = false;
        }
        catch (Exception error)
        {
            if (view.IsLeft) return;
            Log.Error($"The event can't be shown: {error.Message}");
            scene.Enqueue(new SpecialEventNeededUpdateFailedAction(error.Message));
            return;
        }
        show.Enter();
    }
}

/// <summary>Leads home from an event that doesn't exist.</summary>
sealed class SpecialEventErrorGotoHomeCommand(SceneService scenes) : ICommand<SpecialEventStateInvalidAction>
{
    public void Execute(AppState state, SpecialEventStateInvalidAction action) =>
        scenes.Open(SceneNames.Home, addToHistory: false);
}

/// <summary>Says what went wrong. If the event fails to load twice in a row, the player is led home.</summary>
sealed class TellSpecialEventErrorCommand(
    SpecialEventsService specialEvents, LocalizationService texts, DispatcherConfig scene, IEventStreamDispatcher events) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (action is SpecialEventNeededUpdateFailedAction && specialEvents.HasFailed)
        {
            specialEvents.HasFailed = false;
            scene.Enqueue(new SpecialEventStateInvalidAction());
            return;
        }
        if (action is SpecialEventEndedAction { specialEvent: var ended })
            texts.Describe(ended, specialEvents.GetSpecialEventState(ended.eventName));
        specialEvents.HasFailed |= action is SpecialEventNeededUpdateFailedAction;
        specialEvents.ClaimsLater |= action is SpecialEventRewardClaimFailedAction;
        events.Enqueue(new ShowGenericErrorAction(action switch
        {
            SpecialEventEndedAction => AppError.SpecialEventEndedInScene,
            SpecialEventJoinFailedAction => AppError.SpecialEventJoinFailed,
            SpecialEventSaveAttemptFailedAction or SpecialEventDenySaveFailedAction => AppError.SpecialEventSaveFailed,
            SpecialEventRewardClaimFailedAction => AppError.SpecialEventRewardFailed,
            _ => AppError.SpecialEventDataLoadingFailed,
        }));
    }
}

sealed class ReloadOnDataErrorCommand(SceneService scenes) : ICommand<SpecialEventErrorConfirmedAction>
{
    public void Execute(AppState state, SpecialEventErrorConfirmedAction action) => scenes.ReloadCurrentScene();
}

sealed class SpecialEventModeSelectedReducer : IReducer<SpecialEventModeSelectedAction>
{
    public AppState Reduce(AppState state, SpecialEventModeSelectedAction action)
    {
        state.specialEventSceneData.modeParameter = action.mode;
        return state;
    }
}

sealed class SpecialEventModeSelectedCommand(SpecialEventShow show) : ICommand<SpecialEventModeSelectedAction>
{
    public void Execute(AppState state, SpecialEventModeSelectedAction action) => show.SelectMode();
}

/// <summary>Swipes through the event's towers.</summary>
sealed class SpecialEventSwipeCommand(SpecialEventSceneView view, ShownEvent shown, SceneObject canvas, IEventStreamDispatcher events)
    : ICommand<SpecialEventSwipeLeftAction>, ICommand<SpecialEventSwipeRightAction>
{
    public void Execute(AppState state, SpecialEventSwipeLeftAction action) => Turn(1);
    public void Execute(AppState state, SpecialEventSwipeRightAction action) => Turn(-1);

    void Turn(int by)
    {
        if (view.IsBlocked || shown is not { Event.streakModes: var modes, Mode: { } mode }
            || modes.ElementAtOrDefault(modes.IndexOf(mode) + by) is not { } next) return;
        canvas.PlaySound("swipe");
        events.Enqueue(new SpecialEventModeSelectedAction(next.modeName));
    }
}

sealed class FocusActiveFloorCommand(SpecialEventShow show) : ICommand<SpecialEventFocusButtonAction>
{
    public void Execute(AppState state, SpecialEventFocusButtonAction action) => show.FindPlayer();
}

/// <summary>Shows the last known state of the tower when events have changed, or when an answer takes too long to wait for.</summary>
sealed class ShowChangedEventsCommand(SpecialEventShow show) : ICommand<SpecialEventsChangedAction>, ICommand<SpecialEventAnswerLateAction>
{
    public void Execute(AppState state, SpecialEventsChangedAction action) => show.ShowOffer();
    public void Execute(AppState state, SpecialEventAnswerLateAction action) => show.Rest();
}

/// <summary>Getting or losing a ticket changes what it costs to enter.</summary>
sealed class ShowTicketCommand(SpecialEventShow show, ShownEvent shown) : ICommand<InventoryItemBalanceChangedAction>
{
    public void Execute(AppState state, InventoryItemBalanceChangedAction action)
    {
        if (shown.Mode?.freeEntryFeeTicketNames.Contains(action.item.name) == true) show.ShowOffer();
    }
}

sealed class HandleSpecialEventInfoButtonCommand(IPopupService popups, ITrackingService tracking)
    : ICommand<ShowSpecialEventInfoButtonAction>
{
    public void Execute(AppState state, ShowSpecialEventInfoButtonAction action)
    {
        tracking.Track("Open_Info", 1, new() { ["feature"] = "special_event" });
        popups.Show(PopupNames.SpecialEventInfo);
    }
}
