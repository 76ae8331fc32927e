namespace GinRummy.Server;

partial class Me
{
    public object BuddyInvitations => new
    {
        ReceivedInvitations = from invitation in visit.Player.Invitations
                              let user = Show(invitation.From)
                              where user != null
                              select new { invitation.ValidUntil, User = user },
        SentInvitations = from id in visit.Player.Invited
                          let user = Show(id)
                          where user != null
                          select new { ValidUntil = -1, User = user },
    };

    /// <summary>A page of the friends. One that isn't full is the last one for the client, so those who are gone don't count.</summary>
    [Asked]
    public IEnumerable<PublicProfile> Buddies(int offset, int limit) =>
        ShowAll(visit.Player.Friends).Skip(offset).Take(Math.Min(limit, MostOnAPage));

    /// <summary>If the configuration leaves it to the client, it asks for 99 at a time.</summary>
    int MostOnAPage => (int)visit.World.Configuration["social_config"]!["friendRequestBatchSize"]! is not 0 and var most ? most : 99;

    /// <summary>The first page. From now on the player is told when friends come and go.</summary>
    [Asked]
    public IEnumerable<PublicProfile> FilteredBuddies(bool online, bool busy, bool offline)
    {
        visit.World.Friends.Watch(visit.Player, known: MostOnAPage);
        return Buddies(0, MostOnAPage).Where(friend => friend.OnlineStatus switch
        {
            OnlineStatus.Online => online,
            OnlineStatus.Playing => busy,
            _ => offline,
        });
    }

    public IEnumerable<PublicProfile> OpponentHistory => ShowAll(visit.Player.LastOpponents);

    IEnumerable<PublicProfile> ShowAll(IEnumerable<long> players) => players.Select(Show).OfType<PublicProfile>();

    PublicProfile? Show(long id) => visit.World.Players.Find(id) is { IsGone: false } player ? new(visit, player) : null;
}

partial class PublicProfile
{
    /// <summary>How the player is related to the one who asks.</summary>
    public string BuddyStatus =>
        visit.Player.Friends.Contains(player.Id) ? "FRIEND"
        : visit.Player.Invited.Contains(player.Id) ? "INVITATION_SENT"
        : visit.Player.Invitations.Exists(invitation => invitation.From == player.Id) ? "INVITATION_RECEIVED"
        : "NO_RELATION";

    public string OnlineStatus => visit.World.Friends.StatusOf(player);

    /// <summary>Whether the one who asks allows this player to challenge them.</summary>
    public string ChallengeAuthorizationStatus => visit.Player.BlockedChallengers.Contains(player.Id) ? "BLOCKED" : "ALLOWED";
}

partial class Mutation
{
    [Asked] public RelationAnswer SendBuddyInvitation(string? userId) => Change(visit.World.Relations.Invite, userId);
    [Asked] public RelationAnswer AcceptBuddyInvitation(string? userId) => Change(visit.World.Relations.Accept, userId);
    [Asked] public RelationAnswer RejectBuddyInvitation(string? userId) => Change(visit.World.Relations.Reject, userId);
    [Asked] public RelationAnswer RevokeBuddyInvitation(string? userId) => Change(visit.World.Relations.Revoke, userId);
    [Asked] public RelationAnswer RemoveBuddy(string? userId) => Change(visit.World.Relations.Remove, userId);

    RelationAnswer Change(Func<Player, Player?, string> change, string? userId) =>
        new(change(visit.Player, visit.World.Players.Find(userId)), userId);

    /// <returns>Whether the friend can no longer challenge the player.</returns>
    [Asked]
    public bool BlockChallengesRequestFromUser(string? userId)
    {
        if (visit.World.Players.Find(userId) is not { } friend) return false;
        visit.Player.BlockedChallengers.Add(friend.Id);
        return true;
    }

    [Asked]
    public bool UnblockChallengesRequestFromUser(string? userId)
    {
        if (visit.World.Players.Find(userId) is not { } friend) return false;
        visit.Player.BlockedChallengers.Remove(friend.Id);
        return true;
    }

    [Asked]
    public bool DisableRealtimeStatusUpdates()
    {
        visit.World.Friends.StopWatching(visit.Player);
        return true;
    }
}
