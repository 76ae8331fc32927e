using R3;

namespace GinRummy.Game;

/// <summary>The lobby has been reached, and is about to hear what the player wants.</summary>
sealed record LobbyConnectedAction : Action, IMayGoUnheard;

/// <summary>The game has left the lobby, whatever the reason.</summary>
sealed record LobbyDisconnectedAction : Action, IMayGoUnheard;

/// <summary>The lobby can't be reached, or the connection to it was lost.</summary>
sealed record LobbyConnectionErrorAction(string error) : Action;

/// <summary>
/// Finds an opponent. A search lasts until the lobby names a table or says that there is none, or until it is cancelled; a new search ends
/// the previous one. The lobby's messages arrive as actions; see <see cref="LobbyProtocol"/>.
/// </summary>
sealed class LobbyService(Func<IAtmosphereWebSocket> sockets, RunTimeConfigService settings, IEventStreamDispatcher events) : IDisposable
{
    /// <summary>The search's connection, from the first attempt to open it.</summary>
    IAtmosphereWebSocket? socket;

    public void RequestAutomatch(AutoMatchParameter wanted) => Search(LobbyProtocol.Automatch(wanted));

    /// <param name="gameStartedFrom">See <see cref="ResultFlowMatchType"/>.</param>
    public void RequestDirectChallenge(GameVariant variant, string? opponentId, bool isRematch, string? gameStartedFrom) =>
        Search(LobbyProtocol.CreateChallenge(variant, opponentId, isRematch, gameStartedFrom));

    public void JoinDirectChallenge(string? challengeId) => Search(LobbyProtocol.AnswerChallenge(challengeId, accept: true));

    /// <summary>Refuses a friend's invitation. This isn't a search, so it opens a connection of its own.</summary>
    public void RejectDirectChallenge(string? challengeId) => Reject(LobbyProtocol.AnswerChallenge(challengeId, accept: false)).Forget();

    /// <summary>Cancels the search at any stage.</summary>
    public void Disconnect()
    {
        if (socket is not { } line) return;
        socket = null;
        events.Enqueue(new LobbyDisconnectedAction());
        line.Send(LobbyProtocol.LeaveLobby);
        line.Dispose();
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
        events.Enqueue(new LobbyConnectedAction());
        line.Send(request);
    }

    async Task Reject(string answer)
    {
        using var line = sockets();
        try { await Connect(line); }
        catch (IOException error)
        {
            Log.Warn($"The lobby couldn't be told that the player declined a challenge: {error.Message}");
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
