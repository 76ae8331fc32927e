using GinRummy.Server;

namespace GinRummy.Game.Tests;

/// <summary>The game against the local server, with nothing in between.</summary>
public sealed class ServerTests : IDisposable
{
    readonly string folder = Directory.CreateTempSubdirectory("gin-test").FullName;
    public void Dispose() => Directory.Delete(folder, true);

    [Fact]
    public async Task The_player_is_the_same_after_a_restart()
    {
        var signIns = 0;
        await using var server = await LocalServer.Start(new()
        {
            Requests = line => signIns += line.Contains("/auth/v1") ? 1 : 0,
        });
        Play(server);
        Play(server);
        Assert.Equal(1, signIns);
    }

    /// <summary>Starts the game, waits for the player's document, and ends the game.</summary>
    void Play(LocalServer server)
    {
        Wire? wire = null;
        using var game = new GameStage(bindings =>
        {
            FrameworkInstaller.Install(bindings);
            bindings.Single(game => new WebRequests(wire = new(game.Resolve<Stage>().Time), game.Resolve<Stage>().Time));
            ConfigInstaller.Install(bindings);
            NetworkInstaller.Install(bindings);
            bindings.Single<StyleService>();
            AccountInstaller.Install(bindings);
            MatchInstaller.Install(bindings);
            LeaguesInstaller.Install(bindings);
            MarketingInstaller.Install(bindings);
            bindings.Instance(new Device(folder));
            bindings.Instance(new OwnServer(Task.FromResult(server.Address)));
        });
        string? player = null;
        game.App.AddListener<UserDataReadyAction>((action, _) => player = action.userData.userId);
        game.Game.Resolve<RunTimeConfigService>().Load(RuntimeConfigType.Live, server.Address);
        game.Game.Resolve<LoadUserDataProcess>().Execute().Forget();
        game.Test.PlayUntil(() =>
        {
            wire?.Settle();
            return player != null;
        });
        Assert.Equal("1", player);
    }
}
