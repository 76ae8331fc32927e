namespace GinRummy.Game;

/// <summary>A present that the player can collect again and again, with a pause in between.</summary>
sealed record ActivityBonus
{
    public string type = "";
    public bool interactable;
    public long nextClaimingTs;
    public List<Reward> rewards = [];
}

partial record VelloranUserData
{
    [Asks("nextClaimingTs type interactable rewards {name amount}")]
    public List<ActivityBonus>? activityBonusList;
}
