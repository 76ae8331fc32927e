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

    /// <summary>Reads a frame: the length of a text, "|", and the text. Returns null if that isn't a message.</summary>
    public static Action? Read(string frame)
    {
        var message = frame.Split('|') is [_, var text] ? text : frame;
        if (message is not ['{', .., '}']) return null;
        try
        {
            var content = JsonNode.Parse(message)!.AsObject();
            var key = content["key"] is JsonValue name && name.TryGetValue<string>(out var found) ? found : null;
            if (!Enum.TryParse<LobbyMessageKey>(key, ignoreCase: true, out var kind))
                return new UnknownLobbyMessageAction(key, content, message);
            return kind switch
            {
                LobbyMessageKey.TableCreated => new LobbyTableCreatedAction(Value<LobbyTableCreatedValue>()),
                LobbyMessageKey.TableRemoved => new LobbyTableRemovedAction(Value<LobbyTableRemovedValue>()),
                LobbyMessageKey.LobbyInfo => new LobbyInfoAction(Value<LobbyInfoValue>()),
                LobbyMessageKey.StartGame => new LobbyStartGameAction(Value<LobbyStartGameActionValue>()),
                LobbyMessageKey.Error => new LobbyErrorAction(Value<LobbyErrorValue>()),
                LobbyMessageKey.Kick => new LobbyKickAction(Value<LobbyKickValue>()),
                LobbyMessageKey.Ping => new LobbyPingAction(),
                LobbyMessageKey.CpAccepted => new LobbyContinuousPlayAcceptedAction(Value<LobbyContinuousPlayValue>()),
                LobbyMessageKey.CpRefused => new LobbyContinuousPlayRefusedAction(Value<LobbyContinuousPlayValue>()),
                LobbyMessageKey.DoubleUpResult => new LobbyDoubleUpResultAction(Value<LobbyDoubleUpResultValue>()),
                LobbyMessageKey.DirectChallengeCreated =>
                    new LobbyDirectChallengeCreatedAction(Value<LobbyDirectChallengeCreatedActionValue>()),
                LobbyMessageKey.DirectChallengeCanceled =>
                    new LobbyDirectChallengeCanceledAction(Value<LobbyDirectChallengeCanceledActionValue>()),
                _ => throw new JsonException($"There is no message {key}"),
            };
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException)
        {
            Log.Error($"Lobby message not handled correctly! Message: {message} ({error.Message})");
            return null;
        }

        T Value<T>() where T : class => Json.Read<Message<T>>(message)!.value ?? Json.Read<T>("{}")!;
    }

    sealed record Message<T>(string? key = null, T? value = default);
}
