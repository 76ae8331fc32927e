using System.Text.Json.Nodes;

namespace GinRummy.Framework;

/// <summary>What players do.</summary>
sealed class TrackingCategoryMain(TrackingConfig config, IPreferenceStore preferences, FsmLogger logger, TrackingServices services)
    : TrackingCategory("Main", authenticate: true, config.main, new(preferences), new(minDelay: 2, maxDelay: 10, delayIncrement: 2),
        logger, services)
{
    protected override void EnrichEvent(JsonObject record, string eventName) => record.TryAdd("tracking_version", "1.0.0");
}

/// <summary>What the developers want to know.</summary>
sealed class TrackingCategoryDev(TrackingConfig config, IPreferenceStore preferences, FsmLogger logger, TrackingServices services)
    : TrackingCategory("Dev", authenticate: true, config.dev, new(preferences, "Dev"), new(minDelay: 30, maxDelay: 120, delayIncrement: 30),
        logger, services)
{
    protected override void EnrichEvent(JsonObject record, string eventName)
    {
        record.TryAdd("category", "dev");
        if (eventName != "Scene_Tracing") return;
        if ((int)Services.Quality.Value.LastPingTime.TotalMilliseconds is not 0 and var ping) record.TryAdd("ping", ping);
        record.TryAdd("net", Services.Tester.GetReachability() switch
        {
            NetworkType.ReachableViaCarrierDataNetwork => "m",
            NetworkType.ReachableViaLocalAreaNetwork => "w",
            _ => "-",
        });
    }
}

/// <summary>
/// Events that don't identify the player, including those from before signing in. Events that haven't been sent are lost when the program
/// ends.
/// </summary>
sealed class TrackingCategoryAnonymous(TrackingConfig config, FsmLogger logger, TrackingServices services)
    : TrackingCategory("Anonymous", authenticate: false, config.anonymous, new(), new(minDelay: 1, maxDelay: 10, delayIncrement: 5),
        logger, services)
{
    protected override void EnrichEvent(JsonObject record, string eventName)
    {
        record.TryAdd("category", "anonymous");
        record.TryAdd("guest_id", Services.Device.Id);
        record.TryAdd("device_model", Services.Device.Model);
        record.TryAdd("platform", TrackingUtility.GetPlatform());
        record.TryAdd("app_version", Services.Device.AppVersion);
    }
}
