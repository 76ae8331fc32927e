using System.Text.Json.Nodes;
using R3;

namespace GinRummy.Game;

/// <summary>The server has been unreachable for so long that the game's data may be out of date.</summary>
sealed record NotificationServiceLongOutageAction : Action;

/// <summary>The server can send pushes, for the first time or again.</summary>
sealed record PushesConnectedAction : Action, IMayGoUnheard;

/// <summary>Turns the server's pushes into the features' actions.</summary>
sealed class NotificationServiceAdapter(
    Lazy<INotificationService> notifications, IEnumerable<Push> pushes, Mutations mutations, IEventStreamDispatcher events)
{
    readonly Dictionary<(string Key, bool IsType), Push> pushes = pushes.ToDictionary(push => (push.Key, push.IsType));
    IDisposable? subscription;

    public void Start() => subscription ??= Disposable.Combine(
        notifications.Value.WhenNotificationReceived.Subscribe(notification => Announce(notification.Value)),
        notifications.Value.IsConnected.Observe().Where(isConnected => isConnected)
            .Subscribe(_ => events.Enqueue(new PushesConnectedAction())),
        notifications.Value.WhenLongServiceOutage.Subscribe(_ => events.Enqueue(new NotificationServiceLongOutageAction())));

    /// <summary>Until the next start, the game hears no pushes.</summary>
    public void Stop()
    {
        subscription?.Dispose();
        subscription = null;
    }

    void Announce(JsonObject notification)
    {
        var push = Find("type", isType: true) ?? Find("key", isType: false);
        if (push == null)
        {
            Log.Info($"Not handled notification key: {notification["key"]}");
            return;
        }
        Action action;
        try { action = push.Read(new(notification["value"])); }
        catch (Exception error)
        {
            Log.Error($"A notification can't be read ({error.Message}): {notification.ToJsonString()}");
            return;
        }
        mutations.Hear();
        events.Enqueue(action);

        Push? Find(string name, bool isType) => pushes.GetValueOrDefault((notification[name]?.ToString() ?? "", isType));
    }
}
