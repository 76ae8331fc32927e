using System.Text.Json;

namespace GinRummy.Game.Tests;

public sealed class LeagueTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly GameStage game;

    public LeagueTests()
    {
        game = GameStage.WithHome(bindings =>
        {
            bindings.Instance<IGraphQlService>(backend);
            ErrorInstaller.Install(bindings);
            ProfileInstaller.Install(bindings);
            BoxesInstaller.Install(bindings);
            bindings.Single<ActivityBonusService>();
            OnboardingInstaller.Install(bindings);
            WinStreakInstaller.Install(bindings);
            TablesInstaller.Install(bindings);
            LeaguesInstaller.Install(bindings);
            bindings.Screen<PlainScene>(SceneNames.Boot);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        game.Assume(state => state with { online = true });
    }

    TestStage Test => game.Test;

    public void Dispose() => game.Dispose();

    static LeagueDataResponseLeague Group(int rows, int up, int down, int own = 1) => new()
    {
        divisionId = "3",
        seasonId = "s1",
        divisionInstanceInfo = new() { userId = $"{own}", position = own, promotionNumberOfUsers = up, demotionNumberOfUsers = down },
        ranking =
        [
            .. Enumerable.Range(1, rows).Select(place => new LeagueDataResponseLeagueDivisionInstanceUserEntry
            {
                position = place, points = 10 * (rows - place), userId = $"{place}",
                user = new() { profile = new() { name = $"Player {place}" } },
                rewards = place == 1 ? [new("box_rare", 1)] : place <= 3 ? [new("box_common", 1)] : [],
            }),
        ],
    };

    static string Answer(LeagueDataResponseLeague league) =>
        JsonSerializer.Serialize(new { data = new { me = new { leagues = league } } }, new JsonSerializerOptions { IncludeFields = true });

    List<LeagueItem> Items(LeagueDataResponseLeague league) =>
        LeagueList.Of(league, game.Game.Resolve<InventoryService>(), game.Game.Resolve<LocalizationService>());

    [Theory]
    [InlineData(6, 2, 2, "U12 S34 D56")]
    [InlineData(4, 0, 1, "S123 D4")]
    [InlineData(4, 2, 0, "U12 S34")]
    [InlineData(4, 2, 2, "U12 D34")]
    [InlineData(2, 0, 0, "S12")]
    [InlineData(4, 3, 3, "U1 D234")]
    [InlineData(2, 3, 3, "U12")]
    public void The_top_of_a_group_moves_up_and_the_bottom_moves_down(int rows, int up, int down, string expected) =>
        Assert.Equal(expected,
            string.Concat(Items(Group(rows, up, down))
                .Select(item => item is ZoneItem zone ? $" {$"{zone.zone}"[0]}" : $"{((RankItem)item).position}")).Trim());

    /// <summary>Without trophies nobody has a rank.</summary>
    [Fact]
    public void The_first_trophies_of_a_season_are_news_to_players_who_have_looked_at_the_league_before()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Leagues);
        var league = Group(20, 5, 5, own: 20);
        Load(league with { divisionInstanceInfo = league.divisionInstanceInfo! with { position = 0 } });
        game.Open(SceneNames.Home);
        game.Enqueue(new GameResultReadyAction(new() { gameOutcomes = new() { leaguesOutcome = new(12, 20, "3", 10) } }));
        game.Enqueue(new UserDataReadyAction(new() { leagues = Group(20, 5, 5, own: 12) }, new(), null));
        Assert.Equal(1, game.Dispatcher.AppState.leagueChanges);
    }

    [Fact]
    public void The_league_is_shown_without_the_ranking_of_the_division_and_follows_the_player()
    {
        game.Assume(state => state with { leaguePositionInLastSession = 7 });
        game.Open(SceneNames.Boot).Open(SceneNames.Leagues);
        Assert.Contains(backend.Requests, request => request.Contains("\"limit\":100", StringComparison.Ordinal));
        backend.Fail("leaguesDivisionGlobalRanking");
        backend.Fail("divisionInstanceInfo");
        Test.Play(1).Tap("standby.again");
        backend.Fail("leaguesDivisionGlobalRanking");
        backend.Answer("divisionInstanceInfo", Answer(Group(20, 5, 5, own: 12)));
        // The greeting for a new season stays for a moment.
        Test.Play(1);
        Assert.NotNull(Test.Stage.Scenes.Named("Greeting"));
        Test.Play(4);
        Assert.Equal(12, game.Dispatcher.AppState.leagueSeen.position);
        Assert.NotNull(Test.Find("Pinned").Child("Row")?.All<Label>().FirstOrDefault(label => label.Text == "12"));
        // What they have seen there is no news when their document is loaded again.
        game.Enqueue(new UserDataReadyAction(new() { leagues = Group(20, 5, 5, own: 12) }, new(), null));
        Assert.Equal((0, 7), (game.Dispatcher.AppState.leagueChanges, game.Dispatcher.AppState.leaguePositionInLastSession));

        game.Open(SceneNames.Home).Open(SceneNames.Leagues);
        backend.Fail("leaguesDivisionGlobalRanking");
        backend.Answer("divisionInstanceInfo", Answer(Group(20, 5, 5, own: 9)));
        Test.Play(0.1);
        Assert.Null(Test.Stage.Scenes.Named("Greeting"));
        Test.Play(3);
        Assert.Equal(9, game.Dispatcher.AppState.leagueSeen.position);

        // The season ends while the player looks at the ranking. At home, they see how.
        game.Enqueue(new LeagueSeasonEndedAction());
        Test.Frame();
        backend.Fail("leaguesDivisionGlobalRanking");
        backend.Answer("divisionInstanceInfo",
            Answer(Group(20, 5, 5) with { seasonId = "s2", rewards = [new() { seasonId = "s1", divisionId = "3", position = 9 }] }));
        Test.Play(3);
        Assert.False(game.Popups.IsAnyVisible);
        game.Open(SceneNames.Boot).Open(SceneNames.Home).Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.SeasonEnd)).Play(1)
            .Tap("seasonEnd.next").Play(1);
        Assert.Contains(Test.Stage.Scenes[PopupNames.SeasonEnd]!.Canvas.All<Label>(),
            label => label.Text.StartsWith("You stay in the Silver division.", StringComparison.Ordinal));
    }

    /// <summary>Players without a division have none, for example.</summary>
    [Theory]
    [InlineData("null")]
    [InlineData("""{"status": "ERROR"}""")]
    [InlineData("""{"status": "CLOSED"}""")]
    public void A_ranking_that_the_server_does_not_have_is_no_reason_to_load_everything_again(string ranking)
    {
        var isReloaded = false;
        game.App.AddListener<OutOfStepAction>((_, _) => isReloaded = true);
        game.Open(SceneNames.Boot).Open(SceneNames.Leagues);
        backend.Answer("leaguesDivisionGlobalRanking", $$$"""{"data": {"me": {"leaguesDivisionGlobalRanking": {{{ranking}}} } } }""");
        backend.Answer("divisionInstanceInfo", Answer(Group(4, 1, 1)));
        Test.Play(5);
        Assert.False(isReloaded);
        Assert.Superset(
            new HashSet<string>
            {
                "Up to the Gold division", "Stay in the Silver division", "Down to the Bronze division",
            },
            Texts(SceneNames.Leagues).ToHashSet());
    }

    [Theory]
    [InlineData("leagues.bonus", "{currentDivisionId} in {leagues.tab.name}", "3 in league")]
    [InlineData("leagues.tab.label", "In the {leagues.tab.name}", "In the leaderboard")]
    [InlineData("leagues.countdown", "Ends in {leagues.countdown.days} days", "Ends in 2 days")]
    public void A_new_text_from_the_server_can_say_more_about_the_league_than_the_old_one(string key, string text, string expected)
    {
        game.Reword(key, text);
        game.Open(SceneNames.Boot).Open(SceneNames.Leagues);
        Load(Group(20, 5, 5) with { endTs = Test.Time.GetUtcNow().ToUnixTimeSeconds() + 200_000 });
        Assert.Contains(Test.Stage.Scenes[SceneNames.Leagues]!.Canvas.All<Label>(), label => label.Text.EndsWith(expected));
    }

    [Fact]
    public void Players_who_are_too_far_down_for_the_ranking_see_the_best_of_their_group()
    {
        foreach (var place in new[] { 70, 60 })
        {
            game.Open(SceneNames.Boot).Open(SceneNames.Leagues);
            Load(Group(20, 5, 0, own: place));
            Test.Play(2);
            Assert.Contains("Player 1", Texts(SceneNames.Leagues));
            // They look at it while others pass each other.
            game.Enqueue(new UserDataTakenAction());
            Test.Frame();
            Load(Group(19, 5, 0, own: place));
            Assert.Contains("Player 1", Texts(SceneNames.Leagues));
        }
    }

    [Fact]
    public void Players_without_a_group_can_look_at_the_divisions_and_then_see_their_own()
    {
        game.Open(SceneNames.Boot).Enqueue(new OpenLeaguesSceneAction(openInfo: true));
        Test.PlayUntil(() => game.Dispatcher.AppState.currentScene == SceneNames.Leagues).Play(0.5);
        Load(new() { divisionId = "-1", seasonId = "s1", endTs = Test.Time.GetUtcNow().ToUnixTimeSeconds() + 3600 });
        Assert.True(game.Popups.IsVisible(PopupNames.LeagueInfo));
        game.Popups.CloseAll();
        Test.Play(0.5);
        Assert.Equal((true, false), (Test.Find("Info").IsActive, Test.Find("Badge").IsActive));
        Assert.NotNull(Test.Find("Info").Parent!.Find<Countdown>(inactiveToo: false));

        game.Enqueue(new LeagueSeasonEndedAction());
        Test.Frame();
        Load(Group(20, 5, 5, own: 12));
        Assert.Equal((true, true, true), (Test.Find("Info").IsActive, Test.Find("Badge").IsActive, Test.Find("Pinned").IsActive));
        Assert.False(Test.Stage.Scenes[SceneNames.Leagues]!.Canvas.Child("Invitation")!.IsActive);
    }

    [Fact]
    public void Only_one_division_s_boxes_are_looked_up_at_a_time()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Leagues);
        Load(Group(20, 5, 5));
        game.Popups.Show(PopupNames.LeagueInfo);
        Test.Play(0.5);
        TapTwo();
        Assert.Equal(1, Asked());
        backend.Answer("boxInfo(", """{"data": {"me": {"boxInfo": [{"baseName": "box_rare", "chipsMax": 20}, {"baseName": "box_epic"}]} } }""");
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.RewardsInfo)).Play(0.5);
        game.Popups.Close(PopupNames.RewardsInfo);
        Test.Play(0.5);
        TapTwo();
        Assert.Equal(2, Asked());

        int Asked() => backend.Requests.Count(request => request.Contains("boxInfo("));

        void TapTwo()
        {
            foreach (var row in Test.Stage.Scenes[PopupNames.LeagueInfo]!.Canvas.All<ListView<DivisionEntry>>().Single().Rows.TakeLast(2))
                Test.TapAt(row.Object.WorldBounds.Center).Play(0.5);
        }
    }

    [Fact]
    public void A_new_text_about_one_kind_of_box_says_what_it_holds_in_the_division_that_it_is_shown_for()
    {
        game.Reword("rewardsInfo.overview.box_rare.chips", "{box_rare.reward.chips.max} at once");
        game.Assume(state => state with { rewardsInfoData = new([new() { baseName = "box_rare", chipsMin = 20, chipsMax = 20 }], 0, "4") });
        game.Popups.Show(PopupNames.RewardsInfo);
        Test.Play(0.5);
        Assert.Contains("20 at once", Test.Stage.Scenes[PopupNames.RewardsInfo]!.Canvas.All<Label>().Select(label => label.Text));
    }

    IEnumerable<string> Texts(string screen) => Test.Stage.Scenes[screen]!.Canvas.All<Label>().Select(label => label.Text);

    void Load(LeagueDataResponseLeague league)
    {
        backend.Fail("leaguesDivisionGlobalRanking");
        backend.Answer("divisionInstanceInfo", Answer(league));
        Test.Play(3);
    }

    [Fact]
    public void Players_who_look_at_the_best_when_the_season_ends_are_invited_to_the_next_one()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Leagues);
        backend.Fail("leaguesDivisionGlobalRanking");
        backend.Answer("divisionInstanceInfo", Answer(Group(20, 5, 5)));
        // The rows appear first, so that the players see where they stand.
        Test.PlayUntil(() => Test.Stage.Scenes[SceneNames.Leagues]!.Canvas.All<RankRow>().Any()).Play(0.45)
            .Tap("Top players").Play(0.3);
        Assert.False(Test.Find("Best").IsActive);
        Test.Play(2).Tap("Top players").Play(0.5);
        Assert.True(Test.Find("Best").IsActive);
        // Everybody passes them. Their row moves to the end of the other list, while this one stays at its top.
        game.Enqueue(new UserDataTakenAction());
        Test.Frame();
        var passed = Group(20, 5, 5);
        foreach (var entry in passed.ranking) entry.userId = $"{21 - entry.position}";
        Load(passed);
        Assert.False(Test.Stage.Scenes[SceneNames.Leagues]!.Canvas.Child("Next")!.IsActive);

        game.Enqueue(new LeagueSeasonEndedAction());
        Test.Frame();
        backend.Fail("leaguesDivisionGlobalRanking");
        backend.Answer("divisionInstanceInfo", Answer(new() { divisionId = "-1", seasonId = "s2" }));
        Test.Play(1);
        Assert.Equal((true, false), (Test.Find("Invitation").IsActive, Test.Find("Best").IsActive));
    }

    [Fact]
    public void A_tap_on_the_best_player_opens_their_profile()
    {
        var opened = new List<string>();
        game.App.AddListener<ShowProfileAction>((action, _) => opened.Add(action.playerId));
        game.Open(SceneNames.Boot).Open(SceneNames.Leagues);
        backend.Answer("leaguesDivisionGlobalRanking", """
            {"data": {"me": {"leaguesDivisionGlobalRanking": {"status": "SUCCESS",
            "rankingList": [{"position": 1, "user": {"userId": "best"}}]} } } }
            """);
        backend.Answer("divisionInstanceInfo", Answer(Group(20, 5, 5)));
        Test.Play(5).Tap("Top players").Play(1);
        // They also have a row, like everybody else.
        Assert.Single(Test.Find("Best").All<RankRow>());
        Test.Tap("Leader");
        Assert.Equal(["best"], opened);
    }

    [Fact]
    public void A_tap_on_the_card_back_that_the_winners_get_shows_it_at_full_size()
    {
        OwnedItem roses = new()
        {
            name = "cardback_rose", type = InventoryItemType.CardBack, clientConfig = new() { [ItemProperties.MedResUrl] = "CardbackRose" },
        };
        game.Game.Resolve<InventoryService>()
            .Initialize(UserInventory.From(new() { inventoryCategories = [new() { category = "cardback", items = [roses] }] }), null);
        game.Open(SceneNames.Boot).Open(SceneNames.Leagues);
        var (picture, league) = (Test.Stage.Pictures.Get("CardbackRose"), Group(20, 5, 5));
        league.ranking[0].rewards = [new("cardback_rose", 1)];
        Load(league);
        Test.Tap("Teaser").PlayUntil(() => game.Popups.IsVisible(PopupNames.LeaguePromotion)).Play(0.5);
        var popup = Test.Stage.Scenes[PopupNames.LeaguePromotion]!.Canvas;
        Assert.Contains("Roses", popup.All<Label>().Select(label => label.Text));
        Assert.Same(picture, popup.Named("Card")!.Get<Image>()!.Picture);
        Test.Tap("leagues.reward.close").PlayUntil(() => !game.Popups.IsAnyVisible);
    }

    [Fact]
    public void Players_whose_level_is_too_low_are_not_invited_when_a_season_ends()
    {
        game.Assume(state => state with { leaguesXp = new() { isLocked = true, unlockLevel = 4 } });
        game.Open(SceneNames.Boot).Open(SceneNames.Leagues);
        game.Enqueue(new LeagueSeasonEndedAction());
        Test.Frame();
        Load(new() { divisionId = "-1", seasonId = "s2" });
        Assert.Contains("Leagues open at level 4", Test.Find("Invitation").All<Label>().Select(label => label.Text));
    }

    [Fact]
    public void Players_see_how_a_season_ended_even_if_the_league_cannot_be_read_again_after_a_change()
    {
        game.Open(SceneNames.Home).Enqueue(new LeagueSeasonEndedAction());
        Test.Frame();
        backend.Answer("divisionInstanceInfo",
            Answer(Group(20, 5, 5) with { seasonId = "s2", rewards = [new() { seasonId = "s1", divisionId = "3", position = 9 }] }));
        Test.Frame();
        game.Game.Resolve<Mutations>().Hear();
        backend.Fail("leaguesDivisionGlobalRanking");
        Test.Frame();
        backend.Fail("divisionInstanceInfo");
        game.Open(SceneNames.Boot).Open(SceneNames.Home).Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.SeasonEnd));
    }

    [Fact]
    public void A_season_ends_once_for_the_player_with_everything_that_it_brought()
    {
        EndSeason([new("box_rare", 1)]);
        // A double click turns one page.
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.SeasonEnd)).Play(1).Tap("seasonEnd.next").Play(0.2).Tap("seasonEnd.next").Play(1);
        Assert.False(game.Popups.IsVisible(PopupNames.RewardBox));
        Test.Tap("seasonEnd.next").PlayUntil(() => game.Popups.IsVisible(PopupNames.RewardBox)).Play(1);
        backend.Answer("confirmLeaguesResult", """{"data": {"confirmLeaguesResult": {"status": "SUCCESS", "goodsUpdates": []}}}""");
        Test.Tap("Box").PlayUntil(() => Test.Find("rewardBox.next").IsActive).Frame().Tap("rewardBox.next")
            .PlayUntil(() => !game.Popups.IsAnyVisible);
        Assert.Null(game.Dispatcher.AppState.leagueReward);
        Assert.Single(backend.Requests, request => request.Contains("confirmLeaguesResult"));
        game.Open(SceneNames.Boot).Open(SceneNames.Home).Test.Play(2);
        Assert.False(game.Popups.IsAnyVisible);
    }

    [Fact]
    public void Seasons_at_the_top_are_counted_until_they_bring_a_prize()
    {
        game.Open(SceneNames.Boot).Open(SceneNames.Leagues);
        Load(Group(20, 0, 5) with
        {
            divisionId = "10",
            consecutiveParticipationInHighestDivInfo = new() { goal = 3, maxConsecutiveParticipationAmountInHighestDivision = 2 },
        });
        Assert.Contains("2 of 3 seasons to a prize", Texts(SceneNames.Leagues));
    }

    [Fact]
    public void Whoever_leaves_before_the_prize_for_some_seasons_at_the_top_has_come_hears_nothing_of_it_elsewhere()
    {
        var league = Group(20, 0, 5) with
        {
            divisionId = "10",
            rewards = [new() { seasonId = "s0", divisionId = "10", position = 9 }],
            consecutiveParticipationInHighestDivInfo = new() { collectable = true },
        };
        game.Assume(state => state with { league = league });
        game.Open(SceneNames.Home).Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.SeasonEnd));
        game.Open(SceneNames.Boot).Test.Play(2);
        backend.Answer("leaguesClaimReward", """
            {"data": {"leaguesClaimRewardForConsecutiveParticipationInHighestDivision": {"status": "SUCCESS", "goodsUpdates": []}}}
            """);
        Assert.Equal(0, Test.Play(0.2).Stage.Sounds.Count);
    }

    [Fact]
    public void A_box_that_the_server_keeps_is_offered_again()
    {
        EndSeason([new("box_rare", 1)]);
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.SeasonEnd)).Play(1).Tap("seasonEnd.next").Play(1).Tap("seasonEnd.next")
            .PlayUntil(() => game.Popups.IsVisible(PopupNames.RewardBox));
        backend.Answer("confirmLeaguesResult", """{"data": {"confirmLeaguesResult": {"status": "INVALID_SEASON", "goodsUpdates": []}}}""");
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.ErrorMessage) && !game.Popups.IsVisible(PopupNames.SeasonEnd)).Play(1);
        // The result was asked for once, by the player's tap, and not again by itself.
        Assert.Single(backend.Requests, request => request.Contains("confirmLeaguesResult"));
        Assert.Equal(SceneNames.Home, game.Scenes.currentSceneName);
    }

    /// <summary>The league was asked for while the player read the result, and the server hasn't heard yet that they have.</summary>
    [Fact]
    public void A_season_that_is_over_stays_over_when_an_older_answer_is_late()
    {
        EndSeason([]);
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.SeasonEnd)).Play(1);
        game.Enqueue(new LeagueSeasonEndedAction());
        var before = game.Dispatcher.AppState.league!;
        Test.Tap("seasonEnd.next").Play(1);
        game.Enqueue(new BackButtonAction());
        Test.Play(1);
        Assert.False(game.Popups.IsAnyVisible);
        Load(before);
        game.Open(SceneNames.Boot).Open(SceneNames.Home).Test.Play(2);
        Assert.False(game.Popups.IsAnyVisible);
    }

    [Fact]
    public void Players_who_have_left_the_league_get_their_reward_without_a_show()
    {
        EndSeason([new("box_rare", 1)], division: "-1");
        Test.Play(2);
        Assert.False(game.Popups.IsAnyVisible);
        Assert.Single(backend.Requests, request => request.Contains("confirmLeaguesResult"));
    }

    /// <summary>Some servers give players a place in the new season only after their first match.</summary>
    [Fact]
    public void Players_who_have_no_place_in_the_new_season_yet_see_how_the_old_one_ended()
    {
        var badge = Test.Stage.Pictures.Get("LeagueBadge4");
        EndSeason([new("box_rare", 1)], hasPlace: false);
        Test.PlayUntil(() => game.Popups.IsVisible(PopupNames.SeasonEnd)).Play(1);
        Assert.Contains("2nd place!", Texts(PopupNames.SeasonEnd));
        Test.Tap("seasonEnd.next").Play(1);
        Assert.Contains("You move up!", Texts(PopupNames.SeasonEnd));
        Assert.Same(badge, Test.Play(2).Stage.Scenes[PopupNames.SeasonEnd]!.Canvas.Named("Badge")!.Get<Image>()!.Picture);

        game.Open(SceneNames.Leagues);
        Load(game.Dispatcher.AppState.league! with { participatedBefore = true });
        Assert.Contains("One match for trophies, and you have a place again.", Texts(SceneNames.Leagues));
        Test.TapAt(Test.Find("Invitation").Find<Button>()!.Object.WorldBounds.Center)
            .PlayUntil(() => game.Scenes.currentSceneName == SceneNames.TableSelection);
    }

    void EndSeason(List<Reward> rewards, string division = "4", bool hasPlace = true)
    {
        var league = (hasPlace ? Group(20, 5, 5) : new()) with
        {
            divisionId = division,
            rewards = [new() { seasonId = "s0", divisionId = "3", position = 2, points = 80, rewards = rewards }]
        };
        game.Assume(state => state with { league = league, processedRewardSeasonId = "s0" });
        game.Open(SceneNames.Home);
    }
}
