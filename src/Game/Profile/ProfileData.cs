namespace GinRummy.Game;

/// <summary>A player's name and picture.</summary>
sealed record ProfileResponseData
{
    public string? name;

    /// <summary>"DEFAULT:3", "bellhop" or a web address; see <see cref="AvatarHelper"/>.</summary>
    public string? avatarURL;

    /// <summary>The server wants the player to choose both anew.</summary>
    public bool shouldUpdateProfile;
}

/// <summary>What everybody can see of a player's things.</summary>
sealed record PublicInventory { public InventoryItem? activeCardback, activeAvatar, activeAvatarFrame, activeIngameBackground; }

/// <summary>Figures of a player, of all time ("alltime") or the last month ("30days").</summary>
sealed record PlayerProfileStatisticsDTO
{
    public string category = "";
    public LoadPlayerProfileResponseUserStatsEntry[] statsList = [];
}

sealed record LoadPlayerProfileResponseUserStatsEntry(string name = "", string? value = null);

/// <summary>Things that can only be won, and how often they were.</summary>
sealed record AchievementItemsDTO
{
    public AchievementItemDTO[] avatarFramesPermanent = [], avatarFramesTemporary = [], cardbacks = [], tableBackgrounds = [];
}

sealed record AchievementItemDTO
{
    public InventoryItem item = new();
    public int itemCounter;
}

partial record VelloranUserData
{
    [Asks("name avatarURL shouldUpdateProfile")]
    public ProfileResponseData? profile;

    public string[]? customerServiceUserCategories;

    [Asks("category statsList {name value}")]
    public PlayerProfileStatisticsDTO[] statistics = [];

    [Asks("""
        avatarFramesPermanent {item {name clientConfig} itemCounter} avatarFramesTemporary {item {name clientConfig} itemCounter}
        cardbacks {item {name clientConfig} itemCounter} tableBackgrounds {item {name clientConfig} itemCounter}
        """)]
    public AchievementItemsDTO? achievementItems;
}
