namespace GinRummy.Game;

/// <summary>
/// The card table's connection to its server. It opens with the scene, is kept up for the whole match, and closes with the scene. The scene
/// decides how to show a lost connection: it begins with <see cref="GameErrorAction"/> or <see cref="OfflineAction"/>, and ends with
/// <see cref="PongAction"/>.
/// </summary>
static class GameServerInstaller
{
    public static void Install(Bindings scene)
    {
        scene.Single<GameServerService>();
        scene.Single<GinGameService>();
        scene.Single<ReconnectGameServerProcess>();
    }

    public static void Map(DispatcherConfig scene)
    {
        MapGameState(scene);
        MapLine(scene);
    }

    public static void MapGameState(DispatcherConfig scene) => scene
        .AddReducer<GameSetupAction, GameStateReducer>()
        .AddReducer<RoundSetupAction, GameStateReducer>()
        .AddReducer<DrawRequestAction, GameStateReducer>()
        .AddReducer<TurnTimeoutAction, GameStateReducer>()
        .AddReducer<RoundEndedAction, GameStateReducer>()
        .AddReducer<OpponentLeftAction, GameStateReducer>()
        .AddReducer<GameEndedAction, GameStateReducer>();

    static void MapLine(DispatcherConfig scene) => scene
        .AddCommand<SceneReadyAction, JoinGameCommand>()
        .AddCommand<GameConnectedAction, JoinGameCommand>()
        .AddCommand<GameErrorAction, HoldLineCommand>()
        .AddCommand<OfflineAction, HoldLineCommand>()
        .AddCommand<PongAction, HoldLineCommand>()
        .AddCommand<GameEndedAction, HoldLineCommand>()
        .AddCommand<EnterBackgroundAction, OnAppFocusChangedCommand>()
        .AddCommand<EnterForegroundAction, OnAppFocusChangedCommand>()
        .AddCommand<ReconnectFailedAction, GiveUpCommand>()
        .AddCommand<ServerErrorAction, GiveUpCommand>()
        .AddCommand<JoinTimeoutAction, GiveUpCommand>()
        .AddCommand<YouTimedoutAction, GiveUpCommand>()
        .AddCommand<OpponentLeftAction, PlayerLeftCommand>();
}

/// <summary>
/// Joins the table that the lobby has named. By the time the connection is open the table is on the screen, and the match can begin.
/// </summary>
sealed class JoinGameCommand(IGameServerService server, GinGameService game, ReconnectGameServerProcess reconnection)
    : ICommand<SceneReadyAction>, ICommand<GameConnectedAction>
{
    public void Execute(AppState state, SceneReadyAction action)
    {
        var table = state.gameState;
        server.Connect(new(table.endpoint, table.tableId, table.slot, table.frontend, state.userProfile?.name ?? ""));
        reconnection.Execute();
    }

    public void Execute(AppState state, GameConnectedAction action) => game.Loaded();
}

sealed class HoldLineCommand(IGameServerService server, ReconnectGameServerProcess reconnection)
    : ICommand<GameErrorAction>, ICommand<OfflineAction>, ICommand<PongAction>, ICommand<GameEndedAction>
{
    public void Execute(AppState state, GameErrorAction action) => reconnection.Execute();

    public void Execute(AppState state, OfflineAction action)
    {
        server.Suspend();
        reconnection.Execute();
    }

    public void Execute(AppState state, PongAction action) => reconnection.Stop();
    public void Execute(AppState state, GameEndedAction action) => server.Disconnect();
}

sealed class OnAppFocusChangedCommand(GinGameService game) : ICommand<EnterBackgroundAction>, ICommand<EnterForegroundAction>
{
    public void Execute(AppState state, EnterBackgroundAction action) => game.AppFocusChange(isBackground: true);
    public void Execute(AppState state, EnterForegroundAction action) => game.AppFocusChange(isBackground: false);
}

/// <summary>Ends a match that can't go on, and says why.</summary>
sealed class GiveUpCommand(IGameServerService server, IEventStreamDispatcher events)
    : ICommand<ReconnectFailedAction>, ICommand<ServerErrorAction>, ICommand<JoinTimeoutAction>, ICommand<YouTimedoutAction>
{
    public void Execute(AppState state, ReconnectFailedAction action) => End(AppError.ConnectionLost);

    /// <summary>The opponent never came. If it was a stranger, the search goes on once the player has read it.</summary>
    public void Execute(AppState state, JoinTimeoutAction action) => End(AppError.OpponentNotConnected);

    public void Execute(AppState state, YouTimedoutAction action) => End(AppError.YouTimedOut);

    public void Execute(AppState state, ServerErrorAction action)
    {
        if (action.value == ServerErrorAction.NoGameOpen) End(AppError.ConnectionLost);
    }

    void End(AppError error)
    {
        server.Disconnect();
        events.Enqueue(new ShowGenericErrorAction(error));
    }
}

/// <summary>The connection stays open, because the end of the match is still to come.</summary>
sealed class PlayerLeftCommand(IEventStreamDispatcher events) : ICommand<OpponentLeftAction>
{
    public void Execute(AppState state, OpponentLeftAction action) =>
        events.Enqueue(new ShowGenericErrorAction(state.gameState.opponentLeft ? AppError.OpponentLeft : AppError.YouTimedOut));
}
