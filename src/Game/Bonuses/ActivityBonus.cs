namespace GinRummy.Game;

/// <summary>A present that the player can take again and again, each time after a while.</summary>
sealed record ActivityBonus
{
    public string type = "";
    public bool interactable;
    public long nextClaimingTs;
    public List<Reward> rewards = [];
}

struct ActivityBonusListDTO
{
    public List<ActivityBonus>? activityBonuses;

    /// <summary>The type of the one that the player tapped last.</summary>
    public string? lastInteractedBonus;
}

partial record VelloranUserData
{
    [Asks("nextClaimingTs type interactable rewards {name amount}")]
    public List<ActivityBonus>? activityBonusList;
}

partial struct AppState { public ActivityBonusListDTO activityBonusData; }
