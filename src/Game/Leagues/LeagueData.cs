namespace GinRummy.Game;

/// <summary>Where the player stands in this season's league.</summary>
sealed record LeagueDataResponseLeague
{
    /// <summary>"1" is the lowest; "-1": the player is in none.</summary>
    public string? divisionId;

    public string? seasonId;
    public long endTs;
    public bool participatedBefore;
    public LeagueConsecutiveParticipationRewardDTO? consecutiveParticipationInHighestDivInfo;
    public LeagueDataResponseLeagueDivisionInfo? divisionInfo;
    public LeagueDataResponseLeagueDivisionInstanceInfo? divisionInstanceInfo;

    /// <summary>The player's group, best first.</summary>
    public List<LeagueDataResponseLeagueDivisionInstanceUserEntry> ranking = [];

    /// <summary>Ended seasons whose reward the player hasn't taken yet.</summary>
    public List<LeagueDataResponseLeagueUserRewardEntry> rewards = [];

    public List<LeagueDataResponsePreviousSeasonRankingEntry> previousSeasonRankingEntries = [];

    /// <summary>The player is in no division. Those who are in one may still have to play a match to get into a group.</summary>
    public bool IsOut => LeagueUtil.GetDivision(divisionId) == 0;

    /// <summary>The player is in a group of this season.</summary>
    public bool IsActive => !IsOut && divisionInstanceInfo?.userId != null;

    /// <summary>
    /// Where the player is in their group, counted from 1. Without a trophy they have no rank, but they do have a place. 0: unknown.
    /// </summary>
    public int Place => divisionInstanceInfo is { position: > 0 and var rank } ? rank
        : ranking.FindIndex(entry => entry.userId == divisionInstanceInfo?.userId) + 1;

    /// <summary>The player is in the highest division.</summary>
    public bool IsAtTop => IsActive && LeagueUtil.GetDivision(divisionId) == NumberOfDivisions;

    /// <summary>The player has left the league, and starts again in a lower division.</summary>
    public bool ReturnsLower => IsOut && divisionInfo is { deltaToPreviousSeason: < 0 };

    /// <summary>How much richer boxes are in the player's division.</summary>
    public int BonusPercentage => LeagueUtil.GetDivisionBonusPercentage(divisionInfo?.leagueDivisionActivityBonusList, divisionId);

    /// <summary>How many divisions there are. Some servers leave that out.</summary>
    public int NumberOfDivisions => divisionInfo is { numberOfDivisions: > 0 and var number } ? number : 10;

    /// <summary>At the end of the season, the top of a group moves up and the bottom moves down.</summary>
    /// <param name="row">Counted from 0.</param>
    public PromotionZone GetZone(int row)
    {
        var (up, down) = (divisionInstanceInfo?.promotionNumberOfUsers ?? 0, divisionInstanceInfo?.demotionNumberOfUsers ?? 0);
        // In a small group they may overlap. Then the bottom counts, as long as it leaves anybody at the top.
        if (ranking.Count > down) up = Math.Min(up, ranking.Count - down);
        return row < up ? PromotionZone.Up : row >= ranking.Count - down ? PromotionZone.Down : PromotionZone.Stay;
    }
}

/// <summary>The season is over.</summary>
sealed record LeagueSeasonEndedAction : Action;

/// <summary>The reward for staying in the highest division for some seasons.</summary>
sealed record LeagueConsecutiveParticipationRewardDTO
{
    public bool collectable;
    public int goal;
    public long maxConsecutiveParticipationAmountInHighestDivision;
}

sealed record LeagueDataResponseLeagueDivisionInfo
{
    /// <summary>Divisions climbed since the last season.</summary>
    public int deltaToPreviousSeason;

    public int numberOfDivisions;
    public bool warmingUpPhase;

    /// <summary>One entry for each division, in their order.</summary>
    public List<LeagueDataResponseLeagueDivisionActivityBonus> leagueDivisionActivityBonusList = [];
}

sealed record LeagueDataResponseLeagueDivisionActivityBonus(string divisionId = "", int activityBonusPercentage = 0);

/// <summary>The player's own row, and how many of the group will move up and down.</summary>
sealed record LeagueDataResponseLeagueDivisionInstanceInfo
{
    public string? userId;
    public long points;

    /// <summary>The player's rank; 0: they have no trophy yet.</summary>
    public int position;

    public int promotionNumberOfUsers, demotionNumberOfUsers;
    public List<Reward> rewards = [];
}

sealed record LeagueDataResponseLeagueDivisionInstanceUserEntry
{
    public string userId = "";
    public LeagueDataResponseUser? user;
    public long points;
    public int position;
    public List<Reward> rewards = [];
}

sealed record LeagueDataResponseLeagueUserRewardEntry
{
    public string? divisionId, seasonId;
    public long points;
    public int position;
    public List<Reward> rewards = [];
}

sealed record LeagueDataResponsePreviousSeasonRankingEntry
{
    public long points;
    public int position;
    public LeagueDataResponsePreviousSeasonUser? user;
}

sealed record LeagueDataResponsePreviousSeasonUser(string userId = "");

sealed record LeagueDataResponseUser
{
    public const string Fields = $$"""userId profile { {{ProfileResponseData.Fields}} } publicInventory { {{PublicFace.Fields}} }""";

    public string userId = "";
    public ProfileResponseData? profile;
    public PublicFace? publicInventory;
}

partial record VelloranUserData
{
    // The faces and the amounts are asked for at the start, too: the league can be opened before it is loaded again.
    [Asks($$"""
        consecutiveParticipationInHighestDivInfo {collectable goal maxConsecutiveParticipationAmountInHighestDivision} divisionId
        endTs seasonId participatedBefore previousSeasonRankingEntries {points position user {userId} } divisionInfo
        {deltaToPreviousSeason numberOfDivisions warmingUpPhase leagueDivisionActivityBonusList {activityBonusPercentage
        divisionId} } divisionInstanceInfo {demotionNumberOfUsers points position promotionNumberOfUsers userId rewards {name amount} }
        ranking {points position userId rewards {name amount} user { {{LeagueDataResponseUser.Fields}} } }
        rewards {rewards {name amount} divisionId points position seasonId}
        """)]
    public LeagueDataResponseLeague? leagues;
}

partial struct AppState
{
    public LeagueDataResponseLeague? league;

    /// <summary>What an ended season brought the player, until they take it.</summary>
    public readonly LeagueDataResponseLeagueUserRewardEntry? leagueReward => league?.rewards.FirstOrDefault();

    /// <summary>The season that last had a <see cref="leagueReward"/>.</summary>
    public string? processedRewardSeasonId;

    /// <summary>The ended seasons whose reward the player has taken since the game was started.</summary>
    public string[]? takenSeasons;

    /// <summary>An answer that is late may still list rewards that the player has taken in the meantime.</summary>
    public void SetLeague(LeagueDataResponseLeague? answer)
    {
        var taken = takenSeasons ?? [];
        league = answer == null ? null : answer with { rewards = [.. answer.rewards.Where(reward => !taken.Contains(reward.seasonId))] };
        processedRewardSeasonId = leagueReward?.seasonId ?? processedRewardSeasonId;
    }

    /// <summary>The player's <see cref="LeagueDataResponseLeague.Place"/> when the game last ran.</summary>
    public int leaguePositionInLastSession;

    /// <summary>The player's place when they last saw it, or 0 if they haven't since the game was started.</summary>
    public int leaguePlaceSeen;

    /// <summary>1 if the player has moved since the league was last shown.</summary>
    public int leagueChanges;
}
