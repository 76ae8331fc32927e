using System.Collections.Concurrent;

namespace GinRummy.Game.Tests;

/// <summary>A match's connection on a simulated clock, with the test as the server.</summary>
public sealed class GameServerTests : IDisposable, IBackendService
{
    const string Ping = """{"eventName":"ping","turnBound":false}""", Loaded = """{"eventName":"loaded","turnBound":false}""",
        Draw = """{"eventName":"drawResponse","turnBound":false,"eventProperties":{"response":"DRAW_STOCK_PILE"}}""";

    readonly GameStage game;
    readonly List<ScriptedLine> lines = [];
    readonly List<Request> requests = [];
    readonly List<AppError> errors = [];

    /// <summary>The values of the turnTimeout messages that arrived. In these tests, each message contains its own number.</summary>
    readonly List<int> heard = [];

    public GameServerTests()
    {
        game = new(bindings =>
        {
            bindings.Instance(new NetworkQualityService(new(new ScriptedLine())));
            bindings.Instance<IBackendService>(this);
            bindings.Transient<IAtmosphereWebSocket>(_ =>
            {
                lines.Add(new());
                return lines[^1];
            });
            GameServerInstaller.Install(bindings);
            bindings.Map(GameServerInstaller.Map);
        });
        game.App.AddListener<TurnTimeoutAction>((action, _) => heard.Add(action.value));
        game.App.AddListener<ShowGenericErrorAction>((action, _) => errors.Add(action.error));
        game.Assume(state => state with { gameState = new() { endpoint = "ws://here", tableId = "t7", slot = "1", frontend = "local" } });
        game.Enqueue(new SceneReadyAction());
    }

    public void Dispose() => game.Dispose();

    Task<IResponse> IBackendService.MakeRequest(Request request, CancellationToken cancellation)
    {
        requests.Add(request);
        return Task.FromException<IResponse>(new ResponseException("down", 503));
    }

    ScriptedLine Line => lines[^1];
    GinGameService Player => game.Game.Resolve<GinGameService>();

    [Fact]
    public void The_game_joins_the_table_and_says_when_it_is_ready()
    {
        Assert.Equal("ws://here/vl/atmosphere/gameserver/table/t7", Line.Config.url);
        Assert.Equal(
        [
            ("CMD", "OPEN_GAME_CONNECTION"),
            ("X-Join-Table", """{"index":"1","gameserver":"ws://here","tableId":"t7","observer":false,"name":""}"""),
            ("X-Fixed-FE", "local"), ("X-Atmosphere-tracking-id", "0"),
        ], Line.Config.parameters!);
        Player.Chat("too early");
        Player.PingGameServer();
        Open();
        Assert.Equal(["""{"eventName":"sendChatMessage","turnBound":false,"eventProperties":{"msg":"too early"}}""", Loaded],
            Line.TakeSent());
    }

    [Fact]
    public void The_players_moves_are_written_in_the_servers_format()
    {
        Open();
        Line.TakeSent();
        Player.DrawCardFromDiscardPile();
        Player.Pass();
        Player.DiscardCard(new(CardRank.Queen, CardSuit.Hearts));
        Player.Knock();
        Player.TurnTimeout();
        Player.LeaveGame(1);
        Assert.Equal(
        [
            """{"eventName":"drawResponse","turnBound":false,"eventProperties":{"response":"DRAW_DISCARD_PILE"}}""",
            """{"eventName":"drawResponse","turnBound":true,"eventProperties":{"response":"PASS"}}""",
            """{"eventName":"discardResponse","turnBound":true,"eventProperties":{"response":"DISCARD","discardedCard":{"rank":"QUEEN","suit":"HEARTS"}}}""",
            """{"eventName":"discardResponse","turnBound":true,"eventProperties":{"response":"KNOCK"}}""",
            """{"eventName":"clientTurnTimeout","turnBound":true}""",
            """{"eventName":"leaveGame","turnBound":false,"slotIndex":1}""",
        ], Line.TakeSent());
    }

    /// <summary>
    /// The numbers of the server's messages, one frame for each part; the messages that the game accepts; and the message after which it
    /// asks for missing ones.
    /// </summary>
    [Theory]
    [InlineData("1 2 2 3", "1 2 3")]
    [InlineData("1,2,2,3 1,2,3,4", "1 2 3 4")]
    [InlineData("1 4", "1", 1)]
    [InlineData("1,2,5,3 3", "1 2 3", 2)]
    [InlineData("1 3 2,3,4", "1 2 3 4", 1)]
    [InlineData("0 -1 1", "1")]
    public void Each_message_counts_once_and_in_order(string frames, string expected, int? missing = null)
    {
        Open();
        Line.TakeSent();
        foreach (var frame in frames.Split(' '))
        {
            var messages = frame.Split(',').Select(id => $$"""{"id":{{id}},"key":"turnTimeout","value":{{id}}}""");
            Say(frame.Contains(',') ? $"[{string.Join(',', messages)}]" : messages.Single());
        }
        Assert.Equal(expected, string.Join(' ', heard));
        Assert.Equal(
            missing == null
                ? [] : [$$$"""{"eventName":"cachedMessages","turnBound":false,"eventProperties":{"lastMessageId":"{{{missing}}}"}}"""],
                Line.TakeSent());
    }

    [Fact]
    public void Unreadable_messages_do_not_hold_up_the_others()
    {
        string? message = null;
        var log = new ConcurrentQueue<string>();
        EngineConsole.Written += Listen;
        game.App.AddListener<ChatMessageAction>((action, _) => message = action.value.message);
        Open();
        foreach (var frame in new[] { "", "X", "12", "9|{no json!}", "3|17", "9|[1, 2, 3]", "2|{}" }) Line.Say(frame);
        Say(
            """[{"id":1,"key":"turnTimeout","value":"soon"},{"id":"2","key":"chatMessage","value":{"message":"a|b"}},{"id":3,"key":"news"},{"id":4,"key":"turnTimeout","value":4}]""");
        EngineConsole.Written -= Listen;
        Assert.Equal(("a|b", 4), (message, Assert.Single(heard)));
        Assert.Contains(log, line => line.Contains("\"news\""));

        void Listen(ConsoleLine line) => log.Enqueue(line.Text);
    }

    [Fact]
    public void Hands_are_read_with_their_melds()
    {
        DiscardRequestValue? request = null;
        game.App.AddListener<DiscardRequestAction>((action, _) => request = action.value);
        Open();
        Say(
            """{"id":1,"key":"discardRequest","value":{"responder":1,"options":["DISCARD","KNOCK"],"drawnCard":{"rank":"TEN","suit":"CLUBS"},"sortings":[[{"type":"SET","cards":[{"rank":"ACE","suit":"CLUBS"}]}]],"deadwood":7}}""");
        Assert.Equal((1, null, CardRank.Ten, CardRank.Ace, 7),
            (request!.responder, request.response, request.drawnCard!.rank, request.sortings![0][0].cards[0].rank, request.deadwood));
        Assert.Equal(["DISCARD", "KNOCK"], request.options);
    }

    [Fact]
    public void The_state_follows_the_match()
    {
        game.Assume(state => state with
        {
            gameVariants = [new() { name = "target", gameplay = new() { showShadowCard = true, scoreBoxLayout = "normal" } }]
        });
        Open();
        Say("""
            [{"id":1,"key":"gameSetup","value":{"variant":"classic","ownPlayerIndex":1,"standardTurnTime":30,"targetScore":100,"ginBonus":25}},
            {"id":2,"key":"roundSetup","value":{"topDiscardPileCard":{"rank":"SIX","suit":"CLUBS"}}},
            {"id":3,"key":"turnTimeout","value":1},
            {"id":4,"key":"drawRequest","value":{"responder":0}},
            {"id":5,"key":"roundEnded","value":{"accumulatedResults":[{"playerIndex":0,"score":12},{"playerIndex":1,"score":31}]}}]
            """);
        var match = game.Dispatcher.AppState.gameState;
        Assert.Equal((GameVariant.Classic, 30, 1, true),
            (match.gameMode, match.standardTurnTimeInSeconds, match.roundSetupCounter, match.hasShadowCard));
        Assert.Equal(new() { targetScore = 100, ginBonus = 25, scoreBoxLayout = "normal" }, match.rules);
        Assert.Equal((31, 12, true), (match.playerScore, match.opponentScore, match.playerTurnTimeout));
        Say("""{"id":6,"key":"drawRequest","value":{"responder":1}}""");
        Assert.False(game.Dispatcher.AppState.gameState.playerTurnTimeout);
    }

    /// <summary>The points by player, in the order in which the server lists them; the player has seat 1.</summary>
    [Theory]
    [InlineData("REGULAR_END", true, "0:90 1:104")]
    [InlineData("REGULAR_END", false, "0:104 1:90")]
    [InlineData("ONLY_ONE_PLAYER_REMAINING", true, "1:10")]
    [InlineData("ONLY_ONE_PLAYER_REMAINING", false, "0:10")]
    [InlineData("ONLY_ONE_PLAYER_REMAINING", true, "", "0")]
    [InlineData("ONLY_ONE_PLAYER_REMAINING", false, "", "1")]
    public void The_winner_has_more_points_or_is_the_only_one_left(string type, bool hasWon, string points, string? leaver = null)
    {
        Open();
        var results = points.Split(' ', StringSplitOptions.RemoveEmptyEntries)
            .Select(entry => $"{{\"playerIndex\":{entry[0]},\"score\":{entry[2..]}}}");
        if (leaver != null) Say($$"""{"id":1,"key":"playerLeft","value":"{{leaver}}"}""");
        Say(
            $$"""{"id":{{(leaver == null ? 1 : 2)}},"key":"gameEnded","value":{"type":"{{type}}","accumulatedResults":[{{string.Join(',', results)}}]} }""");
        Assert.Equal(hasWon, game.Dispatcher.AppState.gameState.playerWon);
        // After the end of the match the connection isn't opened again, although no ping was answered.
        game.Test.Play(70);
        Assert.Equal((1, true), (lines.Count, Line.IsClosed));
        Assert.Equal(leaver switch { null => [], "0" => [AppError.OpponentLeft], _ => [AppError.YouTimedOut] }, errors);
    }

    [Fact]
    public void An_unreachable_server_is_tried_every_second()
    {
        for (var tries = 1; tries <= 3; tries++)
        {
            Assert.Equal(tries, lines.Count);
            Line.Refuse();
            game.Test.Play(1.1);
        }
        Open();
        Assert.Equal([Loaded], Line.TakeSent());
        game.Test.Play(1);
        Assert.Equal([Ping], Line.TakeSent());
        Say("""{"id":1,"key":"pong"}""");
        game.Test.Play(70);
        Assert.Equal((4, 0, 0), (lines.Count, Line.Sent.Count, errors.Count));
    }

    [Theory]
    [InlineData("refuses")]
    [InlineData("is silent")]
    [InlineData("never answers")]
    [InlineData("accepts and breaks")]
    public void The_match_is_given_up_after_a_minute(string trouble)
    {
        for (var seconds = 0.0; seconds < 59; seconds += 0.5)
        {
            if (trouble is "never answers" or "accepts and breaks") Line.Accept();
            game.Test.Play(0.5);
            if (trouble == "refuses") Line.Refuse();
            if (trouble == "accepts and breaks") Line.Break();
        }
        Assert.Empty(errors);
        game.Test.Play(2);
        Assert.Equal([AppError.ConnectionLost], errors);
        var last = lines.Count;
        game.Test.Play(10);
        Assert.All(lines, line => Assert.True(line.IsClosed));
        Assert.Equal(last, lines.Count);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_move_is_neither_lost_nor_made_twice_when_the_connection_breaks(bool hasArrived)
    {
        Open();
        Line.Say("123e4567-e89b-12d3-a456-426614174000|1768500000000");
        Say("""[{"id":1,"key":"pong"},{"id":2,"key":"drawRequest","value":{"responder":1}}]""");
        Player.DrawCardFromStock();
        Line.Break();
        game.Test.Play(1.1);
        Assert.Equal(("X-Atmosphere-tracking-id", "123e4567-e89b-12d3-a456-426614174000"), Line.Config.parameters![^1]);
        Open();
        game.Test.Play(1);
        Assert.Equal([Ping], Line.TakeSent());
        // The server first repeats what the game has missed, such as answers to earlier pings, and then answers this one.
        Say("""{"id":2,"key":"drawRequest","value":{"responder":1}}""");
        if (hasArrived) Say("""[{"id":3,"key":"pong"},{"id":4,"key":"discardRequest","value":{"responder":1}}]""");
        Say($$"""{"id":{{(hasArrived ? 5 : 3)}},"key":"pong"}""");
        Assert.Equal(hasArrived ? [] : [Draw], Line.TakeSent());
    }

    [Fact]
    public void Without_a_network_the_game_waits_for_it()
    {
        Open();
        Say("""{"id":1,"key":"pong"}""");
        SetOnline(false);
        Assert.True(Line.IsClosed);
        // The player draws before the game shows that the connection is lost.
        Player.DrawCardFromStock();
        game.Test.Play(30);
        Assert.Single(lines);
        SetOnline(true);
        game.Test.Play(1.1);
        Open();
        // The server repeats the answer to an earlier ping. That doesn't tell whether it has the player's move.
        Say("""{"id":2,"key":"pong"}""");
        game.Test.Play(1);
        Say("""{"id":3,"key":"pong"}""");
        Assert.Equal([Ping, Draw], Line.TakeSent());
        game.Test.Play(60);
        Assert.Equal((2, 0), (lines.Count, errors.Count));
    }

    [Fact]
    public void A_player_who_leaves_while_connecting_never_joins_the_table()
    {
        game.Game.Resolve<IGameServerService>().Disconnect();
        Line.Accept();
        game.Test.Play(70);
        Assert.Equal((1, true, 0, 0), (lines.Count, Line.IsClosed, Line.Sent.Count, requests.Count));
    }

    [Theory]
    [InlineData(true), InlineData(false)]
    public void If_the_opponent_does_not_come_the_player_is_told(bool isChallenge)
    {
        game.Assume(state =>
        {
            state.match.isChallenge = isChallenge;
            return state;
        });
        Open();
        Say("""{"id":1,"key":"joinTimeout"}""");
        game.Test.Frame();
        Assert.Equal([AppError.OpponentNotConnected], errors);
        Assert.True(Line.IsClosed);
    }

    [Theory]
    [InlineData("""{"id":99,"key":"error","value":"NO_GAME_OPEN"}""", "ConnectionLost")]
    [InlineData("""{"id":1,"key":"error","value":"OTHER"}""")]
    [InlineData("""{"id":1,"key":"youTimedOut","value":{"any":"thing"}}""", "YouTimedOut")]
    public void The_server_ends_the_match(string message, params string[] expected)
    {
        Open();
        Line.Say("123e4567-e89b-12d3-a456-426614174000|1768500000000");
        Say(message);
        Assert.Equal(expected, errors.Select(error => error.Name));
        if (expected.Length == 0)
        {
            Assert.Empty(requests);
            return;
        }
        Assert.True(Line.IsClosed);
        // The scene also leaves the table when it ends.
        game.Game.Resolve<IGameServerService>().Disconnect();
        Assert.Single(requests);
        Assert.Equal("""{"eventName":"leaveGame","turnBound":false,"eventProperties":{"uuid":"123e4567-e89b-12d3-a456-426614174000"}}""",
            requests[0].body);
    }

    void Open()
    {
        Line.Accept();
        game.Test.Frame();
    }

    void Say(string message) => Line.Say($"{message.Length}|{message}");

    void SetOnline(bool isOnline)
    {
        game.Network.Set(isOnline);
        game.Enqueue(isOnline ? new OnlineAction() : new OfflineAction());
    }
}
