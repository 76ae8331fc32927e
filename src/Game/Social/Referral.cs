namespace GinRummy.Game;

/// <summary>What the player gets for bringing friends, and which of these rewards can be collected.</summary>
sealed record Referral
{
    public List<Reward> rewards = [], collectableRewards = [];
    public bool isRewardBlocked;

    /// <summary>Whether the next friend brings the player something.</summary>
    public bool HasReward => !isRewardBlocked && rewards.Count > 0;
}

partial record VelloranUserData
{
    [Asks("collectableRewards {amount name} rewards {amount name} isRewardBlocked")]
    public Referral? referral;
}

partial record AppError
{
    public static readonly AppError CollectingReferralRewardFailed = new() { Text = "error.reward" };
}

partial struct AppState { public Referral? referral; }
