using GinRummy.Server;

namespace GinRummy.Game.Tests;

/// <summary>Whole matches against the local server, from the search to the result, played by a beginner.</summary>
public sealed class WholeMatchTests : IDisposable
{
    readonly GameStage game;
    readonly LocalServer server;
    readonly List<GameErrorAction> losses = [];
    readonly List<InvalidMoveAction> refusals = [];
    Wire? wire;
    GameEndedAction? end;
    GameResultReadyAction? result;

    public WholeMatchTests()
    {
        game = new(bindings =>
        {
            FrameworkInstaller.Install(bindings);
            bindings.Single(game => new WebRequests(wire = new(game.Resolve<Stage>().Time), game.Resolve<Stage>().Time));
            ConfigInstaller.Install(bindings);
            bindings.Instance(new OwnServer(Task.FromResult("")));
            NetworkInstaller.Install(bindings);
            bindings.Single<StyleService>();
            AccountInstaller.Install(bindings);
            MatchInstaller.Install(bindings);
            ProfileInstaller.Install(bindings);
            LeaguesInstaller.Install(bindings);
            MarketingInstaller.Install(bindings);
            GameServerInstaller.Install(bindings);
            bindings.Map(GameServerInstaller.Map);
        });
        server = Task.Run(() => LocalServer.Start(new() { Time = game.Test.Time, Seed = 1 })).Result;
        game.App.AddListener<LobbyStartGameAction>((_, _) =>
        {
            game.Game.Resolve<LobbyService>().Disconnect();
            game.Enqueue(new SceneReadyAction());
        });
        game.App.AddListener<GameErrorAction>((action, _) => losses.Add(action));
        game.App.AddListener<InvalidMoveAction>((action, _) => refusals.Add(action));
        game.App.AddListener<DrawRequestAction>((action, state) => Draw(action.value, state.gameState.ownPlayerIndex));
        game.App.AddListener<DiscardRequestAction>((action, _) => Discard(action.value));
        game.App.AddListener<GameEndedAction>((action, _) => end = action);
        game.App.AddListener<GameResultReadyAction>((action, _) => result = action);
        game.Game.Resolve<RunTimeConfigService>().Load(RuntimeConfigType.Live, server.Address);
    }

    public void Dispose()
    {
        game.Dispose();
        Task.Run(async () => await server.DisposeAsync()).Wait();
    }

    GinGameService Player => game.Game.Resolve<GinGameService>();
    AppState State => game.Dispatcher.AppState;

    [Theory]
    [InlineData("quick", 0)]
    [InlineData("target", 20)]
    public void A_match_is_found_played_and_recorded_whatever_happens_to_the_connection(string variant, int secondsToTheNextLoss)
    {
        var loaded = game.Game.Resolve<LoadUserDataProcess>().Execute();
        PlayUntil(() => loaded.IsCompleted);
        game.Game.Resolve<LobbyService>().RequestAutomatch(new(new(variant)) { tableId = "1" });
        var next = game.Test.Stage.RealTime + secondsToTheNextLoss;
        PlayUntil(() =>
        {
            if (secondsToTheNextLoss > 0 && game.Test.Stage.RealTime > next && State.gameState.tableId != null)
            {
                next += secondsToTheNextLoss;
                server.Backstage!.DropSockets();
            }
            return end != null;
        }, 3600);
        Assert.Equal(secondsToTheNextLoss > 0, losses.Count > 0);
        Assert.Equal("REGULAR_END", end!.value.type);
        Assert.Empty(refusals);

        game.Game.Resolve<RequestGameResultProcess>().Execute(State.gameState.tableId, triggeredByWsMsg: false).Forget();
        PlayUntil(() => result != null);
        Assert.Equal((State.gameState.playerWon, State.gameState.playerScore, State.gameState.opponentScore),
            (State.gameOutcomes!.gameOutcome!.win, State.gameOutcomes.gameOutcome.score, State.gameOutcomes.gameOutcome.opponentScore));
    }

    void Draw(DrawRequestValue request, int own)
    {
        if (request.responder != own) return;
        if (request.options.Contains(DrawResponseType.Pass)) Player.Pass();
        else Player.DrawCardFromStock();
    }

    /// <summary>Knocks if possible, and otherwise discards the card with the most points.</summary>
    void Discard(DiscardRequestValue request)
    {
        var hand = SortedHand.From(request.sortings);
        if (request.options.Contains(DiscardResponseType.Knock)) Player.Knock();
        else Player.DiscardCard(hand.deadwood.Count > 0 ? hand.deadwood[^1] : hand.melds[0][^1]);
    }

    void PlayUntil(Func<bool> condition, double seconds = 60)
    {
        for (var end = game.Test.Stage.RealTime + seconds; !condition(); game.Test.Frame(0.1))
        {
            wire?.Settle();
            if (game.Test.Stage.RealTime > end) throw new TimeoutException($"Not within {seconds} s");
        }
    }
}
