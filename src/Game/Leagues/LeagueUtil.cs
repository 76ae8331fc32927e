using System.Globalization;

namespace GinRummy.Game;

/// <summary>Where a row of the ranking will be in the next season. None: the ranking has no zones.</summary>
enum PromotionZone { Up, Stay, Down, None }

static class LeagueUtil
{
    /// <summary>The number of a division; 0: the player is in none.</summary>
    public static int GetDivision(string? divisionId) =>
        int.TryParse(divisionId, NumberStyles.None, CultureInfo.InvariantCulture, out var division) ? division : 0;

    /// <summary>
    /// The game's own picture of a division, for the pages about leagues and boxes; null if it has none. Elsewhere the server chooses one.
    /// </summary>
    public static string? GetBadge(string? divisionId) =>
        GetDivision(divisionId) is > 0 and <= 10 and var division ? $"LeagueBadge{division}" : null;

    /// <summary>How much richer boxes are in a division.</summary>
    public static int GetDivisionBonusPercentage(List<LeagueDataResponseLeagueDivisionActivityBonus>? bonuses, string? divisionId) =>
        bonuses?.ElementAtOrDefault(GetDivision(divisionId) - 1)?.activityBonusPercentage ?? 0;

    public static bool IsAvatarFrame(string? name) => name?.StartsWith("af_", StringComparison.Ordinal) == true;
}
