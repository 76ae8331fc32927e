namespace GinRummy.Game;

/// <summary>The player's subscription has just run out.</summary>
sealed record SubscriptionExpiredAction : Action;

/// <summary>If a subscription has run out, the player is asked whether to renew it.</summary>
sealed record CheckSubscriptionExpiredAction : Action;

/// <summary>Offers the player a subscription.</summary>
/// <param name="subscriptionId">Null for the only one on offer.</param>
sealed record StartSubscriptionPurchaseAction(string? subscriptionId, bool isRenewal) : Action;

/// <summary>What a subscription can bring.</summary>
static class SubscriptionFeature
{
    public const string
        ActivityBonus = "ACTIVITY_BONUS",
        DirectChallenge = "DIRECT_CHALLENGE",
        FreeTrophyBoost = "FREE_TROPHY_BOOST",
        FreeXPBoost = "FREE_XP_BOOST",
        ExtraMissions = "ADDITIONAL_MISSIONS";

    public static readonly string[] All = [ActivityBonus, DirectChallenge, FreeTrophyBoost, FreeXPBoost, ExtraMissions];
}

/// <param name="productId">The product to buy for it.</param>
sealed record SubscriptionConfig(string id, int durationInDays, string productId, string[] features, bool isPurchasable);

/// <param name="config">Null if it is no longer sold.</param>
sealed record SubscriptionInfo(long expireTimestampSec, SubscriptionConfig? config);

/// <summary>
/// Knows which subscriptions there are, and what the active one gives the player. One that has run out is remembered until the
/// player has been asked to renew it.
/// </summary>
sealed class SubscriptionService(IServerTimeService serverTime, TimerService timers, LocalizationService texts)
{
    SubscriptionInfo? held;
    SubscriptionFeatureConfigDTO[] preferred = [];

    /// <summary>Tells the end of the subscription. Null: there is none to tell.</summary>
    TimerTask? end;

    /// <summary>The subscriptions on offer.</summary>
    public SubscriptionConfig[] Available { get; private set; } = [];

    /// <summary>The player's subscription while it runs.</summary>
    public SubscriptionInfo? Active => held is { } subscription && serverTime.Now < subscription.expireTimestampSec ? subscription : null;

    /// <summary>The player's subscription once it has run out.</summary>
    public SubscriptionInfo? Expired => held is { } subscription && serverTime.Now >= subscription.expireTimestampSec ? subscription : null;

    public void SetSubscriptionData(SubscriptionsInfoResponseDTO? data, SubscriptionFeatureConfig? featureConfig)
    {
        Available = [.. (data?.availableSubscriptions ?? []).Select(subscription => new SubscriptionConfig(
            subscription.subscriptionId, subscription.durationInDays, subscription.subscriptionPurchasable?.productId ?? "",
            [.. subscription.features.Select(feature => feature.name)], subscription.isPurchasable))];
        preferred = featureConfig?.features ?? [];
        // The server may say that it is over before our own clock does, such as after the machine has slept.
        held = data?.userSubscription is { subscriptionId: { } id } own && serverTime.Now < own.expireTsInSec
            ? new(own.expireTsInSec, Get(id)) : Active is { } over ? over with { expireTimestampSec = (long)serverTime.Now } : held;
        Announce();
        timers.Stop(end);
        // While the machine sleeps, timers stand still, so the end may be overdue.
        end = Active != null || end != null && Expired != null
            ? timers.StartTimer((float)Math.Max(0, held!.expireTimestampSec - Math.Floor(serverTime.Now)), new SubscriptionExpiredAction())
            : null;
    }

    /// <summary>The player has just bought it. It counts at once, since the document that will say so may be late.</summary>
    public void Begin(SubscriptionConfig bought)
    {
        held = Active ?? new((long)(serverTime.Now + TimeSpan.FromDays(bought.durationInDays).TotalSeconds), bought);
        // Only one can run at a time.
        Available = [.. Available.Select(subscription => subscription with { isPurchasable = false })];
        Announce();
    }

    /// <summary>The player's subscription has run out, and everybody is being told.</summary>
    public void End()
    {
        end = null;
        Announce();
    }

    /// <summary>Lets texts refer to the player's subscription.</summary>
    public void Announce()
    {
        texts.SetLocaleData(LocaleDataKeys.ActiveSubscription, Active?.config?.id);
        texts.SetLocaleData(LocaleDataKeys.IsVipUser, Active != null);
        foreach (var feature in SubscriptionFeature.All.Union(Available.SelectMany(subscription => subscription.features)))
            texts.SetLocaleData(string.Format(LocaleDataKeys.SubscriptionFeature, feature), IsActive(feature));
    }

    /// <summary>Whether the player has a feature now.</summary>
    public bool IsActive(string? feature) => Active?.config?.features.Contains(feature) == true;

    public void ClearExpiredSubscription()
    {
        if (Expired != null) held = null;
    }

    public SubscriptionConfig? Get(string? subscriptionId) => Array.Find(Available, subscription => subscription.id == subscriptionId);

    /// <summary>The subscription of that name, or the only one that there is.</summary>
    public SubscriptionConfig? FindOffer(string? subscriptionId) =>
        Get(subscriptionId) ?? (Available is [{ isPurchasable: true } only] ? only : null);

    public SubscriptionConfig? GetForProduct(string productId) =>
        Array.Find(Available, subscription => subscription.productId == productId);

    /// <summary>What the shop sells them as.</summary>
    public IEnumerable<ShopItem> ItemsIn(ShopConfig shop) =>
        Available.Select(subscription => shop.GetShopItem(subscription.productId)).OfType<ShopItem>();

    /// <summary>The subscription to offer to a player who wants a feature.</summary>
    public SubscriptionConfig? GetPreferredPackageContainingFeature(string feature)
    {
        var candidates = Array.FindAll(Available, subscription => subscription.features.Contains(feature));
        if (candidates.Length < 2) return candidates.FirstOrDefault();
        var wanted = Array.Find(preferred, entry => entry.feature == feature)?.preferredSubscription;
        return Array.Find(candidates, subscription => subscription.id == wanted);
    }
}

/// <summary>
/// Begins a subscription that was bought, on whatever screen and however late. The player's document is reloaded, because so much changes.
/// </summary>
sealed class BeginSubscriptionCommand(SubscriptionService subscriptions, LoadUserDataProcess document)
    : ICommand<HardCurrencyValidationSuccessAction>, ICommand<SoftCurrencyPurchaseSuccessAction>
{
    public void Execute(AppState state, HardCurrencyValidationSuccessAction action) => Begin(action.purchase.productId);
    public void Execute(AppState state, SoftCurrencyPurchaseSuccessAction action) =>
        Begin([.. action.shopPurchaseResults.Select(result => result.shopItem.externalId)]);

    void Begin(params string[] products)
    {
        if (products.Select(subscriptions.GetForProduct).FirstOrDefault(bought => bought != null) is not { } subscription) return;
        subscriptions.Begin(subscription);
        document.Reload().Forget();
    }
}

sealed class SubscriptionExpiredCommand(SubscriptionService subscriptions, ILifeCycleEventSource lifeCycle, IEventStreamDispatcher events)
    : ICommand<SubscriptionExpiredAction>
{
    public void Execute(AppState state, SubscriptionExpiredAction action)
    {
        subscriptions.End();
        // The card table may just be opening.
        if (IsMenu(state) && !lifeCycle.InGamePlay)
            events.Enqueue(new StartSubscriptionPurchaseAction(subscriptions.Expired?.config?.id, isRenewal: true));
    }

    /// <summary>
    /// Whether a popup about subscriptions may open here. In other scenes it would get in the way, as it would while an opponent is being
    /// searched, or the scene asks by itself.
    /// </summary>
    public static bool IsMenu(AppState state) =>
        state.currentScene is SceneNames.Home or SceneNames.Social or SceneNames.Settings or SceneNames.TableSelection or SceneNames.Missions
            || state is { currentScene: SceneNames.Matchmaking, isSearching: false };
}

sealed class CheckSubscriptionExpiredCommand(SubscriptionService subscriptions, IEventStreamDispatcher events)
    : ICommand<CheckSubscriptionExpiredAction>
{
    public void Execute(AppState state, CheckSubscriptionExpiredAction action)
    {
        if (subscriptions.Expired is { } subscription)
            events.Enqueue(new StartSubscriptionPurchaseAction(subscription.config?.id, isRenewal: true));
    }
}

partial class LocaleDataKeys
{
    public const string ActiveSubscription = "activeSubscription", IsVipUser = "isVipUser", SubscriptionFeature = "subscription.{0}";
}
