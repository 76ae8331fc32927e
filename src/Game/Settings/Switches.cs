namespace GinRummy.Game;

/// <param name="active">60 frames a second in place of 30.</param>
sealed record PerformanceSettingsChangedAction(bool active) : Action;

/// <summary>The player locks melds against being taken apart by mistake, or not.</summary>
sealed record SetMeldProtectionAction(bool enabled) : Action;

sealed class ChangePerformanceModeCommand(Stage stage, ILocalStorage storage) : ICommand<PerformanceSettingsChangedAction>
{
    public void Execute(AppState state, PerformanceSettingsChangedAction action)
    {
        storage.Set(BootSettings.PerformanceMode, action.active ? PerformanceMode.High : PerformanceMode.Low);
        stage.FrameRate = action.active ? 60 : 30;
    }
}

sealed class StoreCardLayoutCommand(ILocalStorage storage) : ICommand<Action>
{
    public void Execute(AppState state, Action action) => storage.Set(MatchSettings.CardLayout, state.cardLayout);
}

/// <summary>Switches the lock of melds. A player who has found it needs no explanation of it any more.</summary>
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
