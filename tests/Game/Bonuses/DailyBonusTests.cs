namespace GinRummy.Game.Tests;

public sealed class DailyBonusTests : IDisposable
{
    const string Grant = "grantConsecutiveActivityBonus",
        Granted =
            """{"data": {"grantConsecutiveActivityBonus": {"status": "granted", "shopGoodUpdates": [{"changeAmount": 300, "item": {"name": "chips"}}]}}}""";

    readonly FakeBackend backend = new();
    readonly GameStage game;

    public DailyBonusTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            AudioInstaller.Install(bindings);
            ErrorInstaller.Install(bindings);
            BoostersInstaller.Install(bindings);
            BonusesInstaller.Install(bindings);
            AdvertisingInstaller.Install(bindings);
            bindings.Single<OnboardingService>();
            bindings.Instance<IGraphQlService>(backend);
            bindings.Screen<PlainScene>(SceneNames.Boot);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.Assume(state => state with { online = true });
        game.Game.Resolve<InventoryService>().Initialize(new(), null);
    }

    public void Dispose() => game.Dispose();

    void Open(string granted, params long[] cards) =>
        Open([new() { featureName = "DEFAULT", name = "chips", total = long.Parse(granted) }], cards);

    void Open(List<ConsecutiveActivityBonusFeatureBookingResultDTO> featureRewards, params long[] cards)
    {
        var day = new ConsecutiveActivityBonusInfoDTO
        {
            bonusDay = 3, isCurrentBonusDay = true,
            randomRewardList = [.. cards.Select(amount => new ConsecutiveActivityBonusRewardInfoDTO { reward = new("chips", amount) })]
        };
        game.Game.Resolve<ConsecutiveActivityBonusService>().SetData(new()
        {
            status = "collectable",
            bonusDayCount = 3,
            bonusDayInformation = [day],
            featureRewards = featureRewards,
        });
        game.Open(SceneNames.Boot).Open(SceneNames.DailyBonus).Test.Play(3);
    }

    SceneObject Card(int place) => game.Test.Find("Cards").Children[place];

    void ConfirmError()
    {
        game.Test.Stage.Scenes[PopupNames.ErrorMessage]!.Canvas.All<Button>().Last(button => button.Object.IsActive).Click();
        game.Test.Play(2);
    }

    IEnumerable<string> Texts =>
        game.Test.Stage.Scenes[SceneNames.DailyBonus]!.Canvas.All<Label>(inactiveToo: false).Select(label => label.Text);

    string[] Faces => [.. game.Test.Find("Cards").Children.Select(card => card.All<Label>().Single().Text)];

    [Theory]
    [InlineData("300")]
    [InlineData("777")]
    public void The_picked_card_shows_what_the_server_gives(string granted)
    {
        Open(granted, 100, 200, 300, 400);
        // No card can be picked before the cards are shuffled.
        game.Test.TapAt(Card(1).WorldBounds.Center).Play(1);
        Assert.DoesNotContain(backend.Requests, request => request.Contains(Grant));

        game.Test.Tap("dailyBonus.mix").Play(3);
        Assert.Superset(new HashSet<string> { "Day 3 in a row!", "Pick a card" }, Texts.ToHashSet());
        game.Test.TapAt(Card(1).WorldBounds.Center).TapAt(Card(2).WorldBounds.Center).Play(0.1);
        Assert.Equal(granted, Faces[1]);
        if (granted == "300") Assert.Equal(["100", "200", "300", "400"], Faces.Order());
        backend.Answer(Grant, Granted);
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 1000, 1300, "currency"));
        game.Test.Play(2);
        Assert.Contains("Not a day missed! Tomorrow it starts again.", Texts);
        Assert.NotNull(game.Test.Find("Day 3").Child("Tick"));
        game.Test.Tap("dailyBonus.collect").PlayUntil(() => game.Dispatcher.AppState.currentScene == SceneNames.Home).Play(0.3);
        var chips = game.Test.Stage.Scenes[SceneNames.Home]!.Canvas.All<Counter>().First(counter => counter.Object.Name == "ChipsSingle");
        Assert.Equal(1000, chips.Shown);
        game.Test.Play(2);
        Assert.Equal(1300, chips.Shown);
        Assert.Single(backend.Requests, request => request.Contains(Grant));
    }

    [Fact]
    public void The_cards_have_the_players_own_backs_even_if_the_server_names_no_large_picture_of_them()
    {
        game.Game.Resolve<StyleService>().SetStyles(
            new() { dailyBonus = [new() { name = "default", dayTiers = [new(cardBackImage: "equipped")] }] });
        var things = game.Game.Resolve<InventoryService>();
        things.UpdateBalance("koi", 1, InventoryItemType.CardBack);
        things.SetParameter(things.GetItem("koi"), ItemProperties.MedResUrl, "CardbackKoi");
        things.SetItemActive(things.GetItem("koi"));
        var own = game.Test.Stage.Pictures.Get("CardbackKoi");
        Open("300", 300);
        Assert.Same(own, Card(0).Named("Back")!.Get<Image>()!.Picture);
    }

    [Fact]
    public void Many_cards_do_not_cover_the_buttons()
    {
        Open("300", [.. Enumerable.Repeat(300L, 10)]);
        game.Test.Tap("dailyBonus.mix").Play(3);
        game.Test.TapAt(Card(9).WorldBounds.Center).Play(0.1);
        backend.Answer(Grant, Granted);
        game.Test.Play(2).Tap("dailyBonus.collect").PlayUntil(() => game.Dispatcher.AppState.currentScene == SceneNames.Home);
    }

    [Fact]
    public void What_features_add_to_the_bonus_is_added_up()
    {
        // Our own server multiplies nothing, but others may.
        game.Game.Resolve<StyleService>().SetStyles(
            new() { dailyBonus = [new() { name = "default", features = [new("league", multiplierSign: true)] }] });
        Open([new() { featureName = "LEAGUE", name = "chips", baseValue = 100, multiplier = 2, total = 200 },
            new() { featureName = "DEFAULT", name = "chips", total = 1300 }], 1300);
        game.Test.Tap("dailyBonus.mix").Play(3);
        game.Test.TapAt(Card(0).WorldBounds.Center).Play(5);
        Assert.Equal(["Your card", "1,300", "League", "100 ×2", "+200", "Total", "1,500"],
            game.Test.Find("Sums").All<Label>().Select(label => label.Text).Where(text => text != ""));
    }

    [Theory]
    [InlineData(7, 6, 1), InlineData(30, 2, 1), InlineData(30, 15, 12), InlineData(30, 30, 24)]
    public void Of_many_days_the_seven_around_today_are_shown(int count, int today, int first)
    {
        var days = game.Test.Stage.Overlay.Canvas.Add<DailyBonusDays>("Days");
        days.Show(Enumerable.Range(1, count).Select(day => (new ConsecutiveActivityBonusInfoDTO { bonusDay = day }, (string?)null)), today);
        Assert.Equal(Enumerable.Range(first, 7).Select(day => $"Day {day}"), days.Object.Children.Select(tile => tile.Name));
        Assert.Equal(today - first, days.Object.Children.Count(tile => tile.Child("Tick") != null));
    }

    [Fact]
    public void A_refused_bonus_is_requested_again_until_it_arrives()
    {
        Open("300", 100, 300);
        // What has gone wrong elsewhere doesn't cost the player their bonus.
        game.Enqueue(new ShowGenericErrorAction(AppError.GenericError));
        game.Test.Play(1);
        ConfirmError();
        game.Test.Tap("dailyBonus.mix").Play(3);
        game.Test.TapAt(Card(0).WorldBounds.Center).Play(0.5);
        backend.Answer(Grant, """{"data": {"grantConsecutiveActivityBonus": {"status": "busy"}}}""");
        game.Test.Play(1);
        Assert.True(game.Popups.IsVisible(PopupNames.ErrorMessage));
        ConfirmError();
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
        backend.Fail(Grant, status: 400);
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        backend.Answer(Grant, Granted);
        game.Open(SceneNames.Boot).Open(SceneNames.Home);
        Assert.Equal(3, backend.Requests.Count(request => request.Contains(Grant)));
    }

    [Fact]
    public void The_bonus_can_be_left_at_any_time_and_players_are_told_when_there_is_none()
    {
        foreach (var seconds in new[] { 0, 0.3, 1.2 })
        {
            Open("300", 100, 300);
            game.Test.Tap("dailyBonus.mix").Play(seconds).Tap("Close")
                .PlayUntil(() => game.Dispatcher.AppState.currentScene == SceneNames.Home);
            // The shuffle isn't heard at home.
            game.Test.Play(0.1);
            Assert.Equal(0, game.Test.Stage.Sounds.Count);
            game.Test.Play(2);
        }
        Open("300");
        Assert.Equal(AppError.ConsecutiveActivityBonusInvalidConfigError, game.Dispatcher.AppState.lastError);
        ConfirmError();
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
    }
}
