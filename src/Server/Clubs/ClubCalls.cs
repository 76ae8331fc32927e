using System.Text.RegularExpressions;

namespace GinRummy.Server;

partial class Mutation
{
    Membership Membership => visit.World.Membership;

    /// <summary>The club exists once a ticket is used for it.</summary>
    [Asked]
    public ClubVerdict ClubsPrepareCreate(
        string? clubName, string? description, string? emblemColor, string? emblemShape, string? emblemSymbol, string? language, string? type)
    {
        var card = ClubCard.From(clubName, description, emblemColor, emblemShape, emblemSymbol, language, type);
        return visit.World.Judge(visit.Player, card, null, () => visit.World.Plan(visit.Player, card));
    }

    [Asked]
    public ClubVerdict ClubsEdit(
        string? clubId, string? clubName, string? description, string? emblemColor, string? emblemShape, string? emblemSymbol, string? language, string? type)
    {
        if (Membership.Find(clubId) is not { } club || club.Founder != visit.Player.Id) return new(ClubAnswer.Error);
        var card = ClubCard.From(clubName, description, emblemColor, emblemShape, emblemSymbol, language, type);
        return visit.World.Judge(visit.Player, card, club, () =>
        {
            club.Card = card;
            Membership.Refresh(club);
        });
    }

    [Asked] public ClubVerdict ClubsJoinPublicClub(string? clubId) => new(Membership.Join(visit.Player, Membership.Find(clubId)), clubId);
    [Asked] public string ClubsSendJoinRequest(string? clubId) => Membership.Ask(visit.Player, Membership.Find(clubId));
    [Asked] public string ClubsAcceptJoinRequest(string? clubId, string? fromUserId) => Membership.LetIn(visit.Player, Membership.Find(clubId), IdOf(fromUserId));
    [Asked] public string ClubsCancelJoinRequest(string? clubId, string? fromUserId) => Membership.EndRequest(visit.Player, Membership.Find(clubId), IdOf(fromUserId));
    [Asked] public string ClubsSendInvite(string? toUserId) => Membership.Invite(visit.Player, visit.World.Players.Find(toUserId));
    [Asked] public string ClubsAcceptInvite(string? clubId) => Membership.AcceptInvitation(visit.Player, Membership.Find(clubId));
    [Asked] public string ClubsCancelInvite(string? clubId, string? toUserId) => Membership.EndInvitation(visit.Player, Membership.Find(clubId), IdOf(toUserId));
    [Asked] public string ClubsKickMember(string? toBeRemovedMemberId) => Membership.Remove(visit.Player, IdOf(toBeRemovedMemberId));
    [Asked] public string ClubsLeave() => Membership.Leave(visit.Player);

    long IdOf(string? userId) => visit.World.Players.Find(userId)?.Id ?? 0;

    [Asked]
    public object ClubsMissionClaimReward(string? missionId)
    {
        var done = visit.Player.ClubRewards.Find(done => done.Id == missionId);
        if (done != null) visit.Player.ClubRewards.Remove(done);
        return new { Status = done == null ? ClubAnswer.Error : ClubAnswer.Success, GoodsUpdates = visit.World.Grant(visit.Player, done?.Rewards ?? []) };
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
/// <param name="BlockedWords">As the player has written them, so that they can be marked.</param>
sealed record ClubFault(string Status, string[] BlockedWords);

partial class World
{
    /// <summary>So long a name waits for its club.</summary>
    const int PlanSeconds = 15 * 60;

    public void Plan(Player player, ClubCard card) => (player.PlannedClub, player.PlannedUntil) = (card, Now + PlanSeconds);

    /// <summary>Looks at what a player has written about a club, and accepts it if there is nothing wrong with it.</summary>
    /// <param name="club">The one that it is about; none for a new one.</param>
    public ClubVerdict Judge(Player player, ClubCard card, Club? club, Action accept)
    {
        var settings = Settings.Clubs;
        var isSound = card.Name.Length >= settings.NameLength[0] && card.Name.Length <= settings.NameLength[1] && card.Description.Length <= settings.MaxDescription
            && settings.Languages.Contains(card.Language) && card.Type is ClubCard.Public or ClubCard.Private && Membership.IsOpenTo(player)
            && Knows("colors", card.Emblem.Color) && Knows("backgrounds", card.Emblem.Shape) && Knows("icons", card.Emblem.Symbol);
        if (!isSound) return new(ClubAnswer.Error);
        ClubFault[] faults =
        [
            new("NAME_CONTAINS_BAD_WORD", FindBlocked(card.Name)),
            new("DESCRIPTION_CONTAINS_BAD_WORD", FindBlocked(card.Description)),
            new("NAME_NOT_UNIQUE", IsClubNameTaken(card.Name, player, club) ? [card.Name] : []),
        ];
        faults = Array.FindAll(faults, fault => fault.BlockedWords.Length > 0);
        if (faults.Length > 0) return new(ClubAnswer.BlockedWord, "", faults);
        accept();
        return new(ClubAnswer.Success, club?.Id ?? "");

        bool Knows(string kind, string name) => Configuration["clubs_client_config"]?["logo"]?[kind]?.AsArray().Any(entry => (string?)entry?["name"] == name) == true;
    }

    string[] FindBlocked(string text) =>
        [.. Settings.Clubs.Blocked.SelectMany(word => Regex.Matches(text, $@"\b{Regex.Escape(word)}\b", RegexOptions.IgnoreCase)).Select(match => match.Value).Distinct()];

    /// <summary>Names are kept for a while for those who plan a club.</summary>
    /// <param name="by">Whose plan doesn't count.</param>
    /// <param name="except">The club that has the name already.</param>
    public bool IsClubNameTaken(string name, Player by, Club? except = null)
    {
        return Records.All<Club>().Any(club => club != except && IsSame(club.Card))
            || Players.All.Any(player => player != by && player.PlannedUntil > Now && player.PlannedClub is { } card && IsSame(card));

        bool IsSame(ClubCard card) => card.Name.Equals(name, StringComparison.OrdinalIgnoreCase);
    }
}
