using System.Net.WebSockets;
using System.Text;
using GinRummy.Framework.Tests;
using GinRummy.Server;
using Microsoft.AspNetCore.Http;

namespace GinRummy.Game.Tests;

/// <summary>The way into a match with nothing but the network between the game and a lobby and a table of the test's own.</summary>
public sealed class RealLineTests
{
    const string Name = "123e4567-e89b-12d3-a456-426614174000";

    readonly List<string> tables = [];
    SocketServer? sockets;

    [Fact]
    public async Task From_the_search_to_the_table_though_the_line_breaks()
    {
        await using var server = await LocalServer.Start(new());
        using (sockets = new SocketServer(Serve)) Play(server);
        Assert.Equal(2, tables.Count);
        Assert.EndsWith("&X-Fixed-FE=local&X-Atmosphere-tracking-id=0", tables[0]);
        Assert.EndsWith($"&X-Fixed-FE=local&X-Atmosphere-tracking-id={Name}", tables[1]);
    }

    void Play(LocalServer server)
    {
        Wire? wire = null;
        using var game = new GameStage(bindings =>
        {
            FrameworkInstaller.Install(bindings);
            bindings.Single(game => new WebRequests(wire = new(game.Resolve<Stage>().Time), game.Resolve<Stage>().Time));
            ConfigInstaller.Install(bindings);
            NetworkInstaller.Install(bindings);
            AccountInstaller.Install(bindings);
            MatchInstaller.Install(bindings);
            NotYet.Install(bindings);
            GameServerInstaller.Install(bindings);
            bindings.Map(GameServerInstaller.Map);
        });
        var (losses, targetScore) = (0, 0);
        game.App.AddListener<LobbyStartGameAction>((_, _) =>
        {
            game.Game.Resolve<LobbyService>().Disconnect();
            game.Enqueue(new SceneReadyAction());
        });
        game.App.AddListener<GameErrorAction>((_, _) => losses++);
        game.App.AddListener<GameSetupAction>((action, _) => targetScore = action.value.targetScore);

        var settings = game.Game.Resolve<RunTimeConfigService>();
        settings.Load(RuntimeConfigType.Live, server.Address);
        settings.CurrentConfig.lobbyUrl = sockets!.Url + "/lobby";
        game.Game.Resolve<LobbyService>().RequestAutomatch(new(GameVariant.Quick));
        game.Test.PlayUntil(() =>
        {
            wire?.Settle();
            return targetScore > 0;
        }, 30);
        Assert.Equal((1, 100), (losses, targetScore));
    }

    async Task Serve(HttpContext context, System.Net.WebSockets.WebSocket socket)
    {
        if (context.Request.Path == "/lobby")
        {
            await Hear("automatch");
            await Say($$$"""{"key":"StartGame","value":{"slot":"0","tableId":"t7","endpoint":"{{{sockets!.Url}}}","frontend":"local"}}""");
            await Hear("leaveLobby");
            return;
        }
        tables.Add(context.Request.QueryString.Value!);
        await Send($"{Name}|1768500000000");
        await Hear("loaded");
        // The first line breaks without a word.
        if (tables.Count == 1) context.Abort();
        else await Say("""{"id":1,"key":"gameSetup","value":{"targetScore":100}}""");
        await Hear("nothing more");

        Task Say(string message) => Send($"{message.Length}|{message}");
        Task Send(string frame) => socket.SendAsync(Encoding.UTF8.GetBytes(frame), WebSocketMessageType.Text, true, default);

        async Task Hear(string what)
        {
            for (var buffer = new byte[1000]; ;)
            {
                var part = await socket.ReceiveAsync(buffer, default);
                if (part.MessageType == WebSocketMessageType.Close || Encoding.UTF8.GetString(buffer, 0, part.Count).Contains(what)) return;
            }
        }
    }
}
