using System.Globalization;

namespace GinRummy.Game;

/// <summary>Where a row of the ranking will be in the next season. None: the ranking has no zones.</summary>
enum PromotionZone { Up, Stay, Down, None }

static class LeagueUtil
{
    /// <summary>The number of a division; 0: the player is in none.</summary>
    public static int GetDivision(string? divisionId) =>
        int.TryParse(divisionId, NumberStyles.None, CultureInfo.InvariantCulture, out var division) ? division : 0;

    /// <summary>How much richer boxes are in a division.</summary>
    public static int GetDivisionBonusPercentage(List<LeagueDataResponseLeagueDivisionActivityBonus>? bonuses, string? divisionId) =>
        bonuses?.ElementAtOrDefault(GetDivision(divisionId) - 1)?.activityBonusPercentage ?? 0;

    public static bool IsAvatarFrame(string? name) => name?.StartsWith("af_", StringComparison.Ordinal) == true;
}

partial record LeagueDataResponseLeague
{
    /// <summary>The player is in a group of this season.</summary>
    public bool IsActive => LeagueUtil.GetDivision(divisionId) > 0 && divisionInstanceInfo?.userId != null;

    /// <summary>
    /// Where the player is in their group, counted from 1. Without a trophy they have no rank, but they do have a place. 0: unknown.
    /// </summary>
    public int Place => divisionInstanceInfo is { position: > 0 and var rank } ? rank
        : ranking.FindIndex(entry => entry.userId == divisionInstanceInfo?.userId) + 1;

    /// <summary>The player is in the highest division.</summary>
    public bool IsAtTop => IsActive && LeagueUtil.GetDivision(divisionId) == NumberOfDivisions;

    /// <summary>The player has left the league, and starts again in a lower division.</summary>
    public bool ReturnsLower => !IsActive && divisionInfo is { deltaToPreviousSeason: < 0 };

    /// <summary>How much richer boxes are in the player's division.</summary>
    public int BonusPercentage => LeagueUtil.GetDivisionBonusPercentage(divisionInfo?.leagueDivisionActivityBonusList, divisionId);

    /// <summary>How many divisions there are. Some servers leave that out.</summary>
    public int NumberOfDivisions => divisionInfo is { numberOfDivisions: > 0 and var number } ? number : 10;

    /// <summary>At the end of the season, the top of a group moves up and the bottom moves down.</summary>
    /// <param name="row">Counted from 0.</param>
    public PromotionZone GetZone(int row)
    {
        var (up, down) = (divisionInstanceInfo?.promotionNumberOfUsers ?? 0, divisionInstanceInfo?.demotionNumberOfUsers ?? 0);
        return row < up ? PromotionZone.Up : row >= ranking.Count - down ? PromotionZone.Down : PromotionZone.Stay;
    }
}
