namespace GinRummy.Game.Tests;

public sealed class TablesTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly Tracked tracking = new();
    readonly GameStage game;
    readonly List<(string Table, string Mode)> opened = [];

    public TablesTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            bindings.Instance<IGraphQlService>(backend);
            bindings.Instance<ITrackingService>(tracking);
            AccountInstaller.Install(bindings);
            AudioInstaller.Install(bindings);
            ProfileInstaller.Install(bindings);
            OnboardingInstaller.Install(bindings);
            MatchInstaller.Install(bindings);
            BonusesInstaller.Install(bindings);
            AdvertisingInstaller.Install(bindings);
            BoostersInstaller.Install(bindings);
            EffectsInstaller.Install(bindings);
            WinStreakInstaller.Install(bindings);
            TablesInstaller.Install(bindings);
            CollectionsInstaller.Install(bindings);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.App.AddListener<OpenTableAction>((action, _) => opened.Add((action.table.id, $"{(string?)action.gameMode}")));
        SetTables([("500", 500), ("2000", 2000), ("5000", 5000), ("10000", 10_000)]);
        game.Game.Resolve<TablesService>().Select("500", isChosen: false);
        game.Assume(state => state with
        {
            online = true,
            softCurrencyBalance = 5000,
            gameModes = [GameVariant.Classic, GameVariant.Quick, GameVariant.Oklahoma],
            selectedGameMode = GameVariant.Classic,
            featureFlags = ["ShowTableSelectionPrize"],
            temporaryUserFlags = new([]),
        });
    }

    public void Dispose() => game.Dispose();

    IReadOnlyList<TableStake> Shown => List.Items;
    ListView<TableStake> List => game.Test.Stage.Scenes[SceneNames.TableSelection]!.Canvas.Find<ListView<TableStake>>()!;

    /// <param name="news">Tables that have just been opened.</param>
    void SetTables((string Id, int Fee)[] tables, string[]? news = null, Func<TableConfig, TableConfig>? change = null) =>
        game.Game.Resolve<TablesService>().SetTablesData(
        [.. tables.Select(table => (change ?? (same => same))(new()
        {
            id = table.Id, entryFee = new(table.Fee), winnings = new(table.Fee * 2), lockState = "UNLOCKED", trophies = new() { max = 100 },
            clientConfigsPerVariant = [new() { variant = "classic", clientConfig = new() { frameSprite = "Nowhere.png" } },
                new() { variant = "quick" }],
        }))],
        [],
        [.. (news ?? []).Select(id => new Message { type = "xp:reward:table", messageId = "m" + id, attributes = [new("tableId", id)] })]);

    GameStage Open()
    {
        game.Open(SceneNames.TableSelection).Test.Play(0.5);
        return game;
    }

    void Tap(string table) => game.Test.TapAt(List.Rows.First(row => row.Item.table.id == table).Object.WorldBounds.Center).Play(0.2);

    [Fact]
    public void The_list_opens_on_the_most_expensive_affordable_table_and_one_tap_starts_a_search_there()
    {
        // Most of the chips were in a box at home. Before that, the player has only repeated the lesson.
        game.Assume(state => state with { softCurrencyBalance = 600 });
        game.Game.Resolve<OnboardingService>().SetData(null, ["TableStakes"]);
        game.Open(SceneNames.Home).Enqueue(new RepeatTablesTourAction());
        game.Test.Play(2);
        game.Assume(state => state with { softCurrencyBalance = 10_000 });
        // A tower has cost them half of that.
        game.Open(SceneNames.Home).Assume(state => state with { softCurrencyBalance = 5000 });
        game.Open(SceneNames.TableSelection);
        Assert.Equal("5000", Shown.Single(table => table.isChosen).table.id);
        // A second tap that was meant for "Play" at home.
        Tap("5000");
        Assert.Empty(opened);
        game.Test.Play(0.3);
        Tap("5000");
        game.Test.Play(1);
        Assert.Equal(("5000", "target"), Assert.Single(opened));
        Assert.Equal(SceneNames.Matchmaking, game.Scenes.currentSceneName);
    }

    [Fact]
    public void Home_offers_a_better_table_as_soon_as_the_game_hears_of_more_chips()
    {
        game.Assume(state => state with { softCurrencyBalance = 600 });
        game.Open(SceneNames.Home).Test.Play(0.5);
        game.Assume(state => state with { softCurrencyBalance = 5000 });
        game.Enqueue(new UserDataTakenAction());
        game.Test.Play(0.5);
        Assert.Equal("5000", game.Game.Resolve<TablesService>().selectedTableId);
    }

    [Fact]
    public void Prices_light_up_as_soon_as_the_player_has_enough()
    {
        Open();
        Assert.Equal([true, true, true, false], Shown.Select(table => table.canPay));
        game.Enqueue(new InventoryUpdateSuccessAction(new() { currencies = new() { chips = 10_000 } }));
        game.Test.Play(0.1);
        Assert.All(Shown, table => Assert.True(table.canPay));
    }

    [Fact]
    public void Whoever_leaves_while_a_table_opens_doesnt_hear_it_elsewhere()
    {
        SetTables([("500", 500), ("1000", 1000)], news: ["1000"]);
        Open().Open(SceneNames.Home).Test.Play(0.1);
        Assert.Equal(0, game.Test.Stage.Sounds.Count);
    }

    [Theory]
    [InlineData(2, false, true, 50, true)]
    [InlineData(0, false, true, 50, false)]
    [InlineData(3, true, false, 0, false)]
    public void Tables_that_count_for_a_streak_say_so_from_the_first_match_on(int wins, bool isLost, bool saysWhatItAdds,
        long expected, bool isHot)
    {
        game.Game.Resolve<StyleService>().SetStyles(new() { winStreak = new() { progressFlameVisibleFromStep = 2 } });
        game.Game.Resolve<WinStreakService>().Initialize(new()
        {
            currentProgress = wins, lastGameLost = isLost, displayFlameIcon = !isLost, piggyBankWinStreak = true,
            winStreakTableRewardsList = [new() { tableId = "2000",
                tableRewardList = [new() { reward = new("chips", 50), displayOnTableSelection = saysWhatItAdds }] }],
        });
        Open();
        Assert.Equal([null, expected, null, null], Shown.Select(table => table.streak));
        Assert.Equal(isHot, Shown[1].isHot);
    }

    [Fact]
    public void Whoever_has_left_a_match_sees_that_their_streak_is_over()
    {
        game.Game.Resolve<WinStreakService>().Initialize(new() { currentProgress = 3, displayFlameIcon = true, piggyBankWinStreak = true });
        game.Enqueue(new UpdateCurrentSceneAction(SceneNames.Gameplay[0]));
        Open();
        Assert.All(Shown, table => Assert.True(table.isHot));
        backend.Answer("{winStreak", """{"data": {"me": {"winStreak": {"goal": 5}}}}""");
        game.Test.Play(0.2);
        Assert.All(Shown, table => Assert.False(table.isHot));
    }

    [Fact]
    public void The_game_begins_with_what_was_played_last_and_then_follows_the_player()
    {
        Load();
        Open();
        Assert.Equal((GameVariant.Quick, "2000"), (Shown[0].mode, Shown.Single(table => table.isChosen).table.id));
        game.Test.Tap("tableStakes.tab.target").Play(0.5);
        game.Open(SceneNames.Home);
        Load();
        Open();
        Assert.Equal(GameVariant.Classic, Shown[0].mode);
        // What has changed meanwhile is seen at once.
        SetTables([("500", 500)]);
        Load();
        Assert.Single(Shown);

        void Load()
        {
            game.Enqueue(new UserDataReadyAction(new() { tablesSelection = new() { userDefaults = new("quick", "2000") } }, new(), null));
            game.Assume(state => state with { softCurrencyBalance = 1500 });
            game.Test.Frame();
        }
    }

    [Theory]
    [InlineData("1000", 1500, "1000")]
    [InlineData("1000", 900, "1000")]
    [InlineData(null, 100, "500")]
    [InlineData("closed", 1500, "1000")]
    public void Nobody_is_sent_to_a_closed_table(string? before, long chips, string expected)
    {
        SetTables([("500", 500), ("1000", 1000), ("closed", 1200), ("2000", 2000)],
            change: table => table.id == "closed" ? table with { lockState = "LOCKED" } : table);
        var tables = game.Game.Resolve<TablesService>();
        tables.Select(before, isChosen: false);
        game.Game.Resolve<TableStakes>().ChooseForPlayer(new() { softCurrencyBalance = chips });
        Assert.Equal(expected, tables.selectedTableId);
    }

    [Fact]
    public void Only_what_can_be_played_now_is_offered()
    {
        var now = game.Test.Time.GetUtcNow().ToUnixTimeSeconds();
        SetTables([("500", 500), ("hidden", 500), ("over", 500), ("event", 500), ("quick", 500)], change: table => table.id switch
        {
            "hidden" => table with { clientConfigsPerVariant = [new() { variant = "target", clientConfig = new() { hidden = true } }] },
            "over" => table with { leagueEventTable = true, expireTs = now },
            "event" => table with { leagueEventTable = true, expireTs = now + 3600 },
            "quick" => table with { clientConfigsPerVariant = [new() { variant = "quick" }] },
            _ => table,
        });
        Open();
        Assert.Equal(["500", "event"], Shown.Select(stake => stake.table.id));
        Assert.Null(game.Test.Stage.Scenes.Named("tableStakes.tab.oklahoma"));
    }

    [Fact]
    public void A_new_text_from_the_server_can_say_more_about_a_table_than_the_old_one()
    {
        game.Reword("tables.fee", "{entryFeeForTable} in {tableStakes.leagueDivision}");
        game.Assume(state => state with { league = new() { divisionId = "3" } });
        Open();
        Assert.Contains(List.Rows[0].Object.All<Label>(), label => label.Text == "500 in 3");
    }

    [Fact]
    public void A_tab_or_a_swipe_changes_the_rules_of_the_next_match()
    {
        Open();
        game.Test.Tap("tableStakes.tab.quick").Play(0.5);
        Tap("2000");
        Assert.Equal(("2000", "quick"), opened[^1]);
        game.Test.Play(1);
        // When the player comes back, the tables still show the variant that they left.
        Open();
        game.Test.Drag(new(100, 500), new(400, 500)).Play(0.5);
        Assert.True(game.Test.Find("tableStakes.tab.target").Get<Toggle>()!.IsOn);
        Tap("2000");
        Assert.Equal(("2000", "target"), opened[^1]);
        game.Test.Play(1);
        Open().Enqueue(new GoToTableSelectionDeeplinkAction(new() { ["mode"] = "quick" }));
        game.Test.Play(0.5);
        Assert.Equal(GameVariant.Quick, Shown[0].mode);
    }

    [Fact]
    public void A_shortcut_at_home_leads_to_the_tables_of_its_variant()
    {
        game.Game.Resolve<StyleService>().SetStyles(new() { home = new() { shortcuts = ["GameQuick"] } });
        game.Open(SceneNames.Home).Test.Play(0.5).Tap("tableStakes.tab.quick").Play(1);
        Assert.Equal((SceneNames.TableSelection, GameVariant.Quick), (game.Scenes.currentSceneName, Shown[0].mode));
    }

    [Fact]
    public void New_tables_open_while_the_player_watches_and_can_be_used_at_once()
    {
        game.Reword("tables.fee", "{entryFeeForTable}");
        Announce();
        Open();
        Assert.Equal([true, false, false], Shown.Select(table => table.isOpen));
        Assert.Contains(List.Rows[1].Object.All<Label>(), label => label.Text == "2,000");
        Assert.Contains("[\"m2000\",\"m5000\"]", Assert.Single(backend.Requests));
        backend.Fail("deleteInboxMessages");
        game.Test.Play(6);
        Assert.Equal([true, true, true], Shown.Select(table => table.isOpen));
        Assert.Equal(["table_2000", "table_5000"],
            tracking.Events.Where(entry => entry.Name == "Unlock_Content").Select(entry => entry.Parameters!["content"]));
        // An answer from before that arrives late.
        Announce();
        game.Enqueue(new WinStreakChangedAction());
        Tap("5000");
        Assert.Equal("5000", opened[^1].Table);

        void Announce() => SetTables([("500", 500), ("2000", 2000), ("5000", 5000)], news: ["2000", "5000"]);
    }

    [Fact]
    public void New_tables_open_even_if_the_key_to_all_tables_cant_be_used()
    {
        var things = game.Game.Resolve<InventoryService>();
        things.Initialize(new(), null);
        things.UpdateBalance(TableReload.OpensAll, 1, "ticket");
        SetTables([("500", 500), ("2000", 2000)], news: ["2000"]);
        Open();
        backend.Fail("v3/consume", status: 400);
        game.Test.Play(3);
        Assert.Equal([true, true], Shown.Select(table => table.isOpen));
    }

    [Fact]
    public void A_link_leads_straight_to_its_table_and_the_others_open_at_a_tap()
    {
        SetTables([("500", 500), ("2000", 2000), ("5000", 5000)], news: ["2000"]);
        game.Enqueue(new GoToTableSelectionDeeplinkAction(new() { ["tableid"] = "5000" }));
        game.Test.Play(3);
        Assert.Equal(["500: True", "2000: False", "5000: True"], Shown.Select(stake => $"{stake.table.id}: {stake.isOpen}"));
        Tap("2000");
        // While a table opens, the tabs rest.
        game.Test.Tap("tableStakes.tab.quick").Play(3);
        Assert.Equal([true, true, true], Shown.Select(stake => stake.isOpen));
        Assert.Empty(opened);
        Tap("2000");
        Assert.Equal(("2000", "target"), opened[^1]);
    }

    [Fact]
    public void A_tap_is_not_taken_for_the_table_that_has_just_moved_there()
    {
        Open();
        var place = List.Rows[0].Object.WorldBounds.Center;
        SetTables([("2000", 2000), ("5000", 5000), ("10000", 10_000)]);
        game.Enqueue(new TablesReloadedAction("xp"));
        game.Test.Play(0.1).TapAt(place).Play(0.5);
        Assert.Empty(opened);
        Tap("2000");
        Assert.Single(opened);
    }

    [Fact]
    public void New_players_are_shown_around_once_and_find_the_same_tables_when_they_come_back()
    {
        game.Game.Resolve<OnboardingService>().SetData(null, []);
        // Home offers the table that the lesson is about to show, however rich the player is.
        game.Game.Resolve<TableStakes>().ChooseForPlayer(new() { softCurrencyBalance = 5000, selectedGameMode = GameVariant.Classic });
        Assert.Equal("500", game.Game.Resolve<TablesService>().selectedTableId);
        // While the tables pass by, nothing leads away from them.
        game.Open(SceneNames.TableSelection).Test.Play(0.1).Tap("Info").Play(1);
        // Quick second taps don't start a match, and neither do taps beside the table that the lesson is about.
        for (var steps = 0; steps < 3; steps++)
        {
            for (var taps = 0; taps < 2; taps++) Tap("500");
            game.Test.Play(0.5);
        }
        for (var taps = 0; taps < 3; taps++) Tap("5000");
        Assert.Empty(opened);
        Tap("500");
        Assert.Equal(("500", "target"), Assert.Single(opened));
        game.Test.Play(1);
        Open();
        Tap("2000");
        Assert.Equal(("2000", "target"), opened[^1]);
        backend.Answer("[\"TableStakes\"]", """{"data": {"addOnboardingFlags": ["TableStakes"]}}""");
    }

    /// <param name="isOneOpen">Otherwise a tap anywhere ends the lesson, and not only one on a closed table.</param>
    [Theory]
    [InlineData(true), InlineData(false)]
    public void A_new_player_who_picks_rules_that_the_linked_table_lacks_is_led_to_another_open_one(bool isOneOpen)
    {
        game.Game.Resolve<OnboardingService>().SetData(null, []);
        SetTables([.. Enumerable.Range(1, 12).Select(i => ($"{i}", i * 100))], change: table => table.id switch
        {
            "1" when isOneOpen => table,
            "12" => table with { clientConfigsPerVariant = [new() { variant = "classic" }] },
            _ => table with { lockState = "LOCKED" },
        });
        game.Game.Resolve<TableStakes>().Link("12");
        Open().Test.Play(1);
        Tap("12");
        game.Test.Play(0.6).Tap("tableStakes.tab.quick").Play(1);
        Tap("1");
        game.Test.Play(0.6);
        Tap(isOneOpen ? "1" : "2");
        Assert.Equal(isOneOpen ? [("1", "quick")] : [], opened);
        Assert.Null(game.Test.Play(1).Stage.Scenes[SceneNames.TableSelection]?.Canvas.Named("Lesson"));
    }

    [Theory]
    [InlineData(true), InlineData(false)]
    public void Newcomers_are_shown_the_tables_of_the_rules_that_they_chose(bool isAtHome)
    {
        game.Game.Resolve<OnboardingService>().SetData(null, []);
        game.Open(SceneNames.Home).Enqueue(isAtHome
            ? new SelectedGameModeUpdateAction(GameVariant.Quick) : new GoToTableSelectionDeeplinkAction(new() { ["mode"] = "quick" }));
        game.Test.Play(2);
        Assert.Equal(GameVariant.Quick, Shown.First().mode);
    }

    [Fact]
    public void Repeating_the_tour_starts_no_match_and_goes_back_to_the_lessons()
    {
        game.Game.Resolve<OnboardingService>().SetData(null, ["TableStakes"]);
        // A table that was opened in the meantime is shown on the next visit.
        SetTables([("500", 500), ("2000", 2000), ("5000", 5000)], news: ["2000"]);
        game.Open(SceneNames.Home).Open(SceneNames.Shop);
        game.Enqueue(new RepeatTablesTourAction());
        game.Test.Play(2);
        for (var steps = 0; steps < 3; steps++)
        {
            Tap("500");
            game.Test.Play(0.8);
        }
        game.Test.Play(1);
        Assert.Equal((SceneNames.Shop, 0), (game.Scenes.currentSceneName, opened.Count));
    }

    [Theory]
    [InlineData(SceneNames.Home, false), InlineData(SceneNames.TableSelection, true)]
    public void The_shop_has_a_back_button_if_no_bar_leads_to_where_the_player_came_from(string from, bool hasButton)
    {
        game.Open(SceneNames.Home).Open(from);
        game.Enqueue(new RequestShopWithSectionAction(ShopSection.SoftCurrency));
        game.Test.PlayUntil(() => game.Scenes.currentSceneName == SceneNames.Shop).Play(1);
        Assert.Equal(hasButton, game.Test.Find("Back").IsActive);
        if (!hasButton) return;
        game.Test.Tap("Back").Play(1);
        Assert.Equal(from, game.Scenes.currentSceneName);
    }

    [Fact]
    public void A_popup_keeps_describing_its_table_when_the_list_is_refreshed()
    {
        Open().Test.Tap("Info").PlayUntil(() => game.Popups.IsVisible(PopupNames.TableInfo)).Play(0.5);
        Assert.Contains(Words(), text => text.Contains("1,000 chips"));
        game.Enqueue(new WinStreakChangedAction());
        Assert.Contains(Words(), text => text.Contains("1,000 chips"));

        IEnumerable<string> Words() =>
            game.Test.Stage.Scenes[PopupNames.TableInfo]!.Canvas.All<Label>().Select(label => label.Text);
    }

    [Fact]
    public void The_first_game_of_Oklahoma_begins_with_its_rule()
    {
        game.Game.Resolve<OnboardingService>().SetData(null, ["TableStakes"]);
        game.Enqueue(new OpenTableAction(game.Game.Resolve<TablesService>().tableList![0], GameVariant.Oklahoma));
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.Oklahoma)).Play(0.5).Tap("lesson.done").Play(1);
        Assert.Equal(SceneNames.Matchmaking, game.Scenes.currentSceneName);
        Assert.Single(backend.Requests);
    }

    [Fact]
    public void A_closed_table_is_sold_with_those_before_it()
    {
        (string, int)[] all = [("500", 500), ("2000", 2000), ("5000", 5000), ("10000", 10_000)];
        SetTables(all, change: table => table.id == "500" ? table : table with
        {
            lockState = "LOCKED",
            xpTableUnlockShopPurchasable = table.id == "5000" ? null : new() { productId = "p" + table.id, billing = new("gems", 40) },
        });
        game.Game.Resolve<ShopService>().shopConfig.softCurrencyShopItems.AddRange(
            [new() { externalId = "p2000", billingCurrency = "gems", price = 40 },
                new() { externalId = "p10000", billingCurrency = "gems", price = 40 }]);
        Open();
        Assert.Equal([null, 40f, null, 80f], Shown.Select(stake => stake.price?.price));
        Tap("5000");
        Tap("10000");
        // A second tap that was meant for the table buys nothing.
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.PurchaseTable)).Play(0.1).Tap("purchaseTablePopup.priceText").Play(0.5);
        Assert.True(game.Popups.IsVisible(PopupNames.PurchaseTable));
        game.Test.Tap("purchaseTablePopup.priceText").Play(0.5);
        // The player has no gems to pay with.
        Assert.Equal((false, true), (game.Popups.IsVisible(PopupNames.PurchaseTable), game.Popups.IsVisible(PopupNames.Shop)));

        // A purchase that succeeds late still opens the tables, whatever screen the player is on by then. The list may have been reloaded.
        SetTables(all);
        game.Enqueue(new SoftCurrencyPurchaseSuccessAction([new(new() { externalId = "p2000" }, new())]));
        game.Test.Play(0.5);
        backend.Fail("tablesSelection");
        game.Open(SceneNames.Home).Test.Play(2);
        backend.Answer("tablesSelection", """
            {"data": {"me": {"inbox": [{"type": "xp:reward:table", "messageId": "m2000", "attributes": [{"name": "tableId", "value": "2000"}]}],
            "tablesSelection": {"tables": [{"id": "2000", "lockState": "UNLOCKED", "clientConfigsPerVariant": [{"variant": "target", "clientConfig": {}}]}]}}}}
            """);
        game.Test.Frame();
        Open();
        game.Test.Play(3);
        Assert.True(Assert.Single(Shown).isOpen);
    }

    [Fact]
    public void Players_who_cannot_pay_stay_at_the_list()
    {
        Open();
        game.Assume(state => state with { softCurrencyBalance = 1800 });
        Tap("2000");
        game.Test.Play(1);
        Assert.True(game.Popups.IsVisible(PopupNames.Shop));
        Assert.Equal("You need 200 more for this table.", game.Test.Find("Body").Get<Label>()!.Text);
        Assert.Equal(SceneNames.TableSelection, game.Scenes.currentSceneName);
    }

    [Fact]
    public void The_player_is_warned_once_about_a_table_without_trophies()
    {
        SetTables([("500", 500), ("800", 800), ("1000", 1000), ("1500", 1500), ("1800", 1800), ("2000", 2000), ("over", 2000), ("dear", 5001)],
            change: table => table.id is "500" or "over" or "dear" ? table with { leagueEventTable = table.id == "over" }
                : table with { trophies = new() { max = 100, curr = 100 } });
        Open().Test.Play(1);
        game.Reword("maxTrophy.title", "Table {tableId}, {prizeForTable} chips");
        Tap("1800");
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.MaxTrophy)).Play(0.5);
        Assert.Contains(game.Test.Stage.Scenes[PopupNames.MaxTrophy]!.Canvas.All<Label>(), label => label.Text == "Table 1800, 3,600 chips");
        game.Test.Tap("maxTrophy.another").Play(1);
        Assert.False(game.Popups.IsVisible(PopupNames.MaxTrophy));
        // Of the other tables that have trophies now, the player can only afford the first one.
        Assert.Equal("500", List.Rows.MinBy(row => row.Index)!.Item.table.id);
        Tap("800");
        game.Test.Play(1);
        Assert.Equal(SceneNames.Matchmaking, game.Scenes.currentSceneName);
    }

    [Theory]
    [InlineData(500, true, null)]
    [InlineData(499, true, "table_entry")]
    [InlineData(499, false, "out of funds")]
    public void Players_who_cannot_pay_watch_a_video_instead(long chips, bool isAllowed, string? way)
    {
        string? taken = null;
        game.App.AddListener<StartRewardedVideoAction>((action, _) => taken = action.source);
        game.App.AddListener<TableStakeOutOfFundsAction>((_, _) => taken = "out of funds");
        game.Game.Resolve<RewardedVideoService>()
            .SetData([new() { applovinAdUnitIds = [new("android", "rewarded")], handledBonusTypes = ["rvTable_1"] }]);
        game.Game.Resolve<ActivityBonusService>().SetBonusData([new() { type = "rvTable_1", interactable = isAllowed }]);
        SetTables([("500", 500)], change: table =>
            table with
            {
                clientConfigsPerVariant = [new() { variant = "classic", clientConfig = new() { rewardedVideoTrigger = "rvTable_1" } }]
            });
        // A booster that was chosen for a match that the player has left.
        game.Assume(state => state with { softCurrencyBalance = chips, activeBoosters = [new("xp", new())] });
        Open();
        Tap("500");
        game.Test.Play(1);
        Assert.Equal((way, way == null), (taken, game.Scenes.currentSceneName == SceneNames.Matchmaking));
        Assert.Empty(game.Dispatcher.AppState.activeBoosters!);
    }
}
