using System.Text.Json.Serialization;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/social.json.</summary>
    public required SocialSettings Social { get; init; }
}

sealed partial record SocialSettings(
    int InvitationDays, int MaxFriends, int MaxInvitations, int MaxReceived, int LastOpponents, int Stay, double[] Answer,
    double Accepts, double Invites, double Challenges) : IJsonOnDeserialized
{
    void IJsonOnDeserialized.OnDeserialized() => Settings.CheckLength("social.stay", Stay);
}

/// <summary>Somebody wants to be a player's friend.</summary>
/// <param name="Due">When a computer player answers. People answer when they like.</param>
sealed record Invitation(long From, long ValidUntil, long Due = 0);

partial class Player
{
    /// <summary>The oldest first, so that new ones don't move the others from page to page.</summary>
    public List<long> Friends { get; set; } = [];

    public List<Invitation> Invitations { get; set; } = [];

    /// <summary>Players who were invited by this one and haven't answered.</summary>
    public HashSet<long> Invited { get; set; } = [];

    /// <summary>Players whose invitations this one has declined, and until when. For so long, no computer player asks again.</summary>
    public Dictionary<long, long> Declined { get; set; } = [];

    /// <summary>Friends whose challenges the player doesn't want to receive.</summary>
    public HashSet<long> BlockedChallengers { get; set; } = [];

    /// <summary>The latest first.</summary>
    public List<long> LastOpponents { get; set; } = [];

    /// <summary>Whether this player may invite the other one to a match.</summary>
    public bool MayChallenge(Player friend) => Friends.Contains(friend.Id) && !friend.BlockedChallengers.Contains(Id);
}

/// <summary>The result of a call about friends.</summary>
sealed record RelationAnswer(string ResultCode, string? UserId);

partial class World
{
    public Relations Relations => field ??= new(this);
}

/// <summary>Begins and ends friendships, always in the records of both players.</summary>
sealed class Relations(World world)
{
    public const string NewFriend = "buddy:friendship:added";

    const string Success = "SUCCESS", NotFound = "INVITATION_NOT_FOUND", AlreadyFriends = "ALREADY_BUDDIES", Full = "ERROR";

    SocialSettings Settings => world.Settings.Social;

    TimeSpan Validity => TimeSpan.FromDays(Settings.InvitationDays);

    public string Invite(Player player, Player? other)
    {
        if (other is not { IsGone: false } || other.Id == player.Id) return "INVALID_BUDDY_ID";
        if (player.Friends.Contains(other.Id)) return AlreadyFriends;
        if (player.Invited.Contains(other.Id)) return "ALREADY_INVITATION_SENT";
        if (player.Invitations.Exists(invitation => invitation.From == other.Id))
        {
            // Both have asked, perhaps in the same moment. So each of them hears that the other has said yes.
            var answer = Accept(player, other);
            if (answer == Success) TellOfFriend(player, other);
            return answer;
        }
        if (player.Invited.Count >= Settings.MaxInvitations) return "BLOCKED_INVITATION_SENT";
        player.Declined.Remove(other.Id);
        // One that is over may still lie there, and would take the new one along.
        Forget(player, other);

        // A thousand guests must not keep a friend out.
        if (other.Invitations.Count >= Settings.MaxReceived) Forget(world.Players.Find(other.Invitations[0].From), other);
        player.Invited.Add(other.Id);
        var thought = TimeSpan.FromSeconds(other.Computer == null ? 0 : world.Computers.Think(Settings.Answer));
        other.Invitations.Add(new(player.Id, world.In(Validity), world.In(thought)));
        if (other.Computer != null) world.Timers.Set(thought, () => Answer(world.Players.Find(other.Id)!));
        Tell(other, "buddy_invitation_request", player);
        return Success;
    }

    public string Accept(Player player, Player? other)
    {
        if (other != null && player.Friends.Contains(other.Id)) return AlreadyFriends;
        if (HasAllFriends(player) || other != null && HasAllFriends(other)) return Full;
        if (!Forget(other, player)) return NotFound;
        player.Declined.Remove(other!.Id);
        player.Friends.Add(other.Id);
        other.Friends.Add(player.Id);
        TellOfFriend(other, player);
        return Success;
    }

    void TellOfFriend(Player player, Player friend)
    {
        Tell(player, "buddy_invitation_accepted", friend);
        world.Messages.Add(player, NewFriend, Guid.NewGuid().ToString("N"), new Attribute("userId", friend.UserId));
    }

    /// <summary>Computer players can have any number, so that they are there for everybody.</summary>
    bool HasAllFriends(Player player) => player.Computer == null && player.Friends.Count >= Settings.MaxFriends;

    /// <summary>The player who sent the invitation isn't told.</summary>
    public string Reject(Player player, Player? other)
    {
        if (!Forget(other, player)) return WhyNot(player, other);
        if (player.Computer == null) player.Declined[other!.Id] = world.In(Validity);
        return Success;
    }

    public string Revoke(Player player, Player? other)
    {
        if (!Forget(player, other)) return WhyNot(player, other);
        Tell(other!, "buddy_invitation_revoked", player);
        return Success;
    }

    /// <summary>Why there is no invitation to end. It may just have been accepted.</summary>
    static string WhyNot(Player player, Player? other) => other != null && player.Friends.Contains(other.Id) ? AlreadyFriends : NotFound;

    /// <summary>The other one may have ended the friendship first.</summary>
    public string Remove(Player player, Player? other)
    {
        if (other == null) return "INVALID_BUDDY_ID";
        Forget(player, other);
        Forget(other, player);
        return Success;

        static void Forget(Player one, Player friend)
        {
            one.Friends.Remove(friend.Id);
            one.BlockedChallengers.Remove(friend.Id);
            one.Inbox.RemoveAll(message => message.Type == NewFriend && message.Attributes[0].Value == friend.UserId);
        }
    }

    /// <summary>Ends all friendships and invitations of a player.</summary>
    public void End(Player player)
    {
        foreach (var other in player.Friends.Concat(player.Invited).Concat(player.Invitations.Select(invitation => invitation.From))
            .Select(world.Players.Find).OfType<Player>().ToArray())
        {
            Remove(player, other);
            Forget(player, other);
            Forget(other, player);
        }
    }

    void Tell(Player other, string news, Player player)
    {
        if (other.Computer != null) return;
        // Only the latest news of a player is kept: a player who invites and revokes again and again must not drive out other pushes.
        ForgetNews(other, player.UserId);
        world.Pushes.Send(other, news, new { player.UserId });
    }

    /// <summary>Takes back what a player hasn't heard yet about another one.</summary>
    public static void ForgetNews(Player player, string about) => player.Unseen.RemoveAll(push =>
        push.Key.StartsWith("buddy_invitation_", StringComparison.Ordinal) && (string?)push.Value?["userId"] == about);

    /// <summary>Removes an invitation for both players.</summary>
    static bool Forget(Player? inviting, Player? invited)
    {
        if (inviting == null || invited == null) return false;
        inviting.Invited.Remove(invited.Id);
        return invited.Invitations.RemoveAll(invitation => invitation.From == inviting.Id) > 0;
    }

    /// <summary>Removes invitations that are too old, for both players.</summary>
    public void ForgetOld(Player player)
    {
        foreach (var (other, until) in player.Declined)
            if (!world.IsAhead(until, Validity)) player.Declined.Remove(other);
        foreach (var invitation in player.Invitations.Where(IsOver)) world.Players.Find(invitation.From)?.Invited.Remove(player.Id);
        player.Invitations.RemoveAll(IsOver);
        player.Invited.RemoveWhere(other =>
            world.Players.Find(other)?.Invitations.Exists(invitation => invitation.From == player.Id && !IsOver(invitation)) != true);

        bool IsOver(Invitation invitation) => invitation.ValidUntil <= world.Now;
    }

    /// <summary>Has a computer player answer the invitations that are due. While the computer player is offline, they wait.</summary>
    public void Answer(Player computer)
    {
        foreach (var invitation in computer.Invitations.FindAll(
            invitation => invitation.Due <= world.Now && world.Friends.StatusOf(computer) != OnlineStatus.Offline))
        {
            var other = world.Players.Find(invitation.From);
            if (world.Random.NextDouble() < Settings.Accepts) Accept(computer, other);
            else Reject(computer, other);
            computer.Invitations.Remove(invitation);
        }
    }
}
