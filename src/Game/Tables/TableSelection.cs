namespace GinRummy.Game;

/// <summary>The tables that the player may choose from.</summary>
sealed record TableSelectionConfig
{
    public int rematchWaitTimeout;
    public UserDefaults? userDefaults;

    /// <summary>Names of <see cref="GameVariant"/>s, in the order in which they are offered.</summary>
    public string[] variants = [];

    public List<TableConfig>? tables;
}

/// <summary>The variant and table that the player played last.</summary>
sealed record UserDefaults(string? variant = null, string? tableId = null);

sealed record TableConfig
{
    public string id = "";
    public UserTableSelectionConfigEntryFee? entryFee;
    public UserTableSelectionConfigPrize? winnings;
    public UserTableSelectionConfigTrophies? trophies;

    /// <summary>"UNLOCKED" if the table is open.</summary>
    public string? lockState;

    public long xpMultiplier;

    /// <summary>Opens the table before its level is reached.</summary>
    public ShopPurchasable? xpTableUnlockShopPurchasable;

    /// <summary>A ticket: whoever has one plays without paying.</summary>
    public string? freeEntryFeeItemName;

    /// <summary>A table for players who do well in the leagues, open until it expires.</summary>
    public bool leagueEventTable;
    public long expireTs;

    public List<string> possibleCollectionPacks = [];
    public string? collectionSpecialModifier;
    public ClientTableVariantConfig[] clientConfigsPerVariant = [];
}

sealed record UserTableSelectionConfigEntryFee(int chips = 0);

sealed record UserTableSelectionConfigPrize(int chips = 0);

sealed record UserTableSelectionConfigTrophies { public long forWin, forLoss, max, curr; }

/// <summary>One variant that can be played at a table, and how the table looks in it.</summary>
sealed record ClientTableVariantConfig
{
    public string variant = "";
    public TableDataDto clientConfig = new();
}

sealed record TableDataDto
{
    /// <summary>The template and the pictures of its tile. The last one replaces the other once all trophies have been won.</summary>
    public string? tableSelectionPrefab, frameSprite, defaultTableStakeImage, maxTrophiesChipsImage;

    /// <summary>A video that pays the entry fee.</summary>
    public string? rewardedVideoTrigger;

    /// <summary>How luxurious the room is.</summary>
    public int gamePlayTier;

    public bool hideMaxTrophyInfo, hidden;
}

partial record VelloranUserData
{
    [Asks($$"""
        rematchWaitTimeout variants userDefaults {variant tableId} tables {collectionSpecialModifier possibleCollectionPacks
        freeEntryFeeItemName leagueEventTable expireTs id entryFee {chips} lockState trophies {forWin forLoss max curr}
        winnings {chips} xpMultiplier xpTableUnlockShopPurchasable { {{ShopPurchasable.Fields}} }
        clientConfigsPerVariant {variant clientConfig} }
        """)]
    public TableSelectionConfig? tablesSelection;

    public bool autoRefundsForGamesEnabled;
}

partial record GameResult { public TableSelectionConfig? tablesSelection; }

partial struct AppState
{
    /// <summary>The variants on offer.</summary>
    public GameVariant[]? gameModes;

    /// <summary>The variant whose tables the player looks at, or looked at last.</summary>
    public GameVariant selectedGameMode;

    public int rematchWaitTimeout;

    /// <summary>Matches that are broken off are refunded.</summary>
    public bool autoRefundsForGamesEnabled;
}
