namespace GinRummy.Server;

partial class Mutation
{
    Membership Membership => visit.World.Membership;

    /// <summary>The club is founded once a ticket is used for it.</summary>
    [Asked]
    public ClubVerdict ClubsPrepareCreate(
        string? clubName, string? description, string? emblemColor, string? emblemShape, string? emblemSymbol, string? language,
        string? type)
    {
        var card = ClubCard.From(clubName, description, emblemColor, emblemShape, emblemSymbol, language, type);
        return visit.World.ClubRegister.Judge(visit.Player, card, null, () => visit.World.ClubRegister.Plan(visit.Player, card));
    }

    /// <summary>Says what would become of an edit. The club stays as it is.</summary>
    [Asked]
    public ClubVerdict ClubsPrepareEdit(
        string? clubId, string? clubName, string? description, string? emblemColor, string? emblemShape, string? emblemSymbol,
        string? language, string? type) =>
        Edit(clubId, ClubCard.From(clubName, description, emblemColor, emblemShape, emblemSymbol, language, type), (_, _) => { });

    [Asked]
    public ClubVerdict ClubsEdit(
        string? clubId, string? clubName, string? description, string? emblemColor, string? emblemShape, string? emblemSymbol,
        string? language, string? type) =>
        Edit(clubId, ClubCard.From(clubName, description, emblemColor, emblemShape, emblemSymbol, language, type), (club, card) =>
        {
            club.Card = card;
            Membership.Refresh(club);
        });

    ClubVerdict Edit(string? clubId, ClubCard card, Action<Club, ClubCard> accept) =>
        Membership.Find(clubId) is { } club && club.Founder == visit.Player.Id
            ? visit.World.ClubRegister.Judge(visit.Player, card, club, () => accept(club, card)) : new(ClubAnswer.Error);

    [Asked] public ClubVerdict ClubsJoinPublicClub(string? clubId) => new(Membership.Join(visit.Player, Membership.Find(clubId)), clubId);
    [Asked] public string ClubsSendJoinRequest(string? clubId) => Membership.Ask(visit.Player, Membership.Find(clubId));
    [Asked]
    public string ClubsAcceptJoinRequest(string? clubId, string? fromUserId) =>
        Membership.LetIn(visit.Player, Membership.Find(clubId), IdOf(fromUserId));
    [Asked]
    public string ClubsCancelJoinRequest(string? clubId, string? fromUserId) =>
        Membership.EndRequest(visit.Player, Membership.Find(clubId), IdOf(fromUserId));
    [Asked] public string ClubsSendInvite(string? toUserId) => Membership.Invite(visit.Player, visit.World.Players.Find(toUserId));
    [Asked] public string ClubsAcceptInvite(string? clubId) => Membership.AcceptInvitation(visit.Player, Membership.Find(clubId));
    [Asked]
    public string ClubsCancelInvite(string? clubId, string? toUserId)
    {
        var answer = Membership.EndInvitation(visit.Player, Membership.Find(clubId), IdOf(toUserId));
        // Whoever says no isn't asked again any sooner than whoever says nothing.
        if (answer == ClubAnswer.Success && IdOf(toUserId) == visit.Player.Id) visit.Player.NextClubInvitation = Membership.ExpiryTime;
        return answer;
    }

    [Asked] public string ClubsKickMember(string? toBeRemovedMemberId) => Membership.Remove(visit.Player, IdOf(toBeRemovedMemberId));
    [Asked] public string ClubsLeave() => Membership.Leave(visit.Player);

    long IdOf(string? userId) => visit.World.Players.Find(userId)?.Id ?? 0;

    [Asked]
    public object ClubsMissionClaimReward(string? missionId)
    {
        var done = visit.Player.ClubRewards.Find(done => done.Id == missionId);
        if (done != null) visit.Player.ClubRewards.Remove(done);
        return new
        {
            Status = done == null ? ClubAnswer.Error : ClubAnswer.Success,
            GoodsUpdates = visit.World.Inventory.Grant(visit.Player, done?.Rewards ?? [])
        };
    }

    [Asked]
    public string ClubsLeaderboardAckSeasonResultSeen()
    {
        visit.Player.ClubSeason = null;
        return ClubAnswer.Success;
    }
}

/// <summary>What became of a call about a club.</summary>
sealed record ClubVerdict(string Status, string? ClubId = "", params ClubFault[] CheckForBlockedWordsResults)
{
    public object ClubInfo => new { ClubId };
}

/// <summary>What is wrong with a club's name or description.</summary>
/// <param name="BlockedWords">As the player wrote them, so that the client can mark them.</param>
sealed record ClubFault(string Status, string[] BlockedWords);
