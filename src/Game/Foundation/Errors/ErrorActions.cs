namespace GinRummy.Game;

/// <summary>Something went wrong that the player should know. Opens the error popup.</summary>
sealed record ShowGenericErrorAction(AppError error) : Action;

// The player has confirmed an error. What follows is for the screen below to say.
sealed record OpponentLeftConfirmedAction : Action;
sealed record OpponentNotConnectedConfirmedAction : Action;
sealed record TimeoutConfirmedAction : Action;
sealed record ConnectionLostConfirmedAction : Action;
sealed record GenericMatchmakingErrorConfirmedAction : Action;
sealed record UserDataProcessFailedConfirmedAction : Action;
sealed record GenericErrorConfirmedAction : Action;

/// <summary>The same for errors after which the popup is closed already.</summary>
sealed record ConfirmGenericErrorPopupAction : Action;

sealed record CloseErrorPopupAction : Action;

sealed class ShowGenericErrorReducer : IReducer<ShowGenericErrorAction>
{
    public AppState Reduce(AppState state, ShowGenericErrorAction action) => state with { lastError = action.error };
}

sealed class ShowGenericErrorCommand(IPopupService popups) : ICommand<ShowGenericErrorAction>
{
    public void Execute(AppState state, ShowGenericErrorAction action) => popups.ShowErrorMessagePopup();
}
