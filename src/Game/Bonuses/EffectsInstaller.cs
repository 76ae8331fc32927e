namespace GinRummy.Game;

/// <summary>Temporary effects: free boosters, and presents that come day by day.</summary>
static class EffectsInstaller
{
    public static void Install(Bindings bindings)
    {
        bindings.Single<ActiveEffectService>();
        bindings.Single<LimitedConsecutiveBonusService>();
        bindings.MapHome(home => home
            .AddCommand<SceneReadyAction, ShowEffectsCommand>()
            .AddCommand<ActiveEffectsChangedAction, ShowEffectsCommand>()
            .AddCommand<ClaimedLimitedConsecutiveBonusAction, ShowEffectsCommand>()
            .AddCommand<FailedLimitedConsecutiveBonusClaimAction, ShowEffectsCommand>());
        bindings.Map(Map);
    }

    static void Map(DispatcherConfig app) => app
        .AddCommand<UserDataReadyAction, InitializeEffectsCommand>()
        .AddCommand<InventoryItemConsumedAction, UpdateEffectsCommand>()
        .AddCommand<SoftCurrencyPurchaseSuccessAction, UpdateEffectsCommand>()
        .AddCommand<HardCurrencyValidationSuccessAction, UpdateEffectsCommand>();
}

sealed class InitializeEffectsCommand(ActiveEffectService effects, LimitedConsecutiveBonusService bonuses) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        effects.SetData(action.userData.activeEffects, action.configuration.timed_effect_buffs);
        bonuses.SetData(action.configuration.limited_consecutive_bonus_config);
    }
}

/// <summary>Reloads the effects when the player uses or buys an item that has one.</summary>
sealed class UpdateEffectsCommand(ActiveEffectService effects)
    : ICommand<InventoryItemConsumedAction>, ICommand<SoftCurrencyPurchaseSuccessAction>, ICommand<HardCurrencyValidationSuccessAction>
{
    public void Execute(AppState state, InventoryItemConsumedAction action) => Update(action.itemName);

    public void Execute(AppState state, SoftCurrencyPurchaseSuccessAction action) =>
        Update([.. action.shopPurchaseResults.SelectMany(result => result.shopItem.shopGoods).Select(good => good.itemName)]);

    /// <summary>
    /// By now a special offer has gone from the shop, and with it the list of its items. So the effects are reloaded after every purchase.
    /// </summary>
    public void Execute(AppState state, HardCurrencyValidationSuccessAction action) => effects.Update().Forget();

    void Update(params string[] goods)
    {
        if (goods.Any(effects.Knows)) effects.Update().Forget();
    }
}
