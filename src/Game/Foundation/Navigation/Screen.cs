using System.Reflection;

namespace GinRummy.Game;

/// <summary>Fills a screen's table: which reducers and commands run for which action while the screen is open.</summary>
interface IMapping
{
    void Map(DispatcherConfig config);
}

/// <summary>A scene or a popup by its name on the stage.</summary>
interface IScreen
{
    void Build(Scene scene, Container game);
}

/// <summary>
/// What every screen consists of. The derived installer names the screen's own classes, and adds bindings where the screen has more.
/// </summary>
/// <typeparam name="TMapping">Says which commands run while the screen is open.</typeparam>
/// <typeparam name="TViewInterface">Adds the widgets to the canvas that its constructor gets, and holds those that the view speaks to.</typeparam>
/// <typeparam name="TView">Shows things on the widgets, and has a signal for each thing that the player can do.</typeparam>
/// <typeparam name="TPresenter">Turns the signals into actions, and offers the commands what they need of the view.</typeparam>
abstract class ScreenInstaller<TMapping, TViewInterface, TView, TPresenter> : IScreen
    where TMapping : class, IMapping
    where TViewInterface : class
    where TView : class
    where TPresenter : class
{
    protected virtual void Install(Bindings bindings) { }

    private protected abstract void Open(Bindings bindings);
    private protected abstract bool IsPopup { get; }

    public void Build(Scene scene, Container game)
    {
        var widgets = (TViewInterface)Activator.CreateInstance(typeof(TViewInterface), BindingFlags.DoNotWrapExceptions, null, [scene.Canvas], null)!;
        if (!IsPopup) scene.Canvas.Attach<SceneFader>();
        scene.Canvas.Attach<Context>().Use(game, Bind, waits: !IsPopup);

        void Bind(Bindings bindings)
        {
            bindings.Single<DispatcherConfig>();
            bindings.Instance(scene);
            bindings.Instance(widgets);
            bindings.Single<TView>();
            bindings.Single<TPresenter>();
            bindings.Single<TMapping>();
            Install(bindings);
            Open(bindings);
        }
    }
}

/// <inheritdoc/>
abstract class SceneInstaller<TMapping, TViewInterface, TView, TPresenter> : ScreenInstaller<TMapping, TViewInterface, TView, TPresenter>
    where TMapping : class, IMapping
    where TViewInterface : class
    where TView : class
    where TPresenter : class
{
    private protected override bool IsPopup => false;
    private protected override void Open(Bindings bindings) => bindings.Single<OpenScene>();
}

/// <inheritdoc/>
abstract class PopupInstaller<TMapping, TViewInterface, TView, TPresenter> : ScreenInstaller<TMapping, TViewInterface, TView, TPresenter>
    where TMapping : class, IMapping
    where TViewInterface : class
    where TView : class
    where TPresenter : class
{
    private protected override bool IsPopup => true;
    private protected override void Open(Bindings bindings) => bindings.Single<OpenPopup>();
}

/// <summary>The last step of opening a scene: from here on its table sees the actions, first of all <see cref="SceneReadyAction"/>.</summary>
sealed class OpenScene(IMapping mapping, DispatcherConfig config, Dispatcher dispatcher) : IInitializable
{
    public void Initialize()
    {
        mapping.Map(config);
        dispatcher.SetSceneConfig(config);
    }
}

/// <summary>The last step of opening a popup; its table hears <see cref="OpenPopupAction"/> first.</summary>
sealed class OpenPopup(IMapping mapping, DispatcherConfig config, Dispatcher dispatcher) : IInitializable
{
    public void Initialize()
    {
        mapping.Map(config);
        dispatcher.AddPopupConfig(config);
    }
}

/// <summary>Tells the stage what each screen's name stands for.</summary>
sealed class Screens(Stage stage, Container game, IEnumerable<ScreenEntry> entries) : IInitializable
{
    public void Initialize()
    {
        foreach (var (name, screen) in entries) stage.Scenes.Register(name, scene => screen.Build(scene, game));
    }
}

sealed record ScreenEntry(string Name, IScreen Screen);

static class ScreenBindings
{
    /// <summary>Adds a scene or popup to the game.</summary>
    public static void Screen<TInstaller>(this Bindings bindings, string name) where TInstaller : IScreen, new() =>
        bindings.Instance(new ScreenEntry(name, new TInstaller()));
}
