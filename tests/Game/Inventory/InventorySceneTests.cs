namespace GinRummy.Game.Tests;

public sealed class InventorySceneTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly OnePicture pictures = new();
    readonly GameStage game;

    public InventorySceneTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            bindings.Single<OnboardingService>();
            bindings.Single<TablesService>();
            bindings.Single<SpecialEventsService>();
            bindings.Instance<IGraphQlService>(backend);
            bindings.Instance<IBackendService>(backend);
            bindings.Instance<IAssetManager>(pictures);
        });
        game.Test.Stage.Pictures.Elsewhere = pictures;
        Own([.. Enumerable.Range(1, 7).Select(number => Item($"card{number}", number < 4 ? 1 : 0))],
            Item("drink", 2, ("ownedSelect", "consume"), ("category", "other")));
        Inventory.GetItem("card1")!.IsActive = true;
        game.Reword("inventory.tab.label", "{inventory.tab.name}");
    }

    public void Dispose() => game.Dispose();

    InventoryService Inventory => game.Game.Resolve<InventoryService>();
    string InUse => string.Join(' ', Inventory.GetInventoryItems().Where(item => item.IsActive).Select(item => item.name));

    static OwnedItem Item(string name, long amount, params (string Key, string Value)[] config) => new()
    {
        name = name,
        type = "cardBack",
        amount = amount,
        clientConfig = new(
        [
            .. new Dictionary<string, string> { ["category"] = "card", ["showBehavior"] = "always" }
                .ExceptBy(config.Select(entry => entry.Key), entry => entry.Key),
            .. config.Where(entry => entry.Value != "").Select(entry => KeyValuePair.Create(entry.Key, entry.Value)),
        ]),
    };

    void Own(List<OwnedItem> cards, params OwnedItem[] others)
    {
        var state = game.Dispatcher.AppState;
        state.SetInventory(new() { inventoryCategories = [new() { category = "cardBack", items = [.. cards, .. others] }] });
        state.online = true;
        state.features = [new("late", 9)];
        state.currentUserXpData = new();
        state.inventoryClientConfig = new()
        {
            inventoryTabOrder = ["table", "bar", "nowhere"],
            inventoryTabs = [new() { name = "table", categories = ["card"] }, new() { name = "bar", categories = ["other", "unordered"] }],
            inventoryCategoryOrder = ["card", "other"],
        };
        game.Assume(_ => state);
        Inventory.Initialize(state.inventory!, state.inventoryClientConfig);
    }

    GridView<InventoryCell> Grid => game.Test.Find("Grid").Get<GridView<InventoryCell>>()!;
    Row<InventoryCell> Tile(string name) => Grid.CellOf(Grid.Items.OfType<ItemCell>().First(cell => cell.item.name == name))!;
    string Shown => string.Join(' ', Grid.Items.OfType<ItemCell>().Select(cell => cell.item.name));

    void Tap(string name) => game.Test.TapAt(Tile(name).Object.WorldBounds.Center).Play(1);

    [Theory]
    [InlineData("inventory.category.progress", "{inventory.category}: {inventory.category.collecteditems}", "card: 1")]
    [InlineData("inventory.category.progress", "{inventoryNewItemsAmount} new", "0 new")]
    [InlineData("inventory.state.yours", "{inventory.item.type} {inventory.item}", "cardBack card2")]
    [InlineData("inventory.tile.name.card1", "The {inventory.item}", "The card1")]
    [InlineData("inventory.item.name", "My {inventory.item}", "My card2")]
    [InlineData("inventory.selectItemPopup.name.card2", "{inventory.selectItemPopup.itemAmount} of these", "1 of these")]
    [InlineData("inventory.selectItemPopup.description.cardBack", "{inventory.selectItemPopup.itemAction} {inventory.selectItemPopup.category}", "select card")]
    public void A_new_text_from_the_server_can_say_more_about_things_than_the_old_one(string key, string text, string expected)
    {
        game.Reword(key, text);
        Own([Item("card1", 0), Item("card2", 1)]);
        game.Open(SceneNames.Inventory);
        Tap("card2");
        Assert.Contains(expected, new[] { SceneNames.Inventory, PopupNames.InventorySelection }
            .SelectMany(scene => game.Test.Stage.Scenes[scene]!.Canvas.All<Label>()).Select(label => label.Text));
    }

    [Theory]
    [InlineData(0, true)]
    [InlineData(1, false)]
    public void A_new_text_on_how_to_get_things_is_only_about_those_that_the_player_does_not_have(long amount, bool isShown)
    {
        game.Reword("inventory.selectItemPopup.info", "Win it");
        Own([Item("ticket", amount, ("ownedSelect", "none"))]);
        game.Open(SceneNames.Inventory);
        Tap("ticket");
        Assert.Equal(isShown,
            game.Test.Stage.Scenes[PopupNames.InventorySelection]!.Canvas.All<Label>().Any(label => label.Text == "Win it"));
    }

    [Fact]
    public void New_texts_about_a_thing_at_large_stay_about_it_when_the_list_behind_it_changes()
    {
        game.Reword("inventory.tile.name.card2", "The {inventory.item}");
        game.Open(SceneNames.Inventory);
        Tap("card2");
        Inventory.UpdateBalance("drink", 3, "cardBack");
        game.Test.Play(0.1);
        Assert.Contains("The card2", game.Test.Stage.Scenes[PopupNames.InventorySelection]!.Canvas.All<Label>().Select(label => label.Text));
    }

    [Fact]
    public void Things_are_shown_three_to_a_line_below_how_many_the_player_has()
    {
        Own([.. Enumerable.Range(1, 7).Select(number => Item($"card{number}", number < 4 ? 1 : 0))],
            Item("secret", 1, ("showBehavior", "never")), Item("unsaid", 1, ("showBehavior", "")),
            Item("lost", 0, ("showBehavior", "owned")), Item("late", 1, ("showBehavior", "unlocked"), ("feature", "late")),
            Item("early", 0, ("feature", "late")), Item("homeless", 1, ("category", "unordered")));
        game.Open(SceneNames.Inventory);
        Assert.Equal("card1 card2 card3 card4 card5 card6 card7 early", Shown);
        Assert.Equal([1, 1, 1, 3, 3, 2], Grid.Lines.Items.Select(line => line.Cells.Count));
        Assert.Equal(new CategoryCell("card", 3, 8, isUsedUp: false), Grid.Items[2]);
        game.Test.Tap("bar").Play(0.5);
        Assert.Equal("", Shown);
        Swipe(100);
        Assert.Equal(8, Grid.Items.OfType<ItemCell>().Count());
        Swipe(-100);
        Assert.Equal("", Shown);
        // Whoever comes back begins with the first tab.
        game.Open(SceneNames.Home).Open(SceneNames.Inventory);
        Assert.Equal(8, Grid.Items.OfType<ItemCell>().Count());
        game.Test.Tap("bar").Play(0.5);
        game.Enqueue(new FocusInventoryCategoryAction("card"));
        game.Test.Play(0.5);
        Assert.Equal(8, Grid.Items.OfType<ItemCell>().Count());

        void Swipe(float x)
        {
            var middle = Grid.Object.WorldBounds.Center;
            game.Test.Drag(middle, middle + new System.Numerics.Vector2(x, 0)).Play(0.5);
        }
    }

    [Theory]
    [InlineData("""{"inventoryTabs": [{"name": "bar", "categories": ["other"]}], "inventoryCategoryOrder": ["card", "other"]}""")]
    [InlineData("""{"inventoryTabs": [{"name": "bar", "categories": ["other"]}], "inventoryTabOrder": ["bar"]}"""), InlineData("{}")]
    public void Players_see_their_things_even_if_the_server_does_not_say_where(string order)
    {
        Own([Item("card", 1)], Item("drink", 2, ("category", "other")));
        game.Assume(state => state with { inventoryClientConfig = Json.Read<InventoryClientConfig>(order) });
        game.Open(SceneNames.Inventory);
        Assert.Equal("card drink", Shown);
    }

    [Fact]
    public void Players_are_shown_around_on_their_first_visit_without_a_goal()
    {
        Own([.. Enumerable.Range(1, 60).Select(number => Item($"card{number}", 1))]);
        game.Game.Resolve<OnboardingService>().SetData(null, []);
        game.Enqueue(new GotoInventoryDeeplinkAction("card"));
        game.Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Inventory).Play(0.2);
        var goal = Grid.Lines.Offset;
        game.Test.Play(2);
        Assert.Equal(goal, Grid.Lines.Offset);
        // Whoever leaves too early is shown around again.
        game.Open(SceneNames.Home).Open(SceneNames.Inventory);
        foreach (var isFirst in new[] { true, false })
        {
            game.Open(SceneNames.Home).Open(SceneNames.Inventory);
            Assert.Equal(isFirst, Grid.Lines.Offset > goal + 100);
            game.Test.Play(3.5);
            Assert.Equal(0, Grid.Lines.Offset);
        }
    }

    [Fact]
    public void A_chosen_thing_is_in_use_at_once_unless_the_server_refuses()
    {
        game.Open(SceneNames.Inventory);
        foreach (var (answer, expected) in new[] { ("SUCCESS", "card2"), ("NO", "card2") })
        {
            var next = answer == "NO" ? "card3" : "card2";
            Tap(next);
            game.Test.Tap("inventory.do.select").Play(0.5);
            Assert.Equal(next, InUse);
            Assert.True(Tile(next).Object.Named("Sign")!.IsActive);
            backend.Answer("activateItem",
                $$$"""{"data": {"activateItem": {"status": "{{{answer}}}", "activated": [{"name": "{{{next}}}", "type": "cardBack", "amount": 1}] } } }""");
            game.Test.Play(0.5);
            Assert.Equal(expected, InUse);
            Assert.Equal([expected],
                from card in new[] { "card1", "card2", "card3" } where Tile(card).Object.Named("Sign")!.IsActive select card);
        }
    }

    [Fact]
    public void Things_are_new_until_the_player_has_looked_at_them_or_left_the_inventory()
    {
        Inventory.UpdateInboxFlag(
            [.. new[] { "card1", "card2", "card3" }.Select(
                name => new Message { messageId = $"new {name}", attributes = [new("name", name)] })]);
        game.Open(SceneNames.Inventory);
        Assert.Equal(("3", null), (NewsOn("table"), NewsOn("bar")));
        Tap("card2");
        game.Test.PressKey(Key.Escape).Play(0.5);
        Assert.Equal("2", NewsOn("table"));
        Assert.Equal(["card1", "card3"], Inventory.GetNewItems().Select(item => item.name));
        Assert.Contains(backend.Requests, request => request.Contains("deleteInboxMessages") && request.Contains("""["new card2"]"""));
        game.Open(SceneNames.Home);
        Assert.Empty(Inventory.GetNewItems());
        Assert.Contains(backend.Requests, request => request.Contains("""["new card1","new card3"]"""));

        string? NewsOn(string tab) => game.Test.Find(tab).Child("Badge") is { Active: true } badge
            ? badge.Find<Label>()!.Text : null;
    }

    [Theory]
    [InlineData("card1"), InlineData("card40"), InlineData("card60"), InlineData("drink")]
    public void A_new_thing_is_in_sight_at_once_wherever_it_is(string thing)
    {
        Own([.. Enumerable.Range(1, 60).Select(number => Item($"card{number}", 1))], Item("drink", 2, ("category", "other")));
        Inventory.UpdateInboxFlag([new() { messageId = "new", attributes = [new("name", thing)] }]);
        game.Open(SceneNames.Inventory);
        var (tile, list) = (Tile(thing).Object.WorldBounds, Grid.Object.WorldBounds);
        Assert.True(tile.Bottom >= list.Bottom && tile.Top <= list.Top, $"{tile} in {list}");
        Assert.Equal(thing == "card1" || thing == "drink", Grid.Lines.Offset == 0);
        // The next time, the list begins at the top again.
        game.Open(SceneNames.Home).Open(SceneNames.Inventory);
        Assert.Equal(("card1", 0), (Shown.Split(' ')[0], Grid.Lines.Offset));
    }

    [Theory]
    [InlineData("card4", "now "), InlineData("ticket", "now lantern"), InlineData("other", null)]
    public void A_thing_that_can_be_won_in_an_event_leads_there_and_a_ticket_to_where_it_can_be_used(string thing, string? place)
    {
        var (opened, way) = (new List<string>(), ("notOwnedSelect", "toSpecialEvent"));
        game.App.AddListener<OpenSpecialEventSceneAction>((action, _) => opened.Add($"{action.eventName} {action.eventMode}"));
        Own([Item("card4", 0, way), Item("ticket", 0, way) with { type = "eventTicket" }, Item("other", 0, way) with { type = "eventTicket" }]);
        game.Game.Resolve<SpecialEventsService>().SetData(new()
        {
            events =
            [
                new() { eventName = "now", endDate = long.MaxValue, expireDate = long.MaxValue,
                    streakModes = [new() { modeName = "lantern", freeEntryFeeTicketNames = ["ticket"] }] },
            ]
        });
        game.Open(SceneNames.Inventory);
        Tap(thing);
        game.Test.Tap("inventory.do.toSpecialEvent").Play(0.5);
        Assert.Equal(place, opened.SingleOrDefault());
    }

    [Theory]
    [InlineData("""[{"state": "accepted"}]"""), InlineData("""[{"state": "rejected"}]"""), InlineData("{}")]
    public void A_thing_that_is_being_used_up_can_be_tapped_again_when_the_server_has_answered(string answer)
    {
        game.Open(SceneNames.Inventory);
        game.Test.Tap("bar").Play(0.5);
        Tap("drink");
        game.Test.Tap("inventory.do.consume").Play(0.5);
        Tap("drink");
        Assert.False(game.Popups.IsAnyVisible);
        backend.Answer("consume", answer);
        game.Test.Play(0.5);
        Tap("drink");
        Assert.True(game.Popups.IsVisible(PopupNames.InventorySelection));
    }

    [Fact]
    public void Nobody_waits_for_a_picture_that_cannot_be_loaded()
    {
        Own([Item("card1", 1), Item("card2", 1, ("url", "lost"))]);
        game.Open(SceneNames.Inventory).Test.Play(1);
        var picture = Tile("card2").Object.All<ItemPicture>().Single().Object;
        Assert.DoesNotContain(picture.All<Spinner>(), spinner => spinner.Object.IsActive);
        Assert.NotNull(picture.Named("Picture")!.Get<Image>()!.Picture);
    }

    /// <param name="small">If it is late, too, no other picture stands in: it would look like something else.</param>
    [Theory]
    [InlineData("cardBack", "small"), InlineData("avatarFrame", "small"), InlineData("cardBack", "late")]
    public void Until_the_large_picture_of_a_thing_has_arrived_players_see_the_small_one(string type, string small)
    {
        Own([Item("card1", 1, ("medResUrl", small), ("highResUrl", "late")) with { type = type }]);
        game.Open(SceneNames.Inventory);
        Tap("card1");
        var picture = game.Test.Stage.Scenes[PopupNames.InventorySelection]!.Canvas.All<ItemPicture>().Single().Object;
        Assert.Equal(small == "small", picture.Named("Picture")!.Get<Image>()!.Picture != null);
    }

    /// <summary>Returns the same picture for everything except "lost" and "late".</summary>
    sealed class OnePicture : IAssetManager, IPictureSource
    {
        public bool Has(string name) => name != "";
        public Task<Picture> Load(string name) => Get<Picture>(name);

        public Task<T> Get<T>(string identifier, float? timeout = null) => identifier switch
        {
            "lost" => Task.FromException<T>(new FileNotFoundException()),
            "late" => new TaskCompletionSource<T>().Task,
            _ => Task.FromResult((T)(object)Festive.Spark),
        };
    }
}
