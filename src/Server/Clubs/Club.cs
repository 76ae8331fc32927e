using System.Globalization;
using System.Text.Json.Serialization;

namespace GinRummy.Server;

/// <summary>Players who play for each other.</summary>
sealed class Club
{
    public required int Number { get; init; }

    [JsonIgnore] public string Id => Number.ToString(CultureInfo.InvariantCulture);

    /// <summary>What the founder has written.</summary>
    public required ClubCard Card { get; set; }

    public long Founder { get; set; }

    /// <summary>The member who has been in the club longest comes first.</summary>
    public List<ClubMember> Members { get; set; } = [];

    public List<ClubInvitation> Invitations { get; set; } = [];
    public List<ClubRequest> Requests { get; set; } = [];
    public long SeasonsWon { get; set; }

    /// <summary>What members who have left since had added to the current mission. The club keeps it.</summary>
    public int ProgressOfOthers { get; set; }

    [JsonIgnore] public bool IsPublic => Card.Type == ClubCard.Public;
    [JsonIgnore] public int MissionProgress => ProgressOfOthers + Members.Sum(member => member.Progress);

    public ClubMember? Find(long player) => Members.Find(member => member.Player == player);

    /// <summary>The members whose scores count.</summary>
    public HashSet<long> Best(int counting) =>
        [.. Members.OrderByDescending(member => member.Score).Take(counting).Select(member => member.Player)];

    public long Score(int counting) => Members.Select(member => member.Score).OrderDescending().Take(counting).Sum();
}

sealed record ClubCard(string Name, string Description, string Language, string Type, Emblem Emblem)
{
    /// <summary>Everybody may join a public club. To join a private one, players ask its founder.</summary>
    public const string Public = "PUBLIC", Private = "PRIVATE";

    public static ClubCard From(string? name, string? description, string? color, string? shape, string? symbol, string? language,
        string? type) =>
        new(name?.Trim() ?? "", description?.Trim() ?? "", language ?? "", type ?? "", new(color ?? "", shape ?? "", symbol ?? ""));
}

/// <summary>Names of a colour, a background and an icon; see clubs_client_config.</summary>
sealed record Emblem(string Color, string Shape, string Symbol);

sealed class ClubMember
{
    public required long Player { get; init; }

    /// <summary>The member's trophies of this season.</summary>
    public long Score { get; set; }

    /// <summary>What the member has added to the current mission.</summary>
    public int Progress { get; set; }

    /// <summary>In how many missions a person has done their part.</summary>
    public int Missions { get; set; }

    /// <summary>
    /// When the member joined. 0: their seat is theirs however long they are away. They have led the club, or joined it before some clubs
    /// made room for others.
    /// </summary>
    public long Since { get; set; }
}

/// <param name="Answer">When a computer player answers. People answer when they like.</param>
sealed record ClubInvitation(long Player, long By, long Expires, long Answer);

/// <inheritdoc cref="ClubInvitation"/>
sealed record ClubRequest(long Player, long Expires, long Answer);

/// <summary>A mission that has ended, and what it brings a player.</summary>
sealed record ClubReward(string Id, string Name, int ClubProgress, int Tier, int MemberProgress, long TopPlayer, int TopProgress,
    Goods[] Rewards);

/// <summary>How a club finished a season.</summary>
sealed record ClubPlace(string ClubId, string ClubName, Emblem Emblem, long Score, long Rank, long LeaderboardSeasonWonCounter);

/// <summary>How a season ended, kept until the player has seen it.</summary>
sealed record ClubSeasonResult(ClubPlace Own, ClubPlace[] Winners);

partial class Player
{
    /// <summary>The player's club; null if they are in none.</summary>
    public string? Club { get; set; }

    /// <summary>The club that the player wants to found. It exists once they use a ticket for it.</summary>
    public ClubCard? PlannedClub { get; set; }

    /// <summary>Rewards of club missions that the player has yet to collect, the oldest first.</summary>
    public List<ClubReward> ClubRewards { get; set; } = [];

    public ClubSeasonResult? ClubSeason { get; set; }

    /// <summary>When the computer players next invite this player to one of their clubs. 0: not decided.</summary>
    public long NextClubInvitation { get; set; }
}

/// <summary>What all clubs share.</summary>
sealed class ClubHouse
{
    public int Next { get; set; } = 1;

    /// <summary>The time up to which the computer players have played for their clubs. 0: there are no clubs yet.</summary>
    public long Until { get; set; }

    /// <summary>The winner of the last season.</summary>
    public ClubPlace? Winner { get; set; }
}

/// <summary>The names reserved for planned clubs, by player.</summary>
sealed class PlannedNames
{
    public Dictionary<long, PlannedName> All { get; set; } = [];
}

/// <param name="Until">In Unix seconds.</param>
sealed record PlannedName(string Name, long Until);
