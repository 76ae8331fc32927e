namespace GinRummy.Game;

/// <summary>A booster will be used in the next match.</summary>
sealed record ActivateBoosterAction(UserInventoryItem item) : Action;

/// <summary>A booster won't be used in the next match after all.</summary>
sealed record DeactivateBoosterAction(UserInventoryItem item) : Action;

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

/// <summary>What items do in a match: the lobby gets the parameter when the player takes one of them along.</summary>
sealed record FeatureItemsConfigDTO { public FeatureItemConfigDTO[] features = []; }

sealed record FeatureItemConfigDTO
{
    public string id = "", automatchParameter = "";
    public string[] items = [];
}

partial record VelloranConfiguration { public FeatureItemsConfigDTO? lobby_feature_item_config; }

partial struct AppState
{
    /// <summary>The parameter that stands for each booster when the lobby is asked for an opponent.</summary>
    public FeatureItemConfigDTO[]? featureItems;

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
           let offer = shop.shopConfig.softCurrencyShopItems.FindLast(
               offer => offer.shopSection == ShopSection.BoostersForMatch && offer.AmountOf(name) != null)
           let isLocked = state.booster?.isUnlocked != true
           let effect = EffectOn(name)
           select new BoosterData(item, offer, isLocked, IsFree(item),
               state.HasActiveBooster(name) || !isLocked && effect != null, HasBySubscription(item) ? 0 : effect?.expireTs ?? 0,
               item.amount == 0 && offer != null && others.Any(other => other.IsReady(item)),
               isForTrophies && !Array.Exists(tables, table => table?.currentTrophies + table?.trophiesForWin < table?.maxTrophies)),
    ];

    public bool IsFree(UserInventoryItem booster) => HasBySubscription(booster) || EffectOn(booster.name) != null;

    /// <summary>What the lobby hears of the boosters that are free now.</summary>
    public IEnumerable<UserInventoryItem> Free =>
        Names.Select(inventory.GetItem).OfType<UserInventoryItem>().Where(HasBySubscription).Union(Running);

    /// <summary>
    /// What the lobby hears of the effects that are running, such as an XP hour. They count in every match. The server may name another item
    /// for it than the booster, or none.
    /// </summary>
    public IEnumerable<UserInventoryItem> Running => Names.Select(EffectOn)
        .Select(effect => inventory.GetItem(effect?.config.properties.GetValueOrDefault("item"))).OfType<UserInventoryItem>().Distinct();

    /// <summary>The server may say which feature of a subscription a booster belongs to.</summary>
    bool HasBySubscription(UserInventoryItem booster) =>
        subscriptions.IsActive(booster.clientConfig.GetValueOrDefault(ItemProperties.VipFeature))
            || subscriptions.IsActive(booster.type == InventoryItemType.TrophyBoost
                ? SubscriptionFeature.FreeTrophyBoost : SubscriptionFeature.FreeXPBoost);

    /// <summary>The effect that makes a booster free now.</summary>
    ActiveEffect? EffectOn(string booster) =>
        effects.GetEffectWithValue("actions", booster) is { } effect && effects.IsEffectActive(effect) ? effect : null;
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

    /// <summary>Keeps what the player has to pay for, and takes what is free now in place of what was free before.</summary>
    public AppState Follow(AppState state)
    {
        if (state.booster?.isUnlocked != true) return state;
        var chosen = (state.activeBoosters ?? []).Where(booster => !booster.isFree && !shelf.IsFree(booster.item));
        var free = (state.match.IsTower ? shelf.Running : shelf.Free).SelectMany(item => ForLobby(state, item, isFree: true));
        return state with { activeBoosters = [.. chosen, .. free] };
    }

    public AppState Reduce(AppState state, ActivateBoosterAction action) => state.HasActiveBooster(action.item.name) ? state
        : state with { activeBoosters = [.. state.activeBoosters ?? [], .. ForLobby(state, action.item, isFree: false)] };

    public AppState Reduce(AppState state, DeactivateBoosterAction action) =>
        state with { activeBoosters = state.activeBoosters?.FindAll(booster => booster.item.name != action.item.name) };

    public AppState Reduce(AppState state, ResetBoosterSelectionAction action) => Follow(state with { activeBoosters = [] });

    static IEnumerable<LobbyItem> ForLobby(AppState state, UserInventoryItem item, bool isFree) =>
        from feature in state.featureItems ?? []
        where feature.items.Contains(item.name)
        select new LobbyItem(feature.automatchParameter, item, isFree);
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
