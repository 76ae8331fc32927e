namespace GinRummy.Game.Tests;

public sealed class HomeTests
{
    [Fact]
    public void Features_add_their_own_items_to_the_home_screen()
    {
        using var game = GameStage.WithHome(bindings =>
        {
            bindings.Single<Event>();
            bindings.Single<Boxes>();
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

        Event.EndTs = game.Test.Time.GetUtcNow().ToUnixTimeSeconds() + 10;
        game.Enqueue(new EventBeganAction());
        var tapped = new List<string>();
        game.App.AddListener<TappedAction>((action, _) => tapped.Add(action.what));
        game.Test.Play(0.5).Tap("Grand evening").Tap("Missions").Tap("Button").Tap("Two boxes");
        Assert.Equal(["event", "Missions", "offer", "boxes"], tapped);
        // What was there before stays, once.
        Assert.Equal(["Grand evening", "Two boxes"], game.Test.Find("Grand evening").Parent!.Children.Select(tile => tile.Name));
        // A tap counts even if the finger moves a little.
        var gifts = game.Test.Find("Gifts").WorldBounds.Center;
        game.Test.Drag(gifts, new(gifts.X, gifts.Y - 14)).Play(10).Tap("Grand evening").Tap("Button");
        Assert.Equal(["event", "Missions", "offer", "boxes", "Gifts"], tapped);
    }

    [Fact]
    public void However_many_events_there_are_none_covers_the_table()
    {
        using var game = GameStage.WithHome(bindings =>
        {
            bindings.Single<Events>();
            bindings.Single<Offers>();
        });
        game.Open(SceneNames.Home).Test.Play(1);
        var title = game.Test.Find("Table").Parent!.All<Label>().First().Object;
        Assert.InRange(title.WorldBounds.Top, BottomNavigationView.Height, game.Test.Find("Event 5").WorldBounds.Bottom);
        // What doesn't fit comes into sight.
        game.Test.Drag(new(270, 300), new(270, 800)).Play(2);
        Assert.True(game.Test.Find("Carousel").WorldBounds.Bottom > BottomNavigationView.Height);
    }

    [Fact]
    public void Pressing_back_again_within_three_seconds_closes_the_game_but_not_at_once()
    {
        using var game = GameStage.WithHome(_ => { });
        var hasLeft = false;
        game.App.AddListener<CloseApplicationAction>((_, _) => hasLeft = true);
        game.Open(SceneNames.Home).Test.Play(1);
        Press(0);
        Assert.Equal("home.back", game.Test.Frame().Find("Toast").Find<Label>()!.Text);
        Press(3.1);
        Press(0.3);
        Press(0.5);
        Assert.False(hasLeft);
        Press(2.9);
        Assert.True(hasLeft);

        void Press(double seconds)
        {
            game.Test.Play(seconds);
            if (seconds > 3) Assert.Null(game.Test.Stage.Scenes.Named("Toast"));
            game.Enqueue(new BackButtonAction());
        }
    }

    [Fact]
    public void Presents_from_campaigns_are_counted_once_the_player_has_seen_them()
    {
        using var game = GameStage.WithHome(_ => { });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.Game.Resolve<InventoryService>().Initialize(new(), null);
        game.Enqueue(new InventoryBalanceUpdateAction(CurrencyType.Chips, 0, 8000, null));
        game.Open(SceneNames.Home).Test.Play(1);
        var number = game.Test.Find("ChipsSingle").Get<Counter>()!.Number;
        // The second one comes while the player is looking at the first.
        foreach (var (campaign, balance) in new[] { ("welcome", 7500), ("weekend", 8000) })
        {
            game.Enqueue(new CampaignRewardsReceivedAction([campaign],
                [new() { item = new() { name = CurrencyType.Chips, amount = balance }, changeAmount = 500 }]));
            game.Test.Play(1);
        }
        Assert.Equal(2, game.Test.Stage.Scenes[PopupNames.CampaignReward]!.Canvas.All<Prize>().Count());
        game.Test.Tap("campaign.confirm").Play(0.3);
        Assert.Equal("7,000", number.Text);
        game.Test.Play(3);
        Assert.Equal("8,000", number.Text);
    }

    [Fact]
    public void A_present_from_a_campaign_that_comes_when_the_player_has_just_gone_on_waits_at_home()
    {
        using var game = GameStage.WithHome(bindings => bindings.Screen<PlainScene>("Elsewhere"));
        game.Open(SceneNames.Home).Scenes.Open("Elsewhere");
        game.Enqueue(new CampaignRewardsReceivedAction(["welcome"], []));
        game.Test.Play(2);
        Assert.False(game.Popups.IsAnyVisible);
        game.Scenes.Open(SceneNames.Home);
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.CampaignReward));
    }

    [Theory]
    [InlineData(CurrencyType.Chips, "ChipsSingle", LocaleDataKeys.ShownSoftCurrency)]
    [InlineData(CurrencyType.Gems, "GemsSingle", LocaleDataKeys.ShownHardCurrency)]
    public void What_the_player_gets_is_counted_up(string currency, string counter, string id)
    {
        using var game = GameStage.WithHome(_ => { });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.Game.Resolve<InventoryService>().Initialize(new(), null);
        game.Enqueue(new InventoryBalanceUpdateAction(currency, 0, 1000, null));
        game.Open(SceneNames.Home).Test.Play(1);
        var number = game.Test.Find(counter).Get<Counter>()!.Number;
        Assert.Equal("1,000", number.Text);
        game.Enqueue(new InventoryBalanceUpdateAction(currency, 1000, 1500, null));
        game.Test.Play(0.2);
        Assert.InRange(int.Parse(number.Text.Replace(",", "")), 1001, 1499);
        // A new text can say the same.
        var texts = game.Game.Resolve<LocalizationService>();
        Assert.Equal(number.Text, texts.LocalizeNumber((long)texts.GetLocaleData(id)!));
        game.Test.Play(1);
        Assert.Equal("1,500", number.Text);
        // After a lost connection the server repeats what it doesn't know to have arrived.
        game.Enqueue(new InventoryBalanceUpdateAction(currency, 1000, 1500, null));
        game.Test.Play(0.2);
        Assert.Equal("1,500", number.Text);
        game.Enqueue(new InventoryBalanceUpdateAction(currency, 1500, 400, null));
        game.Test.Frame();
        Assert.Equal("400", number.Text);
        // What still flies towards the counter is counted when it lands.
        game.Test.Stage.Scenes.Find<Context>()!.Container!.Resolve<Earnings>().Hold();
        game.Enqueue(new InventoryBalanceUpdateAction(currency, 400, 900, null));
        game.Test.Play(1);
        Assert.Equal("400", number.Text);
    }

    sealed record TappedAction(string what) : Action;
    sealed record EventBeganAction : Action;

    sealed class Event : IHomeTile
    {
        public HomeTileOrder Place => HomeTileOrder.SpecialEvent;

        public static long EndTs;
        public IEnumerable<HomeItem> Find(AppState state) =>
            EndTs > 0 ? [new("Reward_Gems", "Grand evening", "Double trophies", new TappedAction("event")) { EndTs = EndTs }] : [];
    }

    sealed class Boxes : IHomeTile
    {
        public HomeTileOrder Place => HomeTileOrder.Boxes;
        public IEnumerable<HomeItem> Find(AppState state) => [new("Gift", "Two boxes", "Open them", new TappedAction("boxes"))];
    }

    sealed class Events : IHomeTile
    {
        public HomeTileOrder Place => HomeTileOrder.SpecialEvent;

        public IEnumerable<HomeItem> Find(AppState state) => Enumerable.Range(1, 5)
            .Select(number => new HomeItem("Gift", $"Event {number}", "", new TappedAction("event")) { EndTs = long.MaxValue });
    }

    sealed class Shortcut(string name) : IHomeShortcut
    {
        public string Name => name;
        public HomeItem Find(AppState state) =>
            new("Settings", name, "2 of 3 done", new TappedAction(name)) { Badge = name == "Gifts" ? "2" : "" };
    }

    sealed class Offers : IHomePages
    {
        public HomePagesOrder Place => HomePagesOrder.Offers;

        public IEnumerable<HomePage> Find(AppState state) =>
            [new("GemsSingle", "Starter pack", "500 gems and a card back", "4.99", new TappedAction("offer")) { EndTs = Event.EndTs }];
    }
}
