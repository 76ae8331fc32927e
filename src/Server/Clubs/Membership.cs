namespace GinRummy.Server;

/// <summary>The words that tell the client what became of a call.</summary>
static class ClubAnswer
{
    public const string
        Success = "SUCCESS", Error = "ERROR", BlockedWord = "ERROR_BLOCKED_WORD_IDENTIFIED",
        NotInClub = "ERROR_USER_IS_NOT_IN_CLUB", InClub = "ERROR_USER_ALREADY_IN_CLUB", NoClub = "ERROR_CLUB_NOT_EXIST",
        Full = "ERROR_CLUB_FULL", NoSeat = "ERROR_NO_MORE_SLOTS_AVAILABLE", Promised = "ERROR_CLUB_FULL_REQUESTS_PENDING",
        NotPublic = "ERROR_CLUB_NOT_PUBLIC", NotPrivate = "ERROR_CLUB_NOT_PRIVATE", MayNotInvite = "ERROR_USER_NOT_ALLOWED_SEND_INVITE";
}

partial class World
{
    public Membership Membership => field ??= new(this);
}

/// <summary>Lets players join and leave clubs, and tells everybody concerned.</summary>
sealed class Membership(World world)
{
    readonly ClubNews news = new(world);

    /// <summary>
    /// The club that the player is in, if the club knows it too: when a record is damaged, an older copy takes its place.
    /// </summary>
    public Club? ClubOf(Player player) => Find(player.Club) is { } club && club.Find(player.Id) != null ? club : null;

    public Club? Find(string? id) => world.Records.Find<Club>(id);

    /// <summary>Founds a club. Its founder leaves the club that they were in.</summary>
    public Club Found(Player founder, ClubCard card)
    {
        var house = world.Records.The<ClubHouse>();
        while (Find($"{house.Next}") != null) house.Next++;
        var club = new Club { Number = house.Next++, Card = card, Founder = founder.Id };
        world.Records.Add(club.Id, club);
        Enter(founder, club);
        return club;
    }

    /// <returns>A <see cref="ClubAnswer"/>: success, or why not. The same goes for all methods below that return text.</returns>
    public string Join(Player player, Club? club)
    {
        if (club == null) return ClubAnswer.NoClub;
        if (ClubOf(player) == club) return ClubAnswer.InClub;
        if (!club.IsPublic) return ClubAnswer.NotPublic;
        if (!IsOpenTo(player)) return ClubAnswer.Error;
        if (!HasSeat(club)) return ClubAnswer.Full;
        if (!HasSeat(club, except: player)) return ClubAnswer.Promised;
        Enter(player, club);
        return ClubAnswer.Success;
    }

    /// <summary>A player can ask to join one club at a time. Only the latest request counts.</summary>
    public string Ask(Player player, Club? club)
    {
        if (club == null) return ClubAnswer.NoClub;
        if (ClubOf(player) == club) return ClubAnswer.InClub;
        if (club.IsPublic) return ClubAnswer.NotPrivate;
        if (!IsOpenTo(player)) return ClubAnswer.Error;
        if (!HasSeat(club)) return ClubAnswer.NoSeat;
        if (!HasSeat(club, except: player)) return ClubAnswer.Promised;
        Withdraw(player);
        club.Requests.Add(new(player.Id, ExpiryTime, AnswerTime(player, world.Players.Find(club.Founder)!)));
        news.Tell(club.Founder, ClubNews.Asked, $"{player.Id}");
        Refresh(club);
        return ClubAnswer.Success;
    }

    public Club? AskedBy(Player player) =>
        world.Records.All<Club>().FirstOrDefault(club => club.Requests.Exists(request => request.Player == player.Id));

    /// <param name="by">The founder, or the player who asked.</param>
    public string EndRequest(Player by, Club? club, long player)
    {
        if (club == null || by.Id != player && by.Id != club.Founder || club.Requests.RemoveAll(request => request.Player == player) == 0)
            return ClubAnswer.Error;
        news.Forget(club.Founder, ClubNews.Asked, $"{player}");
        if (by.Id != player) news.Tell(player, ClubNews.Refused, club.Id, club.Card.Name);
        Refresh(club);
        return ClubAnswer.Success;
    }

    public void Withdraw(Player player)
    {
        if (AskedBy(player) is { } other) EndRequest(player, other, player.Id);
    }

    public string LetIn(Player founder, Club? club, long player)
    {
        if (club == null || club.Founder != founder.Id) return ClubAnswer.Error;
        // They may just have accepted an invitation.
        if (!club.Requests.Exists(request => request.Player == player))
            return club.Find(player) != null ? ClubAnswer.Success : ClubAnswer.Error;
        var person = world.Players.Find(player)!;
        if (!HasSeat(club, except: person)) return ClubAnswer.Full;
        Enter(person, club);
        news.Tell(player, ClubNews.Accepted, club: club.Card.Name);
        return ClubAnswer.Success;
    }

    public string Invite(Player by, Player? player)
    {
        if (ClubOf(by) is not { } club) return ClubAnswer.NotInClub;
        if (player == null || !IsOpenTo(player)) return ClubAnswer.Error;
        if (ClubOf(player) == club) return ClubAnswer.InClub;
        if (club.Founder != by.Id && (!club.IsPublic || HasInvitedEnough(by, club))) return ClubAnswer.MayNotInvite;
        if (!HasSeat(club, except: player)) return ClubAnswer.Full;
        // They have already asked to join: let them in.
        if (club.Founder == by.Id && club.Requests.Exists(request => request.Player == player.Id)) return LetIn(by, club, player.Id);
        // An invitation stays that of the member who sent it, and who may cancel it.
        if (!club.Invitations.Exists(invitation => invitation.Player == player.Id))
            club.Invitations.Add(new(player.Id, by.Id, ExpiryTime, AnswerTime(by, player)));
        news.Tell(player.Id, ClubNews.Invited, $"club:{club.Id}", club.Card.Name);
        Refresh(club);
        return ClubAnswer.Success;
    }

    /// <summary>Each invitation keeps a seat for a week, so a single member can't promise them all.</summary>
    static bool HasInvitedEnough(Player member, Club club)
    {
        const int Most = 2;
        return club.Invitations.Count(invitation => invitation.By == member.Id) >= Most;
    }

    public bool IsInvited(Player player) =>
        world.Records.All<Club>().Any(club => club.Invitations.Exists(invitation => invitation.Player == player.Id));

    /// <summary>Players leave the club that they are in only if they get into this one.</summary>
    public string AcceptInvitation(Player player, Club? club)
    {
        if (club == null) return ClubAnswer.NoClub;
        if (ClubOf(player) == club) return ClubAnswer.InClub;
        if (!club.Invitations.Exists(invitation => invitation.Player == player.Id)) return ClubAnswer.Error;
        if (!HasSeat(club)) return ClubAnswer.Full;
        Enter(player, club);
        return ClubAnswer.Success;
    }

    /// <param name="by">The member who sent the invitation, the founder, or the invited player.</param>
    public string EndInvitation(Player by, Club? club, long player)
    {
        if (club?.Invitations.Find(invitation => invitation.Player == player) is not { } invitation
            || !MayEnd(by.Id, club, invitation) && by.Id != player) return ClubAnswer.Error;
        Withdraw(invitation, club);
        Refresh(club);
        return ClubAnswer.Success;
    }

    public static bool MayEnd(long by, Club club, ClubInvitation invitation) => by == invitation.By || by == club.Founder;

    public string Remove(Player founder, long player)
    {
        if (ClubOf(founder) is not { } club || club.Founder != founder.Id || player == founder.Id || club.Find(player) == null)
            return ClubAnswer.Error;
        TakeOut(player, club);
        news.Tell(player, ClubNews.Removed, club.Id, club.Card.Name);
        return ClubAnswer.Success;
    }

    public string Leave(Player player)
    {
        if (ClubOf(player) is not { } club) return ClubAnswer.NotInClub;
        TakeOut(player.Id, club);
        return ClubAnswer.Success;
    }

    /// <summary>
    /// Takes a member out of the club's list, even if the player's own record says something else. A club without members ends.
    /// </summary>
    void TakeOut(long player, Club club)
    {
        if (world.Players.Find(player) is { } person && person.Club == club.Id) person.Club = null;
        club.ProgressOfOthers += club.Find(player)?.Progress ?? 0;
        club.Members.RemoveAll(member => member.Player == player);
        foreach (var invitation in club.Invitations.FindAll(invitation => invitation.By == player)) Withdraw(invitation, club);
        if (club.Members.Count == 0) Close(club);
        else if (club.Founder == player) HandOver(club, (HeirOf(club) ?? club.Members[0]).Player);
        news.Leave(player);
        Refresh(club);
        Refresh(player);
    }

    void Withdraw(ClubInvitation invitation, Club club)
    {
        club.Invitations.Remove(invitation);
        news.Forget(invitation.Player, ClubNews.Invited, $"club:{club.Id}");
    }

    /// <summary>The member who has been in the club longest, apart from its founder. Computer players come after people.</summary>
    ClubMember? HeirOf(Club club) => club.Members.Where(member => member.Player != club.Founder && !IsAway(member.Player))
        .OrderBy(member => world.Players.Find(member.Player) is not { Computer: null }).FirstOrDefault();

    /// <summary>Whether a person hasn't played for so long that a club needs another founder.</summary>
    public bool IsAway(long player) => world.Players.Find(player) is { Computer: null } person
        && Math.Max(person.LastMatch, ClubOf(person)?.Find(player)?.Since ?? 0) < world.Now - world.Settings.Clubs.Pace.Absence * World.Day;

    /// <summary>Somebody else becomes the founder, if there is anybody. The old one stays in the club.</summary>
    public void ReplaceFounder(Club club)
    {
        if (HeirOf(club) is not { } heir) return;
        var before = club.Founder;
        HandOver(club, heir.Player);
        if (club.Find(before) is { } member) member.Since = 0;
        news.Tell(before, ClubNews.Replaced, club: club.Card.Name);
    }

    /// <summary>Makes a member the founder.</summary>
    public void HandOver(Club club, long member)
    {
        news.Forget(club.Founder, [ClubNews.Asked, ClubNews.Leads]);
        club.Founder = member;
        news.Tell(member, ClubNews.Leads, club: club.Card.Name);
        foreach (var request in club.Requests) news.Tell(member, ClubNews.Asked, $"{request.Player}");
    }

    void Close(Club club)
    {
        foreach (var invitation in club.Invitations.ToArray()) Withdraw(invitation, club);
        foreach (var request in club.Requests) news.Tell(request.Player, ClubNews.Refused, club.Id, club.Card.Name);
        world.Records.Remove<Club>(club.Id);
    }

    /// <summary>Nobody can be in two clubs, or wait for one while they are in another.</summary>
    public void Enter(Player player, Club club)
    {
        Withdraw(player);
        Leave(player);
        if (club.Invitations.Find(invitation => invitation.Player == player.Id) is { } accepted) Withdraw(accepted, club);
        player.Club = club.Id;
        if (club.Find(player.Id) == null) club.Members.Add(new() { Player = player.Id, Since = world.Now });
        world.Clubs.CountTrophies();
        news.Enter(player.Id);
        Refresh(club);
    }

    /// <param name="except">A player who wants to join: seats promised to others then count as taken.</param>
    public bool HasSeat(Club club, Player? except = null) =>
        club.Members.Count + (except == null ? 0 : club.Invitations.Count(invitation => invitation.Player != except.Id))
            < SeatsOf(club);

    /// <summary>The computer players' own clubs are small, so that some are full. Under a person they may have grown.</summary>
    public int SeatsOf(Club club) => Math.Max(club.Members.Count, FoundedAs(club)?.Seats ?? world.Settings.Clubs.MaxMembers);

    /// <summary>What the settings say about one of the computer players' own clubs. Null: a person has founded it, or leads it now.</summary>
    public FoundedClub? FoundedAs(Club club) =>
        IsLedByComputer(club) ? Array.Find(world.Settings.Clubs.Founded, founded => founded.Name == club.Card.Name) : null;

    public bool IsLedByComputer(Club club) => world.Players.Find(club.Founder) is { Computer: not null };

    public IEnumerable<ClubMember> PeopleIn(Club club) =>
        club.Members.Where(member => world.Players.Find(member.Player) is { Computer: null });

    public bool IsOpenTo(Player player) => world.Settings.IsOpen("clubs", player);

    public long ExpiryTime => world.In(TimeSpan.FromDays(world.Settings.Clubs.InvitationDays));

    /// <summary>When a computer player will have made up their mind. They let only each other wait for long: members see it.</summary>
    long AnswerTime(Player one, Player other)
    {
        var pace = world.Settings.Clubs.Pace;
        var time = one.Computer != null && other.Computer != null ? pace.AnswerEachOther : pace.Answer;
        return world.In(TimeSpan.FromMinutes(world.Computers.Think(time)));
    }

    /// <summary>Tells the members' clients that something in the club has changed.</summary>
    public void Refresh(Club club)
    {
        foreach (var member in club.Members) Refresh(member.Player);
    }

    void Refresh(long player)
    {
        if (world.Players.Find(player) is { } person) world.Messages.RefreshInbox(person);
    }
}
