namespace GinRummy.Game;

/// <summary>Whether and when adverts are shown.</summary>
sealed record AdvertisingDTO
{
    public const string Fields = "personalized interstitials {cooldownUntilTs config} video {config}";

    /// <summary>"TRUE", "FALSE" or "PENDING"; without it there is no advertising.</summary>
    public string? personalized;

    public InterstitialsDTO? interstitials;
    public RewardedVideoDTO? video;
}

sealed record InterstitialsDTO
{
    /// <summary>No advert is shown between scenes before this time, in Unix seconds.</summary>
    public long? cooldownUntilTs;

    public InterstitialsConfigDTO? config;
}

sealed record InterstitialsConfigDTO
{
    public List<AdUnitPlatformConfigDTO>? applovinAdUnitIds;

    /// <summary>Items that may turn adverts off or on when the player gets or loses one.</summary>
    public List<string> adsBlockItems = [];

    /// <summary>The player's actions after which an advert is shown.</summary>
    public List<string> trigger = [];

    public List<SceneTransitionDTO> scenesTransitions = [];
    public bool isPreloadingEnabled;
    public float loadTimeoutInSeconds;
}

sealed record AdUnitPlatformConfigDTO(string platform = "", string adUnitId = "");

static class AdUnitPlatforms
{
    /// <summary>The unit for this platform; null if there is none.</summary>
    /// <param name="usual">The unit if the server doesn't tell platforms apart.</param>
    public static string? Mine(this List<AdUnitPlatformConfigDTO>? units, string usual) => units == null ? usual
        : units.Find(unit => unit.platform.Equals($"{PlatformUtil.GetPlatform()}", StringComparison.OrdinalIgnoreCase))
            is { adUnitId: not "" } mine ? mine.adUnitId : null;
}

sealed record SceneTransitionDTO(string from = "", string to = "");

sealed record RewardedVideoDTO { public RewardedVideoConfigDTO? config; }

sealed record RewardedVideoConfigDTO { public List<AdUnitTypeConfigDTO> adUnitTypes = []; }

sealed record AdUnitTypeConfigDTO
{
    public List<AdUnitPlatformConfigDTO>? applovinAdUnitIds;
    public bool isPreloadingEnabled;
    public float loadTimeoutInSeconds;

    /// <summary>The types of bonus that players can get for these videos.</summary>
    public List<string> handledBonusTypes = [];
}

partial record VelloranUserData
{
    [Asks(AdvertisingDTO.Fields)]
    public AdvertisingDTO? advertisement;
}

partial record GameResult { public AdvertisingDTO? advertisement; }

partial record AppError
{
    public static readonly AppError
        RewardedVideoNotCompleted = new(), RewardedVideoNotAllowed = new(), RewardedVideoDisplayFailed = new(),
        RewardedVideoLoadingFailed = new(), RewardedVideoOnCooldown = new();
}
