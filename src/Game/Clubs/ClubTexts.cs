namespace GinRummy.Game;

/// <summary>How the screens describe clubs and their members.</summary>
static class ClubTexts
{
    /// <summary>How many members a club has, and which language they speak.</summary>
    public static string DescribeSeats(this LocalizationService texts, ClubInfoDTO club, string key = "clubs.clubList.members")
    {
        texts.SetLocaleData(LocaleDataKeys.ClubMembers, club.currentMemberAmount);
        texts.SetLocaleData(LocaleDataKeys.ClubSeats, club.maxMembers);
        texts.SetLocaleData(LocaleDataKeys.ClubLanguage, club.language);
        return texts.Say(key);
    }

    public static string DescribeScore(this LocalizationService texts, long score, string key = "clubs.ranking.list.clubScore")
    {
        texts.SetLocaleData(LocaleDataKeys.ClubScore, score);
        return texts.Say(key);
    }

    /// <summary>Says whether a member leads the club, and whether they are online.</summary>
    public static string DescribeRole(this LocalizationService texts, ClubMemberInfoDTO member)
    {
        texts.SetLocaleData(LocaleDataKeys.ClubMemberType, member.memberType);
        texts.SetLocaleData(LocaleDataKeys.ClubMemberOnlineStatus, member.user?.onlineStatus);
        return texts.Say("clubs.mission.member.onlineStatus");
    }

    /// <summary>Tells the texts which mission they are about.</summary>
    public static void Describe(this LocalizationService texts, ClubMissionDTO mission)
    {
        texts.SetLocaleData(LocaleDataKeys.ClubMissionName, mission.name);
        texts.SetLocaleData(LocaleDataKeys.ClubMissionProgress, mission.clubProgress);
        texts.SetLocaleData(LocaleDataKeys.ClubMissionGoal, mission.Goal);
        texts.SetLocaleData(LocaleDataKeys.ClubMissionBarrier, mission.qualifyAtProgress);
        texts.SetLocaleData(LocaleDataKeys.ClubReachedTier, mission.currentTier);
    }
}

partial class LocaleDataKeys
{
    public const string
        ClubMembers = "clubs.clubList.member.amount",
        ClubSeats = "clubs.clubList.member.max",
        ClubLanguage = "clubs.clubList.language",
        ClubMembersOnline = "clubs.stickyPanel.membersOnline.amount.value",
        ClubScore = "clubs.ranking.club.score",
        ClubMemberType = "clubs.mission.member.type",
        ClubMemberOnlineStatus = "clubs.mission.member.onlineStatus.value",
        ClubMissionName = "clubs.mission.name.value",
        ClubMissionProgress = "clubs.mission.contribution.value",
        ClubMissionGoal = "clubs.mission.goal.value",
        ClubMissionBarrier = "clubs.missions.qualification.barrier",
        ClubReachedTier = "clubs.mission.club.reward.tier";
}
