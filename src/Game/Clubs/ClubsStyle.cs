namespace GinRummy.Game;

partial record Styles { public ClubsStyle? clubs; }

sealed record ClubsStyle
{
    public ClubsMissionStyle? mission;
    public ClubCreationStyle? clubCreation;
    public ClubRankStyle? rank;
}

sealed record ClubsMissionStyle
{
    public List<ClubsMissionRewardsStyle> rewards = [];
    public ClubsMissionTileStyle? tile;
    public ClubMissionTabStyle? tab;
}

sealed record ClubsMissionRewardsStyle
{
    public string name = "";
    public string? image;

    /// <summary>How it flies to the player, and as which picture.</summary>
    public string? animation, animationTarget, icon;

    public AnimationStyle Flight => new(animation, animationTarget, icon);
}

sealed record ClubsMissionTileStyle { public List<ClubsMissionTileStepStyle> steps = []; }

sealed record ClubsMissionTileStepStyle(string name = "", string? icon = null);

sealed record ClubMissionTabStyle { public bool topDividerRewardVisible, middleDividerRewardVisible, bottomDividerRewardVisible; }

sealed record ClubCreationStyle
{
    public ClubNameStyle clubName = new();
    public ClubDescriptionStyle clubDescription = new();
}

sealed record ClubNameStyle(int clubNameMinChar = 0, int clubNameMaxChar = 0);

sealed record ClubDescriptionStyle(int clubDescriptionMaxChar = 0);

/// <summary>The badges for won seasons, and how many seasons it takes to climb a tier.</summary>
sealed partial record ClubRankStyle
{
    public List<ClubRankBadgeStyle> badges = [];
    public int stepsPerTier;
}

sealed record ClubRankBadgeStyle(int tier = 0, string? badgeIcon = null, string? color = null);

/// <summary>The picture for everything that a mission's tier brings: the server's, or else that of the best reward.</summary>
sealed class ClubMissionPictures(StyleService styles, RewardPictures pictures)
{
    public string Of(ClubMissionTierConfigDTO tier) =>
        pictures.Of(tier.Best?.name ?? "", styles.Current.clubs?.mission?.tile?.steps.Find(step => step.name == tier.Prize)?.icon);
}
