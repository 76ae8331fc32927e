using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>Lets texts say whatever there is to know about clubs. Each thing is described just before its texts are read.</summary>
static class ClubTexts
{
    public static void Describe(this LocalizationService texts, FoundClubRow row) => texts.SetLocaleData(
        (ClubMembers, row.club.currentMemberAmount), (ClubSeats, row.club.maxMembers), (ClubLanguage, row.club.language));

    public static void Describe(this LocalizationService texts, ClubPanelRow row) => texts.SetLocaleData(
        (ClubTypeName, row.club.type), (ClubLanguage, row.club.language), (ClubSeasonsWon, row.club.leaderboardSeasonWonCounter),
        (ClubProfileMembers, row.club.currentMemberAmount), (ClubProfileSeats, row.club.maxMembers),
        (ClubProfileScore, row.club.currentLeaderboardSeasonScore));

    public static void Describe(this LocalizationService texts, OwnClubRow row, ClubsService clubs) => texts.SetLocaleData(
        (OwnClubMembers, row.club.currentMemberAmount), (OwnClubSeats, row.club.maxMembers),
        (OwnClubMembersOnline, clubs.OnlineAmount), (OwnClubRequests, clubs.pendingJoinRequests));

    public static void Describe(this LocalizationService texts, RankedClubRow row)
    {
        var (club, rank) = (row.entry.clubInfo, row.entry.rank);
        var score = club.currentLeaderboardSeasonScore;
        texts.SetLocaleData((ClubScore, score), (ClubRank, rank), (ClubSeasonsWon, club.leaderboardSeasonWonCounter));
        if (row.isOwn) texts.SetLocaleData((OwnClubScore, score), (OwnClubRank, rank));
    }

    /// <summary>A club of the last season, in the ranking or at the season's end.</summary>
    public static void Describe(this LocalizationService texts, ClubLeaderboardWinnerDTO club) => texts.SetLocaleData(
        (ClubWinnerName, club.clubName), (ClubWinnerScore, club.score), (ClubSeasonsWon, club.leaderboardSeasonWonCounter),
        (SeasonEndClubName, club.clubName), (SeasonEndClubScore, club.score), (SeasonEndClubRank, club.rank));

    public static void Describe(this LocalizationService texts, ClubMemberInfoDTO member) => texts.SetLocaleData(
        (ClubMemberType, member.memberType), (ClubMemberStatus, member.user?.onlineStatus), (ContributorStatus, member.user?.onlineStatus),
        (ClubMemberScore, member.leaderboardScore), (ClubMemberScoreCounts, member.leaderboardScoreConsidered));

    public static void Describe(this LocalizationService texts, ContributorRow row)
    {
        texts.Describe(row.member);
        texts.SetLocaleData((ContributorPosition, row.position), (ContributorProgress, row.member.mission?.progress ?? 0));
    }

    public static void Describe(this LocalizationService texts, ClubMissionDTO mission)
    {
        texts.SetLocaleData(
            (ClubMissionName, mission.name), (ClubMissionProgress, mission.clubProgress), (ClubMissionGoal, mission.Goal),
            (ClubMissionBarrier, mission.qualifyAtProgress), (ClubReachedTier, mission.currentTier), (ClubTier, mission.ShownTier?.tier ?? 0));
        foreach (var (i, reward) in Numbered(mission.ShownTier?.rewards))
            texts.SetLocaleData((string.Format(ClubTierReward, i), reward.name), (string.Format(ClubTierRewardAmount, i), reward.amount));
    }

    public static void Describe(this LocalizationService texts, ClubMissionTierConfigDTO tier)
    {
        texts.SetLocaleData(
            (ClubStepGoal, tier.goal), (ClubStepReward, tier.Prize), (ClubStepRewardId, tier.rewards.LastOrDefault()?.name));
        foreach (var (i, reward) in Numbered(tier.rewards))
            texts.SetLocaleData((ClubStepRewardAmount + i, reward.amount),
                (ClubStepReward + i, texts.LocalizeString("inventory.tile.name." + reward.name)));
    }

    /// <summary>Empty rewards follow the last one, since texts would otherwise go on with those of a step that has more.</summary>
    static IEnumerable<(int, Reward)> Numbered(Reward[]? rewards) => (rewards ?? []).Concat(Enumerable.Repeat(new Reward(), 4)).Index();
}

partial class LocaleDataKeys
{
    public const string
        ClubMembers = "clubs.clubList.member.amount",
        ClubSeats = "clubs.clubList.member.max",
        ClubLanguage = "clubs.clubList.language",
        ClubTypeName = "club.profile.type.name",
        ClubProfileMembers = "club.profile.currentMemberAmount",
        ClubProfileSeats = "club.profile.maxMembers",
        ClubProfileScore = "club.profile.trophies.leaderboard.score",
        OwnClubMembers = "clubs.stickyPanel.members.amount.value",
        OwnClubSeats = "clubs.stickyPanel.members.amount.max",
        OwnClubMembersOnline = "clubs.stickyPanel.membersOnline.amount.value",
        OwnClubRequests = "clubs.pending.join.requests.count",
        ClubSeasonsWon = "club.profile.seasonWonCounter.value",
        ClubScore = "clubs.ranking.club.score",
        ClubRank = "clubs.ranking.club.rank",
        OwnClubScore = "clubs.ranking.club.player.score",
        OwnClubRank = "clubs.ranking.club.player.rank",
        ClubWinnerName = "clubs.ranking.previousWinner.clubName",
        ClubWinnerScore = "clubs.ranking.previousWinner.contribution",
        SeasonEndClubName = "seasonEnd.club.clubName",
        SeasonEndClubScore = "seasonEnd.club.contribution",
        SeasonEndClubRank = "seasonEnd.club.position",
        ClubMemberType = "clubs.mission.member.type",
        ClubMemberStatus = "club.profile.clubMember.onlineStatus.value",
        ClubMemberScore = "club.profile.clubMember.leaderboard.score",
        ClubMemberScoreCounts = "club.profile.clubMember.leaderboard.score.considered",
        ContributorStatus = "clubs.mission.member.onlineStatus.value",
        ContributorPosition = "clubs.missions.member.position",
        ContributorProgress = "clubs.missions.member.contribution",
        ClubMissionName = "clubs.mission.name.value",
        ClubMissionProgress = "clubs.mission.contribution.value",
        ClubMissionGoal = "clubs.mission.goal.value",
        ClubMissionBarrier = "clubs.missions.qualification.barrier",
        ClubReachedTier = "clubs.mission.club.reward.tier",
        ClubTier = "clubs.missions.qualification.current.tier",
        ClubTierReward = "clubs.missions.qualification.current.reward.name.{0}",
        ClubTierRewardAmount = "clubs.missions.qualification.current.reward.{0}",
        ClubStepGoal = "clubs.mission.checkPoint.goal.value",
        ClubStepReward = "clubs.mission.checkPoint.reward.name",
        ClubStepRewardAmount = "clubs.mission.checkPoint.reward.amount",
        ClubStepRewardId = "clubs.mission.reward.name";
}
