using System.Globalization;

namespace GinRummy.Server;

/// <summary>What a player is shown of the clubs.</summary>
sealed class ClubPages(Visit visit)
{
    const int MostSuggested = 12, MostFound = 30, MostRanked = 100;

    readonly World world = visit.World;
    readonly Player player = visit.Player;
    readonly ClubSettings settings = visit.World.Settings.Clubs;

    public object Overview(object fee)
    {
        var clubs = world.Records.All<Club>().ToArray();
        var asked = world.Membership.AskedBy(player);
        return new
        {
            DefaultLanguage = settings.Languages[0],
            AvailableLanguages = settings.Languages,
            Fees = new { ClubCreationTicketPurchasable = fee },
            InvitationsToJoinReceived = from club in clubs
                                        from invitation in club.Invitations
                                        where invitation.Player == player.Id
                                        select Show(club, invitation.By, invitation.Expires),
            Membership = world.Membership.ClubOf(player) is { } own ? ShowOwn(own) : null,
            RequestToJoinSent = asked == null
                ? null : Show(asked, player.Id, asked.Requests.Find(request => request.Player == player.Id)!.Expires),
            // Clubs that have invited the player come first, then those that they can join at once. Of these, clubs that speak the game's
            // language come first, and the best are on top. Clubs that have promised all their seats come last.
            ClubInfoList = clubs.Where(club => club.Id != player.Club && world.Membership.HasSeat(club))
                .OrderByDescending(club => club.Invitations.Exists(invitation => invitation.Player == player.Id))
                .ThenByDescending(club => world.Membership.HasSeat(club, except: player))
                .ThenByDescending(club => club.IsPublic).ThenByDescending(club => club.Card.Language == settings.Languages[0])
                .ThenByDescending(club => club.Score(settings.Counting)).Take(MostSuggested).Select(Show),
        };
    }

    public object? Find(string? id) =>
        world.Membership.Find(id) is not { } club ? null : new { ClubInfo = Show(club), Members = ShowMembers(club, withMission: false) };

    /// <summary>Accents don't matter, since not every keyboard has them: "trefle" finds "Trèfle".</summary>
    public IEnumerable<object> Search(string? words) => string.IsNullOrWhiteSpace(words) ? [] : world.Records.All<Club>()
        .Where(club => CultureInfo.InvariantCulture.CompareInfo.IndexOf(
            Names.WithOneI(club.Card.Name), Names.WithOneI(words.Trim()), CompareOptions.IgnoreCase | CompareOptions.IgnoreNonSpace) >= 0)
        .OrderBy(club => club.Card.Name, StringComparer.OrdinalIgnoreCase).Take(MostFound).Select(Show);

    public object Show(Club club) => new
    {
        ClubId = club.Id,
        club.Card.Name,
        club.Card.Description,
        club.Card.Language,
        club.Card.Type,
        club.Card.Emblem,
        MaxMembers = world.Membership.SeatsOf(club),
        CurrentMemberAmount = club.Members.Count,
        CurrentLeaderboardSeasonScore = club.Score(settings.Counting),
        LeaderboardSeasonWonCounter = club.SeasonsWon,
    };

    object ShowOwn(Club club)
    {
        var (own, task) = (club.Find(player.Id)!, world.Clubs.Task);
        var best = club.Members.MaxBy(member => member.Progress)!;
        return new
        {
            ClubInfo = Show(club),
            MemberInfo = Show(club, own, club.Best(settings.Counting), withMission: true),
            Members = ShowMembers(club, withMission: true),
            InvitationsToJoinSent = club.Invitations.Select(
                invitation => Show(club, invitation.Player, invitation.Expires, Membership.MayEnd(player.Id, club, invitation))),
            RequestsToJoinReceived = club.Requests.Select(
                request => Show(club, request.Player, request.Expires, club.Founder == player.Id)),
            Missions = new
            {
                Current = new
                {
                    Id = $"{settings.MissionTime.At(world.Now)}",
                    task.Name,
                    ClubProgress = club.MissionProgress,
                    CurrentTier = task.Tiers.Count(tier => tier.Goal <= club.MissionProgress),
                    EndTsInSec = settings.MissionTime.EndAfter(world.Now),
                    MemberProgress = own.Progress,
                    QualifyAtProgress = task.Qualify,
                    Rewards = Array.Empty<Goods>(),
                    Tiers = task.Tiers.Select((tier, index) => new { tier.Goal, Tier = index + 1, Rewards = Goods.Of(tier.Rewards) }),
                    TopContributor = new { Contribution = best.Progress, UserId = $"{best.Player}" },
                },
                // If several missions have rewards for the player, their client is shown one at a time.
                Previous = player.ClubRewards is [var done, ..] ? ShowDone(done) : null,
            },
        };
    }

    static object ShowDone(ClubReward done) => new
    {
        done.Id,
        done.Name,
        done.ClubProgress,
        CurrentTier = done.Tier,
        EndTsInSec = 0,
        done.MemberProgress,
        QualifyAtProgress = 0,
        done.Rewards,
        Tiers = new[] { new { Goal = done.ClubProgress, done.Tier, done.Rewards } },
        TopContributor = new { Contribution = done.TopProgress, UserId = $"{done.TopPlayer}" },
    };

    IEnumerable<object> ShowMembers(Club club, bool withMission)
    {
        var counting = club.Best(settings.Counting);
        return club.Members.OrderByDescending(member => member.Player == club.Founder).ThenByDescending(member => member.Score)
            .Select(member => Show(club, member, counting, withMission));
    }

    /// <param name="counting">The members whose scores count for the club.</param>
    /// <param name="withMission">What members have done for a mission concerns only their own club.</param>
    object Show(Club club, ClubMember member, HashSet<long> counting, bool withMission)
    {
        var type = member.Player == club.Founder ? "FOUNDER" : "MEMBER";
        var (counts, user) = (counting.Contains(member.Player), Show(member.Player));
        if (!withMission) return new { MemberType = type, LeaderboardScore = member.Score, LeaderboardScoreConsidered = counts, User = user };
        return new
        {
            MemberType = type,
            LeaderboardScore = member.Score,
            LeaderboardScoreConsidered = counts,
            User = user,
            Mission = new { member.Progress, QualifiedForReward = member.Progress >= world.Clubs.Task.Qualify },
        };
    }

    /// <summary>An invitation, or a request.</summary>
    object Show(Club club, long player, long expires, bool allowedToCancel = true) =>
        new { AllowedToCancel = allowedToCancel, ClubId = club.Id, ClubName = club.Card.Name, ExpireTs = expires, User = Show(player) };

    PublicProfile Show(long player) => new(visit, world.Players.Find(player)!);

    public object Ranking => new
    {
        EndTs = settings.Season.EndAfter(world.Now),
        CurrentClubRanking = world.Clubs.Rank().Take(MostRanked)
            .Select(place => new { place.Rank, ClubInfo = Show(world.Membership.Find(place.ClubId)!) }),
        PreviousSeasonWinnerClub = world.Records.The<ClubHouse>().Winner is { } winner ? Show(winner) : null,
    };

    public object? LastSeason => player.ClubSeason is not { } result ? null : new
    {
        MaxSupportedRanking = MostRanked,
        // A club on the podium isn't shown again below it.
        UsersClubRanking = result.Winners.Any(winner => winner.ClubId == result.Own.ClubId) ? null : Show(result.Own),
        Winners = result.Winners.Select(Show),
    };

    object Show(ClubPlace place) => new
    {
        ClubExists = world.Membership.Find(place.ClubId) != null,
        place.ClubId,
        place.ClubName,
        place.Emblem,
        place.Score,
        place.Rank,
        place.LeaderboardSeasonWonCounter,
        RankExceedsMaxSupportedRank = place.Rank > MostRanked,
    };
}

partial class Me
{
    public object Clubs =>
        new ClubPages(visit).Overview(Purchasable(Settings.Shop.Products.First(product => product.Id == Settings.Clubs.Fee)));

    [Asked] public object? Club(string? clubId) => new ClubPages(visit).Find(clubId);
    [Asked] public IEnumerable<object> ClubSearch(string? searchTerm) => new ClubPages(visit).Search(searchTerm);

    public object ClubsLeaderboard => new ClubPages(visit).Ranking;

    /// <summary>How the last season ended. Null once the player has seen it.</summary>
    public object? ClubsLeaderboardPreviousSeasonResult => new ClubPages(visit).LastSeason;
}

partial class PublicProfile
{
    public object Clubs => new
    {
        Status = visit.World.Membership.IsOpenTo(player) ? "AVAILABLE" : "XP_LOCKED",
        Membership = visit.World.Membership.ClubOf(player) is { } club ? new { ClubInfo = new ClubPages(visit).Show(club) } : null,
    };
}
