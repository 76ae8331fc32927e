namespace GinRummy.Game;

/// <summary>How another player is related to the player's club.</summary>
enum ClubProfileStatus
{
    NoClub, ClubMemberUserIsFounder, ClubMember, ClubFull, NotInvited, InvitePending, InvitePendingNoCancel, Locked, NotFounder
}

/// <param name="inviteExpireTs">When the invitation expires.</param>
sealed record ClubProfileStatusData(ClubProfileStatus status, long? inviteExpireTs = null);

/// <summary>What the player can do with a club.</summary>
enum ClubProfileUserState { IsFounder, IsMember, CanJoin, CanAcceptInvite, CanSendJoinRequest, JoinRequestPending }

partial class ClubsService
{
    /// <summary>The club status of another player whose level is still too low for clubs.</summary>
    const string Locked = "XP_LOCKED";

    public bool HasMembership => membership != null;

    /// <summary>The player's club; null: there is none.</summary>
    public string? clubId => membership?.clubInfo!.clubId;

    public bool IsOwnUserFounder => membership?.memberInfo?.IsFounder == true;

    public bool IsOwnClubId(string? id) => id != null && id == clubId;

    /// <summary>A member of the player's own club.</summary>
    public ClubMemberInfoDTO? GetMember(string? userId) => membership?.members!.FirstOrDefault(member => member.user?.userId == userId);

    public bool IsMember(string? userId) => GetMember(userId) != null;

    public int OnlineAmount => membership?.members!.Count(member => member.user?.IsOnline == true) ?? 0;

    /// <summary>How many requests to join are waiting for the player's answer.</summary>
    public int pendingJoinRequests =>
        membership is { } own && (own.clubInfo!.IsPublic || IsOwnUserFounder) ? own.requestsToJoinReceived.Length : 0;

    /// <summary>The invitation that the player's club has sent to somebody.</summary>
    public ClubInvitationDTO? GetPlayerInviteStatus(string? userId) =>
        membership?.invitationsToJoinSent.FirstOrDefault(invitation => invitation.user?.userId == userId);

    public bool HasOpponentPendingJoinRequest(string? userId) =>
        membership?.requestsToJoinReceived.Any(request => request.user?.userId == userId) == true;

    /// <summary>The player's own request to join a club.</summary>
    public ClubInvitationDTO? GetPendingJoinRequestData(string? clubId) =>
        clubs.requestToJoinSent is { } request && request.clubId == clubId ? request : null;

    public string? GetNameOfInvitingClub(string? clubId) => invitations.Find(invitation => invitation.clubId == clubId)?.clubName;

    /// <summary>A club by its id, if any of the lists the game has loaded contains it.</summary>
    public ClubInfoDTO? GetClubInfoData(string? clubId) =>
        IsOwnClubId(clubId) ? membership!.clubInfo
        : new[] { ViewedClub?.clubInfo }.Concat(Suggestions).Concat(SearchResult ?? []).FirstOrDefault(club => club?.clubId == clubId);

    public IReadOnlyList<ClubMemberInfoDTO> GetMembersOf(string? clubId) =>
        IsOwnClubId(clubId) ? membership!.members! : ViewedClub?.clubInfo!.clubId == clubId ? ViewedClub!.members : [];

    /// <summary>The mission that is over and has a reward for the player. Null: there is none.</summary>
    public ClubMissionDTO? RewardedMission => membership?.missions?.previous is { name: not "", rewards.Length: > 0 } done ? done : null;

    /// <summary>The current mission. If there is none, the server may send one without a name.</summary>
    public ClubMissionDTO? CurrentMission => membership?.missions?.current is { name: not "" } mission ? mission : null;

    /// <summary>The player has earned a reward in the current mission. Whoever leaves the club before its end doesn't get it.</summary>
    public bool HasEarnedReward =>
        CurrentMission is { ReachedTier: not null } mission && mission.memberProgress >= mission.qualifyAtProgress;

    /// <param name="clubStatus">From the other player's profile.</param>
    public ClubProfileStatusData GetClubStatus(string userId, string? clubStatus)
    {
        if (membership is not { clubInfo: { } club }) return new(ClubProfileStatus.NoClub);
        if (IsMember(userId)) return new(IsOwnUserFounder ? ClubProfileStatus.ClubMemberUserIsFounder : ClubProfileStatus.ClubMember);
        if (clubStatus == Locked) return new(ClubProfileStatus.Locked);
        if (GetPlayerInviteStatus(userId) is { } invitation)
            return new(invitation.allowedToCancel ? ClubProfileStatus.InvitePending : ClubProfileStatus.InvitePendingNoCancel,
                invitation.expireTs);
        if (club.IsFull) return new(ClubProfileStatus.ClubFull);
        return new(club.IsPublic || IsOwnUserFounder ? ClubProfileStatus.NotInvited : ClubProfileStatus.NotFounder);
    }

    public ClubProfileUserState GetClubProfileUserState(string? clubId) =>
        IsOwnClubId(clubId) ? IsOwnUserFounder ? ClubProfileUserState.IsFounder : ClubProfileUserState.IsMember
        : GetClubInfoData(clubId)?.IsPublic == true ? ClubProfileUserState.CanJoin
        : GetNameOfInvitingClub(clubId) != null ? ClubProfileUserState.CanAcceptInvite
        : GetPendingJoinRequestData(clubId) != null ? ClubProfileUserState.JoinRequestPending
        : ClubProfileUserState.CanSendJoinRequest;

    /// <summary>The first question for a player who wants to leave their club.</summary>
    public ConfirmationPopupType LeaveQuestion =>
        !IsOwnUserFounder ? ConfirmationPopupType.MemberLeavesClub
        : membership!.members!.Length < 2 ? ConfirmationPopupType.FounderLeavesClubAsLastPlayer
        : ConfirmationPopupType.FounderLeavesClub;
}
