using System.Numerics;

namespace GinRummy.Game;

/// <summary>
/// When the start fails, testers don't get to their menu. So the four corners of the loading screen have what they need most, whatever is
/// shown on top.
/// </summary>
sealed class BootDebugOptions : Component
{
    /// <summary>How much of the window's width and height a corner takes up.</summary>
    const float Share = 0.25f;

    public Signal<DebugTriggeredAction> Triggered { get; } = new();

    protected override void OnEnabled() => Stage.Pointer.WentDown.AddListener(Use);
    protected override void OnDisabled() => Stage.Pointer.WentDown.RemoveListener(Use);

    void Use(Vector2 place)
    {
        if (ToolAt((place - new Vector2(Stage.View.Left, Stage.View.Bottom)) / Stage.View.Size) is { } tool) Triggered.Invoke(tool);
    }

    /// <param name="place">From 0 to 1, from the lower left corner.</param>
    static DebugTriggeredAction? ToolAt(Vector2 place) => (Side(place.X), Side(place.Y)) switch
    {
        (-1, 1) => new(DebugAction.ResetData),
        (1, 1) => new(DebugAction.SkipIntroductions),
        (-1, -1) => new(DebugAction.EnableConsole),
        (1, -1) => new(DebugAction.BlockCRM, "true"),
        _ => null,
    };

    static int Side(float way) => way < Share ? -1 : way > 1 - Share ? 1 : 0;
}

sealed class AddBootDebugOptionsCommand(SceneObject canvas, RunTimeConfigService settings, IEventStreamDispatcher events)
    : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        if (settings.CurrentConfig.allowDebug) canvas.Attach<BootDebugOptions>().Triggered.AddListener(events.Enqueue);
    }
}

/// <summary>If the player's document isn't here yet, the introductions are skipped when it comes.</summary>
sealed class SkipIntroductionsLaterReducer : IReducer<DebugTriggeredAction>
{
    public AppState Reduce(AppState state, DebugTriggeredAction action) =>
        state with { skipIntroductions = state.skipIntroductions || action.action == DebugAction.SkipIntroductions };
}
