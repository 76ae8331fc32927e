namespace GinRummy.Game;

/// <summary>The bonus for playing every day, and the days ahead.</summary>
sealed record ConsecutiveActivityBonusDTO
{
    /// <summary>"collectable" once a day.</summary>
    public string? status;

    public int bonusDayCount;
    public List<ConsecutiveActivityBonusFeatureBookingResultDTO> featureRewards = [];
    public ConsecutiveActivityBonusInfoDTO[] bonusDayInformation = [];

    public ConsecutiveActivityBonusInfoDTO? Today => Array.Find(bonusDayInformation, day => day.isCurrentBonusDay);
}

/// <summary>What one feature adds to today's reward; "DEFAULT" is the reward itself.</summary>
sealed record ConsecutiveActivityBonusFeatureBookingResultDTO
{
    public string featureName = "", name = "";
    public long baseValue, multiplier, total;
}

sealed record ConsecutiveActivityBonusInfoDTO
{
    public int bonusDay, rewardTier;
    public bool isCurrentBonusDay;
    public ConsecutiveActivityBonusRewardInfoDTO[] randomRewardList = [];
}

sealed record ConsecutiveActivityBonusRewardInfoDTO
{
    public int tier;
    public Reward reward = new();
}

partial record VelloranUserData
{
    [Asks("""
        status bonusDayCount featureRewards {baseValue featureName multiplier name total} bonusDayInformation {randomRewardList
        {tier reward {amount name}} bonusDay isCurrentBonusDay rewardTier}
        """)]
    public ConsecutiveActivityBonusDTO? consecutiveActivityBonus;
}

partial record AppError
{
    public static readonly AppError
        ConsecutiveActivityBonusClaimError = new() { Confirmed = new LeaveDailyBonusAction(aborted: false) },
        ConsecutiveActivityBonusInvalidConfigError = new() { Confirmed = new LeaveDailyBonusAction(aborted: false) };
}

partial class SceneNames
{
    public const string DailyBonus = "DailyBonus";
}
