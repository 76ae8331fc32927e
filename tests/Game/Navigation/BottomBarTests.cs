namespace GinRummy.Game.Tests;

public sealed class BottomBarTests : IDisposable
{
    readonly GameStage game = new(bindings =>
    {
        bindings.Screen<BarScene>(SceneNames.Home);
        bindings.Screen<BarScene>(SceneNames.Shop);
        SocialInstaller.Install(bindings);
    });

    public void Dispose() => game.Dispose();

    BottomNavigationPresenter Open(params List<string>? order)
    {
        game.Assume(state => state with { bottomBarConfig = order });
        game.Open(SceneNames.Home);
        return game.Test.Stage.Scenes.Find<Context>()!.Container!.Resolve<BottomNavigationPresenter>();
    }

    float Light(string item) => game.Test.Find(item).Named("Highlight")!.Opacity;

    [Fact]
    public void The_bar_shows_each_known_destination_once_and_leads_there()
    {
        var bar = Open("home", "shop", "cellar", "social", "home");
        game.Test.Play(0.5);
        Assert.Equal(["home", "shop", "social"], game.Test.Find("Items").Children.Select(item => item.Name));
        Assert.Null(bar.GetItemObject("cellar"));
        Assert.Equal((1, 0), (Light("home"), Light("shop")));
        game.Test.Tap("shop").Tap("social").Play(1);
        Assert.Equal(SceneNames.Shop, game.Scenes.currentSceneName);
    }

    [Fact]
    public void Without_an_order_the_bar_is_empty()
    {
        Open(null);
        Assert.Empty(game.Test.Find("Items").Children);
    }

    [Fact]
    public void Who_stays_sees_the_news_again_and_can_still_leave()
    {
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        Open("home", "shop", "social");
        Assert.False(game.Test.Find("social").Named("Badge")!.Active);
        game.Assume(state => state with { receivedInvitations = [new(), new()] });
        game.Test.Tap("home");
        Assert.Equal("2", game.Test.Find("social").Named("Count")!.Get<Label>()!.Text);
        // There is no such scene here.
        game.Test.Tap("social").Play(1);
        Assert.Equal((1, 0), (Light("home"), Light("social")));
        game.Test.Tap("shop").Play(1);
        Assert.Equal(SceneNames.Shop, game.Scenes.currentSceneName);
    }

    sealed class BarWidgets
    {
        public BarWidgets(SceneObject canvas) => canvas.AddBottomBar();
    }

    sealed class BarMapping : IMapping
    {
        public void Map(DispatcherConfig config) => BottomBarMapping.BindMappings(config);
    }

    sealed class BarScene : SceneInstaller<BarMapping, BarWidgets, PlainView, PlainPresenter>
    {
        protected override void Install(Bindings bindings) => BottomBarInstaller.Install(bindings, "home");
    }
}
