namespace GinRummy.Game;

/// <summary>
/// What a scene or popup consists of. The derived class comes first in the screen's file: it says how the screen handles which action, and
/// which services it has besides its view.
/// </summary>
/// <typeparam name="TView">The view, which puts the widgets on the canvas, the <see cref="SceneObject"/> passed to its
/// constructor.</typeparam>
abstract class Screen<TView> : IScreen where TView : class
{
    /// <summary>The reducers and commands that run while the screen is open.</summary>
    protected virtual void Map(DispatcherConfig config) { }

    protected virtual void Install(Bindings bindings) { }

    private protected abstract bool IsPopup { get; }

    void IScreen.Build(Scene scene, Container game)
    {
        if (!IsPopup) scene.Canvas.Attach<SceneFader>();
        // The widgets are created while the player is still looking at another screen. Everything else starts when this one is shown.
        var services = scene.Canvas.Attach<Context>().Use(game, Bind, waits: !IsPopup).Container!;
        services.Resolve<TView>();
        services.Resolve<IEnumerable<IScreenPart>>();
        // In front of a popup that has no other place for it, news is shown at the edge, where it covers neither a title nor a button.
        if (IsPopup) scene.Add("News").Attach(new BannerPlace(0));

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
    /// From now on the screen's table receives actions, starting with <see cref="SceneReadyAction"/> or <see cref="OpenPopupAction"/>.
    /// </summary>
    void Open(Container services)
    {
        var (dispatcher, config) = (services.Resolve<Dispatcher>(), services.Resolve<DispatcherConfig>());
        foreach (var part in services.Resolve<IEnumerable<IScreenPart>>()) part.Map(config);
        foreach (var feature in services.Resolve<IEnumerable<ScreenMap>>())
            if (feature.Screen.IsInstanceOfType(this)) feature.Map(config);
        Map(config);
        if (IsPopup)
        {
            MapCross(config, services.Resolve<SceneObject>());
            dispatcher.AddPopupConfig(config);
        }
        else dispatcher.SetSceneConfig(config);
    }

    /// <summary>
    /// Unless the table says otherwise, the back key does what the popup's cross does. But if a message comes up just when the player
    /// presses the key, they haven't read it yet, and meant something else.
    /// </summary>
    static void MapCross(DispatcherConfig config, SceneObject canvas)
    {
        if (config.Knows(new BackButtonAction()) || canvas.Named("Close") is not { } cross) return;
        config.AddCommand<BackButtonAction, ClickCrossCommand>();
        cross.IgnoreTaps(0.4f);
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
/// A part that several screens share, such as a bar. It has its own services, widgets above those of the view, and entries in the screen's
/// table.
/// </summary>
interface IScreenPart
{
    void Map(DispatcherConfig config);
}

interface IScreen
{
    void Build(Scene scene, Container game);
}

/// <summary>What another feature adds to a screen's table.</summary>
sealed record ScreenMap(Type Screen, Action<DispatcherConfig> Map);

/// <summary>The names of the scenes. Each feature declares its own. Settings, texts, links and reports know them by these names, too.</summary>
static partial class SceneNames
{
    /// <summary>Where the game starts.</summary>
    public const string Boot = "Boot_Beta";
}

/// <summary>The names of the popups. Each feature declares its own.</summary>
static partial class PopupNames;

/// <summary>What the game has to know about a scene before opening it.</summary>
[Flags]
enum SceneKind
{
    Plain = 0,

    /// <summary>Links and other data may ask for it by name, since it can be shown without anything that was chosen before.</summary>
    OpensByName = 1,

    /// <summary>The start of the game is over when this scene is shown.</summary>
    EndsStart = 2,

    /// <summary>Cards are played in this scene, so everything that can wait has to.</summary>
    GamePlay = 4,

    /// <summary>The scene itself tells the player when the network is lost.</summary>
    MindsNetwork = 8,

    /// <summary>The scene has the bars at the top and bottom. They stay in sight when the player moves on to another such scene.</summary>
    HasBars = 16,

    /// <summary>Popups that the player didn't ask for wait until this one has been closed, so that they can't cover it.</summary>
    StaysInFront = 32,
}

sealed record ScreenEntry(string Name, IScreen Screen, SceneKind Kind)
{
    /// <summary>The name under which its loading times are reported, if that is another.</summary>
    public string? ReportedAs { get; init; }
}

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
    /// <summary>
    /// Adds a feature's reducers and commands that run while another feature's screen is open. They come before the screen's own, which may
    /// build on what they have done.
    /// </summary>
    public static void Map<TScreen>(this Bindings bindings, Action<DispatcherConfig> map) where TScreen : IScreen =>
        bindings.Instance(new ScreenMap(typeof(TScreen), map));

    /// <summary>Adds a scene or popup to the game.</summary>
    public static void Screen<TScreen>(this Bindings bindings, string name, SceneKind kind = SceneKind.Plain, string? reportedAs = null)
        where TScreen : IScreen, new() =>
        bindings.Instance(new ScreenEntry(name, new TScreen(), kind) { ReportedAs = reportedAs });

    /// <summary>Hides a button whose scene or popup this version of the game doesn't have.</summary>
    public static T LeadsTo<T>(this T button, string screen) where T : Component => button.Hidden(!button.Stage.Scenes.Knows(screen));
}
