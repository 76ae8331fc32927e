using System.Text.Json;

namespace GinRummy.Game.Tests;

/// <summary>
/// A match over connections that break again and again, and lose messages on their way. The server repeats messages, by itself or when
/// asked.
/// </summary>
public sealed class BrokenLinesTests : IDisposable
{
    const int Turns = 200;

    readonly GameStage game;
    readonly List<string> messages = [];
    readonly List<int> heard = [];
    ScriptedLine? line;

    /// <summary>The number of messages sent over this connection, and of moves that the server has accepted.</summary>
    int sent, moves;

    bool hasBegun, isPlayersTurn;

    public BrokenLinesTests()
    {
        game = new(bindings =>
        {
            bindings.Instance(new NetworkQualityService(new(new ScriptedLine())));
            bindings.Instance<IBackendService>(new NoBackend());
            bindings.Transient<IAtmosphereWebSocket>(_ => line = new());
            GameServerInstaller.Install(bindings);
            bindings.Map(GameServerInstaller.Map);
        });
        var player = game.Game.Resolve<GinGameService>();
        game.App.AddListener<TurnTimeoutAction>((action, _) => heard.Add(action.value));
        game.App.AddListener<DrawRequestAction>((_, _) => player.DrawCardFromStock());
        game.Assume(state => state with { gameState = new() { endpoint = "ws://here", tableId = "t7", slot = "1", frontend = "local" } });
    }

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    [InlineData(3)]
    public void No_message_is_lost_and_no_move_is_lost_or_made_twice(int seed)
    {
        var random = new Random(seed);
        game.Enqueue(new SceneReadyAction());
        for (var time = 0; moves < Turns; time++)
        {
            Assert.InRange(time, 0, 100 * Turns);
            if (!line!.IsOpen && !line.IsClosed) Answer(random);
            if (line.IsOpen) Talk(random);
            game.Test.Play(0.1);
        }
        Assert.Equal(Enumerable.Range(0, heard.Count), heard);
        Assert.InRange(heard.Count, Turns - 1, Turns);
    }

    void Answer(Random random)
    {
        if (random.Next(4) == 0) line!.Refuse();
        else if (random.Next(2) == 0)
        {
            line!.Accept();
            sent = random.Next(messages.Count + 1);
        }
    }

    void Talk(Random random)
    {
        // The opponent takes some time before it is the player's turn again.
        if (hasBegun && !isPlayersTurn && random.Next(8) == 0) AskForMove();
        var isBreaking = random.Next(8) == 0;
        var arriving = line!.TakeSent();
        foreach (var message in arriving.Take(isBreaking ? random.Next(arriving.Length + 1) : arriving.Length)) Hear(message);
        while (sent < messages.Count && !(isBreaking && random.Next(3) == 0))
        {
            // Some messages are repeated and some are left out, as if they had been lost with an earlier connection.
            var next = messages.Skip(sent).Take(random.Next(1, 4)).ToArray();
            sent += next.Length + (random.Next(10) == 0 ? 1 : 0) - (random.Next(10) == 0 ? 1 : 0);
            var frame = next is [var only] ? only : $"[{string.Join(',', next)}]";
            line.Say($"{frame.Length}|{frame}");
        }
        if (isBreaking) line.Break();
    }

    void Hear(string message)
    {
        var json = JsonDocument.Parse(message).RootElement;
        switch (json.GetProperty("eventName").GetString())
        {
            case "ping": Add("pong", 0); break;
            case "cachedMessages": sent = int.Parse(json.GetProperty("eventProperties").GetProperty("lastMessageId").GetString()!); break;
            case "loaded": hasBegun = true; break;
            case "drawResponse":
                Assert.True(isPlayersTurn, "A move came twice");
                isPlayersTurn = false;
                Add("turnTimeout", moves++);
                break;
        }
    }

    void AskForMove()
    {
        isPlayersTurn = true;
        Add("drawRequest", new { responder = 0 });
        // This doesn't tell that the server has the player's move.
        Add("chatMessage", new { message = "hello" });
    }

    void Add(string key, object value) => messages.Add(JsonSerializer.Serialize(new { id = messages.Count + 1, key, value }));

    sealed class NoBackend : IBackendService
    {
        public Task<IResponse> MakeRequest(Request request, CancellationToken cancellation) =>
            Task.FromException<IResponse>(new ResponseException("down"));
    }
}
