using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>Lets texts say whatever there is to know about a player. Each thing is described just before its texts are read.</summary>
static class ProfileTexts
{
    public static void Describe(this LocalizationService texts, ProfileCardViewData card) => texts.SetLocaleData(
        (ProfileIsOwn, card.xp != null),
        (ProfileName, card.userName), (ProfileLevel, card.xpLevel), (ProfileCurrentXp, card.xp?.currentXpValue ?? 0),
        (ProfileXpNeeded, card.xp?.levelXp ?? 0), (ProfileXpLeft, card.xp is { } xp ? xp.levelXp - xp.currentXpValue : 0),
        (ProfileDivision, card.division), (ProfileRank, card.rank), (ProfileLeaderboardRank, card.leaderboardRank),
        (ProfileClubName, card.club?.name), (ProfileClubMembers, card.club?.currentMemberAmount ?? 0),
        (ProfileClubMaxMembers, card.club?.maxMembers ?? 0));

    /// <summary>The player's league, or that they have none.</summary>
    public static string NameDivision(this LocalizationService texts, ProfileCardViewData card) =>
        texts.Say(card.division == null ? "profile.leagueUnranked" : "profile.divisionName");

    /// <summary>The place in the league, or the level that opens the leagues.</summary>
    public static string SayRank(this LocalizationService texts, ProfileCardViewData card) =>
        card.leaguesLevel is { } level ? texts.SayFromLevel(level) : card.rank == 0 ? ""
        // The list of the best may be older than the profile. Nobody ranks higher among all players than in their own group.
        : card.leaderboardRank < card.rank ? texts.Say("profile.leagueRank")
        : $"{texts.Say("profile.leagueRank")} · {texts.Say("profile.leagueLeaderboardRank.label")}";

    public static string SayFromLevel(this LocalizationService texts, int level)
    {
        texts.SetLocaleData(ProfileUnlockLevel, level);
        return texts.Say("profile.fromLevel");
    }
}

partial class LocaleDataKeys
{
    public const string
        ProfileIsOwn = "profile.isOwn",
        ProfileName = "profile.playerName",
        ProfileLevel = "profile.playerLevel",
        ProfileCurrentXp = "playerProfile.currentXp",
        ProfileXpNeeded = "playerProfile.xpNeededForLevelCompletion",
        ProfileXpLeft = "playerXpLeftForLevel",
        ProfileDivision = "profile.divisionId",
        ProfileRank = "profile.rank",
        ProfileLeaderboardRank = "profile.leagueLeaderboardRank",
        ProfileClubName = "profile.clubName",
        ProfileClubMembers = "profile.currentMembers",
        ProfileClubMaxMembers = "profile.maxMembers",
        ProfileUnlockLevel = "profile.unlockLevel",
        ProfileStatistic = "profile.stats.{0}",
        ProfilePlayerId = "profile.stats.playerId",
        ProfileAlbum = "profile.album.name",
        ProfileAlbumFound = "profile.album.progress",
        ProfileAlbumSize = "profile.album.progress.max",
        ProfileEquippedItem = "profile.equipped.item.name",
        ProfilePrizeKind = "profile.achievementItems.category",
        ProfilePrizeCount = "profile.achievementItems.item.count",
        ProfileItemIsOwned = "profile.preview.item.owned",
        ProfileHasOtherFaces = "profile.edit.hasOtherFaces";
}
