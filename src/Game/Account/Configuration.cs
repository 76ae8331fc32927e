namespace GinRummy.Game;

/// <summary>The server's settings, one block for each feature that reads them.</summary>
sealed record VelloranConfiguration
{
    public NetworkQualityThresholdConfig? network_quality_threshold_config;
    public TrackingConfig? tracking_config;
    public LocaleConfig? locale_config;
    public AssetManagerConfig? asset_manager_config;
    public BottomBarConfig? bottom_bar;
    public HelpshiftConfig? helpshift;
    public LegalConfig? legal;
    public Styles special_offer_styles = new();
    public OnboardingConfig? onboarding_config;

    public GameVariantConfigDto? game_variant_config;
    public StickerConfig? sticker_config;
    public InventoryClientConfig? inventory_client_config;
    public FeatureItemsConfigDTO? lobby_feature_item_config;
    public ActiveEffectsConfigDTO? timed_effect_buffs;
    public LimitedConsecutiveBonusConfigDTO? limited_consecutive_bonus_config;
    public SubscriptionFeatureConfig? subscription_feature_client_config;
    public OutOfFundsConfigDTO? out_of_funds_config;
    public CollectionsStyle? collections_client_pack_config;

    public SocialConfig? social_config;
    public LobbyDirectChallengeConfig? lobby_direct_challenge_configuration;
    public ClubClientConfigDTO? clubs_client_config;
}

/// <summary>Where the lobby and the files for download are. Without a scheme they are reached over TLS.</summary>
sealed record VelloranUrls(string? lobby = null, string? media = null);

/// <summary>Paths of text files, below the media address.</summary>
sealed record LocaleConfig { public List<string> locales = []; }

/// <summary>Path of the asset manager's own configuration, below the media address.</summary>
sealed record AssetManagerConfig { public string? url; }

/// <summary>The entries of the bottom bar, from left to right.</summary>
sealed record BottomBarConfig { public List<string>? order; }

sealed record HelpshiftConfig { public List<HelpshiftFAQ>? FAQs; }

sealed record HelpshiftFAQ
{
    public string clientId = "";
    public int helpshiftId;
    public string? permalink;
}

/// <summary>Addresses of the legal pages.</summary>
sealed record LegalConfig(string? terms = null, string? privacy = null, string? fairPlay = null, string? imprint = null);

/// <summary>Round trips in milliseconds at which the network counts as good, and so on.</summary>
sealed record NetworkQualityThresholdConfig
{
    public long good, mediocre, bad, worst;
    public int pingInterval;
}

partial struct AppState
{
    public VelloranUrls? urls;
    public List<string>? locales;
    public string? assetManagerConfigUrl;
    public NetworkQualityThresholdConfig? networkQualityThresholdConfig;
    public List<string>? bottomBarConfig;
    public List<HelpshiftFAQ>? helpshiftConfig;
    public LegalConfig? legalConfig;
}
