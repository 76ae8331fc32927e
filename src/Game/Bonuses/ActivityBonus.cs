namespace GinRummy.Game;

/// <summary>A present that the player can collect again and again, with a pause in between.</summary>
sealed record ActivityBonus
{
    public string type = "";
    public bool interactable;
    public long nextClaimingTs;
    public List<Reward> rewards = [];

    /// <summary>The name of the box, if the present is one. Then it is collected by opening it.</summary>
    public string? Box => rewards.Find(reward => SuitcaseUtil.IsSuitcase(reward.name))?.name;
}

partial record VelloranUserData
{
    [Asks("nextClaimingTs type interactable rewards {name amount}")]
    public List<ActivityBonus>? activityBonusList;
}

partial record GameResult { public List<ActivityBonus>? activityBonusList; }
