using R3;

namespace GinRummy.Game;

/// <summary>The lobby can't be reached, or no longer.</summary>
sealed record LobbyConnectionErrorAction(string error) : Action;

/// <summary>
/// Finds an opponent. A search lasts until the lobby has a table or says that there is none, and until it is called off; a new one ends
/// the one before. What the lobby says comes as actions; see <see cref="LobbyProtocol"/>.
/// </summary>
sealed class LobbyService(Func<IAtmosphereWebSocket> sockets, RunTimeConfigService settings, IEventStreamDispatcher events) : IDisposable
{
    /// <summary>The line of the search, from the first attempt to open it.</summary>
    IAtmosphereWebSocket? socket;

    public void RequestAutomatch(AutoMatchParameter wanted) => Search(LobbyProtocol.Automatch(wanted));

    /// <param name="gameStartedFrom">See <see cref="ResultFlowMatchType"/>.</param>
    public void RequestDirectChallenge(GameVariant variant, string? opponentId, bool isRematch, string? gameStartedFrom) =>
        Search(LobbyProtocol.CreateChallenge(variant, opponentId, isRematch, gameStartedFrom));

    public void JoinDirectChallenge(string? challengeId) => Search(LobbyProtocol.AnswerChallenge(challengeId, accept: true));

    /// <summary>Refuses a friend's invitation. That opens a line of its own, since it is no search.</summary>
    public void RejectDirectChallenge(string? challengeId) => Reject(LobbyProtocol.AnswerChallenge(challengeId, accept: false)).Forget();

    /// <summary>Calls the search off, however far it has come.</summary>
    public void Disconnect()
    {
        socket?.Send(LobbyProtocol.LeaveLobby);
        socket?.Dispose();
        socket = null;
    }

    public void Dispose() => Disconnect();

    void Search(string request)
    {
        Disconnect();
        Search(socket = sockets(), request).Forget();
    }

    async Task Search(IAtmosphereWebSocket line, string request)
    {
        line.WhenReceived.Subscribe(frame => Receive(line, frame), end => Lose(line, end.Exception!));
        try { await Connect(line); }
        catch (IOException error)
        {
            Lose(line, error);
            return;
        }
        line.Send(request);
    }

    async Task Reject(string answer)
    {
        using var line = sockets();
        try { await Connect(line); }
        catch (IOException error)
        {
            Log.Warn($"The lobby doesn't hear that the player refuses: {error.Message}");
            return;
        }
        line.Send(answer);
        line.Send(LobbyProtocol.LeaveLobby);
    }

    Task Connect(IAtmosphereWebSocket line) => line.Connect(new(settings.CurrentConfig.lobbyUrl, [("CMD", "OPEN_LOBBY_CONNECTION")]));

    void Receive(IAtmosphereWebSocket line, string frame)
    {
        var message = LobbyProtocol.Read(frame);
        if (message is LobbyPingAction) line.Send(LobbyProtocol.Pong);
        else if (message != null) events.Enqueue(message);
    }

    void Lose(IAtmosphereWebSocket line, Exception error)
    {
        if (socket != line) return;
        Log.Warn($"Lobby connection error: {error.Message}");
        Disconnect();
        events.Enqueue(new LobbyConnectionErrorAction(error.Message));
    }
}
