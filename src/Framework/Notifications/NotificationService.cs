using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using R3;

namespace GinRummy.Framework;

/// <param name="RemoteUrl">"{tokenData}" in it stands for the player's token. Without an address there are no pushes.</param>
/// <param name="MessageExpirationTime">How long a push is kept for late subscribers.</param>
public sealed record NotificationConfig(string? RemoteUrl, TimeSpan MessageExpirationTime);

/// <summary>
/// Keeps a socket to the server open while the game is on the screen and there is a network. Pushes are acknowledged, and those that
/// were missed are requested once the socket is back.
/// </summary>
sealed partial class NotificationService(
    IFsmLogger logger, NotificationConfig config, SocketFactory sockets, IAccountService account, INetworkStatusService network,
    ILifeCycleEventSource lifeCycle, DateTimeProvider clock, Stage stage)
    : SupervisedFsmService(logger), INotificationService, INetworkQualityMonitor
{
    readonly ReplaySubject<ReceivedNotification> received = new(config.MessageExpirationTime, stage.Time);
    readonly Subject<Unit> longOutages = new();
    readonly ObservableProperty<bool> isConnected = new(false, stage.Context);
    readonly HashSet<int> seen = [];
    readonly CompositeDisposable subscriptions = [];
    string? firstText;
    DateTime disableSuspendExpirationTime;

    public Observable<ReceivedNotification> WhenNotificationReceived => config.RemoteUrl != null
        ? received
        : Observable.Throw<ReceivedNotification>(new InvalidOperationException("Service not initialized yet"));

    public Observable<Unit> WhenLongServiceOutage => longOutages;
    public IObservableProperty<bool> IsConnected => isConnected;
    public TimeSpan AveragePingTime => webSocket?.AveragePingTime ?? default;
    public TimeSpan LastPingTime => webSocket?.LastPingTime ?? default;

    public void Send(object notification) => evMessage.Trigger(notification);
    public void DisableSuspend(TimeSpan duration) => disableSuspendExpirationTime = clock.UtcNow + duration;
    public void EnableSuspend() => disableSuspendExpirationTime = default;

    public override void Initialize()
    {
        if (config.RemoteUrl == null)
        {
            Log.Info("INotificationService is disabled");
            return;
        }
        lastOperationTime = clock.UtcNow;
        base.Initialize();
        lifeCycle.AppInFocus.Observe().Subscribe(ChangeFocus).AddTo(subscriptions);
        network.Status.Observe().Subscribe(status => (status.IsOnline ? evOnline : evOffline).Trigger()).AddTo(subscriptions);
        account.UserId.Observe().Subscribe(_ => ChangeUser()).AddTo(subscriptions);
    }

    public override void Dispose()
    {
        subscriptions.Dispose();
        base.Dispose();
        webSocket?.Close();
    }

    void ChangeFocus(bool isInFocus)
    {
        if (isInFocus) evAppForeground.Trigger();
        else if (clock.UtcNow > disableSuspendExpirationTime) evAppBackground.Trigger();
    }

    /// <summary>Another player's pushes are different ones, even if they have the same numbers.</summary>
    void ChangeUser()
    {
        seen.Clear();
        evUserIdChanged.Trigger();
    }

    /// <summary>Takes the next push from the socket; false if there is none.</summary>
    bool TakeMessage()
    {
        if (webSocket!.Receive() is not { } text) return false;
        Log.Trace($"Notification received: {text}");
        if (Read(text) is not var (id, value)) Log.Error($"Unexpected error while parsing message: '{text}'");
        else if (id <= 0) received.OnNext(new(0, value, clock.Now));
        else
        {
            if (IsNew(id, text)) received.OnNext(new(id, value, clock.Now));
            // A repeated one too: the first acknowledgement may have been lost.
            SendText(new { type = "notification", key = "ack", value = new { id = id.ToString(CultureInfo.InvariantCulture) } });
        }
        return true;
    }

    static (int Id, JsonObject Value)? Read(string text)
    {
        try
        {
            if (JsonNode.Parse(text, documentOptions: new() { AllowDuplicateProperties = false }) is not JsonObject value) return null;
            // Some errors only appear when a part is read. Writing the whole text reads all parts.
            value.ToJsonString();
            return int.TryParse(value["id"]?.ToString() ?? "0", CultureInfo.InvariantCulture, out var id) ? (id, value) : null;
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException) { return null; }
    }

    /// <summary>
    /// A server that has restarted its numbering begins with 1, and so does one that repeats old pushes. Only in the second case is
    /// the text the same.
    /// </summary>
    bool IsNew(int id, string text)
    {
        if (id == 1 && text != firstText)
        {
            firstText = text;
            seen.Clear();
        }
        return seen.Add(id);
    }

    void SendText(object message) => webSocket!.Send(Json.Write(message));
}
