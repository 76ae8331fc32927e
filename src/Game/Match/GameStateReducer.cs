namespace GinRummy.Game;

/// <summary>Takes over what the lobby and the game server say about the match.</summary>
sealed class GameStateReducer
    : IReducer<LobbyTableCreatedAction>, IReducer<LobbyStartGameAction>, IReducer<GameSetupAction>, IReducer<RoundSetupAction>,
      IReducer<DrawRequestAction>, IReducer<TurnTimeoutAction>, IReducer<RoundEndedAction>, IReducer<OpponentLeftAction>,
      IReducer<GameEndedAction>
{
    public AppState Reduce(AppState state, LobbyTableCreatedAction action)
    {
        var (first, second) = (action.value.userId1, action.value.userId2);
        state.gameState.opponentId = first == state.userProfile?.serverUserId ? second : first;
        // If friends challenge each other at the same moment, only one of them has chosen the rules.
        if (state.match.isChallenge && action.value.variant is { } variant) state.match.variant = new(variant);
        return state;
    }

    /// <summary>Begins a new match. Nothing of the last one is left over.</summary>
    public AppState Reduce(AppState state, LobbyStartGameAction action)
    {
        var table = action.value;
        state.gameState = new()
        {
            slot = table.slot,
            tableId = table.tableId,
            endpoint = table.endpoint,
            frontend = table.frontend,
            opponentId = table.opponentUserId ?? state.gameState.opponentId,
            opponentProfile = state.gameState.opponentProfile,
        };
        return state;
    }

    public AppState Reduce(AppState state, GameSetupAction action)
    {
        var setup = action.value;
        var gameplay = state.GetGameplay(new(setup.variant));
        ref var game = ref state.gameState;
        game.ownPlayerIndex = setup.ownPlayerIndex;
        game.gameMode = new(setup.variant);
        game.standardTurnTimeInSeconds = setup.standardTurnTime;
        game.hasShadowCard = gameplay?.showShadowCard == true;
        game.playerScore = game.opponentScore = game.roundSetupCounter = 0;
        // Not every lobby has said so before.
        if (state.match.isChallenge) state.match.variant = game.gameMode;
        game.rules = new()
        {
            targetScore = setup.targetScore,
            ginBonus = setup.ginBonus,
            bigGinBonus = setup.bigGinBonus,
            undercutBonus = setup.undercutBonus,
            roundBonus = setup.roundBonus,
            showRoundBonus = gameplay?.showRoundBonus == true,
            scoreBoxLayout = gameplay?.scoreBoxLayout,
        };
        return state;
    }

    public AppState Reduce(AppState state, RoundSetupAction action)
    {
        state.gameState.roundSetupCounter++;
        return state;
    }

    public AppState Reduce(AppState state, DrawRequestAction action)
    {
        if (action.value.responder == state.gameState.ownPlayerIndex) state.gameState.playerTurnTimeout = false;
        state.gameState.opponentTurnTimeout = false;
        return state;
    }

    public AppState Reduce(AppState state, TurnTimeoutAction action)
    {
        if (action.value == state.gameState.ownPlayerIndex) state.gameState.playerTurnTimeout = true;
        else state.gameState.opponentTurnTimeout = true;
        return state;
    }

    public AppState Reduce(AppState state, RoundEndedAction action)
    {
        var own = state.gameState.ownPlayerIndex;
        state.gameState.playerScore = ScoreOf(own);
        state.gameState.opponentScore = ScoreOf(1 - own);
        return state;

        int ScoreOf(int player) => Array.Find(action.value.accumulatedResults, result => result.playerIndex == player)?.score ?? 0;
    }

    public AppState Reduce(AppState state, OpponentLeftAction action)
    {
        state.gameState.opponentLeft |= action.value != state.gameState.slot;
        return state;
    }

    public AppState Reduce(AppState state, GameEndedAction action)
    {
        state.gameState.playerWon = action.value.IsWonBy(state.gameState.slot, state.gameState.opponentLeft);
        return state;
    }
}

/// <summary>
/// Keeps the opponent's profile. All code that already holds it sees the change. A late profile may be that of an opponent who has left.
/// </summary>
sealed class OpponentProfileLoadedReducer : IReducer<UserProfileLoadedAction>
{
    public AppState Reduce(AppState state, UserProfileLoadedAction action)
    {
        if (!state.gameState.IsAgainst(action.profile)) return state;
        var (known, news) = (state.gameState.opponentProfile ??= new(), action.profile);
        (known.serverUserId, known.name, known.avatarUrl, known.publicInventory) =
            (news.serverUserId, news.name, news.avatarUrl, news.publicInventory);
        return state;
    }
}
