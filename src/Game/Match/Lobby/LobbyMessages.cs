using System.Text.Json.Nodes;

namespace GinRummy.Game;

/// <summary>What the lobby can say.</summary>
enum LobbyMessageKey
{
    TableCreated, TableRemoved, LobbyInfo, StartGame, Error, Kick, Ping, CpAccepted, CpRefused, DoubleUpResult, DirectChallengeCreated,
    DirectChallengeCanceled,
}

/// <summary>An opponent has been found, and both players get a table.</summary>
sealed record LobbyTableCreatedAction(LobbyTableCreatedValue value) : Action;

/// <summary>Both players, in no order, and the rules. Not every server names them here.</summary>
sealed record LobbyTableCreatedValue(string? userId1 = null, string? userId2 = null, string? variant = null);

/// <summary>The table is ready for the players.</summary>
sealed record LobbyStartGameAction(LobbyStartGameActionValue value) : Action;

/// <summary>Where the table is; see <see cref="GameServerRequest"/>.</summary>
sealed record LobbyStartGameActionValue(
    string? slot = null, string? tableId = null, string? state = null, string? endpoint = null, string? frontend = null,
    string? opponentUserId = null);

sealed record LobbyTableRemovedAction(LobbyTableRemovedValue value) : Action;

sealed record LobbyTableRemovedValue(string? tableId = null);

/// <summary>The versions of the game that the lobby knows.</summary>
sealed record LobbyInfoAction(LobbyInfoValue value) : Action, IMayGoUnheard;

sealed record LobbyInfoValue(string? currentVersion = null, string? latestVersion = null);

/// <summary>Whether both players agree to play for twice the stake.</summary>
sealed record LobbyDoubleUpResultAction(LobbyDoubleUpResultValue value) : Action, IMayGoUnheard;

sealed record LobbyDoubleUpResultValue(string? result = null);

/// <summary>The lobby has said something that this version of the game doesn't know.</summary>
sealed record UnknownLobbyMessageAction(string? key, JsonObject messageObject, string rawMessage) : Action, IMayGoUnheard;

/// <summary>The opponent of the last match wants to play again.</summary>
sealed record LobbyContinuousPlayAcceptedAction(LobbyContinuousPlayValue value) : Action;

/// <summary>The opponent of the last match doesn't want to play again.</summary>
sealed record LobbyContinuousPlayRefusedAction(LobbyContinuousPlayValue value) : Action;

sealed record LobbyContinuousPlayValue(string? tableId = null, string? userId = null);

/// <summary>What the game could say about another match against the same opponent, once the lobby understands it.</summary>
sealed record ContinuousPlayMessage(string key, ContinuousPlayMessageValue value);

sealed record ContinuousPlayMessageValue(
    string? tableId = null, string? state = null, string? boosterXp = null, string? boosterTrophy = null);

/// <summary>How the game could ask for twice the stake then.</summary>
sealed record RequestDoubleUpMessage(RequestDoubleUpMessageValue value, string key = "doubleUp");

sealed record RequestDoubleUpMessageValue;

/// <summary>The lobby has thrown the player out.</summary>
sealed record LobbyKickAction(LobbyKickValue value) : Action;

sealed record LobbyKickValue(string? reason = null);

/// <summary>The friend has received the player's invitation.</summary>
sealed record LobbyDirectChallengeCreatedAction(LobbyDirectChallengeCreatedActionValue value) : Action;

sealed record LobbyDirectChallengeCreatedActionValue(string? challengeId = null);

/// <param name="value">Whether the friend refused or just didn't answer in time.</param>
sealed record LobbyDirectChallengeCanceledAction(LobbyDirectChallengeCanceledActionValue value) : Action;

sealed record LobbyDirectChallengeCanceledActionValue(string? challengeId = null, bool timeout = false);

/// <summary>The search has failed.</summary>
sealed record LobbyErrorAction(LobbyErrorValue value) : Action;

sealed record LobbyErrorValue(string? errorCode = null)
{
    public LobbyErrorType ErrorType => Meaning.Type;

    /// <summary>For the log.</summary>
    public string ErrorDescription => Meaning.Description;

    (LobbyErrorType Type, string Description) Meaning => errorCode switch
    {
        "ERROR-1" => (LobbyErrorType.Generic, "generic error"),
        "ERROR-2" => (LobbyErrorType.GameCreation, "error creating game"),
        "ERROR-3" => (LobbyErrorType.NoUserTimeout, "timeout on automacher (not enough users)"),
        "ERROR-4" => (LobbyErrorType.NoOpponentAnswer, "timeout on CP (no answer from opponent)"),
        "ERROR-5" => (LobbyErrorType.NoMoney, "not enough money"),
        "ERROR-6" => (LobbyErrorType.FreeGameNotAllowed, "not allowed to play free game (if client asked for free game)"),
        "ERROR-7" => (LobbyErrorType.DirectChallengeCanceled, "direct challenge cancelled"),
        "ERROR-8" => (LobbyErrorType.DirectChallengeAlreadyStarted, "direct challenge already started"),
        "SEWS_GENERIC" => (LobbyErrorType.SewsGeneric, "generic sews error"),
        "SEWS_NOT_JOINED" => (LobbyErrorType.SewsNotJoined, "sews not joined"),
        "SEWS_NO_RUNNING_EVENT" => (LobbyErrorType.SewsNoRunningEvent, "sews no running event"),
        "SEWS_PREV_COMPETITION_NOT_YET_PROCESSED" =>
            (LobbyErrorType.SewsCompetitionNotYetProcessed, "not processed previous sews competition"),
        _ => (LobbyErrorType.Unknown, ""),
    };
}

/// <summary>The errors of the lobby. Those that begin with "Sews" are about the towers of events.</summary>
enum LobbyErrorType
{
    Generic,
    GameCreation,

    /// <summary>Nobody else wants to play.</summary>
    NoUserTimeout,
    NoOpponentAnswer,
    NoMoney,
    FreeGameNotAllowed,
    DirectChallengeCanceled,
    DirectChallengeAlreadyStarted,
    Unknown,
    SewsGeneric,
    SewsNotJoined,
    SewsNoRunningEvent,
    SewsCompetitionNotYetProcessed,
}

/// <summary>The lobby asks whether the game is still there. <see cref="LobbyService"/> answers it.</summary>
sealed record LobbyPingAction : Action;
