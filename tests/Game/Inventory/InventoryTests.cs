namespace GinRummy.Game.Tests;

public sealed class InventoryTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;
    readonly List<string> heard = [];

    public InventoryTests()
    {
        game = new(bindings =>
        {
            bindings.Instance<IGraphQlService>(backend);
            InventoryInstaller.Install(bindings);
            RewardsInstaller.Install(bindings);
            ProfileInstaller.Install(bindings);
        });
        game.App.AddListener<UpdateInventoryAction>((_, _) => heard.Add("updated"));
        game.App.AddListener<InventoryItemBalanceChangedAction>(
            (action, _) => heard.Add($"{action.item.name} {action.oldBalance}->{action.newBalance}"));
        Own(
            Category("cardBack", ActivationGroup.SINGLE, Item("red", 1, ("category", "cards"), ("showBehavior", "always")),
                Item("blue", 1, ("category", "cards"), ("showBehavior", "never"))),
            Category("sticker", ActivationGroup.MULTIPLE, Item("smile", 1), Item("frown", 0)));
    }

    public void Dispose() => game.Dispose();

    AppState State => game.Dispatcher.AppState;
    InventoryService Service => game.Game.Resolve<InventoryService>();

    void Own(params InventoryCategoryWithItems[] categories)
    {
        var state = State;
        state.SetInventory(new() { inventoryCategories = [.. categories] });
        game.Assume(_ => state);
        Service.Initialize(state.inventory!, new() { inventoryCategoryOrder = ["cards"], inventoryItemOrder = ["blue", "smile"] });
    }

    static InventoryCategoryWithItems Category(string name, ActivationGroup group, params OwnedItem[] items) =>
        new() { category = name, activationGroup = group, items = [.. items] };

    static OwnedItem Item(string name, long amount, params (string Key, string Value)[] config) =>
        new() { name = name, type = "", amount = amount, clientConfig = config.ToDictionary(entry => entry.Key, entry => entry.Value) };

    [Fact]
    public void A_balance_from_the_server_shows_at_once_and_unknown_items_are_fetched()
    {
        game.Enqueue(new InventoryBalanceUpdateAction("chips", 5000, 4500, "currency"));
        game.Enqueue(new InventoryBalanceUpdateAction("smile", 1, 2, "sticker"));
        Assert.Equal(4500, State.softCurrencyBalance);
        Assert.Equal(["chips 0->4500", "smile 1->2"], heard);
        Assert.Empty(backend.Requests);

        game.Enqueue(new InventoryBalanceUpdateAction("box_rare_1", 0, 1, "box_rare"));
        game.Enqueue(new InventoryBalanceUpdateAction("joker", 0, 1, "cJoker"));
        Assert.Equal("box_rare_1", Assert.Single(Service.GetPendingSuitcases()).name);
        Assert.Single(backend.Requests);
        // The joker arrived after this request had been sent, so the answer doesn't include it.
        backend.Answer("inventoryCategories", """{"data": {"me": {"inventory": {"inventoryCategories": []}}}}""");
        game.Test.Frame();
        backend.Answer("inventoryCategories",
            """{"data": {"me": {"inventory": {"currencies": {"chips": 9, "gems": 8}, "inventoryCategories": [{"category": "cJoker", "activationGroup": "NONE", "items": [{"name": "joker", "amount": 1, "active": null, "expireTs": null}]}]}}}}""");
        game.Test.Frame();
        Assert.Equal((9, 8, false), (State.softCurrencyBalance, State.hardCurrencyBalance, State.inventoryUpdateNeeded));
        Assert.Equal(9L, game.Game.Resolve<LocalizationService>().GetLocaleData(LocaleDataKeys.PlayerSoftCurrency));
        Assert.Same(State.inventory, Service.inventory);
        Assert.Equal(1, Service.GetBalance("joker"));
    }

    [Fact]
    public void Things_are_still_new_after_a_start_and_after_the_inventory_was_reloaded()
    {
        var things = new Inventory { inventoryCategories = [Category("cardBack", ActivationGroup.SINGLE, Item("red", 1), Item("blue", 1))] };
        game.Enqueue(new UserDataReadyAction(
            new() { inventory = things, inbox = [new() { messageId = "news", attributes = [new("name", "red")] }] }, new(), null));
        AssertNew();
        game.Enqueue(new LoadInventoryAction());
        backend.Answer("inventoryCategories", """
            {"data": {"me": {"inventory": {"inventoryCategories": [{"category": "cardBack", "items": [{"name": "red", "amount": 1}, {"name": "blue", "amount": 1}]}]}}}}
            """);
        game.Test.Frame();
        AssertNew();

        void AssertNew() => Assert.Equal(["red"], Service.GetInventoryItems().Where(item => item.IsNew()).Select(item => item.name));
    }

    [Fact]
    public void After_a_failed_update_the_old_things_stay_and_it_is_tried_again()
    {
        game.Enqueue(new LoadInventoryAction());
        backend.Answer("inventoryCategories", """{"data": {"me": {"inventory": null}}}""");
        game.Test.Frame();
        Assert.Equal(["updated"], heard);
        Assert.Equal((true, 1), (State.inventoryUpdateNeeded, Service.GetBalance("red")));
        game.Enqueue(new InventoryBalanceUpdateAction("red", 1, 1, "cardBack"));
        Assert.Equal(2, backend.Requests.Count);
    }

    [Fact]
    public void An_item_is_in_use_at_once_and_put_back_if_the_server_refuses()
    {
        var (red, blue) = (Service.GetItem("red")!, Service.GetItem("blue")!);
        red.type = blue.type = "cardBack";
        Service.SetItemActive(red);
        var process = game.Game.Resolve<ActivateInventoryItemProcess>();
        process.Execute(blue, red).Forget();
        Assert.Same(blue, Service.GetSelectedCardback());
        backend.Answer("activateItem", """{"data": {"activateItem": {"status": "LOCKED", "activated": []}}}""");
        game.Test.Frame();
        Assert.Same(red, Service.GetSelectedCardback());
        Assert.False(blue.IsActive);

        process.Execute(blue, red).Forget();
        backend.Answer("activateItem",
            """{"data": {"activateItem": {"status": "SUCCESS", "activated": [{"name": "blue", "type": "cardBack", "amount": 1}]}}}""");
        game.Test.Frame();
        Assert.Same(blue, Service.GetSelectedCardback());
    }

    [Fact]
    public void A_new_face_is_on_the_profile_too()
    {
        Own(Category("avatarImg", ActivationGroup.SINGLE, Item("fox", 1, ("legacyAvatarUrl", "DEFAULT:19")) with { type = "avatarImg" }));
        game.Assume(state => state with { userProfile = new() { avatarUrl = "DEFAULT:1" } });
        game.Game.Resolve<ActivateInventoryItemProcess>().Execute(Service.GetItem("fox")!, null).Forget();
        Assert.Equal("DEFAULT:1", State.userProfile!.avatarUrl);
        backend.Answer("activateItem",
            """{"data": {"activateItem": {"status": "SUCCESS", "activated": [{"name": "fox", "type": "avatarImg", "amount": 1}]}}}""");
        game.Test.Frame();
        Assert.Equal("DEFAULT:19", State.userProfile!.avatarUrl);
    }

    [Fact]
    public void A_late_refusal_keeps_the_item_that_was_chosen_in_the_meantime()
    {
        Own(Category("cardBack", ActivationGroup.SINGLE,
            [.. new[] { "red", "blue", "green" }.Select(name => Item(name, 1) with { type = "cardBack" })]));
        var process = game.Game.Resolve<ActivateInventoryItemProcess>();
        var (red, blue, green) = (Service.GetItem("red")!, Service.GetItem("blue")!, Service.GetItem("green")!);
        Service.SetItemActive(red);
        process.Execute(blue, red).Forget();
        process.Execute(green, blue).Forget();
        backend.Fail("blue", status: 400);
        game.Test.Frame();
        backend.Answer("green",
            """{"data": {"activateItem": {"status": "SUCCESS", "activated": [{"name": "green", "type": "cardBack", "amount": 1}]}}}""");
        game.Test.Frame();
        Assert.Equal([green], Service.GetInventoryItems().Where(item => item.IsActive));
    }

    [Fact]
    public void Only_categories_that_hold_one_item_in_use_are_cleared()
    {
        foreach (var item in Service.GetInventoryItems()) item.IsActive = true;
        Service.ClearSelection("cardBack");
        Service.ClearSelection("sticker");
        Service.ClearSelection("unknown");
        Assert.Equal(["smile", "frown"], Service.GetInventoryItems().Where(item => item.IsActive).Select(item => item.name));
    }

    [Theory]
    [InlineData("gift", "name=red", "red")]
    [InlineData("gift", "name=red other=red", "")]
    [InlineData("gift", "other=red name=red", "red")]
    [InlineData("gift", "name=blue name=smile", "")] // Never shown, or in no category that the player sees.
    [InlineData("xp:reward:table", "name=red", "")]
    public void Messages_tell_what_is_new(string type, string attributes, string expected)
    {
        Service.UpdateInboxFlag([new()
        {
            type = type,
            messageId = "m",
            attributes = [.. attributes.Split(' ').Select(text => text.Split('=')).Select(pair => new MessageAttributes(pair[0], pair[1]))],
        }]);
        Assert.Equal(expected, string.Join(' ', Service.GetNewItems().Select(item => item.name)));
    }

    [Fact]
    public void Home_is_marked_for_new_things_until_the_player_has_been_there_if_the_bar_does_not_lead_to_them()
    {
        Service.GetItem("red")!.inboxId = "m";
        Assert.Equal(["home", null, null], new[] { SceneNames.Shop, SceneNames.Home, SceneNames.Shop }.Select(scene =>
            game.Game.Resolve<NewItemsBadge>().GetBadge(State with { currentScene = scene })?.viewKey));
    }

    [Fact]
    public void Items_come_in_the_order_of_the_server_and_those_without_a_place_after_them() =>
        Assert.Equal(["blue", "smile", "red", "frown"],
            Service.GetInventoryItemsSorted(Service.GetInventoryItems()).Select(item => item.name));

    [Fact]
    public void The_inventory_is_fetched_when_the_next_thing_in_it_expires()
    {
        var now = game.Test.Time.GetUtcNow().ToUnixTimeSeconds();
        Own(Category("cJoker", ActivationGroup.NONE, Item("old", 1) with { expireTs = now - 5 }, Item("for good", 1),
            Item("late", 1) with { expireTs = now + 90 }, Item("soon", 1) with { expireTs = now + 5 }));
        game.Test.Play(4);
        Assert.Empty(backend.Requests);
        game.Test.Play(2);
        Assert.Single(backend.Requests);
    }
}
