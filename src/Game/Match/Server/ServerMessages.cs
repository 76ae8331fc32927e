namespace GinRummy.Game;

/// <summary>The rules of the match, before its first round.</summary>
sealed record GameSetupAction(GameSetupValue value) : Action;

sealed record GameSetupValue
{
    public string? variant;
    public int ownPlayerIndex;

    /// <summary>The length of a turn on the clocks, in seconds.</summary>
    public int standardTurnTime;

    public int targetScore, roundBonus, undercutBonus, ginBonus, bigGinBonus;
}

/// <summary>The player's cards for a new round.</summary>
sealed record RoundSetupAction(RoundSetupValue value) : Action;

sealed record RoundSetupValue
{
    public Card? topDiscardPileCard;
    public Meld[][]? sortings;
    public int deadwood;

    /// <summary>The most deadwood with which a player may knock.</summary>
    public int targetDeadwood;
}

/// <summary>A player has to draw.</summary>
sealed record DrawRequestAction(DrawRequestValue value) : Action;

sealed record DrawRequestValue
{
    public int responder;

    /// <summary>See <see cref="DrawResponseType"/>.</summary>
    public string[] options = [];
}

/// <summary>A player has drawn, or passed.</summary>
sealed record DrawResponseAction(DrawResponseValue value) : Action;

sealed record DrawResponseValue
{
    public int responder;

    /// <summary>See <see cref="DrawResponseType"/>.</summary>
    public string? response;
}

/// <summary>The player has drawn and has to discard.</summary>
sealed record DiscardRequestAction(DiscardRequestValue value) : Action;

sealed record DiscardRequestValue
{
    public int responder;

    /// <summary>How the card was drawn. Empty if the server only repeats its request.</summary>
    public string? response;

    /// <summary>See <see cref="DiscardResponseType"/>.</summary>
    public string[] options = [];

    public Card? drawnCard;
    public Meld[][]? sortings;
    public int deadwood;
}

/// <summary>A player has discarded or knocked.</summary>
sealed record DiscardResponseAction(DiscardResponseValue value) : Action;

sealed record RoundEndedAction(RoundEndedValue value) : Action;

/// <summary>The points of the match so far, by player.</summary>
sealed record RoundEndedValue { public GameServerResult[] accumulatedResults = []; }

sealed record GameEndedAction(GameServerResultValue value) : Action;

/// <summary>How the match has ended.</summary>
sealed record GameServerResultValue(string? type = null)
{
    public GameServerResult[] accumulatedResults = [];

    /// <summary>Whether it was played to its end. Otherwise one of the players left early.</summary>
    public bool IsPlayedOut => type == "REGULAR_END";

    /// <summary>If one player has left, the other has won; otherwise the one with more points.</summary>
    /// <param name="slot">The player's seat.</param>
    public bool IsWonBy(string? slot, bool opponentLeft)
    {
        if (type == "ONLY_ONE_PLAYER_REMAINING" && Array.Exists(accumulatedResults, IsPlayer)) return true;
        return accumulatedResults is [var first, var second, ..] ? IsPlayer(first.score > second.score ? first : second) : opponentLeft;

        bool IsPlayer(GameServerResult result) => $"{result.playerIndex}" == slot;
    }
}

sealed record GameServerResult(int playerIndex = 0, int score = 0);

/// <summary>Somebody has sat down at the table.</summary>
sealed record TableJoinedAction(JoinedPlayer value) : Action, IMayGoUnheard;

/// <summary>These players were at the table before.</summary>
sealed record AlreadyJoinedAction(JoinedPlayer[] value) : Action, IMayGoUnheard;

/// <param name="index">The player's seat.</param>
/// <param name="ai">The server plays for this player.</param>
sealed record JoinedPlayer(string? userId = null, int index = 0, string? username = null, bool ai = false);

/// <param name="value">The seat of the player who left.</param>
sealed record OpponentLeftAction(string? value) : Action;

/// <summary>A player has taken too long; the server plays on.</summary>
/// <param name="value">The player's index.</param>
sealed record TurnTimeoutAction(int value) : Action;

/// <summary>The player has taken too long too often and is out of the match.</summary>
sealed record YouTimedoutAction : Action;

/// <summary>The opponent never came.</summary>
sealed record JoinTimeoutAction : Action;

/// <summary>The server has refused a move, and asks again.</summary>
/// <param name="value">Everything the server says about the move, as JSON.</param>
sealed record InvalidMoveAction(string value) : Action;

sealed record ChatMessageAction(ChatMessageValue value) : Action;

sealed record ChatMessageValue(int srcUserIndex = 0, string? message = null);

/// <summary>The animation of a knock has to wait before the cards are laid off, until <see cref="ResumeKnockAnimationAction"/>.</summary>
sealed record PauseKnockAnimationAction : Action;

sealed record ResumeKnockAnimationAction : Action;

/// <summary>The server answers, so the connection is back.</summary>
sealed record PongAction : Action;

sealed record ServerErrorAction(string? value) : Action
{
    /// <summary>The server has no such match.</summary>
    public const string NoGameOpen = "NO_GAME_OPEN";
}

/// <summary>The ways to draw, as sent over the network.</summary>
static class DrawResponseType
{
    public const string DrawStockPile = "DRAW_STOCK_PILE", DrawDiscardPile = "DRAW_DISCARD_PILE", Pass = "PASS";
}

/// <summary>The ways to end a turn, as sent over the network.</summary>
static class DiscardResponseType
{
    public const string Discard = "DISCARD", Knock = "KNOCK";
}
