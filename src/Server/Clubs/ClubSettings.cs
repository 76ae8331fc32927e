using System.Text.Json.Serialization;

namespace GinRummy.Server;

partial record Settings
{
    /// <summary>See assets/server/clubs.json.</summary>
    public required ClubSettings Clubs { get; init; }
}

/// <param name="Counting">How many of its best members make up a club's score.</param>
/// <param name="Ticket">The item that founds a club.</param>
/// <param name="Fee">The product with which players buy a ticket.</param>
/// <param name="NameLength">The fewest and the most letters.</param>
/// <param name="Blocked">Words that nobody may use in a club's name or description.</param>
/// <param name="Founded">The clubs of the computer players.</param>
sealed record ClubSettings(
    int MaxMembers, int Counting, int InvitationDays, string Ticket, string Fee, int[] NameLength, int MaxDescription, string[] Languages,
    string[] Blocked, ClubPeriod Season, ClubPeriod MissionTime, ClubTask[] Missions, ClubPace Pace, FoundedClub[] Founded)
{
    /// <summary>The mission that all clubs have at that time.</summary>
    public ClubTask TaskAt(long time) => Missions[(int)(MissionTime.At(time) % Missions.Length)];
}

/// <summary>Something that starts again every few days.</summary>
sealed record ClubPeriod(DateTimeOffset Begin, double Days) : IJsonOnDeserialized
{
    void IJsonOnDeserialized.OnDeserialized() => Settings.CheckLength("clubs.season.days or clubs.missionTime.days", Days);

    long Length => (long)(Days * World.Day);

    /// <summary>Which period it is at that time, counted from 0.</summary>
    public long At(long now) => Math.Max(0, now - Begin.ToUnixTimeSeconds()) / Length;

    public long EndOf(long index) => Begin.ToUnixTimeSeconds() + (index + 1) * Length;

    /// <summary>When the period that runs at that moment ends.</summary>
    public long EndAfter(long moment) => EndOf(At(moment));
}

/// <summary>What the members of a club do together.</summary>
/// <param name="Wins">Whether only won matches count.</param>
/// <param name="Qualify">How much a member must add to share in the reward.</param>
/// <param name="Variant">Only matches of this variant count; null for all.</param>
sealed record ClubTask(string Name, bool Wins, int Qualify, ClubTier[] Tiers, string? Variant = null)
{
    public bool Counts(string variant, bool isWon) => (isWon || !Wins) && (Variant == null || Variant == variant);

    /// <summary>The highest tier whose goal is reached; null if even the first isn't.</summary>
    public ClubTier? TierAt(int progress) => Tiers.LastOrDefault(tier => tier.Goal <= progress);
}

sealed record ClubTier(int Goal, Dictionary<string, long> Rewards);

/// <summary>How the computer players live in their clubs.</summary>
/// <param name="Matches">How many they play a day, from the laziest to the busiest.</param>
/// <param name="Answer">How many minutes they think about a request or an invitation, at least and at most.</param>
/// <param name="Accepts">How many percent of these they accept.</param>
/// <param name="Arrival">How many minutes pass before somebody finds a new club. The larger the club, the longer it takes.</param>
/// <param name="Invitation">How many minutes pass before a player without a club is invited to one.</param>
/// <param name="Stay">How many days they stay in a club, on average.</param>
/// <param name="FreeSeat">How many hours pass before somebody finds a club that a computer player leads: with people in it, and without.</param>
/// <param name="AnswerEachOther">How many minutes they think about a request or an invitation of one of them.</param>
/// <param name="Heir">In how many missions a person has done their part when they hand them the club.</param>
/// <param name="Absence">After how many days without a match people lose a club that they lead.</param>
sealed record ClubPace(
    int[] Matches, double[] Answer, int Accepts, int Arrival, int Invitation, int Stay, int[] FreeSeat, double[] AnswerEachOther, int Heir,
    int Absence);

/// <param name="Members">Names of computer players. The first one is the founder.</param>
/// <param name="Won">How many seasons it had won before the server ran for the first time.</param>
/// <param name="Seats">How many members it has room for.</param>
/// <param name="MakesRoom">Whether people who don't play during a whole mission lose their seat. The description has to say so.</param>
sealed record FoundedClub(
    string Name, string Description, string Language, string Type, Emblem Emblem, string[] Members, int Won = 0, int Seats = 7,
    bool MakesRoom = false);
