using System.Collections.Concurrent;

namespace GinRummy.Game.Tests;

/// <summary>Screens with one button, for tests of the ways between them.</summary>
sealed class PlainViewInterface
{
    static readonly ConcurrentBag<(WeakReference<Stage> Stage, WeakReference Screen)> made = [];

    /// <summary>Screens of a stage that still take memory.</summary>
    public static int Alive(Stage stage)
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
        return made.Count(entry => entry.Stage.TryGetTarget(out var its) && its == stage && entry.Screen.IsAlive);
    }

    public PlainViewInterface(SceneObject canvas)
    {
        canvas.AddButton("").Object.Name = $"{canvas.Scene.Name} button";
        made.Add((new(canvas.Stage), new(this)));
    }
}

sealed class PlainView;
sealed class PlainPresenter;

/// <summary>Fails when its screen opens.</summary>
sealed class BrokenPresenter : IInitializable
{
    public void Initialize() => throw new InvalidOperationException("Broken");
}

sealed class PlainSceneMapping : IMapping
{
    public void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, BackCommand>().AddCommand<SceneRemoveAction, CleanUp>();
}

sealed class CleanUp(IEventStreamDispatcher events) : ICommand<SceneRemoveAction>
{
    public void Execute(AppState state, SceneRemoveAction action) => events.Enqueue(new CleanedUpAction());
}

sealed record CleanedUpAction : Action;

sealed class PlainPopupMapping : IMapping
{
    public void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, PopupBackCommand>();
}

sealed class PlainScene : SceneInstaller<PlainSceneMapping, PlainViewInterface, PlainView, PlainPresenter>;
sealed class BrokenScene : SceneInstaller<PlainSceneMapping, PlainViewInterface, PlainView, BrokenPresenter>;
sealed class PlainPopup : PopupInstaller<PlainPopupMapping, PlainViewInterface, PlainView, PlainPresenter>;
sealed class BrokenPopup : PopupInstaller<PlainPopupMapping, PlainViewInterface, PlainView, BrokenPresenter>;

static class TestScreens
{
    public static void Install(Bindings bindings)
    {
        foreach (var name in new[] { SceneNames.Boot, SceneNames.Home, SceneNames.Shop, SceneNames.Clubs }) bindings.Screen<PlainScene>(name);
        foreach (var name in new[] { "Upper", "Lower" }) bindings.Screen<PlainPopup>(name);
        bindings.Screen<BrokenScene>(SceneNames.Inventory);
        bindings.Screen<BrokenPopup>("Broken");
        MessageInstaller.Install(bindings);
    }

    public static GameStage Start()
    {
        var game = new GameStage(Install);
        game.Assume(state => state with { online = true });
        game.Game.Resolve<ILifeCycleEventSource>().OnBackButtonEvent.AddListener(() => game.Enqueue(new BackButtonAction()));
        return game;
    }
}
