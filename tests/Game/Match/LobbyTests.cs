namespace GinRummy.Game.Tests;

/// <summary>Searches for an opponent, with the test as the lobby.</summary>
public sealed class LobbyTests : IDisposable
{
    const string Leave = """{"key":"leaveLobby"}""";

    readonly GameStage game;
    readonly List<ScriptedLine> lines = [];
    readonly List<string> errors = [];

    public LobbyTests()
    {
        game = new(bindings =>
        {
            bindings.Single<RunTimeConfigService>();
            bindings.Single<LobbyService>();
            bindings.Transient<IAtmosphereWebSocket>(_ =>
            {
                lines.Add(new());
                return lines[^1];
            });
        });
        game.Game.Resolve<RunTimeConfigService>().Load(RuntimeConfigType.Live);
        game.Game.Resolve<RunTimeConfigService>().CurrentConfig.lobbyUrl = "ws://lobby";
        game.App.AddListener<LobbyConnectionErrorAction>((action, _) => errors.Add(action.error));
    }

    public void Dispose() => game.Dispose();

    LobbyService Lobby => game.Game.Resolve<LobbyService>();

    [Fact]
    public void The_search_starts_as_soon_as_the_lobby_is_connected()
    {
        LobbyStartGameActionValue? table = null;
        game.App.AddListener<LobbyStartGameAction>((action, _) => table = action.value);
        Lobby.RequestAutomatch(new(GameVariant.Quick) { tableId = "3" });
        Assert.Equal("ws://lobby", lines[0].Config.url);
        Assert.Equal([("CMD", "OPEN_LOBBY_CONNECTION")], lines[0].Config.parameters!);
        Open(0);
        lines[0].Say("""14|{"key":"Ping"}""");
        Assert.Equal(["""{"key":"automatch","value":{"variant":"quick","tableConfigId":"3"}}""", """{"key":"pong"}"""],
            lines[0].TakeSent());

        var news = new List<string?>();
        game.App.AddListener<UnknownLobbyMessageAction>((action, _) => news.Add($"{action.key}: {action.messageObject["value"]}"));
        game.App.AddListener<LobbyInfoAction>((action, _) => news.Add(action.value.latestVersion));
        string[] frames = ["", "X", "1|2|{}", "5|{a:1}", """9|{"key":"News","value":7}""", """9|{"key":"Error","value":7}""",
            """9|{"key":"99"}""", """{"key":"lobbyInfo","value":{"latestVersion":"1.4"}}"""];
        foreach (var frame in frames) lines[0].Say(frame);
        Assert.Equal(["News: 7", "1.4"], news);
        lines[0].Say("""99|{"key":"STARTGAME","value":{"slot":"1","tableId":"t7","endpoint":"ws://here","frontend":"local"}}""");
        Assert.Equal(new(slot: "1", tableId: "t7", endpoint: "ws://here", frontend: "local"), table);
        Lobby.Disconnect();
        Assert.Equal([Leave], lines[0].TakeSent());
        Assert.Empty(errors);
    }

    [Fact]
    public void A_search_that_is_cancelled_while_connecting_never_reaches_the_lobby()
    {
        Lobby.RequestAutomatch(new(GameVariant.Quick));
        Lobby.Disconnect();
        Open(0);
        Assert.Equal((true, 0, 0), (lines[0].IsClosed, lines[0].Sent.Count, errors.Count));

        // A search that is replaced by another one ends as well.
        Lobby.RequestAutomatch(new(GameVariant.Quick));
        Lobby.JoinDirectChallenge("c5");
        Open(1);
        Open(2);
        Assert.Empty(lines[1].Sent);
        Assert.Equal(["""{"key":"acceptDC","value":{"accept":true,"challengeId":"c5"}}"""], lines[2].Sent);
    }

    [Fact]
    public void The_search_ends_if_the_lobby_cannot_be_reached_or_the_connection_is_lost()
    {
        Lobby.RequestAutomatch(new(GameVariant.Quick));
        lines[0].Refuse();
        game.Test.Frame();
        Assert.Equal(["refused"], errors);
        Lobby.RequestAutomatch(new(GameVariant.Quick));
        Open(1);
        lines[1].Break();
        Assert.Equal(["refused", "broken"], errors);
        Assert.All(lines, line => Assert.True(line.IsClosed));
    }

    [Fact]
    public void Refusing_a_friend_does_not_disturb_the_search()
    {
        Lobby.RequestDirectChallenge(GameVariant.Oklahoma, "8", isRematch: false, "new_match");
        Open(0);
        Lobby.RejectDirectChallenge("c5");
        Open(1);
        Assert.Equal(
            ["""{"key":"createDC","value":{"variant":"oklahoma","opponentsList":"8","isRematch":false,"gameStartedFrom":"new_match"}}"""],
            lines[0].Sent);
        Assert.Equal(["""{"key":"refuseDC","value":{"accept":false,"challengeId":"c5"}}""", Leave], lines[1].Sent);
        Assert.Equal((true, false), (lines[0].IsOpen, lines[1].IsOpen));
    }

    [Fact]
    public void The_lobby_is_told_what_the_player_wants()
    {
        var tables = new TablesService(null!, new(game.Game.Resolve<IEventStreamDispatcher>(), null!));
        var state = new AppState
        {
            match = new()
            {
                variant = GameVariant.Classic,
                table = new() { id = "3", freeEntryFeeItemName = "ticket" },
                tableType = "xpcp",
                startedFrom = ResultFlowMatchType.ResultFlowNewMatch,
            },
            activeBoosters = [new("boosterXp", new() { name = "xp_boost" }), new("boosterTrophy", new() { name = " " })],
        };
        Assert.Equal(
            """{"key":"automatch","value":{"variant":"target","tableConfigId":"3","tableType":"xpcp","gameStartedFrom":"result_flow_new_match","boosterXp":"xp_boost"}}""",
            LobbyProtocol.Automatch(AutoMatchParameter.Of(state, tables, " ")));
        state.match.tower = 0;
        Assert.Equal(
            """{"key":"automatch","value":{"variant":"target","tableType":"xpcp","competitionType":"specialEventsWinStreak","subscription":"vip","specialEventsWinStreakModeId":0,"gameStartedFrom":"result_flow_new_match"}}""",
            LobbyProtocol.Automatch(AutoMatchParameter.Of(state, tables, "vip")));
    }

    void Open(int line)
    {
        lines[line].Accept();
        game.Test.Frame();
    }
}
