namespace GinRummy.Game.Tests;

public sealed class DocumentTests : IDisposable
{
    readonly FakeBackend backend = new();
    readonly Ranking ranking = new();
    readonly Tracked tracking = new();
    readonly GameStage game;
    readonly List<string> heard = [];
    readonly List<bool> outcomes = [];

    public DocumentTests()
    {
        game = new(bindings =>
        {
            bindings.Instance<IGraphQlService>(backend);
            bindings.Instance<ITrackingService>(tracking);
            bindings.Single<LeanplumService>();
            bindings.Single<StyleService>();
            ConfigInstaller.Install(bindings);
            AccountInstaller.Install(bindings);
            InventoryInstaller.Install(bindings);
            RewardsInstaller.Install(bindings);
            ProfileInstaller.Install(bindings);
            ExperienceInstaller.Install(bindings);
            MatchInstaller.Install(bindings);
            TablesInstaller.Install(bindings);
            BonusesInstaller.Install(bindings);
            bindings.Single<SubscriptionService>();
            bindings.Map(app => app.AddReducer<UserDataReadyAction, LeagueReducer>());
            bindings.Instance<IDocumentExtra>(ranking);
            SocialInstaller.Install(bindings);
            HelpInstaller.Install(bindings);
        });
        game.App.AddListener<UserDataReadyAction>((action, _) => heard.Add($"ready {action.userData.userId}"));
        game.App.AddListener<LoadUserDataFailedAction>((action, _) => heard.Add($"failed {action.error}"));
    }

    public void Dispose() => game.Dispose();

    AppState State => game.Dispatcher.AppState;

    async void Load() => outcomes.Add(await game.Game.Resolve<LoadUserDataProcess>().Execute());

    /// <summary>Loads a document that has only these parts.</summary>
    AppState Receive(string me, string configuration = "{}", string urls = "null")
    {
        Load();
        ranking.Answer.TrySetResult();
        backend.Answer("{me {", $$$"""{"data": {"me": {{{me}}}, "configuration": {{{configuration}}}, "urls": {{{urls}}} } }""");
        game.Test.Frame();
        return State;
    }

    [Fact]
    public void The_document_waits_for_the_ranking_but_does_not_need_it()
    {
        Load();
        backend.Answer("{me {", """{"data": {"me": {"userId": "7"}}, "errors": []}""");
        game.Test.Frame();
        Assert.Empty(heard);
        ranking.Answer.SetException(new ResponseException("no ranking"));
        game.Test.Frame();
        Assert.Equal(["ready 7"], heard);
        Assert.Equal([true], outcomes);
    }

    [Theory]
    [InlineData("""{"data": {"me": {"userId": "7"}}, "errors": [{"message": "no"}]}""")]
    [InlineData("""{"data": {"me": null}}""")]
    [InlineData("""{"data": {"me": {"userId": "7"}, "configuration": {"legal": "text"}}}""")]
    [InlineData("""{"data": {"me": {"userId": "7"}, "configuration": {"timed_effect_buffs": {"effects": ["text"]}}}}""")]
    [InlineData("<html>")]
    [InlineData("")]
    public void An_incomplete_document_fails_at_once(string answer)
    {
        Load();
        backend.Answer("{me {", answer);
        game.Test.Frame();
        Assert.Equal(["failed "], heard);
        ranking.Answer.SetResult();
        game.Test.Frame();
        Assert.Single(heard);
        Assert.Equal([false], outcomes);
    }

    [Fact]
    public void A_new_load_replaces_one_in_progress()
    {
        Load();
        Load();
        ranking.Answer.SetResult();
        game.Test.Frame();
        Assert.Empty(outcomes);
        backend.Answer("{me {", """{"data": {"me": {"userId": "new"}}}""");
        game.Test.Frame();
        Assert.Equal(["ready new"], heard);
        Assert.Equal([true, true], outcomes);
        Assert.Equal(2, backend.Requests.Count);
    }

    [Fact]
    public void A_feature_unlocked_by_a_new_level_is_counted_once()
    {
        Receive("""{"xp": {"unlockedFeatures": ["missions"]}}""");
        game.Assume(state => state with { currentScene = SceneNames.Home });
        for (var i = 0; i < 3; i++) Receive("""{"xp": {"unlockedFeatures": ["missions", "clubs"]}}""");
        Assert.Equal("clubs", Assert.Single(tracking.Events, entry => entry.Name == "Unlock_Content").Parameters!["content"]);
    }

    [Fact]
    public void Reloading_the_document_keeps_the_players_table()
    {
        const string tables =
            """{"tablesSelection": {"variants": ["target", "quick"], "tables": [{"id": "1"}, {"id": "2"}], "userDefaults": {"variant": "target", "tableId": "1"}}}""";
        Receive(tables);
        game.Assume(state => state with { currentScene = SceneNames.Home, selectedGameMode = GameVariant.Quick });
        game.Game.Resolve<TablesService>().Select("2");
        Assert.Equal(GameVariant.Quick, Receive(tables).selectedGameMode);
        Assert.Equal("2", game.Game.Resolve<TablesService>().selectedTableId);
    }

    /// <summary>The player buys something while the ranking is still loading.</summary>
    [Fact]
    public void A_document_older_than_the_latest_change_is_loaded_again()
    {
        Load();
        backend.Answer("{me {", """{"data": {"me": {"userId": "old"}}}""");
        game.Game.Resolve<Mutations>().Hear();
        ranking.Answer.SetResult();
        game.Test.Frame();
        Assert.Empty(heard);
        backend.Answer("{me {", """{"data": {"me": {"userId": "new"}}}""");
        game.Test.Frame();
        Assert.Equal(["ready new"], heard);
    }

    /// <summary>A match may end just then, for example.</summary>
    [Fact]
    public void What_happens_while_the_first_screen_is_being_loaded_counts_there()
    {
        game.Assume(state => state with { currentScene = SceneNames.Boot });
        game.Enqueue(new OutOfStepAction());
        Assert.Empty(backend.Requests);
        Receive("""{"userId": "7"}""");
        game.Enqueue(new OutOfStepAction());
        Assert.Equal(2, backend.Requests.Count);
    }

    [Theory]
    [InlineData("a question without an answer")]
    [InlineData("a change that is refused")]
    [InlineData("a change that comes late")]
    public void After_trouble_the_document_is_requested_until_it_arrives(string trouble)
    {
        ranking.Answer.SetResult();
        if (trouble.StartsWith("a question"))
            game.Game.Resolve<Queries>()
                .Ask(new("{open}"), (AllUserData data) => data.me, TestContext.Current.CancellationToken).Forget();
        else game.Game.Resolve<Mutations>().Ask(new GraphQlRequest("mutation {open}"), (AllUserData data) => data.me).Forget();
        if (trouble.EndsWith("late"))
        {
            game.Test.Play(5);
            backend.Answer("open", """{"data": {"me": {}}}""");
        }
        else backend.Fail("open", status: 500);
        for (var attempt = 0; attempt < 5; attempt++)
        {
            game.Test.PlayUntil(() => backend.Requests.Count == attempt + 2, 40);
            backend.Fail("{me {", status: 500);
        }
        game.Test.PlayUntil(() => backend.Requests.Count == 7, 40);
        backend.Answer("{me {", """{"data": {"me": {"userId": "7"}}}""");
        game.Test.Play(60);
        Assert.Equal("ready 7", heard[^1]);
        Assert.Equal(7, backend.Requests.Count);
    }

    /// <param name="document">Whether the document arrives. If it does, something else is refused each time.</param>
    [Theory]
    [InlineData("comes")]
    [InlineData("is refused")]
    public void Permanent_refusals_slow_the_requests_down(string document)
    {
        var answered = 0;
        ranking.Answer.SetResult();
        while (answered < 11) Assert.InRange(AnswerNext(), 0, 31);
        Assert.InRange(AnswerNext(), 29, 31);

        double AnswerNext()
        {
            var start = game.Test.Stage.RealTime;
            if (answered == 0 || document == "comes") game.Enqueue(new OutOfStepAction());
            while (backend.Requests.Count == answered && game.Test.Stage.RealTime < start + 400) game.Test.Frame(0.5);
            if (document == "comes") backend.Answer("{me {", """{"data": {"me": {"userId": "7"}}}""");
            else backend.Fail("{me {", status: 500);
            game.Test.Frame();
            answered++;
            return game.Test.Stage.RealTime - start;
        }
    }

    [Fact]
    public void The_game_goes_on_with_an_almost_empty_document()
    {
        var state =
            Receive(
                """{"xp": null, "inventory": null, "tablesSelection": {"userDefaults": null}, "profile": {"name": ""}, "leagues": null}""");
        Assert.Equal([GameVariant.Classic, GameVariant.Quick, GameVariant.Oklahoma], state.gameModes!);
        Assert.Equal((GameVariant.Classic, "1"), (state.selectedGameMode, game.Game.Resolve<TablesService>().selectedTableId));
        Assert.Equal((true, true, false), (state.doubleUp.isUnlocked, state.booster!.isUnlocked, state.leaguesXp.isLocked));
        Assert.Equal(new XpDataModel(), state.currentUserXpData);
        Assert.Null(state.userProfile!.name);
        Assert.Equal(99, state.friendRequestBatchSize);
        Assert.Empty(state.featureFlags!);
        Assert.Empty(state.inventory!.Items);
        Assert.Empty(state.referral!.rewards);
        Assert.Null(state.urls);
    }

    [Theory]
    [InlineData("""["quick"]""", "Classic", "quick target oklahoma", "target")]
    [InlineData("""["classic", "quick", "oklahoma", "royal"]""", "royal", "target quick oklahoma royal", "royal")]
    [InlineData("""["quick", "oklahoma", "quick"]""", "target", "quick oklahoma target", "target")]
    public void The_player_finds_the_variants_on_offer_and_the_last_one_played(string variants, string played, string modes,
        string selected)
    {
        var state =
            Receive(
                $$$"""{"tablesSelection": {"variants": {{{variants}}}, "tables": [], "userDefaults": {"variant": "{{{played}}}"} } }""");
        Assert.Equal(modes, string.Join(' ', state.gameModes!.Select(mode => (string?)mode)));
        Assert.Equal(selected, (string?)state.selectedGameMode);
    }

    [Fact]
    public void Tables_open_by_level_and_stay_closed_until_the_player_sees_them_open()
    {
        var tables = game.Game.Resolve<TablesService>();
        Receive("""
            {
                "tablesSelection": {
                    "userDefaults": {"tableId": "9"},
                    "tables": [{"id": "1", "lockState": "unlocked", "entryFee": {"chips": 50}}, {"id": "2", "lockState": "UNLOCKED"}, {"id": "3"}]
                },
                "xp": {"requirements": {"tables": [{"tableId": "3", "level": 8}]}},
                "inbox": [{"type": "xp:reward:table", "messageId": "m1", "attributes": [{"name": "tableId", "value": "2"}]}]
            }
            """);
        Assert.Equal("1", tables.selectedTableId);
        Assert.Equal([(false, 0), (true, 0), (true, 8)], tables.tableList!.Select(table => (table.IsLocked(), table.unlockLevel)));
        Assert.True(tables.HasTablesToUnlock());
        tables.SetUnlocked(tables.tableList!.Where(table => table.ShouldBeUnlocked()));
        Assert.Equal([false, false, true], tables.tableList!.Select(table => table.IsLocked()));
        Assert.False(tables.HasTablesToUnlock());
    }

    [Fact]
    public void A_kind_of_things_that_is_new_to_the_game_keeps_nobody_out()
    {
        var things = Receive("""
            {"inventory": {"inventoryCategories": [{"category": "glove", "activationGroup": "PAIR", "items": [{"name": "silk", "amount": 2}]}]}}
            """).inventory!;
        Assert.Equal((2, false), (things.GetItem("silk")?.amount, things.IsSingle("glove")));
    }

    [Theory]
    [InlineData(0, """{"divisionInstanceInfo": {"position": 4}}""", 0)]
    [InlineData(4, """{"divisionInstanceInfo": {"position": 4}}""", 0)]
    [InlineData(4, """{"divisionInstanceInfo": {"position": 5}}""", 1)]
    [InlineData(4, """{"divisionInstanceInfo": null}""", 0)]
    [InlineData(0, """{"rewards": [{"seasonId": "s1"}, {"seasonId": "s0"}]}""", 1)]
    public void The_league_tells_whether_the_player_has_moved(int before, string league, int changes)
    {
        game.Assume(state => state with { leaguePositionInLastSession = before });
        var state = Receive($$$"""{"leagues": {{{league}}} }""");
        Assert.Equal(changes, state.leagueChanges);
        Assert.Equal(state.leagueReward?.seasonId, state.processedRewardSeasonId);
    }

    [Fact]
    public void A_second_document_brings_news_and_keeps_what_it_leaves_out()
    {
        Receive(
            """{"xp": {"unlockedFeatures": ["a", "b"]}, "temporaryUserFlags": [], "activityBonusList": [{"type": "common"}]}""",
            """{"bottom_bar": {"order": ["home"]}, "social_config": {"friendRequestBatchSize": 25}, "legal": {"terms": "\"https://a\"", "privacy": "https://b"}}""",
            """{"media": "media.example", "tracking": "x"}""");
        Assert.Equal((25, "https://a", "https://b", "https://media.example"),
            (State.friendRequestBatchSize, State.legalConfig!.terms, State.legalConfig.privacy, State.urls!.media));
        Assert.Equal(["a", "b"], State.unlockedFeatures!);

        var state = Receive("""{"xp": {"unlockedFeatures": ["a", "b", "c"]}, "activityBonusList": null}""");
        Assert.Equal(["c"], state.unlockedFeatures!);
        Assert.Equal(["home"], state.bottomBarConfig!);
        Assert.Equal("common", Assert.Single(game.Game.Resolve<ActivityBonusService>().All).type);
        Assert.Equal("https://media.example", state.urls!.media);
        Assert.True(state.temporaryUserFlags.maxTrophyPopupActive);
        Assert.Equal(99, state.friendRequestBatchSize);
    }

    [Fact]
    public void A_flag_is_set_here_before_the_server_answers()
    {
        Receive("""{"temporaryUserFlags": ["Other"]}""");
        var process = game.Game.Resolve<AddTemporaryUserFlagProcess>();
        process.Execute(State.temporaryUserFlags.flags, TemporaryUserFlag.MaxTrophyPopUp).Forget();
        Assert.Equal(["Other", "MaxTrophyPopUp"], State.temporaryUserFlags.flags!);
        Assert.False(State.temporaryUserFlags.maxTrophyPopupActive);
        Assert.Contains(""","variables":{"name":"MaxTrophyPopUp"}}""", backend.Requests[^1]);

        backend.Answer("addTemporaryUserFlag", """{"data": {"addTemporaryUserFlag": null}}""");
        game.Test.Frame();
        Assert.False(State.temporaryUserFlags.maxTrophyPopupActive);
        process.Execute(State.temporaryUserFlags.flags, TemporaryUserFlag.MaxTrophyPopUp).Forget();
        backend.Answer("addTemporaryUserFlag", """{"data": {"addTemporaryUserFlag": ["Other"]}}""");
        game.Test.Frame();
        Assert.True(State.temporaryUserFlags.maxTrophyPopupActive);
    }

    sealed class Ranking : IDocumentExtra
    {
        public TaskCompletionSource Answer { get; } = new();
        public Task Load() => Answer.Task;
    }
}
