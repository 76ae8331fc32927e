namespace GinRummy.Game;

partial record AppError
{
    public static readonly AppError
        InvalidAppVersion = new()
        {
            Text = "error.update",
            Confirmed = new OpenStoreAction(),
            // The player may close the store's page without updating the game, and then need the button again.
            End = ErrorEnd.Stays,
            Help = (_, device) => device.forcedUpdateHelpshiftPublishId == "" ? null
                : new RequestHelpPageAction(device.forcedUpdateHelpshiftPublishId, "forcedupdate"),
        },
        AppSetupError = new() { Text = "error.loading", Confirmed = new UserDataProcessFailedConfirmedAction() },
        LoadingUserDataFailedError = new() { Text = "error.loading", Confirmed = new UserDataProcessFailedConfirmedAction() },
        AppTooLongInBackgroundError = new() { Confirmed = new CloseApplicationAction(), End = ErrorEnd.Waits, EndsGame = true };
}

/// <summary>The player wants to try again.</summary>
sealed record UserDataProcessFailedConfirmedAction : Action;
