using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using R3;

namespace GinRummy.Game;

/// <summary>The server has been out of reach for so long that what the game knows may be out of date.</summary>
sealed record NotificationServiceLongOutageAction : Action;

/// <summary>Has the features hear what the server tells the player without having been asked.</summary>
sealed class NotificationServiceAdapter(Lazy<INotificationService> notifications, IEventStreamDispatcher events)
{
    IDisposable? subscription;

    public void Start() => subscription ??= Disposable.Combine(
        notifications.Value.WhenNotificationReceived.Subscribe(notification => Announce(notification.Value)),
        notifications.Value.WhenLongServiceOutage.Subscribe(_ => events.Enqueue(new NotificationServiceLongOutageAction())));

    void Announce(JsonObject notification)
    {
        Action? action;
        try { action = NotificationProtocol.Read(notification); }
        catch (Exception error) when (error is FormatException or OverflowException)
        {
            Log.Error($"A notification can't be read ({error.Message}): {notification.ToJsonString()}");
            return;
        }
        if (action == null) Log.Info($"Not handled notification key: {notification["key"]}");
        else events.Enqueue(action);
    }
}

/// <summary>Knows which notification is which action.</summary>
static class NotificationProtocol
{
    /// <summary>None for a notification that the game doesn't know.</summary>
    /// <exception cref="FormatException">Something that it needs is missing, or no number. A number may also be an <see cref="OverflowException"/>.</exception>
    public static Action? Read(JsonObject notification)
    {
        if (Text(notification, "type") == "missions")
        {
            var status = Part(Part(notification, "value"), "status");
            return new MissionProgressUpdatedAction(Text(status, "missionId"), int.Parse(Text(status, "progress") ?? "", CultureInfo.InvariantCulture));
        }
        return Text(notification, "key") switch
        {
            "availableResults" => new GameResultAvailableAction(Value("competitionId")),
            "balance_update" => new InventoryBalanceUpdateAction(Value("consumable"), Number("old_value"), Number("new_value"), Value("item_type")),
            "buddy_invitation_accepted" => new BuddyInvitationAcceptedAction(Value("userId")),
            "buddy_invitation_request" => new BuddyInvitationReceivedAction(Value("userId")),
            "buddy_invitation_revoked" => new BuddyInvitationRevokedNotificationAction(Value("userId")),
            "challenge" => new ChallengeInvitationReceivedAction(new()
            {
                challengeId = Value("challengeId"),
                challengerId = Value("invitingId"),
                stake = Value("stake"),
                winnings = Value("winnings"),
                gameVariant = new(Value("gameVariant")),
                endpoint = Value("endpoint"),
            }),
            "challengeAborted" => new ChallengeInvitationAbortedReceivedAction(Value("challengeId")),
            "inbox_message_added" => new RequestInboxAction(),
            "seasonEnded" => new LeagueSeasonEndedAction(),
            "status" => new OnlineStatusUpdateReceivedAction(Part(notification, "value").ToDictionary(
                user => user.Key, user => user.Value?.GetValueKind() == JsonValueKind.String ? user.Value.ToString() : null)),
            _ => null,
        };

        string? Value(string name) => Text(Part(notification, "value"), name);
        long Number(string name) => long.Parse(Value(name) ?? "", CultureInfo.InvariantCulture);
    }

    /// <summary>Servers write numbers as numbers or as texts.</summary>
    static string? Text(JsonObject part, string name) => part[name]?.ToString();

    static JsonObject Part(JsonObject whole, string name) => whole[name] as JsonObject ?? throw new FormatException($"no {name}");
}
