using System.Text.Json;
using System.Text.Json.Nodes;

namespace GinRummy.Game;

/// <summary>How the game and the lobby talk to each other: JSON in both directions.</summary>
static class LobbyProtocol
{
    public const string Pong = """{"key":"pong"}""", LeaveLobby = """{"key":"leaveLobby"}""";

    public static string Automatch(AutoMatchParameter wanted)
    {
        var value = new JsonObject { ["variant"] = (string?)wanted.gameMode };
        Add("tableConfigId", wanted.tableId);
        Add("tableType", wanted.tableType);
        Add("competitionType", wanted.competitionType);
        Add("subscription", wanted.subscription);
        if (wanted.specialEventModeId is { } mode) value["specialEventsWinStreakModeId"] = mode;
        Add("gameStartedFrom", wanted.gameStartedFrom);
        Add("freeEntryFeeTicket", wanted.freeEntryFeeTicket);
        foreach (var booster in wanted.boosters) Add(booster.parameter, booster.item.name);
        return Write("automatch", value);

        void Add(string name, string? text)
        {
            if (!string.IsNullOrWhiteSpace(text)) value[name] = text;
        }
    }

    public static string CreateChallenge(GameVariant variant, string? opponentId, bool isRematch, string? gameStartedFrom)
    {
        var value = new JsonObject { ["variant"] = (string?)variant, ["opponentsList"] = opponentId, ["isRematch"] = isRematch };
        if (!string.IsNullOrEmpty(gameStartedFrom)) value["gameStartedFrom"] = gameStartedFrom;
        return Write("createDC", value);
    }

    public static string AnswerChallenge(string? challengeId, bool accept) =>
        Write(accept ? "acceptDC" : "refuseDC", new() { ["accept"] = accept, ["challengeId"] = challengeId });

    static string Write(string key, JsonObject value) => new JsonObject { ["key"] = key, ["value"] = value }.ToJsonString();

    /// <summary>Reads a frame: the length of a text, "|", and the text. Returns null for messages that the game doesn't use.</summary>
    public static Action? Read(string frame)
    {
        var message = frame.Split('|') is [_, var text] ? text : frame;
        if (message is not ['{', .., '}']) return null;
        try
        {
            return Json.Read<Message<object>>(message)!.key?.ToLowerInvariant() switch
            {
                "tablecreated" => new LobbyTableCreatedAction(Value<LobbyTableCreatedValue>()),
                "tableremoved" => new LobbyTableRemovedAction(),
                "cpaccepted" => new LobbyContinuousPlayAcceptedAction(Value<LobbyContinuousPlayValue>()),
                "cprefused" => new LobbyContinuousPlayRefusedAction(Value<LobbyContinuousPlayValue>()),
                "startgame" => new LobbyStartGameAction(Value<LobbyStartGameActionValue>()),
                "error" => new LobbyErrorAction(Value<LobbyErrorValue>()),
                "kick" => new LobbyKickAction(Value<LobbyKickValue>()),
                "ping" => new LobbyPingAction(),
                "directchallengecreated" => new LobbyDirectChallengeCreatedAction(Value<LobbyDirectChallengeCreatedActionValue>()),
                "directchallengecanceled" => new LobbyDirectChallengeCanceledAction(Value<LobbyDirectChallengeCanceledActionValue>()),
                _ => null,
            };
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException)
        {
            Log.Error($"The lobby's message can't be read ({error.Message}): {message}");
            return null;
        }

        T Value<T>() where T : class => Json.Read<Message<T>>(message)!.value ?? Json.Read<T>("{}")!;
    }

    sealed record Message<T>(string? key = null, T? value = default);
}
