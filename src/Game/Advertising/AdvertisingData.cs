namespace GinRummy.Game;

/// <summary>Whether and when adverts are shown.</summary>
sealed record AdvertisingDTO
{
    /// <summary>"TRUE", "FALSE" or "PENDING"; without it there is no advertising.</summary>
    public string? personalized;

    public InterstitialsDTO? interstitials;
    public RewardedVideoDTO? video;
}

sealed record InterstitialsDTO
{
    /// <summary>None before this time.</summary>
    public long? cooldownUntilTs;

    public InterstitialsConfigDTO? config;
}

sealed record InterstitialsConfigDTO
{
    public List<AdUnitPlatformConfigDTO> applovinAdUnitIds = [];

    /// <summary>A change of these items may end or start the adverts.</summary>
    public List<string> adsBlockItems = [];

    /// <summary>What the player does just before an advert.</summary>
    public List<string> trigger = [];

    public List<SceneTransitionDTO> scenesTransitions = [];
    public bool isPreloadingEnabled;
    public float loadTimeoutInSeconds;
}

sealed record AdUnitPlatformConfigDTO(string platform = "", string adUnitId = "");

sealed record SceneTransitionDTO(string from = "", string to = "");

sealed record RewardedVideoDTO { public RewardedVideoConfigDTO? config; }

sealed record RewardedVideoConfigDTO { public List<AdUnitTypeConfigDTO> adUnitTypes = []; }

sealed record AdUnitTypeConfigDTO
{
    public List<AdUnitPlatformConfigDTO> applovinAdUnitIds = [];
    public bool isPreloadingEnabled;
    public float loadTimeoutInSeconds;

    /// <summary>The bonuses that this video pays.</summary>
    public List<string> handledBonusTypes = [];
}

partial record VelloranUserData
{
    [Asks("personalized interstitials {cooldownUntilTs config} video {config}")]
    public AdvertisingDTO? advertisement;
}

partial record AppError
{
    public static readonly AppError
        RewardedVideoNotCompleted = new(), RewardedVideoNotAllowed = new(), RewardedVideoDisplayFailed = new(), RewardedVideoLoadingFailed = new(),
        RewardedVideoOnCooldown = new();
}
