namespace GinRummy.Game;

/// <summary>Something went wrong that the player should know. Opens the error popup.</summary>
sealed class ShowGenericErrorAction(AppError error) : Action
{
    public readonly AppError error = error;
}

// The player has confirmed an error. What follows is for the screen below to say.
sealed class OpponentLeftConfirmedAction : Action;
sealed class OpponentNotConnectedConfirmedAction : Action;
sealed class TimeoutConfirmedAction : Action;
sealed class ConnectionLostConfirmedAction : Action;
sealed class GenericMatchmakingErrorConfirmedAction : Action;
sealed class UserDataProcessFailedConfirmedAction : Action;
sealed class GenericErrorConfirmedAction : Action;

/// <summary>The same for errors after which the popup is closed already.</summary>
sealed class ConfirmGenericErrorPopupAction : Action;

sealed class CloseErrorPopupAction : Action;

sealed class ShowGenericErrorReducer : IReducer<ShowGenericErrorAction>
{
    public AppState Reduce(AppState state, ShowGenericErrorAction action) => state with { lastError = action.error };
}

sealed class ShowGenericErrorCommand(IPopupService popups) : ICommand<ShowGenericErrorAction>
{
    public void Execute(AppState state, ShowGenericErrorAction action) => popups.ShowErrorMessagePopup();
}

static class ErrorInstaller
{
    public static void Install(Bindings bindings) => bindings.Screen<ErrorMessagePopupInstaller>(PopupNames.ErrorMessage);

    public static void Map(DispatcherConfig app) => app.Add<ShowGenericErrorAction, ShowGenericErrorReducer, ShowGenericErrorCommand>();
}
