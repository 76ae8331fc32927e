namespace GinRummy.Game;

/// <summary>
/// Whoever has left a match, or was away for too long, doesn't see its result. They are told what that has cost them, or that a booster has
/// saved their trophies, once they are back from the table.
/// </summary>
sealed class TellLostTrophiesCommand(Screens screens, Toasts toasts, LocalizationService texts)
    : ICommand<UpdateCurrentSceneAction>, ICommand<GameResultReadyAction>
{
    public void Execute(AppState state, UpdateCurrentSceneAction action)
    {
        if (screens.Is(state.previousScene, SceneKind.GamePlay)) Tell(state);
    }

    /// <summary>The result may come when the player is no longer at the table.</summary>
    public void Execute(AppState state, GameResultReadyAction action)
    {
        if (!screens.Is(state.currentScene, SceneKind.GamePlay)) Tell(state);
    }

    void Tell(AppState state)
    {
        if (state is not { KnowsOutcome: true, gameOutcomes.trophyOutcome: { } trophies } || state.currentScene == SceneNames.Result
            || trophies is { trophiesDiff: >= 0, trophyProtection: false }) return;
        texts.SetLocaleData(LocaleDataKeys.ResultLostTrophies, -trophies.trophiesDiff);
        toasts.Tell(trophies.trophyProtection ? "result.trophies.saved" : "result.trophies.lost", Toast.LongSeconds);
    }
}

partial class LocaleDataKeys { public const string ResultLostTrophies = "result.lostTrophies"; }
