using System.Numerics;

namespace GinRummy.Game.Tests;

public sealed class ResultTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly Tracked tracking = new();

    internal readonly GameStage game;

    public ResultTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            ErrorInstaller.Install(bindings);
            AudioInstaller.Install(bindings);
            ProfileInstaller.Install(bindings);
            BoxesInstaller.Install(bindings);
            WinStreakInstaller.Install(bindings);
            BonusesInstaller.Install(bindings);
            AdvertisingInstaller.Install(bindings);
            BoostersInstaller.Install(bindings);
            EffectsInstaller.Install(bindings);
            ResultInstaller.Install(bindings);
            bindings.Single<OnboardingService>();
            TablesInstaller.Install(bindings);
            CollectionsInstaller.Install(bindings);
            bindings.Single<LobbyService>();
            bindings.Transient<IAtmosphereWebSocket>(_ => throw new InvalidOperationException("Nobody has words to ask the lobby"));
            bindings.Single<LeagueLessonService>();
            bindings.Screen<PlainScene>(SceneNames.Boot);
            bindings.Screen<PlainScene>(SceneNames.Matchmaking);
            bindings.Screen<PlainScene>(SceneNames.TableSelection);
            bindings.Screen<PlainScene>(SceneNames.Social);
            bindings.Instance<IGraphQlService>(backend);
            bindings.Instance<ITrackingService>(tracking);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        var tables = game.Game.Resolve<TablesService>();
        tables.SetTablesData([Table("1", 100), Table("2", 500), Table("3", 1000)], [], []);
        game.Assume(state => state with { match = new() { table = tables.Find("2") } });
    }

    static TableConfig Table(string id, int fee, int won = 12) => new()
    {
        id = id, lockState = "UNLOCKED", entryFee = new(fee), winnings = new(fee * 19 / 10),
        trophies = new() { forWin = 4, max = 100, curr = won }
    };

    public void Dispose() => game.Dispose();

    internal ResultTests Show(XpDataModel before, XpDataModel after, GameOutcomes outcomes)
    {
        game.Assume(state => state with
        {
            online = true,
            softCurrencyBalance = 5450,
            userProfile = new() { name = "Ada" },
            previousUserXpData = before,
            currentUserXpData = after,
            gameOutcomes = outcomes,
            gameState = state.gameState with { opponentProfile = new() { name = "Otis", serverUserId = "7" } },
        });
        game.Open(SceneNames.Boot).Open(SceneNames.Result);
        return this;
    }

    internal static GameOutcomes Won(params XpOutcomeReward[] rewards) => new()
    {
        gameOutcome = new(true, 104, 61),
        currencyOutcome = new(500, 950),
        trophyOutcome = new(4, 4),
        xpOutcome = new()
        {
            increments = new() { xp = 55, detail = [new("win", "30"), new("firstWinOfTheDay", "20"), new("consecutiveGame", "5")] },
            rewards = [.. rewards]
        },
    };

    string Text(string row) =>
        string.Join(' ', game.Test.Find(row).All<Label>().Select(label => label.Text).Where(text => text != ""));

    [Fact]
    public void Numbers_add_up_by_themselves_or_at_once_if_the_player_taps()
    {
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Test.Play(1);
        Assert.Contains("+30", Text("result.xp"));
        game.Test.TapAt(new(0, 0));
        Assert.EndsWith("+55", Text("result.xp"));
        Assert.Contains("65%", Text("Experience"));
        Assert.Equal("5,450", Text("ChipsSingle"));
        // Chips can also be bought here.
        game.Game.Resolve<InventoryService>().Initialize(new(), null);
        game.Enqueue(new InventoryBalanceUpdateAction(CurrencyType.Chips, 5450, 7950, null));
        game.Test.Play(1);
        Assert.Equal("7,950", Text("ChipsSingle"));
        game.Test.Tap("result.next").Play(1);
        Assert.Equal((SceneNames.Matchmaking, ResultFlowMatchType.ResultFlowNewMatch),
            (game.Scenes.currentSceneName, game.Dispatcher.AppState.match.startedFrom));
        var told = game.Dispatcher.AppState.resultFlowTracking!;
        Assert.Equal((true, "win"), (told["skipping_used"], told["game_result"]));
    }

    [Theory]
    [InlineData("result.won", "{finalPlayerScore} to {finalOpponentScore}", "104 to 61")]
    [InlineData("result.upsellTable.next.table.entry", "{upsellEntryFee} at table {tableId}, not {rematchEntryFee}", "1,000 at table 3, not 500")]
    [InlineData("result.upsellTable.sameTable.button", "Table {tableId} for {upsellEntryFee}", "Table 2 for 500")]
    [InlineData("result.upsellTable.higherTable.button", "For {upsellEntryFee}", "For 1,000")]
    [InlineData("result.bonus.value", " ({playerBonusReason})", "First win today (FirstWinOfTheDay) · Won again (ConsecutiveGame)")]
    public void A_new_text_from_the_server_can_say_more_about_a_match_than_the_old_one(string key, string text, string expected)
    {
        game.Reword(key, text);
        Show(new(100, 1, 10), new(100, 1, 65), Won() with { tableUpsellOutcome = new("2", "3") });
        game.Test.Play(8);
        Assert.True(Tells(expected));
    }

    /// <summary>The player has 5,450 chips.</summary>
    [Theory]
    [InlineData(5450, "Pay in chips"), InlineData(5451, "Watch a video")]
    public void A_new_text_can_say_that_a_video_would_pay_for_the_next_match(int fee, string expected)
    {
        const string Bonus = "rvTable_1";
        game.Game.Resolve<RewardedVideoService>()
            .SetData([new() { applovinAdUnitIds = [new("android", "rewarded")], handledBonusTypes = [Bonus] }]);
        game.Game.Resolve<ActivityBonusService>().SetBonusData([new() { type = Bonus, interactable = true }]);
        game.Game.Resolve<TablesService>().SetTablesData([Table("2", fee) with
        {
            clientConfigsPerVariant = [new() { variant = "classic", clientConfig = new() { rewardedVideoTrigger = Bonus } }],
        }], [], []);
        game.Assume(state => state with { match = state.match with { variant = new("classic") } });
        game.Reword("result.newMatch", """
            <condition var="resultRematchState"><equals value="rvForNewMatch">Watch a video</equals><default>Pay in chips</default></condition>
            """);
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Test.Play(8);
        Assert.True(Tells(expected));
        // The missing chips can be bought meanwhile.
        game.Assume(state => state with { softCurrencyBalance = fee });
        game.Enqueue(new InventoryItemBalanceChangedAction(new() { name = "chips" }, 5450, fee));
        game.Test.Play(1);
        Assert.True(Tells("Pay in chips"));
    }

    [Fact]
    public void A_player_in_a_hurry_taps_once_and_one_who_cannot_pay_stays()
    {
        Show(new(100, 5, 10), new(100, 5, 65), Won());
        // This tap was still meant for the end of the round.
        game.Test.Tap("result.next").Play(1);
        Assert.Equal(SceneNames.Result, game.Scenes.currentSceneName);
        game.Assume(state => state with { softCurrencyBalance = 499 });
        game.Test.Tap("result.next").Play(1);
        Assert.Equal(SceneNames.Result, game.Scenes.currentSceneName);
        game.Popups.Close(PopupNames.Shop);
        game.Test.Play(0.5);
        game.Assume(state => state with { softCurrencyBalance = 500 });
        game.Test.Tap("result.next").Play(1);
        Assert.Equal(SceneNames.Matchmaking, game.Scenes.currentSceneName);
    }

    [Fact]
    public void A_player_who_cannot_pay_for_the_next_table_still_reads_what_the_same_one_costs()
    {
        game.Reword("result.upsellTable.sameTable.button", "Again for {tableEntry}");
        Show(new(100, 5, 10), new(100, 5, 65), Won() with { tableUpsellOutcome = new("2", "3") });
        game.Assume(state => state with { softCurrencyBalance = 999 });
        game.Test.Play(8).Tap("result.upsellTable.higherTable.button").Play(1);
        Assert.Equal((true, true), (game.Popups.IsVisible(PopupNames.Shop), Tells("Again for 500")));
    }

    [Fact]
    public void A_beginner_who_cannot_pay_is_told_what_is_missing()
    {
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Assume(state => state with { softCurrencyBalance = 499 });
        game.Test.Play(1).Tap("result.next").Play(1);
        Assert.Equal((SceneNames.Result, true), (game.Scenes.currentSceneName, game.Popups.IsVisible(PopupNames.Shop)));
    }

    [Theory]
    [InlineData(true, SceneNames.Matchmaking), InlineData(false, SceneNames.TableSelection)]
    public void The_next_table_can_be_played_at_once_if_this_match_has_opened_it(bool opens, string scene)
    {
        Message news = new() { type = TablesService.OpeningMessage, attributes = [new("tableId", "3")] };
        game.Game.Resolve<TablesService>()
            .SetTablesData([Table("2", 500), Table("3", 1000) with { lockState = "LOCKED" }], [], opens ? [news] : []);
        Show(new(100, 1, 10), new(100, 1, 65), Won() with { tableUpsellOutcome = new("2", "3") });
        game.Test.Play(8).Tap("result.upsellTable.higherTable.button").Play(1);
        Assert.Equal(scene, game.Scenes.currentSceneName);
    }

    [Theory]
    [InlineData(60, SceneNames.Matchmaking), InlineData(-60, SceneNames.TableSelection)]
    public void Nobody_is_sent_to_the_table_of_the_leagues_once_it_has_closed(int seconds, string scene)
    {
        var end = game.Test.Time.GetUtcNow().ToUnixTimeSeconds() + seconds;
        game.Game.Resolve<TablesService>().SetTablesData([Table("2", 500) with { leagueEventTable = true, expireTs = end }], [], []);
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Test.Play(8).Tap("result.next").Play(1);
        Assert.Equal(scene, game.Scenes.currentSceneName);
    }

    [Theory]
    [InlineData("result.next", "2", ResultFlowMatchType.NewMatchSameStake)]
    [InlineData("result.upsellTable.higherTable.button", "3", ResultFlowMatchType.NewMatchHigherStake)]
    public void The_next_match_has_the_same_rules_whatever_its_stakes_are(string button, string table, string reason)
    {
        game.Assume(state => state with { match = state.match with { variant = GameVariant.Oklahoma } });
        Show(new(100, 1, 10), new(100, 1, 65), Won() with { tableUpsellOutcome = new("2", "3") });
        game.Test.Play(8).Tap(button).Play(1);
        var match = game.Dispatcher.AppState.match;
        Assert.Equal((SceneNames.Matchmaking, table, GameVariant.Oklahoma, reason),
            (game.Scenes.currentSceneName, match.table!.id, match.variant, match.startedFrom));
        // The player could already choose boosters on the result.
        Assert.True(match.skipsBoosters);
    }

    [Fact]
    public void The_opponents_face_leads_to_their_profile()
    {
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Test.Play(8).Tap("Opponent");
        Assert.Equal("7", game.Dispatcher.AppState.playerIdForProfile);
    }

    [Theory]
    [InlineData("result.home", false, SceneNames.Home), InlineData("Back", false, SceneNames.TableSelection)]
    [InlineData("result.home", true, SceneNames.Home), InlineData("Back", true, SceneNames.Home)]
    [InlineData("result.newChallenge", true, SceneNames.Social), InlineData("result.next", true, SceneNames.Matchmaking)]
    public void Each_button_leads_where_it_says(string button, bool isWithFriend, string scene)
    {
        game.Assume(state => state with { match = state.match with { isChallenge = isWithFriend } });
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Test.Play(8).Tap(button).Play(1);
        // Whoever wants to play with the same friend again invites them.
        Assert.Equal((scene, button == "result.next"), (game.Scenes.currentSceneName, game.Dispatcher.AppState.match.isHost));
    }

    /// <param name="won">How many trophies of the table the player has. There are a hundred.</param>
    [Theory]
    [InlineData(12, "Ready for the next table?", "Entry 500 · Win 950 · <sprite=3> 4")]
    [InlineData(100, "Ready for more trophies?", "Entry 500 · Win 950 · All trophies won")]
    public void Each_table_is_offered_with_its_own_trophies(int won, string title, string again)
    {
        game.Game.Resolve<TablesService>().SetTablesData([Table("2", 500, won), Table("3", 1000)], [], []);
        Show(new(100, 1, 10), new(100, 1, 65), Won() with { tableUpsellOutcome = new("2", "3") });
        game.Test.Play(8);
        var texts = game.Test.Stage.Scenes[SceneNames.Result]!.Canvas.All<Label>().Select(label => label.Text).ToArray();
        Assert.Contains(title, texts);
        Assert.Contains(texts, text => text.EndsWith(again));
        Assert.Contains(texts, text => text.EndsWith("Entry 1,000 · Win 1,900 · <sprite=3> 4"));
    }

    [Fact]
    public void News_waits_until_the_outcome_has_been_shown_and_covers_nothing_that_can_be_tapped()
    {
        var news = game.Game.Resolve<Banners>().Add("News", 104);
        Show(new(100, 1, 10), new(100, 1, 65), Won() with { tableUpsellOutcome = new("2", "3") });
        news.Show().Forget();
        game.Test.Play(1);
        Assert.False(news.IsShown);
        game.Test.PlayUntil(() => news.IsShown).Play(1);
        var buttons = game.Test.Stage.Scenes[SceneNames.Result]!.Roots.SelectMany(root => root.All<Button>()).Where(button => button.IsRunning);
        Assert.Contains(buttons, button => button.Object.Name == "result.upsellTable.higherTable.button");
        Assert.DoesNotContain(buttons, button => button.Object.WorldBounds.Overlaps(news.Panel.WorldBounds));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Players_who_have_paid_for_a_match_with_a_friend_see_that_however_it_ended(bool isWon)
    {
        game.Assume(state => state with { match = new() { isChallenge = true } });
        Show(new(100, 1, 10), new(100, 1, 65), Won() with { gameOutcome = new(isWon), currencyOutcome = new(100) });
        game.Test.Play(5);
        Assert.Contains("You paid for both", Text("result.chips"));
        Assert.Contains("−100", Text("result.chips"));
    }

    [Theory]
    [InlineData(false, "Trophies Up to rank 3 +4")]
    [InlineData(true, "Trophies <sprite=12> Saved by your booster · Up to rank 3 0")]
    public void The_players_new_rank_stands_beside_the_trophies(bool isProtected, string expected)
    {
        Show(new(100, 1, 10), new(100, 1, 65), Won() with
        {
            trophyOutcome = isProtected ? new(0, -2) { trophyProtection = true } : new(4, 4),
            leaguesOutcome = new() { currentPosition = 3, previousPosition = 5 },
        });
        game.Test.Play(5);
        Assert.Equal(expected, Text("result.trophies"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_new_level_shows_three_rewards_per_page_and_boxes_that_fail_to_open_do_not_hold_up_the_result(bool boxesOpen)
    {
        Show(new(100, 1, 60), new(150, 3, 15), Won(
            new()
            {
                level = 2, features = ["booster", "telescope"], consumables = [new("box_common", 1), new("chips", 500)],
                tables = [new("3"), new("9")]
            },
            new() { level = 3, consumables = [new("cardback_gold", 0), new("chips", 1500)], tables = [new("3")] }));
        game.Test.Tap("result.next").Play(1);
        // The back key doesn't leave the result while a new level is shown.
        game.Enqueue(new BackButtonAction());
        game.Test.Play(0.5);
        Assert.Equal("3 10% 4", Text("Experience"));
        Assert.Equal(3, Page().All<Prize>().Count());
        Assert.Equal(["Boosters", "Common box"], Page().All<Prize>().Take(2).Select(prize => prize.Amount.Text));
        Assert.Equal(["<sprite=0>\u00A01,500", "For a duplicate"], Page().All<Prize>().Last().Object.All<Label>().Select(label => label.Text));
        Next();
        Assert.Single(Page().All<Prize>());
        Next();
        game.Test.PlayUntil(() => game.Test.Stage.Scenes[PopupNames.RewardBox] != null).Play(0.5);
        if (boxesOpen)
        {
            backend.Answer("openSuitcase", """{"data": {"openSuitcase": {"state": "accepted", "goodsUpdates": []}}}""");
            game.Test.Tap("Box").Play(1).Tap("rewardBox.next").Play(0.5);
        }
        else backend.Fail("openSuitcase", status: 400);
        game.Test.Play(1).Tap("result.next").Play(1);
        Assert.Equal(SceneNames.Matchmaking, game.Scenes.currentSceneName);

        SceneObject Page() => game.Test.Find("Level up");
        void Next()
        {
            Page().All<Button>().Single().Click();
            game.Test.Play(0.5);
        }
    }

    [Fact]
    public void Players_who_go_on_tapping_see_their_new_level_and_get_past_it()
    {
        Show(new(100, 1, 60), new(150, 2, 15), Won(new XpOutcomeReward { level = 2 }));
        var next = new Vector2(270, 387);
        game.Test.PlayUntil(IsNew);
        game.Test.Play(0.3).TapAt(next);
        Assert.True(IsNew());
        for (var i = 0; i < 2; i++) game.Test.Play(0.3).TapAt(next);
        Assert.False(IsNew());

        bool IsNew() => game.Test.Stage.Scenes.Named("Level up") != null;
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Two_strangers_can_agree_on_another_match_only_if_that_is_switched_on(bool isOn)
    {
        game.Assume(state => state with { continuousPlayEnabled = isOn, rematchWaitTimeout = 20, doubleUp = new() { isUnlocked = true } });
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Test.TapAt(new(0, 0)).Play(2);
        Assert.Equal(isOn, game.Test.Find("Rematch").IsActive);
        if (!isOn) return;
        game.Test.Find("Rematch").Find<Button>()!.Click();
        game.Test.Play(0.5);
        Assert.Contains("up to your opponent", Text("Rematch"));
        game.Enqueue(new LobbyTableCreatedAction(new("1", "2")));
        game.Test.Play(0.5).Find("Rematch").Find<Button>()!.Click();
        game.Test.Play(0.5);
        Assert.True(game.Dispatcher.AppState.doubleUp.active);
        Assert.Equal(ResultFlowMatchType.ResultFlowRematch, game.Dispatcher.AppState.match.startedFrom);
        game.Test.Play(11);
        Assert.Equal(AppError.OpponentNotConnected, game.Dispatcher.AppState.lastError);
        Assert.False(game.Test.Find("Rematch").IsActive);
    }

    [Fact]
    public void The_streak_comes_before_what_the_match_has_brought_and_its_chips_stay_in_the_counter_on_the_way_to_the_shop()
    {
        Streak(new() { currentProgress = 3, lastGameLost = true });
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Test.PlayUntil(() => game.Test.Stage.Scenes.Named("winStreak.lost.leave") != null);
        Assert.Equal((1, 0), (game.Test.Find("Streak").Opacity, game.Test.Find("result.xp").Opacity));
        Assert.Equal("4,500", Text("ChipsSingle"));
        game.Open(SceneNames.TableSelection);
        game.Assume(state => state with { softCurrencyBalance = 5600 });
        game.Scenes.Back();
        game.Test.PlayUntil(() => game.Test.Stage.Scenes.Named("winStreak.lost.leave") != null);
        Assert.Equal(0, game.Test.Find("result.xp").Opacity);
        Assert.Equal("4,650", Text("ChipsSingle"));
        game.Test.Play(1.1).Tap("winStreak.lost.leave").Play(6);
        Assert.EndsWith("+55", Text("result.xp"));
        Assert.Equal("5,600", Text("ChipsSingle"));
    }

    [Fact]
    public void Each_bonus_is_named_with_its_own_amount()
    {
        var won = Won();
        won.xpOutcome!.increments!.detail.AddRange([new("stakeMultiplier", "55"), new("xpBoostMultiplier", "110")]);
        Show(new(1000, 5, 10), new(1000, 5, 230), won);
        game.Test.Play(1).TapAt(new(0, 0));
        Assert.Equal("Experience (XP) First win today +20 · Won again +5 Table bonus +55 · <sprite=11> Booster +110 +220", Text("result.xp"));
    }

    [Fact]
    public void A_newcomers_first_match_leads_home_when_they_have_read_its_result()
    {
        game.Game.Resolve<OnboardingService>().SetData(null, ["FirstRealGameFinished"]);
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Test.Play(60).TapAt(new(0, 0)).Play(5);
        Assert.Equal(SceneNames.Result, game.Scenes.currentSceneName);
        game.Test.Tap("result.next").Play(1);
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
    }

    /// <summary>While a popup is open, or the network is gone, nobody is led away.</summary>
    [Fact]
    public void A_match_in_a_tower_leads_back_there_once_its_result_could_be_read()
    {
        var isBack = false;
        game.App.AddListener<ResultFlowSpecialEventCompleteAction>((_, _) => isBack = true);
        game.Assume(state => state with { match = new() { tower = 1 } });
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Test.TapAt(new(0, 0)).Play(0.5);
        game.Popups.Show(PopupNames.WinStreakInfo);
        game.Test.Play(10);
        game.Popups.Close(PopupNames.WinStreakInfo);
        game.Assume(state => state with { online = false });
        game.Test.Play(10);
        Assert.False(isBack);
        game.Assume(state => state with { online = true });
        game.Test.Play(4);
        Assert.True(isBack);
    }

    /// <summary>Twenty gems buy the missing chips.</summary>
    [Theory]
    [InlineData(20), InlineData(19)]
    public void A_rematch_waits_for_a_player_whose_gems_buy_the_missing_chips(int gems)
    {
        game.Game.Resolve<ShopService>().RequestStoreProducts([new() { shopPackages = [new() { category = ShopSection.SoftCurrency,
            purchasables = [new() { productId = "chips_1", billing = new("gems", 20), shopGoods = [new("chips", 2500)],
                businessConfigs = [new("displayInShop", "true")] }] }] }]).Forget();
        game.Assume(state => state with { continuousPlayEnabled = true, rematchWaitTimeout = 20, hardCurrencyBalance = gems });
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Test.TapAt(new(0, 0)).Play(2);
        game.Assume(state => state with { softCurrencyBalance = 499, activeBoosters = [new("", new() { name = "xp_boost" })] });
        game.Test.Find("Rematch").Find<Button>()!.Click();
        game.Test.Play(1);
        Assert.True(game.Popups.IsVisible(PopupNames.Shop));
        Assert.Equal((gems >= 20, gems >= 20), (game.Test.Find("Rematch").IsActive, game.Dispatcher.AppState.activeBoosters is { Count: > 0 }));
    }

    [Fact]
    public void An_unanswered_offer_of_a_rematch_expires()
    {
        game.Assume(state => state with { continuousPlayEnabled = true, rematchWaitTimeout = 5 });
        Show(new(100, 1, 10), new(100, 1, 65), Won());
        game.Test.TapAt(new(0, 0)).Play(2);
        game.Enqueue(new LobbyContinuousPlayAcceptedAction(new()));
        game.Test.Play(1);
        Assert.Contains("wants to play again", Text("Rematch"));
        game.Test.Play(6);
        Assert.False(game.Test.Find("Rematch").IsActive);
    }

    [Fact]
    public void Better_boxes_are_explained_once()
    {
        game.Game.Resolve<OnboardingService>().SetData(null, ["FtueFinished"]);
        var won = Won(new XpOutcomeReward { level = 2 });
        Show(new(100, 1, 60), new(150, 2, 15),
            won with { xpOutcome = won.xpOutcome! with { status = new() { level = 2 }, chestUpgrades = [new(2, true)] } });
        game.Test.Tap("result.next").Play(2);
        for (var steps = 0; steps < 2; steps++) game.Test.Tap("Go on").Play(1);
        Assert.Null(game.Test.Stage.Scenes.Named("Lesson"));
        Assert.Contains("ChestUpgrade", backend.Requests[^1]);
        game.Test.Find("Level up").All<Button>().Single().Click();
        game.Test.Play(1).Tap("result.next").Play(1);
        Assert.Equal(SceneNames.Matchmaking, game.Scenes.currentSceneName);
    }

    [Fact]
    public void The_streaks_bank_counts_up_by_what_the_win_has_added_and_a_tap_tells_what_is_in_it()
    {
        Streak(new() { currentProgress = 2, piggyBankWinStreak = true });
        Show(new(100, 1, 10), new(100, 1, 20), Won() with { winStreakOutcome = new() { wonPiggyBankRewards = [new("chips", 100)] } });
        Assert.Contains("50 chips in the bank", Text("Streak"));
        game.Test.Play(8);
        Assert.Contains("150 chips in the bank", Text("Streak"));
        game.Test.TapAt(game.Test.Find("Streak").WorldBounds.Center).Play(0.5);
        Assert.Contains("So far it holds 150 chips", Text("Flyout"));
    }

    [Theory]
    [InlineData("panel.winStreak.tooltip.piggyBank.reward.icon", "{panel.winStreak.tooltip.piggyBank.reward.name}: ",
        "chips: 150 chips in the bank")]
    [InlineData("winStreak.count", "{result.winStreak.piggyBank.tableRewards.item0.amount} more", "100 more")]
    public void A_new_text_can_say_more_about_the_streaks_bank(string key, string text, string expected)
    {
        game.Reword(key, text);
        Streak(new() { currentProgress = 2, piggyBankWinStreak = true });
        Show(new(100, 1, 10), new(100, 1, 20), Won() with { winStreakOutcome = new() { wonPiggyBankRewards = [new("chips", 100)] } });
        game.Test.Play(8);
        Assert.Contains(expected, Text("Streak"));
    }

    [Fact]
    public void A_bank_is_only_open_when_the_server_says_so()
    {
        Streak(new() { currentProgress = 5, piggyBankWinStreak = true });
        Show(new(100, 1, 10), new(100, 1, 20), Won());
        game.Test.Play(8).Tap("winStreak.reward.collect").Play(0.5);
        backend.Fail("claimWinStreakReward", status: 400);
        game.Test.Play(0.5);
        backend.Answer("{winStreak", """
            { "data": { "me": { "winStreak": { "currentProgress": 5, "goal": 5, "piggyBankWinStreak": true,
            "piggyBankContent": [{ "name": "chips", "amount": 150 }] } } } }
            """);
        game.Test.Play(0.5);
        Assert.Contains("150 chips in the bank", Text("Streak"));
        Assert.True(Tells("your present is safe"));
    }

    [Fact]
    public void A_present_that_was_collected_isnt_called_refused_if_the_streak_cant_be_loaded_afterwards()
    {
        Streak(new() { currentProgress = 5, piggyBankWinStreak = true });
        Show(new(100, 1, 10), new(100, 1, 20), Won());
        game.Test.Play(8).Tap("winStreak.reward.collect").Play(0.5);
        backend.Answer("claimWinStreakReward", """{ "data": { "claimWinStreakReward": { "status": "granted", "goodsUpdates": [] } } }""");
        game.Test.Play(0.5);
        backend.Fail("{winStreak", status: 400);
        game.Test.Play(0.5);
        Assert.False(Tells("your present is safe"));
    }

    /// <summary>The server may leave a full streak as it is until the next match.</summary>
    [Theory]
    [InlineData(3, true), InlineData(5, false)]
    public void What_a_full_streak_has_brought_is_collected_at_home_unless_the_player_has_it(int lastRewardedTier, bool isAsked)
    {
        Streak(new() { currentProgress = 5, lastRewardedTier = lastRewardedTier, piggyBankWinStreak = true });
        game.Open(SceneNames.Boot).Open(SceneNames.Home).Test.Play(1);
        Assert.Equal(isAsked, backend.Requests.Any(request => request.Contains("claimWinStreakReward")));
    }

    bool Tells(string text) => game.Test.Stage.Scenes.Loaded.Append(game.Test.Stage.Overlay)
        .SelectMany(scene => scene.Canvas.All<Label>()).Any(label => label.Text.Contains(text));

    [Fact]
    public void A_lost_streak_can_be_given_up()
    {
        Streak(new() { currentProgress = 3, lastGameLost = true });
        Show(new(100, 1, 10), new(100, 1, 20), Won());
        // Whoever wants to leave is asked at once.
        game.Enqueue(new BackButtonAction());
        // Whoever is tapping the result away hasn't read the question yet.
        game.Test.PlayUntil(() => game.Test.Stage.Scenes.Named("winStreak.lost.leave") != null, 1.5).Play(0.8).Tap("winStreak.lost.leave").Play(2);
        Assert.DoesNotContain(backend.Requests, request => request.Contains("resetWinStreak"));
        Assert.Equal("Close", game.Test.Find("Step 4").Children[^1].Name);
        game.Test.Tap("winStreak.lost.leave").Play(0.5);
        Assert.Contains(backend.Requests, request => request.Contains("resetWinStreak"));
        Assert.Contains("starts a new one", Text("Streak"));
        game.Test.Play(1);
        // Now the server has heard of it, and the steps that have gone out stay as they are.
        backend.Answer("resetWinStreak", """{"data": {"resetWinStreak": true}}""");
        game.Test.Play(0.1);
        backend.Answer("{winStreak", """{"data": {"me": {"winStreak": {"goal": 5}}}}""");
        game.Test.Play(0.1);
        Assert.Equal(1, game.Test.Find("Step 4").Scale.X);
        game.Test.Tap("result.next").Play(1);
        Assert.Equal(SceneNames.Matchmaking, game.Scenes.currentSceneName);
    }

    [Fact]
    public void A_single_win_ends_without_a_question()
    {
        Streak(new() { currentProgress = 1, lastGameLost = true }, canBeSaved: false);
        Show(new(100, 1, 10), new(100, 1, 20), Won());
        game.Test.PlayUntil(() => Text("Streak").Contains("starts a new one")).Play(5).Tap("result.next").Play(1);
        Assert.Equal(SceneNames.Matchmaking, game.Scenes.currentSceneName);
    }

    /// <param name="status">The status of the answer to the purchase; 0 if it only arrives after the player has gone on.</param>
    [Theory]
    [InlineData(200), InlineData(0), InlineData(400)]
    public void A_streak_is_saved_unless_the_server_refuses(int status)
    {
        const string Bought = """[{"state": "accepted", "goodsUpdates": []}]""";
        Streak(new() { currentProgress = 3, lastGameLost = true });
        game.Assume(state => state with { hardCurrencyBalance = 20 });
        Show(new(100, 1, 10), new(100, 1, 20), Won());
        game.Test.Play(8).Tap("winStreak.lost.save").Play(0.5).Tap("winStreak.lost.leave");
        if (status == 200) backend.Answer("v4/purchase", Bought);
        else if (status == 400) backend.Fail("v4/purchase", status: 400);
        game.Test.Play(status == 0 ? 16 : 6);
        Assert.DoesNotContain(backend.Requests, request => request.Contains("resetWinStreak"));
        Assert.Equal(status == 400, game.Test.Stage.Scenes.Named("winStreak.lost.save") != null);
        if (status == 400) return;
        if (status == 0)
        {
            // Until there is an answer, the streak stays lost, whatever else the player looks at.
            game.Open(SceneNames.TableSelection).Open(SceneNames.Result).Test.Play(1);
            Assert.Equal("Close", game.Test.Find("Step 4").Children[^1].Name);
            backend.Answer("v4/purchase", Bought);
        }
        // The purchase is announced after a few seconds, even if the shop's new catalogue hasn't arrived.
        game.Test.Play(6);
        backend.Answer("{winStreak",
            """{"data": {"me": {"winStreak": {"currentProgress": 3, "goal": 5, "piggyBankWinStreak": true, "piggyBankContent": [{"name": "chips", "amount": 150}]}}}}""");
        game.Test.Play(0.5);
        Assert.Contains("3 wins in a row 150 chips in the bank", Text("Streak"));
        Assert.DoesNotContain(game.Test.Find("Step 4").Children, sign => sign.Name == "Close");
    }

    [Fact]
    public void Chips_lost_in_the_first_match_are_refunded_but_not_counted_before_the_player_has_them()
    {
        game.Game.Resolve<InventoryService>().Initialize(new(), null);
        Streak(new() { currentProgress = 3, lastGameLost = true });
        Show(new(100, 1, 10), new(100, 1, 20),
            Won() with { gameOutcome = new(false, 61, 104), currencyOutcome = new(500), firstGameOutcome = new(500) });
        game.Test.Play(8);
        Assert.Equal("Chips Your entry −500", Text("result.chips"));
        Assert.Equal("4,950", Text("ChipsSingle"));
        // The player saves their streak.
        game.Enqueue(new InventoryBalanceUpdateAction("gems", 20, 5, "currency"));
        game.Test.Play(1);
        Assert.Equal("4,950", Text("ChipsSingle"));
    }

    /// <param name="status">The status of the answer; 0 if there is none.</param>
    [Theory]
    [InlineData(0, 16, "No answer yet"), InlineData(400, 0.5, "your present is safe")]
    public void A_step_of_the_streak_brings_its_reward_without_holding_up_the_result(int status, double seconds, string told)
    {
        Streak(new() { currentProgress = 3 });
        Show(new(100, 1, 10), new(100, 1, 20), Won());
        game.Test.Play(8).Tap("winStreak.reward.collect").Play(0.5);
        if (status > 0)
        {
            backend.Fail("claimWinStreakReward", status: status);
            game.Test.Play(0.1);
            backend.Answer("{winStreak", """
                { "data": { "me": { "winStreak": { "currentProgress": 3, "goal": 5,
                "rewardsAtProgress": [{ "streakPosition": 3, "rewards": [{ "name": "box_common", "amount": 1 }] }] } } } }
                """);
        }
        game.Test.Play(seconds);
        Assert.True(Tells(told));
        game.Test.Play(0.5).Tap("result.next").Play(1);
        Assert.Equal(SceneNames.Matchmaking, game.Scenes.currentSceneName);
    }

    [Fact]
    public void Players_who_go_on_tapping_after_a_box_see_the_rest_of_the_result_at_once()
    {
        Streak(new() { currentProgress = 3 });
        Show(new(100, 1, 60), new(150, 2, 15), Won(new XpOutcomeReward { level = 2 }));
        game.Test.Play(8).Tap("winStreak.reward.collect").Play(0.5);
        backend.Answer("claimWinStreakReward",
            """{"data": {"claimWinStreakReward": {"status": "granted", "goodsUpdates": [{"item": {"name": "box_common"}, "changeAmount": 1}]}}}""");
        game.Test.Play(0.1);
        backend.Answer("{winStreak", """{"data": {"me": {"winStreak": {"currentProgress": 3, "lastRewardedTier": 3, "goal": 5}}}}""");
        game.Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.RewardBox)).Play(0.5);
        backend.Answer("openSuitcase", """{"data": {"openSuitcase": {"state": "accepted", "goodsUpdates": []}}}""");
        game.Test.Tap("Box").Play(1).Tap("rewardBox.next");
        for (var i = 0; i < 4; i++) game.Test.Play(0.3).Tap("result.next");
        Assert.EndsWith("+55", Text("result.xp"));
    }

    [Fact]
    public void A_streaks_box_opens_over_no_other_screen()
    {
        Streak(new() { currentProgress = 3 });
        Show(new(100, 1, 10), new(100, 1, 20), Won());
        game.Test.Play(8).Tap("winStreak.reward.collect").Play(0.5);
        // A link leads elsewhere before the server answers.
        game.Open(SceneNames.TableSelection);
        backend.Answer("claimWinStreakReward",
            """{"data": {"claimWinStreakReward": {"status": "granted", "goodsUpdates": [{"item": {"name": "box_common"}, "changeAmount": 1}]}}}""");
        game.Test.Play(0.1);
        backend.Answer("{winStreak", """{"data": {"me": {"winStreak": {"currentProgress": 3, "lastRewardedTier": 3, "goal": 5}}}}""");
        game.Test.Play(1);
        Assert.False(game.Popups.IsVisible(PopupNames.RewardBox));
    }

    [Fact]
    public void Players_who_come_back_from_the_shop_find_the_result_as_they_left_it()
    {
        Streak(new() { currentProgress = 2 });
        Show(new(100, 1, 60), new(150, 2, 15), Won(new XpOutcomeReward { level = 2, consumables = [new("box_common", 1)] }));
        game.Test.Play(8).Find("Level up").All<Button>().Single().Click();
        game.Test.PlayUntil(() => game.Test.Stage.Scenes[PopupNames.RewardBox] != null).Play(0.5);
        game.Enqueue(new CloseRewardBoxPopupAction());
        game.Test.Play(1);
        game.Open(SceneNames.TableSelection);
        // There they bought a table, and thought about inviting a friend.
        game.Game.Resolve<TablesService>().Select("3");
        game.Assume(state => state.PlayWith(new() { userId = "8", profile = new() { name = "Ingrid" } }, GameVariant.Quick));
        game.Scenes.Back();
        game.Test.Play(2);
        Assert.Equal((SceneNames.Result, "Otis"), (game.Scenes.currentSceneName, game.Dispatcher.AppState.gameState.opponentProfile!.name));
        Assert.Null(game.Test.Stage.Scenes.Named("Level up"));
        Assert.Null(game.Test.Stage.Scenes[PopupNames.RewardBox]);
        Assert.EndsWith("+55", Text("result.xp"));
        Assert.Single(tracking.Events, told => told.Name == "Game_Finish_Flow");
        game.Test.Tap("result.next").Play(1);
        Assert.Equal(SceneNames.Matchmaking, game.Scenes.currentSceneName);
        Assert.Equal("2", game.Game.Resolve<TablesService>().selectedTableId);
    }

    internal void Streak(WinStreakDTO streak, bool canBeSaved = true) => game.Game.Resolve<WinStreakService>().Initialize(streak with
    {
        goal = 5,
        rewardsAtProgress = [new() { streakPosition = 3, rewards = [new("box_common", 1)] },
            new() { streakPosition = 5, rewards = [new("box_uncommon", 1)] }],
        piggyBankContent = [new("chips", 150)],
        winStreakTableRewardsList = [new() { tableId = "2" }],
        safeStreakPurchasable = canBeSaved ? new() { productId = "save", billing = new("gems", 15) } : null,
    });

    [Fact]
    public void The_experience_bar_fills_level_by_level()
    {
        var model = new XpAnimationModel(new(1000, 4, 300), new(1500, 6, 250),
            new()
            {
                detail =
                [
                    new("WIN", "50"), new("tip", "x"), new("consecutiveGame", "5"), new("firstWinOfTheDay", "25"), new("consecutiveGame", "5"),
                ],
            });
        Assert.Equal([new(4, 5, 0.3f, 1), new(5, 6, 0, 1), new(6, 6, 0, 250 / 1500f)], model.Loops);
        Assert.Equal([new(XpIncrementReason.Win, 50), new(XpIncrementReason.FirstWinOfTheDay, 25),
            new(XpIncrementReason.ConsecutiveGame, 10), new(XpIncrementReason.Unknown, 0)], model.Increments);
        Assert.Equal(85, model.FinalValue);
    }
}
