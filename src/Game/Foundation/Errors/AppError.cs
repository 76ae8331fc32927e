namespace GinRummy.Game;

/// <summary>What can go wrong for the player. The error popup has words for each.</summary>
enum AppError
{
    None, OpponentLeft, OpponentNotConnected, YouTimedOut, ConnectionLost, LeaveGame, InvalidAppVersion, GenericMatchmakingError,
    NoShopLogin, LoadingUserDataFailedError, CreateClubFailed, EditClubFailed, JoinPublicClubFailed, JoinPublicClubFull,
    JoinPublicClubFullPending, JoinClubRequestFailed, JoinClubRequestClubFull, JoinClubRequestClubFullPending,
    CancelJoinRequestFailed, AcceptJoinRequestFailed, KickMemberFailed, LeaveClubFailed, CancelClubInviteFailed, LoadingClubsFailed,
    LoadingClubMembersFailed, ClubMissionClaimFailed, ClubInboxAcceptInviteFailed, ClubInviteUserFailed, ClubDoesNotExist,
    AppSetupError, AppTooLongInBackgroundError, MissionSkipError, MissionCollectError, WeeklyQuestTimeEnded, BuddyInvitationLimit,
    CollectingReferralRewardFailed, GenericError, SpecialEventDataLoadingFailed, SpecialEventEndedInScene, SewsGeneric, SewsNotJoined,
    SewsNoRunningEvent, SewsCompetitionNotYetProcessed, ConsecutiveActivityBonusClaimError,
    ConsecutiveActivityBonusInvalidConfigError, RewardedVideoNotCompleted, RewardedVideoNotAllowed, RewardedVideoDisplayFailed,
    RewardedVideoLoadingFailed, RewardedVideoOnCooldown, CollectionsDataLoadingFailed,
}

partial struct AppState
{
    /// <summary>What the error popup is about when it opens next.</summary>
    public AppError lastError;
}
