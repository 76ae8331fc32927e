namespace GinRummy.Game.Tests;

public sealed class BoxTests : IDisposable
{
    const string Chips =
        """{"changeAmount": 250, "item": {"name": "chips", "type": "currency", "amount": 5250, "clientConfig": {}}, "bookingReason": {"reason": "", "item": ""}}""";

    static readonly string Gems = Chips.Replace("chips", "gems").Replace("5250", "7").Replace("250", "7");

    readonly FakeBackend backend = new();
    readonly GameStage game;
    readonly List<string> heard = [];

    public BoxTests()
    {
        game = new(bindings =>
        {
            bindings.Instance<IGraphQlService>(backend);
            bindings.Instance<IAssetManager>(new OnePicture());
            InboxInstaller.Install(bindings);
            InventoryInstaller.Install(bindings);
            RewardsInstaller.Install(bindings);
            BoxesInstaller.Install(bindings);
            bindings.Single<ActivityBonusService>();
            bindings.Single<SubscriptionService>();
            bindings.Screen<PlainScene>(SceneNames.Home);
            bindings.Screen<PlainScene>(SceneNames.Matchmaking);
        });
        game.App.AddListener<AllRewardsClaimedAction>((_, _) => heard.Add("claimed"));
        game.App.AddListener<BoxAllRewardsShownAction>(
            (action, _) => heard.Add($"{action.chestQuality} {action.chestContent} {action.skippingUsed}"));
        var things = new Inventory
        {
            inventoryCategories = [new() { category = "box",
                items = [new() { name = "box_rare", amount = 1 }, new() { name = "box_common", amount = 2 }] }]
        };
        game.Assume(state =>
        {
            state.SetInventory(things);
            state.online = true;
            return state;
        });
        Inventory.Initialize(game.Dispatcher.AppState.inventory!, null);
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.XpReward));
        game.Test.Play(1);
    }

    public void Dispose() => game.Dispose();

    InventoryService Inventory => game.Game.Resolve<InventoryService>();
    bool IsOpen => game.Test.Stage.Scenes[PopupNames.RewardBox] != null;
    long Waiting => SuitcaseUtil.Count(Inventory.GetPendingSuitcases());
    int Prizes => game.Test.Find("Goods").Children.Count;

    void Answer(string box, string state, params string[] goods) =>
        backend.Answer($"\"name\":\"{box}\"",
            $$$"""{"data": {"openSuitcase": {"state": "{{{state}}}", "goodsUpdates": [{{{string.Join(',', goods)}}}] } } }""");

    [Fact]
    public void Boxes_open_one_after_another_and_wait_for_a_late_answer()
    {
        game.Test.Tap("Box").Play(3);
        Assert.Equal(0, Prizes);
        game.Enqueue(new BackButtonAction());
        game.Test.Play(0.5);
        Assert.True(IsOpen);
        Answer("box_rare", "accepted", Chips, Chips, Gems);
        game.Test.PlayUntil(() => Prizes == 1).Frame();
        game.Test.Tap("Box").Play(0.1);
        Assert.Equal(3, Prizes);
        Assert.Equal(["Rare 3 True"], heard);
        game.Test.Tap("rewardBox.next").PlayUntil(() => game.Test.Find("Goods").Children.Count == 0);
        Assert.Equal([500, 7], game.Test.Find("Goods").Scene.Canvas.All<Counter>().Select(counter => counter.Shown));
        game.Test.Play(1);

        // The answer arrives before the player taps, and the box still waits for the tap.
        Answer("box_common", "accepted", Chips);
        game.Test.Play(1);
        Assert.Equal(0, Prizes);
        game.Test.Tap("Box").PlayUntil(() => heard.Count == 2).Play(0.5).Tap("rewardBox.later").Play(0.5);
        Assert.Equal(["Rare 3 True", "Common 1 False"], heard);
        Assert.False(IsOpen);
        Assert.Equal(1, Waiting);
    }

    [Fact]
    public void The_player_is_told_of_a_refused_box_and_sees_their_real_inventory()
    {
        Answer("box_rare", "rejected");
        game.Test.Play(0.5);
        Assert.False(IsOpen);
        Assert.NotNull(game.Test.Stage.Overlay.Canvas.Child("Toast"));
        Assert.Equal(3, Waiting);
        backend.Answer("{me {inventory", """
            {"data": {"me": {"inventory": {"inventoryCategories": [{"category": "box", "items": [{"name": "box_common", "amount": 2}]}]}}}}
            """);
        game.Test.Play(0.5);
        Assert.Equal(2, Waiting);
    }

    [Fact]
    public void A_bought_box_is_used_up_once_it_is_open_and_the_others_open_after_it()
    {
        Answer("box_rare", "rejected");
        game.Test.Play(0.5);

        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.Purchase, ["box_rare"]));
        game.Test.Play(0.5);
        Answer("box_rare", "accepted");
        game.Test.Tap("Box").PlayUntil(() => heard.Count == 1).Frame().Tap("rewardBox.next").Play(0.5);
        Assert.Equal(["Rare 0 False", "claimed"], heard);
        Assert.False(IsOpen);
        Assert.Equal(2, Waiting);

        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.XpReward));
        game.Test.Play(0.5);
        Answer("box_common", "accepted", Chips);
        game.Test.Tap("Box").PlayUntil(() => heard.Count == 3).Frame();
        Assert.Equal("Common 1 False", heard[^1]);
    }

    [Fact]
    public void A_box_that_was_tapped_at_home_needs_no_other_tap()
    {
        game.Enqueue(new CloseRewardBoxPopupAction());
        game.Test.Play(0.5);
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.XpReward) { isTapped = true });
        game.Test.Play(0.5);
        Answer("box_rare", "accepted", Chips);
        game.Test.PlayUntil(() => heard.Count == 1).Frame().Tap("rewardBox.next").Play(2);

        // The next one does.
        Answer("box_common", "accepted", Chips);
        game.Test.Play(1);
        Assert.Equal(0, Prizes);
    }

    [Fact]
    public void A_box_without_an_answer_keeps_nobody_waiting_and_its_contents_are_seen_later()
    {
        game.Test.Tap("Box").Play(13);
        Assert.True(IsOpen);
        game.Test.Play(2);
        Assert.False(IsOpen);
        Assert.Equal(3, Waiting);
        Answer("box_rare", "accepted", Chips);
        game.Assume(state => state with { softCurrencyBalance = 5250 });
        game.Test.Play(0.5);
        Assert.Equal((2, false), (Waiting, IsOpen));

        // The next time, the player sees what was in it.
        var asked = backend.Requests.Count;
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.XpReward));
        game.Test.Play(0.5).Tap("Box").PlayUntil(() => heard.Count == 1).Frame();
        Assert.Equal(("Rare 1 False", asked), (heard[0], backend.Requests.Count));
        var chips = game.Test.Find("Goods").Scene.Canvas.All<Counter>().First();
        game.Test.Tap("rewardBox.next").Play(2);
        Assert.Equal(5250, chips.Shown);
    }

    [Theory, InlineData(false), InlineData(true)]
    public void A_late_box_opens_at_home_but_not_on_the_way_to_a_match(bool goesOn)
    {
        game.Enqueue(new CloseRewardBoxPopupAction());
        game.Open(SceneNames.Home);
        if (goesOn) game.Scenes.Open(SceneNames.Matchmaking);
        game.Test.Play(0.1);
        game.Enqueue(new OpenSuitcaseProcessSuccessAction("box_epic", []));
        game.Enqueue(new BoxOpenedLateAction());
        game.Test.Play(1);
        Assert.Equal(!goesOn, IsOpen);
    }

    [Fact]
    public void What_was_in_a_box_is_shown_once_even_if_the_player_has_given_up_waiting_for_it_twice()
    {
        game.Test.Tap("Box").Play(16);
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.XpReward));
        game.Test.Play(0.5).Tap("Box").Play(16);
        Answer("box_rare", "accepted", Chips);
        game.Test.Play(0.5);
        Assert.Single(game.Dispatcher.AppState.rewardBox.Unseen);
    }

    [Fact]
    public void A_late_box_is_seen_once_by_players_who_have_asked_for_it_again()
    {
        game.Test.Tap("Box").Play(16);
        game.Assume(state => state with { softCurrencyBalance = 5250 });
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.Purchase, ["box_rare"]));
        game.Test.Play(0.5).Tap("Box").Play(1);
        Answer("box_rare", "accepted", Chips);
        game.Test.PlayUntil(() => heard.Count == 1).Frame();
        var chips = game.Test.Find("Goods").Scene.Canvas.All<Counter>().First();
        game.Test.Tap("rewardBox.next").Play(2);
        Assert.Equal(5250, chips.Shown);
        Assert.Equal(["Rare 1 False", "claimed"], heard);
        Assert.Empty(game.Dispatcher.AppState.rewardBox.Unseen);
    }

    [Fact]
    public void A_late_box_that_opens_before_its_turn_is_not_requested_again()
    {
        game.Test.Tap("Box").Play(16);
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.Purchase, ["box_epic", "box_rare"]));
        game.Test.Play(0.5).Tap("Box").Play(1);
        Answer("box_rare", "accepted", Chips);
        Answer("box_epic", "accepted");
        game.Test.PlayUntil(() => heard.Count == 1).Frame().Tap("rewardBox.next").Play(2);
        game.Test.Tap("Box").PlayUntil(() => heard.Count == 2).Frame();
        Assert.Equal("Rare 1 False", heard[^1]);
    }

    [Fact]
    public void The_late_answer_about_a_seasons_box_does_not_open_another_box_of_the_same_kind()
    {
        game.Test.Tap("Box").Play(1);
        game.Enqueue(new OpenSuitcaseProcessSuccessAction("box_rare", [], hasWaited: false));
        game.Test.Play(2);
        Assert.Empty(heard);
        Answer("box_rare", "accepted", Chips);
        game.Test.PlayUntil(() => heard.Count == 1).Frame();
        Assert.Equal(["Rare 1 False"], heard);
        // What was in the season's box is seen later.
        Assert.Single(game.Dispatcher.AppState.rewardBox.Unseen);
    }

    [Fact]
    public void A_late_box_that_is_left_for_later_is_still_there()
    {
        game.Test.Tap("Box").Play(16);
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.Purchase, ["box_epic", "box_rare"]));
        game.Test.Play(0.5).Tap("Box").Play(1);
        Answer("box_rare", "accepted", Chips);
        Answer("box_epic", "accepted");
        game.Test.PlayUntil(() => heard.Count == 1).Play(0.5).Tap("rewardBox.later").Play(0.5);
        Assert.Equal("3", game.Game.Resolve<WaitingBoxesTile>().Find(game.Dispatcher.AppState).Single().Badge);
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.XpReward));
        game.Test.Play(1).Tap("Box").PlayUntil(() => heard.Count == 2).Frame();
        Assert.Equal("Rare 1 False", heard[^1]);
    }

    [Theory, InlineData(5000), InlineData(5250)]
    public void The_counters_are_right_in_the_end_even_if_an_older_box_comes_after_a_newer_one(long known)
    {
        game.Test.Tap("Box").Play(16);
        game.Assume(state => state with { softCurrencyBalance = known });
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.Purchase, ["box_epic"]));
        game.Test.Play(0.5).Tap("Box");
        Answer("box_epic", "accepted", Chips.Replace("5250", "5500"));
        game.Test.PlayUntil(() => heard.Count == 1).Frame();
        Answer("box_rare", "accepted", Chips);
        var chips = game.Test.Find("Goods").Scene.Canvas.All<Counter>().First();
        game.Test.Tap("rewardBox.next").Play(2).Tap("Box").PlayUntil(() => heard.Count == 2).Frame().Tap("rewardBox.next").Play(2);
        Assert.Equal(5500, chips.Shown);
    }

    [Fact]
    public void Whoever_has_spent_the_chips_before_seeing_them_come_has_no_more_in_the_end()
    {
        game.Test.Tap("Box").Play(16);
        Answer("box_rare", "accepted", Chips);
        game.Assume(state => state with { softCurrencyBalance = 100 });
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.XpReward));
        game.Test.Play(0.5).Tap("Box").PlayUntil(() => heard.Count == 1).Frame();
        var chips = game.Test.Find("Goods").Scene.Canvas.All<Counter>().First();
        game.Test.Tap("rewardBox.next").Play(2);
        Assert.Equal(100, chips.Shown);
    }

    [Fact]
    public void Whoever_leaves_while_chips_are_flying_does_not_open_the_next_box()
    {
        Answer("box_rare", "accepted", Chips);
        game.Test.Tap("Box").PlayUntil(() => heard.Count == 1).Frame().Tap("rewardBox.next").Play(0.1);
        game.Enqueue(new BackButtonAction());
        game.Test.Play(3);
        Assert.False(IsOpen);
        Assert.DoesNotContain(backend.Requests, request => $"{request}".Contains("box_common"));
    }

    [Fact]
    public void A_late_answer_does_not_open_another_box()
    {
        game.Test.Tap("Box").Play(16);
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.Purchase, ["box_epic"]));
        game.Test.Play(0.5).Tap("Box").Play(1);
        Answer("box_rare", "accepted", Chips);
        game.Test.Play(1);
        Assert.Empty(heard);
        Answer("box_epic", "accepted", Chips, Chips);
        game.Test.PlayUntil(() => heard.Count == 1);
        Assert.Equal(["Epic 2 False"], heard);
    }

    [Fact]
    public void Boxes_that_arrive_while_another_is_being_opened_come_after_it()
    {
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.Purchase, ["box_epic"]));
        Answer("box_rare", "accepted", Chips);
        game.Test.Play(0.5).Tap("Box").PlayUntil(() => heard.Count == 1).Frame();
        Assert.Equal(["Rare 1 False"], heard);
    }

    sealed class OnePicture : IAssetManager
    {
        public Task<T> Get<T>(string identifier, float? timeout = null) => Task.FromResult((T)(object)Festive.Spark);
    }

    [Fact]
    public void The_document_lets_texts_say_what_is_in_a_suitcase()
    {
        game.Enqueue(new UserDataReadyAction(new() { boxInfo = [new() { baseName = "box_rare", gemsMin = 2, gemsMax = 5 }] }, new(), null));
        var texts = game.Game.Resolve<LocalizationService>();
        Assert.Equal((2L, 5L), (texts.GetLocaleData("box_rare.reward.gems.min"), texts.GetLocaleData("box_rare.reward.gems.max")));
    }
}
