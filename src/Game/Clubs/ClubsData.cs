namespace GinRummy.Game;

/// <summary>The player's club, and the clubs that they could join.</summary>
sealed record ClubsMainDTO
{
    /// <summary>The languages that clubs can choose, and the one suggested for a new club.</summary>
    public List<string> availableLanguages = [];
    public string? defaultLanguage;

    public ClubsFeesDTO? fees;
    public List<ClubInvitationDTO> invitationsToJoinReceived = [];

    /// <summary>Null: the player is in no club.</summary>
    public ClubUserDTO? membership;

    public ClubInvitationDTO? requestToJoinSent;

    /// <summary>Clubs that are suggested to the player.</summary>
    public ClubInfoDTO[] clubInfoList = [];
}

sealed record ClubsFeesDTO { public PurchasableId? clubCreationTicketPurchasable; }

/// <summary>Either the club has invited the player, or the player has asked to join.</summary>
sealed record ClubInvitationDTO
{
    public bool allowedToCancel;
    public string clubId = "", clubName = "";
    public long expireTs;
    public UserDTO? user;
}

/// <summary>The player's own club.</summary>
sealed record ClubUserDTO
{
    public ClubInfoDTO? clubInfo;
    public ClubMemberInfoDTO? memberInfo;

    /// <summary>Null: the player is in no club, whatever the other fields say.</summary>
    public ClubMemberInfoDTO[]? members;

    public ClubInvitationDTO[] invitationsToJoinSent = [], requestsToJoinReceived = [];
    public ClubMissionsDTO? missions;

    /// <summary>The club without people whose accounts have been deleted.</summary>
    public ClubUserDTO WithoutDeleted() => this with
    {
        members = Array.FindAll(members!, member => member.user != null),
        invitationsToJoinSent = Array.FindAll(invitationsToJoinSent, invitation => invitation.user != null),
        requestsToJoinReceived = Array.FindAll(requestsToJoinReceived, request => request.user != null),
    };

    /// <summary>The club as outsiders see it once the player has left.</summary>
    public ClubInfoWithMembersDTO SeenFromOutside() => new()
    {
        clubInfo = clubInfo! with { currentMemberAmount = clubInfo.currentMemberAmount - 1 },
        members = Array.FindAll(members!, member => member.user?.userId != memberInfo?.user?.userId),
    };
}

sealed record ClubInfoDTO
{
    public string clubId = "", name = "";

    /// <summary>Whether everybody may join, or has to ask first; see <see cref="ClubType"/>.</summary>
    public string? type;

    public string? description, language;
    public ClubsEmblemDTO? emblem;
    public int currentMemberAmount, maxMembers;
    public long currentLeaderboardSeasonScore, leaderboardSeasonWonCounter;

    public bool IsPublic => type == ClubType.Public;
    public bool IsFull => currentMemberAmount >= maxMembers;
}

static class ClubType
{
    public const string Public = "PUBLIC", Private = "PRIVATE";
}

/// <summary>A club that the player has looked at.</summary>
sealed record ClubInfoWithMembersDTO
{
    public ClubInfoDTO? clubInfo;
    public ClubMemberInfoDTO[] members = [];
}

/// <summary>Names of a colour, a background and an icon of <see cref="ClubClientConfigLogoDTO"/>.</summary>
sealed record ClubsEmblemDTO(string? color = null, string? shape = null, string? symbol = null);

sealed record ClubMemberInfoDTO
{
    public const string Founder = "FOUNDER";

    /// <summary>"FOUNDER", "COFOUNDER" or "MEMBER".</summary>
    public string? memberType;

    public UserDTO? user;
    public long leaderboardScore;
    public bool leaderboardScoreConsidered;
    public ClubMemberInfoMissionDTO? mission;

    public bool IsFounder => memberType == Founder;
}

sealed record ClubMemberInfoMissionDTO(int progress = 0, bool qualifiedForReward = false);

sealed record UserDTO
{
    public string userId = "";
    public string? onlineStatus;
    public ProfileResponseData? profile;
    public PublicFace? publicInventory;
    public ClubUserLeaguesInfoDTO? leagues;

    public bool IsOnline => onlineStatus is BuddyOnlineStatus.Online or BuddyOnlineStatus.Busy;
    public ProfileUrls profileUrls => AvatarHelper.GetPublicProfile(publicInventory, profile?.avatarURL);
}

sealed record ClubUserLeaguesInfoDTO(string? divisionId = null);

sealed record ClubMissionsDTO { public ClubMissionDTO? current, previous; }

sealed partial record ClubMissionDTO
{
    public string id = "", name = "";
    public int clubProgress, memberProgress;

    /// <summary>The highest tier that the club has reached; 0: none.</summary>
    public int currentTier;

    /// <summary>How much a member must contribute to get the reward.</summary>
    public int qualifyAtProgress;

    public long endTsInSec;
    public Reward[] rewards = [];
    public ClubMissionTierConfigDTO[] tiers = [];
    public ClubMissionTopContributorDTO? topContributor;
}

sealed record ClubMissionTierConfigDTO
{
    public int goal, tier;
    public Reward[] rewards = [];

    /// <summary>The only reward, or a bundle.</summary>
    public string Prize => rewards is [var only] ? only.name : $"bundle_{rewards.Length}_items";

    /// <summary>A box or another thing, rather than the chips and gems that come with it.</summary>
    public Reward? Best =>
        rewards.LastOrDefault(reward => reward.name is not (CurrencyType.Chips or CurrencyType.Gems)) ?? rewards.LastOrDefault();
}

sealed record ClubMissionTopContributorDTO(int contribution = 0, string userId = "");

/// <summary>The clubs' current season.</summary>
sealed record ClubLeaderboardDTO
{
    public CurrentClubRankingDTO[] currentClubRanking = [];
    public long endTs;
    public ClubLeaderboardWinnerDTO? previousSeasonWinnerClub;
}

sealed record CurrentClubRankingDTO
{
    public ClubInfoDTO clubInfo = new();
    public long rank;
}

/// <summary>How the last season ended.</summary>
sealed record ClubLeaderBoardResultDTO
{
    public ClubLeaderboardWinnerDTO? usersClubRanking;
    public ClubLeaderboardWinnerDTO[] winners = [];
}

sealed record ClubLeaderboardWinnerDTO
{
    public bool clubExists;
    public string clubId = "", clubName = "";
    public ClubsEmblemDTO? emblem;
    public long score, leaderboardSeasonWonCounter, rank;
}

sealed record ClubClientConfigDTO { public ClubClientConfigLogoDTO logo = new(); }

/// <summary>What club emblems are made of.</summary>
sealed partial record ClubClientConfigLogoDTO
{
    public ClubClientConfigLogoColorDTO[] colors = [];
    public ClubClientConfigLogoImageDTO[] backgrounds = [], icons = [];
}

sealed record ClubClientConfigLogoColorDTO
{
    public string name = "";
    public ColorDTO color = new();
}

/// <summary>A colour with components from 0 to 1.</summary>
sealed record ColorDTO(float r = 0, float g = 0, float b = 0);

sealed record ClubClientConfigLogoImageDTO
{
    public string name = "";

    /// <summary>The picture's address without colour and extension.</summary>
    public string? urlBase;

    public string? displayImage;

    /// <summary>The colours that it exists in; the first is its own.</summary>
    public string[] colorRefs = [];
}

/// <summary>The fields to request for a club and its members.</summary>
static class ClubFields
{
    public const string
        Emblem = "emblem {color shape symbol}",
        Card = $"clubId name {Emblem} currentMemberAmount maxMembers",
        Info = $"clubId currentLeaderboardSeasonScore name type description {Emblem} language leaderboardSeasonWonCounter currentMemberAmount maxMembers",
        Person = $$"""
            userId leagues {divisionId} profile { {{ProfileResponseData.Fields}} } publicInventory { {{PublicFace.Fields}} }
            """,
        // Every club shows who is online, whether it is the player's own or not, and before it is loaded again.
        Member = $$"""leaderboardScore leaderboardScoreConsidered memberType user { {{Person}} onlineStatus}""",
        // Only members of the player's own club have a part in its mission.
        OwnMember = $"{Member} mission {{progress qualifiedForReward}}",
        Rewards = "rewards {amount name}",
        Mission = $"clubProgress currentTier endTsInSec id memberProgress name qualifyAtProgress {Rewards} tiers {{goal {Rewards} tier}} topContributor {{contribution userId}}",
        Membership = $$"""
            missions {current { {{Mission}} } previous { {{Mission}} } } clubInfo { {{Info}} }
            invitationsToJoinSent {allowedToCancel clubName expireTs user { {{Person}} } }
            requestsToJoinReceived {allowedToCancel clubName user { {{Person}} } } memberInfo {memberType user {userId} }
            members { {{OwnMember}} }
            """,
        // The inbox shows how long an invitation to the player is valid.
        Clubs = $$"""
            defaultLanguage availableLanguages fees {clubCreationTicketPurchasable {productId} }
            invitationsToJoinReceived {allowedToCancel clubName clubId expireTs user {userId profile {name} } }
            requestToJoinSent {allowedToCancel clubName clubId expireTs user {userId} }
            clubInfoList { {{Info}} } membership { {{Membership}} }
            """,
        Winner = $"clubExists clubId clubName {Emblem} score leaderboardSeasonWonCounter",
        Ranking = $$"""
            currentClubRanking {clubInfo {clubId name {{Emblem}} currentLeaderboardSeasonScore leaderboardSeasonWonCounter} rank} endTs
            previousSeasonWinnerClub { {{Winner}} }
            """,
        Season = $$"""usersClubRanking { {{Winner}} rank} winners { {{Winner}} rank}""";
}

partial record VelloranUserData
{
    [Asks(ClubFields.Clubs)]
    public ClubsMainDTO? clubs;

    [Asks(ClubFields.Ranking)]
    public ClubLeaderboardDTO? clubsLeaderboard;

    /// <summary>The last season, until the player has seen how it ended.</summary>
    [Asks(ClubFields.Season)]
    public ClubLeaderBoardResultDTO? clubsLeaderboardPreviousSeasonResult;
}

partial record VelloranConfiguration { public ClubClientConfigDTO? clubs_client_config; }

partial record AppError
{
    public static readonly AppError
        CreateClubFailed = new(), EditClubFailed = new(), JoinPublicClubFailed = new(), JoinPublicClubFull = new(),
        JoinPublicClubFullPending = new(), JoinClubRequestFailed = new(), JoinClubRequestClubFull = new(),
        JoinClubRequestClubFullPending = new(), CancelJoinRequestFailed = new(), AcceptJoinRequestFailed = new(), KickMemberFailed = new(),
        LeaveClubFailed = new(), CancelClubInviteFailed = new(), LoadingClubsFailed = new(), LoadingClubMembersFailed = new(),
        ClubMissionClaimFailed = new(), ClubInboxAcceptInviteFailed = new(), ClubInviteUserFailed = new(), ClubDoesNotExist = new();
}
