namespace GinRummy.Game.Tests;

public sealed class GameResultTests : IDisposable
{
    const string Outcomes = """
        "gameOutcomes": {"gameOutcome": {"win": true, "score": 104}, "leaguesOutcome": {"divisionId": "3"},
        "xpOutcome": {"increments": {"xp": 20}, "status": {"level": 5, "progression": {"complete": 100, "current": 30}}}}
        """;

    readonly FakeBackend backend = new();
    readonly GameStage game;
    readonly List<string> news = [];

    public GameResultTests()
    {
        game = new(bindings =>
        {
            bindings.Instance<IGraphQlService>(backend);
            bindings.Single<RunTimeConfigService>();
            MatchInstaller.Install(bindings);
            TablesInstaller.Install(bindings);
            ExperienceInstaller.Install(bindings);
            InboxInstaller.Install(bindings);
            InventoryInstaller.Install(bindings);
            RewardsInstaller.Install(bindings);
            LeaguesInstaller.Install(bindings);
            BonusesInstaller.Install(bindings);
            BoxesInstaller.Install(bindings);
            bindings.Single<SubscriptionService>();
        });
        game.App.AddListener<GameResultReadyAction>((_, _) => news.Add("ready"));
    }

    public void Dispose() => game.Dispose();

    AppState State => game.Dispatcher.AppState;

    [Fact]
    public void The_result_is_requested_until_it_is_ready_and_counts_once()
    {
        Ask();
        Ask();
        Assert.EndsWith(""","variables":{"competitionId":"t7","triggeredByWsMsg":false}}""", Assert.Single(backend.Requests));
        backend.Fail("gameOutcomes");
        game.Test.Play(2);
        foreach (var answer in new[] { "\"gameOutcomes\": 7", "", "\"gameOutcomes\": {\"xpOutcome\": {}}" }) Answer(answer);
        Assert.Empty(news);
        // The server says later that the result is ready, whatever screen the player is on by then.
        game.Enqueue(new GameResultAvailableAction("t7"));
        game.Test.Frame();
        Answer(Outcomes);
        Assert.Equal(("ready", 104), (Assert.Single(news), State.gameOutcomes!.gameOutcome!.score));
        // If it is announced again after the next one, it doesn't replace that.
        Answer(Outcomes, "t8");
        var asked = backend.Requests.Count;
        Ask();
        // Nor does that of a match before, if it is announced only now.
        game.Assume(state =>
        {
            state.gameState.tableId = "t8";
            return state;
        });
        game.Enqueue(new GameResultAvailableAction("t6"));
        game.Test.Frame();
        Assert.Equal(asked, backend.Requests.Count);
    }

    [Fact]
    public void Each_feature_updates_its_part_from_the_result()
    {
        var (tables, things) = (game.Game.Resolve<TablesService>(), game.Game.Resolve<InventoryService>());
        things.Initialize(new(), null);
        game.Assume(state => state with
        {
            currentUserXpData = new(100, 4, 90),
            booster = new(false, 6, false),
            leaguesXp = new() { isLocked = true },
            rewardsInfo = [new() { baseName = "box_rare" }],
        });
        Answer(Outcomes + """
            , "tablesSelection": {"tables": [{"id": "1", "lockState": "UNLOCKED"}]}, "xp": {"requirements": {}},
            "inventory": {"inventoryCategories": [{"category": "xpBoost", "items": [{"name": "xp_boost", "amount": 2}]}]},
            "inbox": [{"messageId": "xp:unlock:feature:leagues"}], "activityBonusList": [{"type": "free"}]
            """);
        Assert.Equal((new(100, 4, 90), new XpDataModel(100, 5, 30)), (State.previousUserXpData, State.currentUserXpData));
        Assert.Equal(new(true, 6, false), State.booster);
        Assert.Equal((false, "3", "free", "box_rare"),
            (State.leaguesXp.isLocked, State.league!.divisionId, game.Game.Resolve<ActivityBonusService>().All[0].type,
                State.rewardsInfo![0].baseName));
        Assert.Equal((2, "1"), (things.GetBalance("xp_boost"), tables.tableList!.Single().id));

        // A result that leaves out other parts of the document doesn't empty them.
        Answer(Outcomes, "t8");
        Assert.Equal("ready", news[^1]);
        Assert.Equal((2, 1, 6), (things.GetBalance("xp_boost"), tables.tableList!.Length, State.booster!.unlockLevel));
    }

    void Ask(string match = "t7") => game.Game.Resolve<RequestGameResultProcess>().Execute(match, triggeredByWsMsg: false).Forget();

    /// <param name="me">The parts of the player's document in the answer.</param>
    void Answer(string me, string match = "t7")
    {
        Ask(match);
        backend.Answer("gameOutcomes", """{"data": {"me": {""" + me + "}}}");
        game.Test.Frame();
    }
}
