namespace GinRummy.Game;

/// <param name="active">60 frames a second instead of 30.</param>
sealed record PerformanceSettingsChangedAction(bool active) : Action;

/// <summary>The player locks or unlocks melds, so that they can't be taken apart by mistake.</summary>
sealed record SetMeldProtectionAction(bool enabled) : Action;

sealed class ChangePerformanceModeCommand(ILocalStorage storage) : ICommand<PerformanceSettingsChangedAction>
{
    public void Execute(AppState state, PerformanceSettingsChangedAction action) =>
        storage.Set(BootSettings.PerformanceMode, action.active ? PerformanceMode.High : PerformanceMode.Low);
}

sealed class StoreCardLayoutCommand(ILocalStorage storage) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => storage.Set(MatchSettings.CardLayout, state.cardLayout);
}

/// <summary>Switches the lock of melds. Players who have found it no longer need it explained.</summary>
sealed class SetMeldProtectionReducer : IReducer<SetMeldProtectionAction>
{
    public AppState Reduce(AppState state, SetMeldProtectionAction action) =>
        state with { isMeldProtectionEnabled = action.enabled, isMeldProtectionTutorialEnabled = false };
}

sealed class StoreMeldProtectionSettingsCommand(ILocalStorage storage) : ICommand<SetMeldProtectionAction>
{
    public void Execute(AppState state, SetMeldProtectionAction action)
    {
        storage.Set(MatchSettings.MeldProtectionTutorial, false);
        storage.Set(MatchSettings.MeldProtection, state.isMeldProtectionEnabled);
    }
}
