namespace GinRummy.Game;

/// <summary>The player takes a booster along to the next match.</summary>
sealed record ActivateBoosterAction(UserInventoryItem item) : Action;

/// <summary>The player doesn't take the booster along after all.</summary>
sealed record DeactivateBoosterAction(UserInventoryItem item) : Action;

/// <summary>The player has tapped a booster.</summary>
sealed record BoosterTriggeredAction(BoosterData booster) : Action;

/// <summary>A booster as the player finds it before a match.</summary>
/// <param name="shopItem">The offer that brings one more; null: it can't be bought.</param>
/// <param name="isFree">A subscription, or something that works for a while, gives it to every match.</param>
/// <param name="freeUntil">When an effect stops giving it for free; 0: no effect does, or a subscription gives it too.</param>
/// <param name="isActive">It goes along to the next match.</param>
sealed record BoosterData(UserInventoryItem item, SoftCurrencyShopItem? shopItem, bool isLocked, bool isFree, bool isActive,
    long freeUntil = 0)
{
    /// <summary>Whether the player has a choice: they can take the booster along, or pay for one.</summary>
    public bool IsChoice(AppState state) => !isLocked && !isFree && (item.amount > 0 || shopItem != null && state.CanPay(shopItem));
}

partial struct AppState
{
    /// <summary>Under which parameter the search for an opponent tells the lobby of each booster.</summary>
    public FeatureItemConfigDTO[]? featureItems;

    /// <summary>The next search starts at once, with the boosters that were chosen before.</summary>
    public bool matchingSceneSkipBoosters;

    public readonly bool HasActiveBooster(string name) => activeBoosters?.Exists(booster => booster.item.name == name) == true;
}

static class BoostersInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<BoosterShelf>();
        bindings.Screen<BoosterLessonScene>(SceneNames.BoosterLesson, SceneKind.OpensByName);
        bindings.Link("goto=booster", _ => new OpenBoosterOnboardingDeeplinkAction());
        bindings.Lesson(Lessons.boosters, "BoosterXp", OnboardingFlag.BoosterOnboarding, new OpenBoosterOnboardingDeeplinkAction());
        bindings.Map(app => app
            .AddReducer<UserDataReadyAction, BoosterReducer>()
            .AddCommand<OpenBoosterOnboardingDeeplinkAction, OpenBoosterLessonCommand>());
    }

    /// <summary>For scenes in which boosters are chosen. TShow is the scene's command that shows them.</summary>
    public static DispatcherConfig MapBoosters<TShow>(this DispatcherConfig scene) where TShow : ICommand<Action> => scene
        .AddCommand<BoosterTriggeredAction, BoosterTriggeredCommand>()
        .Add<ActivateBoosterAction, BoosterReducer, TShow>()
        .Add<DeactivateBoosterAction, BoosterReducer, TShow>()
        .AddCommand<InventoryItemBalanceChangedAction, TShow>()
        .AddCommand<PaymentDataReadyAction, TShow>()
        .AddCommand<ActiveEffectsChangedAction, FollowEffectsCommand>();
}

/// <summary>The player's boosters, and the offers for more of them.</summary>
sealed class BoosterShelf(InventoryService inventory, ShopService shop, SubscriptionService subscriptions, ActiveEffectService effects)
{
    public static readonly string[] Names = ["xp_boost", "trophy_boost"];

    public BoosterData[] Of(AppState state) =>
    [
        .. from name in Names
           let item = inventory.GetItem(name)
           where item != null
           let offer = shop.shopConfig.softCurrencyShopItems.Find(
               offer => offer.shopSection == ShopSection.BoostersForMatch && offer.AmountOf(name) != null)
           select new BoosterData(item, offer, state.booster?.isUnlocked != true, IsFree(item), state.HasActiveBooster(name),
               HasBySubscription(item) ? 0 : FreeUntil(item)),
    ];

    /// <summary>The boosters that are free now.</summary>
    public IEnumerable<UserInventoryItem> Free => Names.Select(inventory.GetItem).OfType<UserInventoryItem>().Where(IsFree);

    public bool IsFree(UserInventoryItem item) => HasBySubscription(item) || FreeUntil(item) > 0;

    bool HasBySubscription(UserInventoryItem item) => subscriptions.IsActive(SubscriptionFeature.Of(item));

    long FreeUntil(UserInventoryItem item) =>
        effects.GetEffectWithValue("actions", item.name) is { } effect && effects.IsEffectActive(effect)
            && effect.config.properties.GetValueOrDefault("item") == item.name ? effect.expireTs : 0;
}

sealed class BoosterReducer(BoosterShelf shelf)
    : IReducer<UserDataReadyAction>, IReducer<SceneReadyAction>, IReducer<ActivateBoosterAction>, IReducer<DeactivateBoosterAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action) =>
        state with { featureItems = action.configuration.lobby_feature_item_config?.features ?? [] };

    /// <summary>Boosters are chosen anew for each match; free ones go along to all.</summary>
    public AppState Reduce(AppState state, SceneReadyAction action)
    {
        if (!state.matchingSceneSkipBoosters) state.activeBoosters = [];
        if (state.booster?.isUnlocked != true) return state;
        foreach (var item in shelf.Free) state = Activate(state, item);
        return state;
    }

    public AppState Reduce(AppState state, ActivateBoosterAction action) => Activate(state, action.item);

    public AppState Reduce(AppState state, DeactivateBoosterAction action) =>
        state with { activeBoosters = state.activeBoosters?.FindAll(booster => booster.item.name != action.item.name) };

    static AppState Activate(AppState state, UserInventoryItem item) => state.HasActiveBooster(item.name) ? state : state with
    {
        activeBoosters =
        [
            .. state.activeBoosters ?? [],
            .. from feature in state.featureItems ?? []
               where feature.items.Contains(item.name)
               select new LobbyItem(feature.automatchParameter, item),
        ],
    };
}

/// <summary>A way to get a booster without buying it. Each feature that knows one binds it.</summary>
interface IBoosterOffer
{
    /// <returns>The action that offers it; null: there is no such way to this booster now.</returns>
    Action? Find(UserInventoryItem item, SoftCurrencyShopItem shopItem);
}

/// <summary>
/// Boosters that become free are taken along, and left here once they aren't free any more. A search that runs keeps those it began with.
/// </summary>
sealed class FollowEffectsCommand(BoosterShelf shelf, IEventStreamDispatcher events) : ICommand<ActiveEffectsChangedAction>
{
    public void Execute(AppState state, ActiveEffectsChangedAction action)
    {
        if (state.isSearching || state.booster?.isUnlocked != true) return;
        foreach (var item in shelf.Free.Where(item => !state.HasActiveBooster(item.name))) events.Enqueue(new ActivateBoosterAction(item));
        foreach (var booster in state.activeBoosters ?? [])
            if (!shelf.IsFree(booster.item) && action.ended.Any(effect => effect.HasValue("actions", booster.item.name)))
                events.Enqueue(new DeactivateBoosterAction(booster.item));
    }
}

/// <summary>Takes a booster along, or leaves it here. Where there is none left, one can be bought.</summary>
sealed class BoosterTriggeredCommand(IEnumerable<IBoosterOffer> others, IEventStreamDispatcher events) : ICommand<BoosterTriggeredAction>
{
    public void Execute(AppState state, BoosterTriggeredAction action)
    {
        var (item, offer) = (action.booster.item, action.booster.shopItem);
        if (action.booster.isFree) return;
        if (state.HasActiveBooster(item.name)) events.Enqueue(new DeactivateBoosterAction(item));
        else if (item.amount > 0) events.Enqueue(new ActivateBoosterAction(item));
        else if (offer != null)
            events.Enqueue(others.Select(other => other.Find(item, offer)).FirstOrDefault(found => found != null)
                ?? new ShopPurchaseRequestedAction(offer));
    }
}

partial class LocaleDataKeys { public const string BoosterUnlockLevel = "boosterUnlockLevel"; }
