using System.Text.Json;
using System.Text.Json.Serialization;

namespace GinRummy.Game;

/// <summary>How the game and the game server talk to each other: JSON in both directions.</summary>
static class Protocol
{
    static readonly JsonSerializerOptions Options = new() { DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingNull };

    public static readonly string Ping = Write("ping");

    /// <param name="turnBound">The message only counts in the player's own turn.</param>
    public static string Write(string eventName, object? eventProperties = null, bool turnBound = false) =>
        JsonSerializer.Serialize(new { eventName, turnBound, eventProperties }, Options);

    public static string LeaveGame(int slotIndex) =>
        JsonSerializer.Serialize(new { eventName = "leaveGame", turnBound = false, slotIndex });

    /// <summary>Asks the server to repeat everything after a message.</summary>
    public static string RequestMissedMessages(int lastMessageId) => Write("cachedMessages", new { lastMessageId = $"{lastMessageId}" });

    /// <summary>
    /// Compiles what reads the messages about the cards on other threads. Otherwise the game would stop for that when the first ones come.
    /// </summary>
    public static Task Prepare() => Task.WhenAll(
        Json.Prepare<Message<GameSetupValue>>(), Json.Prepare<Message<RoundSetupValue>>(), Json.Prepare<Message<DiscardRequestValue>>());

    /// <summary>Returns null for messages that the game doesn't use.</summary>
    public static Action? Read(string key, string message)
    {
        try { return ReadAction(key, message); }
        catch (Exception error) when (error is JsonException or InvalidOperationException)
        {
            Log.Error($"The game server's message can't be read ({error.Message}): {message}");
            return null;
        }
    }

    static Action? ReadAction(string key, string message)
    {
        return key switch
        {
            "gameSetup" => new GameSetupAction(Record<GameSetupValue>()),
            "roundSetup" => new RoundSetupAction(Record<RoundSetupValue>()),
            "drawRequest" => new DrawRequestAction(Record<DrawRequestValue>()),
            "drawResponse" => new DrawResponseAction(Record<DrawResponseValue>()),
            "discardRequest" => new DiscardRequestAction(Record<DiscardRequestValue>()),
            "discardResponse" => new DiscardResponseAction(Record<DiscardResponseValue>()),
            "roundEnded" => new RoundEndedAction(Record<RoundEndedValue>()),
            "gameEnded" => new GameEndedAction(Record<GameServerResultValue>()),
            "tableJoined" => new TableJoinedAction(Record<JoinedPlayer>()),
            "alreadyJoined" => new AlreadyJoinedAction(Value<JoinedPlayer[]>() ?? []),
            "playerLeft" => new OpponentLeftAction(Value<string>()),
            "turnTimeout" => new TurnTimeoutAction(Value<int>()),
            "youTimedOut" => new YouTimedoutAction(),
            "joinTimeout" => new JoinTimeoutAction(),
            "invalidMove" => new InvalidMoveAction(message),
            "chatMessage" => new ChatMessageAction(Record<ChatMessageValue>()),
            "setTutorialStep" => new SetTutorialStepAction(Record<TutorialStep>()),
            "pauseKnockAnimation" => new PauseKnockAnimationAction(),
            "resumeKnockAnimation" => new ResumeKnockAnimationAction(),
            "pong" => new PongAction(),
            "error" => new ServerErrorAction(Value<string>()),
            _ => Ignore(),
        };

        Action? Ignore()
        {
            Log.Warn($"The game server sent an unknown message: \"{key}\"");
            return null;
        }

        T? Value<T>() => Json.Read<Message<T>>(message) is { } read ? read.value : default;
        T Record<T>() where T : class => Value<T>() ?? Json.Read<T>("{}")!;
    }

    sealed record Message<T>(T? value = default);
}
