namespace GinRummy.Game;

/// <summary>The platforms, by the names that the servers and the texts use.</summary>
enum Platform { other, android, ios, html5 }

static class PlatformUtil
{
    public static Platform GetPlatform() => Enum.Parse<Platform>(TrackingUtility.GetPlatform(), ignoreCase: true);

    /// <summary>Whether adverts may use the player's advertising id. Players who forbid it have none, or one of zeros.</summary>
    public static string GetIdfaStatus(string? advertisingId) =>
        string.IsNullOrEmpty(advertisingId?.Trim('0', '-')) ? "blocked" : "allowed";
}
