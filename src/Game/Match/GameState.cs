namespace GinRummy.Game;

/// <summary>The match that is being played or prepared. What the lobby says comes first, then what the game server says.</summary>
struct GameState
{
    /// <summary>Where the table is; see <see cref="GameServerRequest"/>. The table's id also identifies the match.</summary>
    public string? slot, tableId, endpoint, frontend;

    public string? opponentId;
    public UserProfile? opponentProfile;

    /// <summary>Which of the two the player is in the server's lists: 0 or 1.</summary>
    public int ownPlayerIndex;

    public GameVariant gameMode;
    public RoundRules? rules;

    /// <summary>Seconds that the clocks show for a turn.</summary>
    public int standardTurnTimeInSeconds;

    /// <summary>Shows what the first card on the discard pile was: it is the limit for a knock.</summary>
    public bool hasShadowCard;

    /// <summary>Rounds dealt so far.</summary>
    public int roundSetupCounter;

    public int playerScore, opponentScore;

    public readonly bool IsInFirstRound => roundSetupCounter == 1 && playerScore + opponentScore == 0;

    /// <summary>The card that the player has taken from the discard pile in this turn.</summary>
    public Card? takenCard;

    /// <summary>The server has ended the player's turn.</summary>
    public bool playerTurnTimeout;

    /// <summary>The server has ended the opponent's turn, and nobody has had another one since.</summary>
    public bool opponentTurnTimeout;

    public bool opponentLeft, playerWon;

    /// <summary>The player has left the match on purpose, and sees no result.</summary>
    public bool quitGame;

    /// <summary>The player wants to close the window, which happens as soon as they have left the match.</summary>
    public bool closesWindow;

    public bool hasLayoffSkipped;

    public readonly bool IsAgainst(UserProfile player) => player.serverUserId == opponentId;
}

/// <summary>The server knows how a match ended.</summary>
sealed record GameResultAvailableAction(string? competitionId) : Action;

partial struct AppState { public GameState gameState; }
