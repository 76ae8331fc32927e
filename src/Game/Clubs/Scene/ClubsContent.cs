namespace GinRummy.Game;

/// <summary>A row of one of the pages.</summary>
abstract record ClubsRow;

/// <summary>A club to look at.</summary>
/// <param name="isInviting">The club has invited the player.</param>
sealed record FoundClubRow(ClubInfoDTO club, bool isInviting) : ClubsRow;

/// <summary>When the season ends, and who won the last one.</summary>
sealed record SeasonRow(ClubLeaderboardDTO season) : ClubsRow;

sealed record RankedClubRow(CurrentClubRankingDTO entry, bool isOwn) : ClubsRow;

/// <summary>The player has no club yet.</summary>
/// <param name="level">The level that unlocks the clubs; null: they are unlocked already.</param>
sealed record NoClubRow(int? level) : ClubsRow;

/// <summary>A short summary of the player's club.</summary>
sealed record OwnClubRow(ClubInfoDTO club) : ClubsRow;

sealed record MissionRow(ClubMissionDTO mission) : ClubsRow;

/// <summary>A heading in the list of the mission's contributors. It says which of them get the reward.</summary>
/// <param name="text">The key of its text.</param>
/// <param name="rewarded">The tier whose rewards it shows; null: it shows none.</param>
sealed record ContributorsRow(ClubMissionDTO mission, string text, ClubMissionTierConfigDTO? rewarded) : ClubsRow;

sealed record ContributorRow(ClubMemberInfoDTO member, int position, bool isOwn) : ClubsRow;

/// <summary>Puts together what the pages show.</summary>
sealed class ClubsContent(ClubsService clubs, StyleService styles)
{
    public List<ClubsRow> Rows(AppState state) => state.clubsSceneData.selectedClubsTab switch
    {
        ClubsMode.FindClub => [.. Found(state.clubsSceneData.searchedClubs)
            .Select(club => new FoundClubRow(club, clubs.GetNameOfInvitingClub(club.clubId) != null))],
        ClubsMode.Ranking => Ranking(),
        _ => clubs.HasMembership ? Missions(clubs.membership!, state.userProfile?.serverUserId) : [new NoClubRow(state.ClubsLevel())],
    };

    /// <summary>The search results, or suggestions if there was no search. The player may have joined one of the clubs since.</summary>
    IEnumerable<ClubInfoDTO> Found(string? searched) => searched == null ? clubs.Suggestions
        : (clubs.SearchResult ?? []).Select(club => clubs.IsOwnClubId(club.clubId) ? clubs.membership!.clubInfo! : club);

    List<ClubsRow> Ranking() => clubs.ranking is not { } season ? [] :
        [new SeasonRow(season),
            .. season.currentClubRanking.Select(entry => new RankedClubRow(entry, clubs.IsOwnClubId(entry.clubInfo.clubId)))];

    List<ClubsRow> Missions(ClubUserDTO own, string? userId)
    {
        List<ClubsRow> rows = [new OwnClubRow(own.clubInfo!)];
        if (clubs.CurrentMission is not { } mission) return rows;
        rows.Add(new MissionRow(mission));

        var (tab, reached) = (styles.Current.clubs?.mission?.tab, mission.ReachedTier);
        var sorted = own.members!.OrderByDescending(member => member.mission?.qualifiedForReward == true)
            .ThenByDescending(member => member.mission?.progress ?? 0)
            .Select((member, index) => new ContributorRow(member, index + 1, member.user?.userId == userId))
                .ToLookup(row => row.member.mission?.qualifiedForReward == true);
        if (sorted[true].Any())
        {
            rows.Add(new ContributorsRow(mission, "clubs.mission.divider.top", tab?.topDividerRewardVisible == true ? reached : null));
            rows.AddRange(sorted[true]);
            if (sorted[false].Any())
                rows.Add(new ContributorsRow(mission, "clubs.mission.divider.bottom",
                    tab?.bottomDividerRewardVisible == true ? reached : null));
        }
        else
        {
            // It asks the player to do something, so it also says what for while the club is still on its way to the first tier.
            rows.Add(new ContributorsRow(mission, "clubs.mission.divider.middle",
                tab?.middleDividerRewardVisible == true ? mission.ShownTier : null));
        }
        rows.AddRange(sorted[false]);
        return rows;
    }
}

partial record ClubMissionDTO
{
    /// <summary>The highest tier that the club has reached, the only one whose rewards count. Null: it has reached none.</summary>
    public ClubMissionTierConfigDTO? ReachedTier => Array.FindLast(tiers, tier => tier.goal <= clubProgress);

    /// <summary>The tier whose rewards texts speak of: the one that the club has reached, or else the first.</summary>
    public ClubMissionTierConfigDTO? ShownTier => ReachedTier ?? tiers.FirstOrDefault();

    public int Goal => tiers.Length == 0 ? 0 : tiers.Max(tier => tier.goal);
}
