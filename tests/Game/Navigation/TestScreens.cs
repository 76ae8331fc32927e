using System.Collections.Concurrent;

namespace GinRummy.Game.Tests;

/// <summary>Screens with one button, for tests of the navigation between them.</summary>
sealed class PlainScene : SceneScreen<PlainView>
{
    protected override void Map(DispatcherConfig config) => config
        .AddCommand<BackButtonAction, BackCommand>()
        .AddCommand<SceneRemoveAction, CleanUp>();
}

sealed class PlainPopup : PopupScreen<PlainView>
{
    protected override void Map(DispatcherConfig config) => config.AddCommand<BackButtonAction, PopupBackCommand>();
}

sealed class PlainView
{
    static readonly ConcurrentBag<(WeakReference<Stage> Stage, WeakReference Screen)> Made = [];

    /// <summary>The number of a stage's screens that are still in memory.</summary>
    public static int Alive(Stage stage)
    {
        GC.Collect();
        GC.WaitForPendingFinalizers();
        GC.Collect();
        return Made.Count(entry => entry.Stage.TryGetTarget(out var its) && its == stage && entry.Screen.IsAlive);
    }

    public PlainView(SceneObject canvas)
    {
        canvas.AddButton("").Object.Name = $"{canvas.Scene.Name} button";
        Made.Add((new(canvas.Stage), new(this)));
    }
}

sealed class CleanUp(IEventStreamDispatcher events) : ICommand<SceneRemoveAction>
{
    public void Execute(AppState state, SceneRemoveAction action) => events.Enqueue(new CleanedUpAction());
}

sealed record CleanedUpAction : Action;

/// <summary>Fails when its screen opens.</summary>
sealed class Broken : IInitializable
{
    public void Initialize() => throw new InvalidOperationException("Broken");
}

sealed class BrokenScene : SceneScreen<PlainView>
{
    protected override void Install(Bindings bindings) => bindings.Single<Broken>();
}

sealed class BrokenPopup : PopupScreen<PlainView>
{
    protected override void Install(Bindings bindings) => bindings.Single<Broken>();
}

static class TestScreens
{
    public const string Clubs = "Clubs";

    public static void Install(Bindings bindings)
    {
        foreach (var name in new[] { SceneNames.Boot, SceneNames.Shop, Clubs }) bindings.Screen<PlainScene>(name);
        bindings.Screen<PlainScene>(SceneNames.Home, SceneKind.EndsStart | SceneKind.OpensByName);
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
