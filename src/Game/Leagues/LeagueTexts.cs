using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

static class LeagueTexts
{
    /// <summary>Lets texts say whatever there is to know about the player's league.</summary>
    public static void Describe(this LocalizationService texts, LeagueDataResponseLeague league)
    {
        texts.SetLocaleData(
            (LeagueDivisionId, league.divisionId), (LeagueDivisionBonus, league.BonusPercentage),
            (PlayedLeaguesAlready, league.participatedBefore), (ReturnsLower, league.ReturnsLower));
        if (league.consecutiveParticipationInHighestDivInfo is not { } loyalty) return;
        var seasons = loyalty.maxConsecutiveParticipationAmountInHighestDivision;
        texts.SetLocaleData((SeasonsAtTop, seasons), (SeasonsAtTopGoal, loyalty.goal), (HasReachedTopGoal, seasons == loyalty.goal));
    }

    /// <summary>The card back that the winners of a group get.</summary>
    public static void DescribeCardBack(this LocalizationService texts, string? item) => texts.SetLocaleData(
        (LeaguePrize, item), (LeaguePrizeName, texts.LocalizeString($"inventory.tile.name.{item}")));
}

partial class LocaleDataKeys
{
    public const string
        LeagueDivisionId = "currentDivisionId",
        LeagueDivisionBonus = "leagueDivisionBonus",
        PlayedLeaguesAlready = "playedLeaguesAlready",
        ReturnsLower = "leagues.returnsLower",
        SeasonsAtTop = "league.maxConsecutiveHighestLeague",
        SeasonsAtTopGoal = "league.maxConsecutiveHighestLeagueGoal",
        HasReachedTopGoal = "league.consecutiveGoal.complete",
        LeaguePrize = "leaguePromotionRewardName",
        LeaguePrizeName = "leagues.prize.name";
}
