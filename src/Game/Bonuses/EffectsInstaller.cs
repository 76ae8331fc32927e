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

/// <summary>Reloads the effects when the player has used or bought anything: only the server knows which items have one.</summary>
sealed class UpdateEffectsCommand(ActiveEffectService effects) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => effects.Update().Forget();
}
