using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;
using R3;

namespace GinRummy.Framework;

/// <summary>The services that all categories need.</summary>
sealed record TrackingServices(
    IBackendService Backend, INetworkStatusService Network, INetworkTester Tester, Lazy<INetworkQualityMonitor> Quality,
    ILifeCycleEventSource LifeCycle, DateTimeProvider Clock, Device Device, Stage Stage);

/// <summary>
/// Events of one kind. They wait in a queue, and are sent in batches when that doesn't disturb the player: while the game is online and on
/// the screen, the network is fast and, for some kinds, no match is being played.
/// </summary>
abstract partial class TrackingCategory(
    string name, bool authenticate, TrackingCategoryConfig config, TrackingStorage storage, RequestDelay retryDelay, FsmLogger logger,
    TrackingServices services)
    : SupervisedFsmService(logger)
{
    /// <summary>Reports errors in tracking to the developers.</summary>
    const string ErrorEvent = "Error_Tracing";

    IDisposable? subscriptions;
    bool warnedStorageFull;

    protected TrackingServices Services => services;

    /// <summary>Adds the data that every event of this kind has. The event's own data takes precedence.</summary>
    protected abstract void EnrichEvent(JsonObject record, string eventName);

    public override void Initialize()
    {
        base.Initialize();
        subscriptions = Disposable.Combine(
            services.Network.Status.Observe().Subscribe(_ => evConditionsChanged.Trigger()),
            services.LifeCycle.AppInFocus.Observe().Subscribe(_ => evConditionsChanged.Trigger()),
            services.LifeCycle.AppInGamePlay.Observe().Where(_ => config.suspendInGamePlay).Subscribe(_ => evConditionsChanged.Trigger()));
    }

    public override void Dispose()
    {
        subscriptions?.Dispose();
        storage.Save();
        base.Dispose();
    }

    public void Track(string eventName, int messageVersion, Dictionary<string, object?>? parameters)
    {
        var record = Describe(eventName, messageVersion, parameters);
        if (config.eventSizeLimit > 0 && SizeOf(record) > config.eventSizeLimit)
            Log.Warn($"Tracking event size exceeds the limit (category={name}, event={eventName})");
        else evRequest.Trigger(record);
    }

    /// <summary>Takes over the server's settings if they are valid.</summary>
    public void Configure(TrackingCategoryConfig wanted)
    {
        if (!wanted.IsValid() || wanted == config) return;
        config = wanted;
        evConditionsChanged.Trigger();
    }

    /// <summary>From now on the log tells what the statechart does, with the category's name.</summary>
    public void DebugFsm() => (Fsm.Telemetry.LogCategory, Fsm.Telemetry.LogLevel) = ($"{name} {Fsm.Telemetry.LogCategory}", VerboseLog);

    JsonObject Describe(string eventName, int messageVersion, Dictionary<string, object?>? parameters)
    {
        var record = new JsonObject { ["event_name"] = eventName, ["event_creation_timestamp"] = Timestamp };
        foreach (var (key, value) in parameters ?? []) record.TryAdd(key, ToJson(value));
        record.TryAdd("message_version", messageVersion);
        EnrichEvent(record, eventName);
        return record;
    }

    long Timestamp => (long)services.Clock.TimestampNow.TotalMilliseconds;

    static JsonNode? ToJson(object? value) => value switch
    {
        null or int or long or bool or string => JsonSerializer.SerializeToNode(value),
        float or double when double.IsFinite(Convert.ToDouble(value)) => JsonSerializer.SerializeToNode(value),
        _ => Convert.ToString(value, CultureInfo.InvariantCulture),
    };

    static int SizeOf(JsonObject record) => record.Sum(member => member.Key.Length + (member.Value?.ToString().Length ?? 0));

    void DiscardRequest()
    {
        storage.WasteEventId();
        if (warnedStorageFull) return;
        warnedStorageFull = true;
        StoreError("Warning", $"{name} tracking storage is full ({storage.Count})");
    }

    void StoreError(string type, string message, Exception? error = null)
    {
        var parameters = new Dictionary<string, object?>
        {
            ["type"] = type,
            ["message"] = message,
            ["device_model"] = services.Device.Model,
            ["app_version"] = services.Device.AppVersion,
            ["platform"] = TrackingUtility.GetPlatform(),
        };
        if (error?.StackTrace is { } stack) parameters["stack"] = stack;
        storage.Add(Describe(ErrorEvent, 1, parameters));
        storage.Save();
    }

    protected override void OnFatalError(Exception? error) => StoreError("Error", "Tracking FSM restart stopped", error);
}
