using GinRummy.Game;
using GinRummy.Game.Tests;

namespace GinRummy.Figures;

/// <summary>An action that changes the state and runs a command in the tables of the application, a popup and a scene.</summary>
static class Actions
{
    public static void Measure()
    {
        Log.SetFilter(".", LogLevel.Warn, LogTarget.Console);
        using var game = new GameStage();
        var (popup, scene) = (Table(), Table());
        game.Dispatcher.SetSceneConfig(scene);
        game.Dispatcher.AddPopupConfig(popup);
        foreach (var table in new[] { game.App, popup, scene }) table.Add<CountAction, CountReducer, CountCommand>();
        var events = game.Game.Resolve<IEventStreamDispatcher>();
        Figure.Print("An action through three tables", () => events.Enqueue(new CountAction()));

        DispatcherConfig Table() => game.Game.Open(bindings => bindings.Single<DispatcherConfig>()).Resolve<DispatcherConfig>();
    }

    sealed record CountAction : Game.Action;

    sealed class CountReducer : IReducer<CountAction>
    {
        public AppState Reduce(AppState state, CountAction action)
        {
            state.rematchWaitTimeout++;
            return state;
        }
    }

    sealed class CountCommand(SceneService scenes, IPopupService popups) : ICommand<CountAction>
    {
        public void Execute(AppState state, CountAction action)
        {
            if (scenes.IsInProgress()) popups.CloseAll();
        }
    }
}
