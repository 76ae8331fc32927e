namespace GinRummy.Game;

/// <summary>A player's name and picture.</summary>
record ProfileResponseData
{
    public const string Fields = "name avatarURL";

    public string? name;

    /// <summary>"DEFAULT:3", "bellhop" or a web address; see <see cref="AvatarHelper"/>.</summary>
    public string? avatarURL;
}

sealed record OwnProfileData : ProfileResponseData
{
    /// <summary>The server wants the player to choose both again.</summary>
    public bool shouldUpdateProfile;
}

/// <summary>The picture that a player wears, and its frame.</summary>
record PublicFace
{
    public const string Fields = "activeAvatar {clientConfig} activeAvatarFrame {clientConfig}";

    public InventoryItem? activeAvatar, activeAvatarFrame;
}

/// <summary>What everybody can see of a player's things.</summary>
sealed record PublicInventory : PublicFace
{
    /// <summary>What others see when they meet the player.</summary>
    public const string MeetingFields = $"{PublicFace.Fields} activeCardback {{clientConfig}}";

    /// <summary>What the player's profile shows.</summary>
    public new const string Fields =
        $"{PublicFace.Fields} activeCardback {{name type clientConfig}} activeIngameBackground {{name type clientConfig}}";

    public InventoryItem? activeCardback, activeIngameBackground;
}

/// <summary>A player's statistics, for all time ("alltime") or the last month ("30days").</summary>
sealed record PlayerProfileStatisticsDTO
{
    public const string Fields = "category statsList {name value}";

    public string category = "";
    public LoadPlayerProfileResponseUserStatsEntry[] statsList = [];
}

sealed record LoadPlayerProfileResponseUserStatsEntry(string name = "", string? value = null);

/// <summary>Things that can only be won, and how often the player has won them.</summary>
sealed record AchievementItemsDTO
{
    public const string Fields = $$"""
        avatarFramesPermanent { {{AchievementItemDTO.Fields}} } avatarFramesTemporary { {{AchievementItemDTO.Fields}} }
        cardbacks { {{AchievementItemDTO.Fields}} } tableBackgrounds { {{AchievementItemDTO.Fields}} }
        """;

    public AchievementItemDTO[] avatarFramesPermanent = [], avatarFramesTemporary = [], cardbacks = [], tableBackgrounds = [];
}

sealed record AchievementItemDTO
{
    public const string Fields = "item {name type clientConfig} itemCounter";

    public InventoryItem item = new();
    public int itemCounter;
}

partial record VelloranUserData
{
    [Asks($"{ProfileResponseData.Fields} shouldUpdateProfile")]
    public OwnProfileData? profile;

    public string[]? customerServiceUserCategories;

    [Asks(PlayerProfileStatisticsDTO.Fields)]
    public PlayerProfileStatisticsDTO[] statistics = [];

    [Asks(AchievementItemsDTO.Fields)]
    public AchievementItemsDTO? achievementItems;
}
