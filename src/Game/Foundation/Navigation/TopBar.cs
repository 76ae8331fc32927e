namespace GinRummy.Game;

/// <summary>
/// Something on the bar at the top of most screens, such as the button for the settings. Each feature binds its own with
/// <see cref="Bindings.Transient{T}()"/>, since every bar has a new one.
/// </summary>
interface ITopBarItem
{
    /// <summary>Adds the item to the bar of a screen, and its reaction to taps to the screen's table.</summary>
    void Join(TopMenuBarView bar, DispatcherConfig screen);

    /// <summary>Updates what the item shows.</summary>
    void Update() { }
}

static class TopBarBindings
{
    /// <summary>Adds the bar to a screen. News is shown below it, unless the view has a <see cref="BannerPlace"/> of its own.</summary>
    /// <param name="leadsBack">The player opens the screen from another one, and has a button there to go back.</param>
    public static void AddTopBar(this Bindings bindings, bool leadsBack = false)
    {
        bindings.Instance(new TopBarOptions(leadsBack));
        bindings.Single<TopMenuBarView>();
    }
}

sealed record TopBarOptions(bool LeadsBack);

sealed class TopMenuBarView : IScreenPart
{
    public const float Height = 76;

    readonly ITopBarItem[] items;
    readonly Button backButton;

    public TopMenuBarView(
        SceneObject canvas, IEnumerable<ITopBarItem> items, TopBarOptions options, DispatcherConfig screen, IEventStreamDispatcher events)
    {
        var whole = canvas.Add("Top bar").Fill();
        canvas.Get<SceneFader>()?.Bars.Add(whole);
        whole.AddBar(Edge.Top, Height);
        whole.Attach(new BannerPlace(Height));
        Place = whole.Add("Items").Along(Edge.Top, Height);
        Start = Place.Add("Start").Size(58, 58).At(Corner.Left, 14);
        backButton = Place.AddIconButton("Back").At(Corner.Left, 14).Hidden().OnClick(() => events.Enqueue(new BackButtonAction()));
        this.items = [.. items];
        foreach (var item in this.items) item.Join(this, screen);
        // The next screen has the same buttons in the same places.
        foreach (var button in Place.All<Button>()) button.Object.Meaning = button.Object.Path;
        if (options.LeadsBack) ShowBackButton();
    }

    public SceneObject Place { get; }

    /// <summary>The left end of the bar. Items here are hidden when the back button is shown.</summary>
    public SceneObject Start { get; }

    /// <summary>The counters that show how much the player has, by the item's name. Things that the player wins fly to them.</summary>
    public Dictionary<string, Counter> Counters { get; } = [];

    public void Map(DispatcherConfig config) => config.AddCommand<SceneReadyAction, SetupTopMenuBarCommand>();

    public void Setup()
    {
        // A double tap on a button that opens a screen must not leave it again.
        Place.IgnoreTaps(0.2f);
        foreach (var item in items) item.Update();
    }

    /// <summary>For screens that the player only sometimes opens from another one.</summary>
    public void ShowBackButton()
    {
        backButton.Hidden(false);
        Start.Active = false;
    }
}

sealed class SetupTopMenuBarCommand(TopMenuBarView bar) : ICommand<SceneReadyAction>
{
    public void Execute(AppState state, SceneReadyAction action) => bar.Setup();
}
