namespace GinRummy.Game;

/// <summary>The player wants the hand in a fan.</summary>
sealed record SetArchLayoutAction : Action;

/// <summary>The player wants the hand in a row.</summary>
sealed record SetStraightLayoutAction : Action;

sealed record MeldProtectionToggledAction : Action;

/// <summary>The lock on the table was tapped, which can only unlock the melds.</summary>
sealed record DeactivateMeldProtectionButtonTriggeredAction : Action;

/// <summary>A meld was touched for the first time.</summary>
sealed record MeldProtectionTutorialStartTriggeredAction(HandCard card) : Action;

/// <summary>The player has read what the lock does, and won't be told again.</summary>
sealed record MeldProtectionTutorialShownAction : Action;

/// <summary>The melds are locked now.</summary>
sealed record MeldProtectionTutorialFinishedAction : Action;

sealed class CardLayoutReducer : IReducer<SetArchLayoutAction>, IReducer<SetStraightLayoutAction>
{
    public AppState Reduce(AppState state, SetArchLayoutAction action) => state with { cardLayout = CardLayout.Arch };
    public AppState Reduce(AppState state, SetStraightLayoutAction action) => state with { cardLayout = CardLayout.Straight };
}

sealed class ApplyCardLayoutCommand(GameView view, ILocalStorage storage) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        storage.Set(MatchSettings.CardLayout, state.cardLayout);
        Apply(view, state);
    }

    public static void Apply(GameView view, AppState state)
    {
        if (state.cardLayout == CardLayout.Arch) view.UpdateToArchLayout(state.IsMeldProtected);
        else view.UpdateToStraightLayout(state.IsMeldProtected);
    }
}

/// <summary>Locks and unlocks the melds, and remembers that the lock has been explained.</summary>
sealed class MeldProtectionReducer
    : IReducer<MeldProtectionToggledAction>, IReducer<DeactivateMeldProtectionButtonTriggeredAction>,
      IReducer<MeldProtectionTutorialShownAction>, IReducer<MeldProtectionTutorialFinishedAction>
{
    public AppState Reduce(AppState state, MeldProtectionToggledAction action) => Protect(state, !state.isMeldProtectionEnabled);
    public AppState Reduce(AppState state, DeactivateMeldProtectionButtonTriggeredAction action) => Protect(state, false);
    public AppState Reduce(AppState state, MeldProtectionTutorialShownAction action) =>
        state with { isMeldProtectionTutorialEnabled = false };
    public AppState Reduce(AppState state, MeldProtectionTutorialFinishedAction action) => Protect(state, true);

    static AppState Protect(AppState state, bool protects) =>
        state with { isMeldProtectionEnabled = protects, isMeldProtectionTutorialEnabled = false };
}

sealed class ApplyMeldProtectionCommand(GameView view, ILocalStorage storage, ITrackingService tracking) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        storage.Set(MatchSettings.MeldProtectionTutorial, false);
        storage.Set(MatchSettings.MeldProtection, state.isMeldProtectionEnabled);
        view.SetMeldProtectionTutorialEnabled(false);
        ApplyCardLayoutCommand.Apply(view, state);
        view.SetMeldProtection(state.isMeldProtectionEnabled);
        // At the end of the explanation the lock closes by itself.
        if (action is not MeldProtectionTutorialFinishedAction)
            tracking.Track("Meld_Protection_Toggle", 1, new() { ["enabled"] = state.isMeldProtectionEnabled });
    }
}

sealed class ExplainMeldProtectionCommand(GameView view, ILocalStorage storage, ITrackingService tracking)
    : ICommand<MeldProtectionTutorialStartTriggeredAction>, ICommand<MeldProtectionTutorialShownAction>
{
    public void Execute(AppState state, MeldProtectionTutorialStartTriggeredAction action)
    {
        view.SetMeldProtectionTutorialRunning(true);
        view.StartMeldProtectionTutorial(action.card);
        tracking.Track("Meld_Protection_Tutorial_Start", 1, null);
    }

    public void Execute(AppState state, MeldProtectionTutorialShownAction action)
    {
        view.SetMeldProtectionTutorialEnabled(false);
        view.SetMeldProtectionTutorialRunning(false);
        storage.Set(MatchSettings.MeldProtectionTutorial, false);
    }
}
