namespace GinRummy.Framework;

/// <summary>Records what happens in the game. Events from before <see cref="Activate"/> are kept until then. Never fails.</summary>
public interface ITrackingService
{
    void Track(string eventName, int messageVersion, Dictionary<string, object?>? parameters = null);

    /// <summary>Records something that only matters to the developers.</summary>
    void TrackDev(string eventName, Dictionary<string, object?>? parameters = null);

    /// <summary>Sent without the player's token.</summary>
    void TrackAnonymously(string eventName, Dictionary<string, object?>? parameters = null);

    void Configure(TrackingConfig config);
    void Activate();
    void ActivateAnonymous();
}

public sealed record TrackingConfig(TrackingCategoryConfig main, TrackingCategoryConfig dev, TrackingCategoryConfig anonymous);

/// <param name="bufferTime">The longest wait for a batch to fill, in milliseconds.</param>
/// <param name="minPingTime">From how many milliseconds on a ping means a bad network; 0 if none does.</param>
/// <param name="batchSize">The most events in one request.</param>
/// <param name="storageLimit">The length at which the queue is full.</param>
/// <param name="suspendInGamePlay">Nothing is sent during a match.</param>
/// <param name="url">A path within the backend.</param>
/// <param name="eventSizeLimit">In characters; 0 for no limit.</param>
public readonly record struct TrackingCategoryConfig(
    int bufferTime, int minPingTime, int batchSize, int storageLimit, bool suspendInGamePlay, string? url, int eventSizeLimit)
{
    /// <summary>Whether it may replace another configuration. Only the game's own settings may have no limit for pings.</summary>
    public bool IsValid() => batchSize >= 1 && storageLimit >= 1 && minPingTime >= 201 && !string.IsNullOrWhiteSpace(url);
}

/// <summary>The names that events and servers use for this client and the machine it runs on.</summary>
public static class TrackingUtility
{
    /// <summary>Servers only know phones, so the game says everywhere that it runs on one.</summary>
    public static string GetPlatform() => "Android";

    /// <param name="width">Of the screen, in pixels, like <paramref name="height"/>.</param>
    public static string GetDeviceType(DeviceKind kind, float width, float height, float dotsPerInch) => kind switch
    {
        DeviceKind.Desktop => "browser",
        DeviceKind.Handheld => MathF.Sqrt(width * width + height * height) / dotsPerInch > 6.5f ? "tablet" : "phone",
        _ => "unknown",
    };
}
