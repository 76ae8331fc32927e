namespace GinRummy.Game.Tests;

public sealed class BottomBarTests : IDisposable
{
    readonly GameStage game = new(bindings =>
    {
        bindings.Screen<BarScene>(SceneNames.Home);
        bindings.Screen<BarScene>(SceneNames.Shop);
        bindings.Screen<FriendsScene>("Friends");
        bindings.Screen<RankingScene>("Ranking");
        bindings.BottomBarItem("home", SceneNames.Home);
        bindings.BottomBarItem("shop", SceneNames.Shop);
        bindings.BottomBarItem("social", SceneNames.Shop);
        bindings.BottomBarItem("clubs", "Not built yet");
        bindings.BottomBarItem("leagues", SceneNames.Shop, opens: new LeaguesWantedAction());
        SocialInstaller.Install(bindings);
        bindings.Single<InboxService>();
    });

    public void Dispose() => game.Dispose();

    BottomNavigationPresenter Open(params List<string> order)
    {
        game.Assume(state => state with { bottomBarConfig = order });
        game.Open(SceneNames.Home);
        return game.Test.Stage.Scenes.Find<Context>()!.Container!.Resolve<BottomNavigationPresenter>();
    }

    float Light(string item) => game.Test.Find(item).Named("Highlight")!.Opacity;

    [Fact]
    public void The_bar_shows_each_destination_that_exists_once_and_leads_there()
    {
        var bar = Open("home", "shop", "cellar", "clubs", "social", "home");
        game.Test.Play(0.5);
        Assert.Equal(["home", "shop", "social"], game.Test.Find("Items").Children.Select(item => item.Name));
        Assert.Null(bar.GetItemObject("cellar"));
        Assert.Equal((1, 0), (Light("home"), Light("shop")));
        game.Test.Tap("shop").Tap("social").Play(1);
        Assert.Equal(SceneNames.Shop, game.Scenes.currentSceneName);
    }

    [Fact]
    public void Features_of_later_levels_are_in_the_bar_from_the_beginning()
    {
        game.Assume(state => state with { features = [new("leagues", 4), new("social", 3)], currentUserXpData = new(0, 3, 100) });
        Open("home", "leagues", "social");
        Assert.Equal(["home", "leagues", "social"], game.Test.Find("Items").Children.Select(item => item.Name));
    }

    [Theory]
    [InlineData("{}"), InlineData("""{"bottom_bar": {"order": null}}"""), InlineData("""{"bottom_bar": {"order": []}}""")]
    public void A_server_may_leave_the_order_to_the_game(string configuration)
    {
        game.Enqueue(new UserDataReadyAction(new(), Json.Read<VelloranConfiguration>(configuration)!, null));
        game.Open(SceneNames.Home);
        Assert.Equal(["shop", "leagues", "home", "social"], game.Test.Find("Items").Children.Select(item => item.Name));
    }

    [Fact]
    public void Players_who_stay_see_the_news_again_and_can_still_leave()
    {
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        Open("home", "shop", "social");
        Assert.False(game.Test.Find("social").Named("Badge")!.Active);
        game.Assume(state => state with { receivedInvitations = [new(), new()] });
        game.Game.Resolve<InboxService>().SetData([new() { type = NewFriends.Message, attributes = [new("userId", "7")] }]);
        game.Test.Tap("home");
        Assert.Equal("3", game.Test.Find("social").Named("Count")!.Get<Label>()!.Text);
        game.Test.Play(1);
        Assert.Equal((1, 0), (Light("home"), Light("social")));
        game.Test.Tap("shop").Play(1);
        Assert.Equal(SceneNames.Shop, game.Scenes.currentSceneName);
    }

    [Fact]
    public void What_a_page_shows_itself_is_no_news_there()
    {
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        Open("home", "social");
        game.Assume(state => state with { receivedInvitations = [new()] });
        game.Enqueue(new BadgesChangedAction());
        Assert.True(game.Test.Find("social").Named("Badge")!.Active);
        game.Open("Friends").Enqueue(new BadgesChangedAction());
        Assert.False(game.Test.Find("social").Named("Badge")!.Active);
    }

    [Fact]
    public void A_destination_may_decide_for_itself_how_it_opens()
    {
        var wanted = 0;
        game.App.AddListener<LeaguesWantedAction>((_, _) => wanted++);
        Open("home", "leagues");
        game.Test.Tap("leagues").Play(1);
        Assert.Equal((1, SceneNames.Home), (wanted, game.Scenes.currentSceneName));

        // On its own page there is nothing to open.
        game.Open("Ranking").Test.Play(1).Tap("leagues").Play(1);
        Assert.Equal((1, 1), (wanted, Light("leagues")));
    }

    [Fact]
    public void A_lesson_can_leave_the_player_one_way_to_go()
    {
        var bar = Open("home", "shop", "social");
        bar.SetOthersNonInteractable("shop");
        game.Test.Tap("social").Play(1);
        Assert.Equal((SceneNames.Home, 0), (game.Scenes.currentSceneName, Light("social")));
        game.Test.Tap("shop").Play(1);
        Assert.Equal(SceneNames.Shop, game.Scenes.currentSceneName);
    }

    sealed record LeaguesWantedAction : Action;

    sealed class FriendsScene : SceneScreen<PlainView>
    {
        protected override void Install(Bindings bindings) => bindings.AddBottomBar("social", showsOwnNews: false);
    }

    sealed class RankingScene : SceneScreen<PlainView>
    {
        protected override void Install(Bindings bindings) => bindings.AddBottomBar("leagues");
    }

    sealed class BarScene : SceneScreen<PlainView>
    {
        protected override void Install(Bindings bindings) => bindings.AddBottomBar("home");
    }
}
