namespace GinRummy.Game;

/// <summary>A booster will be used in the next match.</summary>
sealed record ActivateBoosterAction(UserInventoryItem item) : Action;

/// <summary>A booster won't be used in the next match after all.</summary>
sealed record DeactivateBoosterAction(UserInventoryItem item) : Action;

/// <summary>The player goes on without the boosters that they have chosen.</summary>
sealed record ResetBoosterSelectionAction : Action;

/// <summary>The player has tapped a booster.</summary>
sealed record BoosterTriggeredAction(BoosterData booster) : Action;

/// <summary>A booster that the player can choose before a match.</summary>
/// <param name="shopItem">The shop's offer for one more; null: it can't be bought.</param>
/// <param name="isFree">A subscription or a temporary effect provides it for every match.</param>
/// <param name="freeUntil">When the effect that makes it free ends; 0: there is none, or a subscription makes it free as well.</param>
/// <param name="isActive">It will be used in the next match.</param>
/// <param name="isGift">The player has none left, and can now get one without paying.</param>
/// <param name="onlySaves">A win alone brings all trophies that are left, so none can be doubled. After a loss they are saved.</param>
sealed record BoosterData(UserInventoryItem item, SoftCurrencyShopItem? shopItem, bool isLocked, bool isFree, bool isActive,
    long freeUntil = 0, bool isGift = false, bool onlySaves = false);

partial struct AppState
{
    /// <summary>The parameter that stands for each booster when the lobby is asked for an opponent.</summary>
    public FeatureItemConfigDTO[]? featureItems;

    /// <summary>The boosters that cost nothing when the choice was last looked at, by name.</summary>
    public string[]? freeBoosters;

    public readonly bool HasActiveBooster(string name) => activeBoosters?.Exists(booster => booster.item.name == name) == true;
}

/// <summary>The player's boosters, and the offers for more of them.</summary>
sealed class BoosterShelf(InventoryService inventory, ShopService shop, SubscriptionService subscriptions, ActiveEffectService effects,
    IEnumerable<IBoosterOffer> others)
{
    public static readonly string[] Names = ["xp_boost", "trophy_boost"];

    /// <param name="tables">Where the next match may be. Trophy boosters are only offered where there are trophies.</param>
    public BoosterData[] Of(AppState state, params TableConfigVo?[] tables) =>
    [
        .. from name in Names
           let item = inventory.GetItem(name)
           where item != null
           let isForTrophies = item.type == InventoryItemType.TrophyBoost
           where !isForTrophies || Array.Exists(tables, table => table?.maxTrophies > 0)
           let offer = shop.shopConfig.softCurrencyShopItems.Find(
               offer => offer.shopSection == ShopSection.BoostersForMatch && offer.AmountOf(name) != null)
           select new BoosterData(item, offer, state.booster?.isUnlocked != true, IsFree(item), state.HasActiveBooster(name),
               HasBySubscription(item) ? 0 : FreeUntil(item),
               item.amount == 0 && offer != null && others.Any(other => other.IsReady(item)),
               isForTrophies && !Array.Exists(tables, table => table?.currentTrophies + table?.trophiesForWin < table?.maxTrophies)),
    ];

    /// <summary>The boosters that are free now.</summary>
    public IEnumerable<UserInventoryItem> Free => Names.Select(inventory.GetItem).OfType<UserInventoryItem>().Where(IsFree);

    /// <summary>The boosters of an effect that is running, such as an XP hour. They count in every match.</summary>
    public IEnumerable<UserInventoryItem> Running => Free.Where(item => FreeUntil(item) > 0);

    public bool IsFree(UserInventoryItem item) => HasBySubscription(item) || FreeUntil(item) > 0;

    bool HasBySubscription(UserInventoryItem item) =>
        subscriptions.IsActive(item.clientConfig.GetValueOrDefault(ItemProperties.VipFeature))
            || subscriptions.IsActive(item.type == InventoryItemType.TrophyBoost
                ? SubscriptionFeature.FreeTrophyBoost : SubscriptionFeature.FreeXPBoost);

    long FreeUntil(UserInventoryItem item) =>
        effects.GetEffectWithValue("actions", item.name) is { } effect && effects.IsEffectActive(effect)
            && effect.config.properties.GetValueOrDefault("item") == item.name ? effect.expireTs : 0;
}

/// <summary>
/// Players choose their boosters for each match. Free ones are always used, in towers only those of an effect, and players whose free ones
/// have ended don't use up their own in their place.
/// </summary>
sealed class BoosterReducer(BoosterShelf shelf)
    : IReducer<UserDataReadyAction>, IReducer<SceneReadyAction>, IReducer<ActivateBoosterAction>, IReducer<DeactivateBoosterAction>,
        IReducer<ResetBoosterSelectionAction>, IReducer<ActiveEffectsChangedAction>, IReducer<SubscriptionExpiredAction>,
        IReducer<ContinueMatchingAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action) =>
        state with { featureItems = action.configuration.lobby_feature_item_config?.features ?? [] };

    public AppState Reduce(AppState state, SceneReadyAction action)
    {
        if (!state.match.skipsBoosters || state.match.IsTower) state.activeBoosters = [];
        return Follow(state);
    }

    public AppState Reduce(AppState state, ActiveEffectsChangedAction action) => state.isSearching ? state : Follow(state);
    public AppState Reduce(AppState state, SubscriptionExpiredAction action) => state.isSearching ? state : Follow(state);

    /// <summary>After a long sleep, the game may not have heard yet what has ended.</summary>
    public AppState Reduce(AppState state, ContinueMatchingAction action) => Follow(state);

    /// <summary>Selects the boosters that are free now, and deselects those that no longer are.</summary>
    AppState Follow(AppState state)
    {
        if (state.booster?.isUnlocked != true) return state;
        UserInventoryItem[] free = [.. state.match.IsTower ? shelf.Running : shelf.Free];
        var before = state.freeBoosters ?? [];
        state.freeBoosters = Array.ConvertAll(free, item => item.name);
        foreach (var ended in before.Except(state.freeBoosters)) state = Deactivate(state, ended);
        foreach (var item in free) state = Activate(state, item);
        return state;
    }

    public AppState Reduce(AppState state, ActivateBoosterAction action) => Activate(state, action.item);

    public AppState Reduce(AppState state, ResetBoosterSelectionAction action) => Follow(state with { activeBoosters = [] });

    public AppState Reduce(AppState state, DeactivateBoosterAction action) => Deactivate(state, action.item.name);

    static AppState Deactivate(AppState state, string name) =>
        state with { activeBoosters = state.activeBoosters?.FindAll(booster => booster.item.name != name) };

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

/// <summary>A way to get a booster without buying it. Features that offer one bind it.</summary>
interface IBoosterOffer
{
    /// <returns>The action that offers it; null: it isn't available for this booster now.</returns>
    Action? Find(UserInventoryItem item, SoftCurrencyShopItem shopItem);

    /// <summary>Whether the player can get the booster at once.</summary>
    bool IsReady(UserInventoryItem item);
}

/// <summary>Selects or deselects a booster. If the player has none left, they can buy one.</summary>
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

partial class LocaleDataKeys { public const string BoosterUnlockLevel = "boosterUnlockLevel", AreBoostersFree = "areBoostersFree"; }
