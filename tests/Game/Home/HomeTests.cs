namespace GinRummy.Game.Tests;

public sealed class HomeTests
{
    [Fact]
    public void Features_bring_their_own_things_home()
    {
        using var game = TopBarTests.Start(bindings =>
        {
            bindings.Single<Event>();
            bindings.Instance<IHomeShortcut>(new Shortcut("Missions"));
            bindings.Instance<IHomeShortcut>(new Shortcut("League"));
            bindings.Instance<IHomeShortcut>(new Shortcut("Gifts"));
            bindings.Instance<IHomeShortcut>(new Shortcut("Unasked"));
            bindings.Single<Offers>();
            bindings.MapHome(home => home.AddCommand<EventBeganAction, UpdateHomeSceneCommand>());
        });
        game.Game.Resolve<StyleService>().SetStyles(new() { home = new() { shortcuts = ["League", "Missions", "Cellar", "Gifts"] } });
        game.Open(SceneNames.Home).Test.Play(1);
        Assert.Equal(["League", "Missions", "Gifts"], game.Test.Find("Line").Children.Select(tile => tile.Name));
        Assert.Null(game.Test.Stage.Scenes.Named("Grand evening"));

        Event.IsOn = true;
        game.Enqueue(new EventBeganAction());
        var tapped = new List<string>();
        game.App.AddListener<TappedAction>((action, _) => tapped.Add(action.what));
        game.Test.Play(0.5).Tap("Grand evening").Tap("Missions").Tap("Button");
        Assert.Equal(["event", "Missions", "offer"], tapped);
    }

    sealed record TappedAction(string what) : Action;
    sealed record EventBeganAction : Action;

    sealed class Event : IHomeTile
    {
        public static bool IsOn;
        public HomeItem? Find(AppState state) => IsOn ? new("Reward_Gems", "Grand evening", "Ends in 2 days", new TappedAction("event")) : null;
    }

    sealed class Shortcut(string name) : IHomeShortcut
    {
        public string Name => name;
        public HomeItem Find(AppState state) => new("Settings", name, "2 of 3 done", new TappedAction(name)) { Badge = name == "Gifts" ? "2" : "" };
    }

    sealed class Offers : IHomePages
    {
        public IEnumerable<HomePage> Find(AppState state) => [new("GemsSingle", "Starter pack", "500 gems and a card back", "4.99", new TappedAction("offer"))];
    }
}
