using System.Globalization;

namespace GinRummy.SelfPlay;

/// <summary>
/// A second client in this process, which runs independently and has no window. It sits down opposite the player and plays no cards.
/// </summary>
sealed class AiPlayer : IDisposable
{
    readonly Stage stage = new(new MemoryWindow());
    readonly Container client;
    readonly Thread life;
    volatile bool ended;

    /// <summary>The table at which the lobby has placed this player.</summary>
    LobbyStartGameActionValue? table;

    public AiPlayer(Guest guest)
    {
        var folder = Path.Combine(guest.Folder, "opponent");
        TestLab.MarkAsTest(folder);
        client = Container.Build(stage, bindings =>
        {
            GameInstaller.Install(bindings, guest.Server, new Device(folder));
            GameServerInstaller.Install(bindings);
        });
        life = new(Live) { IsBackground = true };
        life.Start();
    }

    void Live()
    {
        for (; !ended; Thread.Sleep(10)) stage.Advance();
        client.Dispose();
        stage.Dispose();
    }

    DispatcherConfig Happenings => client.Resolve<DispatcherConfig>();

    /// <summary>Signs in as a separate guest.</summary>
    public Task ConnectToServer() => Do(async () =>
    {
        client.Resolve<AppMapping>().Initialize();
        client.Resolve<Dispatcher>().Start();
        client.Resolve<RunTimeConfigService>().Load(RuntimeConfigType.Live, await client.Resolve<OwnServer>().Address);
        Guest.Assert(await client.Resolve<LoadUserDataProcess>().Execute(), "the second player can't sign in");
    });

    public Task OpenInitialChest() => Do(async () =>
    {
        var opened = Happenings.Next<OpenSuitcaseProcessSuccessAction>();
        client.Resolve<OpenSuitcaseProcess>().Execute("box_init", openedFromInbox: false).Forget();
        await opened;
    });

    public Task WaitForMatch() => Do(async () =>
    {
        var placed = Happenings.Next<LobbyStartGameAction>();
        client.Resolve<LobbyService>().RequestAutomatch(new(GameVariant.Oklahoma) { tableId = "1" });
        table = (await placed).value;
    });

    /// <summary>Comes to the table, stays for a while, and leaves.</summary>
    public Task StartGame() => Do(async () =>
    {
        var (server, game, connected) = (client.Resolve<IGameServerService>(), client.Resolve<GinGameService>(),
            Happenings.Next<GameConnectedAction>());
        server.Connect(new(table!.endpoint, table.tableId, table.slot, table.frontend, "Integration_AI"));
        await connected;
        game.Loaded();
        await stage.Delay(10);
        game.LeaveGame(int.Parse(table.slot!, CultureInfo.InvariantCulture));
        server.Disconnect();
    });

    /// <summary>Runs on this client's own thread. The caller continues on theirs.</summary>
    Task Do(Func<Task> act)
    {
        var done = new TaskCompletionSource();
        stage.Post(async () =>
        {
            try
            {
                await act();
                done.SetResult();
            }
            catch (Exception error) { done.SetException(error); }
        });
        return done.Task;
    }

    public void Dispose()
    {
        ended = true;
        life.Join();
    }
}
