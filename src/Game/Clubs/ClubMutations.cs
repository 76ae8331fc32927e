namespace GinRummy.Game;

/// <summary>What the server can be asked to do with clubs. It answers with a code, and sometimes with more.</summary>
static class ClubMutations
{
    const string
        Types = """
            $clubName: String!, $description: String!, $emblemColor: String!, $emblemShape: String!, $emblemSymbol: String!,
            $language: String!, $type: String!
            """,
        Values = """
            clubName:$clubName description:$description emblemColor:$emblemColor emblemShape:$emblemShape emblemSymbol:$emblemSymbol
            language:$language type:$type
            """,
        Saved = "{clubInfo { clubId } checkForBlockedWordsResults { blockedWords status } status }";

    public static readonly Mutation<SavedClubAnswer>
        PrepareCreate = $"mutation ({Types}) {{ clubsPrepareCreate({Values}) {Saved} }}",
        Edit = $"mutation ($clubId: String!, {Types}) {{ clubsEdit(clubId:$clubId {Values}) {Saved} }}",
        PrepareEdit = $"mutation ($clubId: String!, {Types}) {{ clubsPrepareEdit(clubId:$clubId {Values}) {Saved} }}";

    public static readonly Mutation<ClubAnswer> JoinPublicClub =
        "mutation ($clubId: String!) { clubsJoinPublicClub(clubId:$clubId) {clubInfo { clubId } status } }";

    public static readonly Mutation<ClubMissionAnswer> ClaimMissionReward =
        $$"""mutation($missionId:String!) { clubsMissionClaimReward(missionId:$missionId) { goodsUpdates { {{GoodsUpdate.RewardFields}} } status } }""";

    public static readonly Mutation<string>
        SendJoinRequest = "mutation ($clubId: String!) { clubsSendJoinRequest(clubId:$clubId) }",
        AcceptJoinRequest =
            "mutation ($clubId: String!, $fromUserId: String!) { clubsAcceptJoinRequest(clubId:$clubId, fromUserId:$fromUserId) }",
        CancelJoinRequest =
            "mutation ($clubId: String!, $fromUserId: String!) { clubsCancelJoinRequest(clubId:$clubId, fromUserId:$fromUserId) }",
        SendInvite = "mutation ($toUserId: String!) { clubsSendInvite(toUserId:$toUserId) }",
        AcceptInvite = "mutation ($clubId: String!) { clubsAcceptInvite(clubId:$clubId) }",
        CancelInvite = "mutation ($clubId: String!, $toUserId: String!) { clubsCancelInvite(clubId:$clubId, toUserId:$toUserId) }",
        KickMember = "mutation ($toBeRemovedMemberId: String!) { clubsKickMember(toBeRemovedMemberId:$toBeRemovedMemberId) }",
        Leave = "mutation { clubsLeave }";

    /// <summary>Any answer will do.</summary>
    public const string AckSeasonResultSeen = "mutation { clubsLeaderboardAckSeasonResultSeen } ";
}

record ClubAnswer { public string status = ""; }

sealed record SavedClubAnswer : ClubAnswer { public List<CheckForBlockedWordsResultsDTO> checkForBlockedWordsResults = []; }

sealed record ClubMissionAnswer : ClubAnswer { public List<GoodsUpdate> goodsUpdates = []; }
