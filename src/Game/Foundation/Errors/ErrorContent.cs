namespace GinRummy.Game;

/// <summary>What the error popup says and does about some errors.</summary>
/// <param name="Text">The beginning of its texts' keys.</param>
/// <param name="Confirmed">Follows when the player presses the button.</param>
/// <param name="Help">Follows from the second button, for those who can't go on alone.</param>
sealed record ErrorContent(string Text, Action Confirmed, Action? Help = null)
{
    public static ErrorContent Of(AppError error, AppState state, DeviceConfig device) => error switch
    {
        AppError.OpponentLeft => new("error.opponentLeft", new OpponentLeftConfirmedAction()),
        AppError.OpponentNotConnected => new("error.opponentNotConnected", new OpponentNotConnectedConfirmedAction()),
        AppError.YouTimedOut => new("error.timeout", new TimeoutConfirmedAction()),
        AppError.ConnectionLost => new("error.connectionLost", new ConnectionLostConfirmedAction(),
            state.autoRefundsForGamesEnabled || state.helpshiftConfig == null ? null : new OpenHelpshiftConversationAction("auto refund blocked")),

        AppError.GenericMatchmakingError or AppError.SewsGeneric or AppError.SewsNotJoined or AppError.SewsNoRunningEvent
            or AppError.SewsCompetitionNotYetProcessed => new("error.matchmaking", new GenericMatchmakingErrorConfirmedAction()),

        AppError.InvalidAppVersion => new("error.update", new OpenStoreAction(), device.forcedUpdateHelpshiftPublishId == "" ? null
            : new RequestHelpPageAction(device.forcedUpdateHelpshiftPublishId, "forcedupdate")),
        AppError.LoadingUserDataFailedError or AppError.AppSetupError => new("error.loading", new UserDataProcessFailedConfirmedAction()),

        AppError.NoShopLogin or AppError.MissionSkipError or AppError.MissionCollectError or AppError.WeeklyQuestTimeEnded =>
            new("error.technical", new ConfirmGenericErrorPopupAction()),
        AppError.BuddyInvitationLimit => new("error.buddyLimit", new CloseErrorPopupAction()),
        AppError.CollectingReferralRewardFailed => new("error.referral", new CloseErrorPopupAction()),

        AppError.AppTooLongInBackgroundError => new("generic.error.message", new CloseApplicationAction()),
        _ => new("generic.error.message", new GenericErrorConfirmedAction()),
    };
}
