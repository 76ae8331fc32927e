namespace GinRummy.Game;

/// <summary>What the player gets for bringing friends, and what of it can be collected.</summary>
sealed record Referral
{
    public List<Reward> rewards = [], collectableRewards = [];
    public bool isRewardBlocked;
}

partial struct AppState { public Referral? referral; }
