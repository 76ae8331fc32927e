using static GinRummy.Game.LocaleDataKeys;

namespace GinRummy.Game;

/// <summary>Lets texts say whatever there is to know about the daily bonus. All is described just before its texts are read.</summary>
static class DailyBonusTexts
{
    public static void Describe(this LocalizationService texts, ConsecutiveActivityBonusDTO bonus) =>
        texts.SetLocaleData((DailyBonusDay, bonus.Today?.bonusDay ?? 0), (DailyBonusDayCount, bonus.bonusDayCount),
            (IsLastBonusDay, bonus.Today?.bonusDay == bonus.bonusDayCount));

    public static void Describe(this LocalizationService texts, DailyBonusCard card) => texts.SetLocaleData(
        (DailyBonusCardItem, card.Reward.name), (DailyBonusCardAmount, card.Reward.amount), (DailyBonusCardTier, card.Tier));

    /// <summary>What one feature adds to the bonus.</summary>
    public static void Describe(this LocalizationService texts, ConsecutiveActivityBonusFeatureBookingResultDTO part) =>
        texts.SetLocaleData(
            (DailyBonusFeature, part.featureName.ToLowerInvariant()), (DailyBonusItem, part.name.ToLowerInvariant()),
            (DailyBonusBase, part.baseValue), (DailyBonusFactor, part.multiplier), (DailyBonusTotal, 0));
}

partial class LocaleDataKeys
{
    public const string
        DailyBonusDay = "dailyBonus.current.day",
        DailyBonusDayCount = "dailyBonus.total.day.count",
        IsLastBonusDay = "dailyBonus.isLastDay",
        DailyBonusCardItem = "dailyBonus.card.reward.item",
        DailyBonusCardAmount = "dailyBonus.card.reward.amount",
        DailyBonusCardTier = "dailyBonus.card.tier",
        DailyBonusFeature = "dailyBonus.reward.feature",
        DailyBonusItem = "dailyBonus.reward.name",
        DailyBonusBase = "dailyBonus.reward.baseValue",
        DailyBonusFactor = "dailyBonus.reward.multiplier",
        DailyBonusTotal = "dailyBonus.reward.totalValue";
}
