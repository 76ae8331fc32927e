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
    public void A_box_without_an_answer_keeps_nobody_waiting()
    {
        game.Test.Tap("Box").Play(13);
        Assert.True(IsOpen);
        game.Test.Play(2);
        Assert.False(IsOpen);
        Assert.Equal(3, Waiting);
    }

    [Fact]
    public void A_late_box_is_seen_by_players_who_have_asked_for_it_again()
    {
        game.Test.Tap("Box").Play(16);
        game.Enqueue(new OpenBoxesAction(SuitcaseOrigin.Purchase, ["box_rare"]));
        game.Test.Play(0.5).Tap("Box").Play(1);
        Answer("box_rare", "accepted", Chips);
        game.Test.PlayUntil(() => heard.Count == 1).Frame().Tap("rewardBox.next").Play(2);
        Assert.Equal(["Rare 1 False", "claimed"], heard);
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
