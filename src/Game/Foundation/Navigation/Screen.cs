namespace GinRummy.Game;

/// <summary>
/// What a scene or popup consists of. The class that derives from it stands first in the screen's file: it says what the screen does
/// about which action, and which services it has beside its view.
/// </summary>
/// <typeparam name="TView">Puts the widgets on the canvas, a <see cref="SceneObject"/> that its constructor gets.</typeparam>
abstract class Screen<TView> : IScreen where TView : class
{
    /// <summary>The reducers and commands that run while the screen is open.</summary>
    protected virtual void Map(DispatcherConfig config) { }

    protected virtual void Install(Bindings bindings) { }

    private protected abstract bool IsPopup { get; }

    void IScreen.Build(Scene scene, Container game)
    {
        if (!IsPopup) scene.Canvas.Attach<SceneFader>();
        // The widgets are made while the player still sees something else. The rest starts when the screen is shown.
        var services = scene.Canvas.Attach<Context>().Use(game, Bind, waits: !IsPopup).Container!;
        services.Resolve<TView>();
        services.Resolve<IEnumerable<IScreenPart>>();

        void Bind(Bindings bindings)
        {
            bindings.Single<DispatcherConfig>();
            bindings.Instance(scene);
            bindings.Instance(scene.Canvas);
            bindings.Single<TView>();
            Install(bindings);
            if (IsPopup) bindings.Single<Popup>();
            bindings.Single(screen => new LastStep(() => Open(screen)));
        }
    }

    /// <summary>
    /// From here on the screen's table sees the actions, first of all <see cref="SceneReadyAction"/> or <see cref="OpenPopupAction"/>.
    /// </summary>
    void Open(Container services)
    {
        var (dispatcher, config) = (services.Resolve<Dispatcher>(), services.Resolve<DispatcherConfig>());
        foreach (var part in services.Resolve<IEnumerable<IScreenPart>>()) part.Map(config);
        Map(config);
        if (IsPopup) dispatcher.AddPopupConfig(config);
        else dispatcher.SetSceneConfig(config);
    }

    sealed class LastStep(System.Action open) : IInitializable
    {
        public void Initialize() => open();
    }
}

/// <inheritdoc/>
abstract class SceneScreen<TView> : Screen<TView> where TView : class
{
    private protected override bool IsPopup => false;
}

/// <inheritdoc/>
abstract class PopupScreen<TView> : Screen<TView> where TView : class
{
    private protected override bool IsPopup => true;
}

/// <summary>
/// What several screens have, such as a bar: services of its own, widgets above those of the view, and rows in the screen's table.
/// </summary>
interface IScreenPart
{
    void Map(DispatcherConfig config);
}

interface IScreen
{
    void Build(Scene scene, Container game);
}

/// <summary>The names of the scenes. Each feature declares those of its own.</summary>
static partial class SceneNames
{
    /// <summary>Where the game starts.</summary>
    public const string Boot = "Boot_Beta";
}

/// <summary>The names of the popups. Each feature declares those of its own.</summary>
static partial class PopupNames;

/// <summary>What the game has to know of a scene before it opens.</summary>
[Flags]
enum SceneKind
{
    Plain = 0,

    /// <summary>Links and other data may ask for it by name.</summary>
    OpensByName = 1,

    /// <summary>The start of the game is over when this scene is shown.</summary>
    EndsStart = 2,

    /// <summary>Cards are played there, so whatever can wait waits.</summary>
    GamePlay = 4,

    /// <summary>The scene tells the player itself when the network is lost.</summary>
    MindsNetwork = 8,
}

sealed record ScreenEntry(string Name, IScreen Screen, SceneKind Kind);

/// <summary>All scenes and popups of the game by their names.</summary>
sealed class Screens(Stage stage, Container game, IEnumerable<ScreenEntry> entries) : IInitializable
{
    readonly Dictionary<string, SceneKind> kinds = [];

    public void Initialize()
    {
        foreach (var (name, screen, kind) in entries)
        {
            kinds[name] = kind;
            stage.Scenes.Register(name, scene =>
            {
                // Only the card table uses the window's whole width. All other screens are laid out for 540 units.
                if (!kind.HasFlag(SceneKind.GamePlay)) scene.Canvas.At(0, 0).Size(540, 960);
                screen.Build(scene, game);
            });
        }
    }

    public bool Is(string? name, SceneKind kind) => name != null && kinds.GetValueOrDefault(name).HasFlag(kind);
}

static class ScreenBindings
{
    /// <summary>Adds a scene or popup to the game.</summary>
    public static void Screen<TScreen>(this Bindings bindings, string name, SceneKind kind = SceneKind.Plain)
        where TScreen : IScreen, new() =>
        bindings.Instance(new ScreenEntry(name, new TScreen(), kind));

    /// <summary>Hides a button whose scene or popup this version of the game doesn't have.</summary>
    public static T LeadsTo<T>(this T button, string screen) where T : Component => button.Hidden(!button.Stage.Scenes.Knows(screen));
}
