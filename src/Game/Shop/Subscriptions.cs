namespace GinRummy.Game;

/// <summary>The subscriptions on offer, and the player's own.</summary>
sealed record SubscriptionsInfoResponseDTO
{
    public List<SubscriptionInfoDTO> availableSubscriptions = [];
    public UserSubscriptionInfoDTO? userSubscription;
}

sealed record SubscriptionInfoDTO
{
    public string subscriptionId = "";
    public int durationInDays;
    public bool isPurchasable;
    public PurchasableId? subscriptionPurchasable;
    public List<SubscriptionFeatureDTO> features = [];
}

/// <summary>Without an id the player has none.</summary>
sealed record UserSubscriptionInfoDTO(string? subscriptionId = null, long expireTsInSec = 0);

sealed record SubscriptionFeatureDTO(string name = "");

/// <summary>Which subscription is offered to a player who wants a feature.</summary>
sealed record SubscriptionFeatureConfig { public SubscriptionFeatureConfigDTO[] features = []; }

sealed record SubscriptionFeatureConfigDTO(string feature = "", string preferredSubscription = "");

partial record VelloranUserData
{
    [Asks("""
        availableSubscriptions {durationInDays isPurchasable subscriptionId subscriptionPurchasable {productId} features {name}}
        userSubscription {expireTsInSec subscriptionId}
        """)]
    public SubscriptionsInfoResponseDTO? subscriptionsInfo;
}

partial record VelloranConfiguration { public SubscriptionFeatureConfig? subscription_feature_client_config; }
