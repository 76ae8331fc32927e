namespace GinRummy.Game;

/// <summary>The player's document: all that the server knows about the player, and how it wants the game to behave.</summary>
sealed record AllUserData
{
    public VelloranUserData? me;
    public VelloranConfiguration configuration = new();
    public VelloranUrls? urls;
}

/// <summary>The player's part of the document. Every feature takes its own field; a field that is null leaves its feature off.</summary>
sealed record VelloranUserData
{
    public string? userId;
    public ProfileResponseData? profile;
    public string[]? customerServiceUserCategories;
    public PlayerProfileStatisticsDTO[] statistics = [];
    public AchievementItemsDTO? achievementItems;
    public MigrationUserStatus? userMigrationStatus;
    public bool autoRefundsForGamesEnabled;

    public XpData? xp;
    public TableSelectionConfig? tablesSelection;
    public LeagueDataResponseLeague? leagues;
    public MissionData? missions;
    public WeeklyQuestData? quest;
    public WinStreakDTO? winStreak;
    public SpecialEventsWinStreakDTO? specialEventsWinStreak;
    public CollectionsDTO? collections;

    public Inventory? inventory;
    public ActiveEffectsDTO[] activeEffects = [];
    public List<SuitcaseInfo> boxInfo = [];
    public List<ActivityBonus>? activityBonusList;
    public ConsecutiveActivityBonusDTO? consecutiveActivityBonus;
    public AdvertisingDTO? advertisement;
    public List<ShopCategory> shop = [];
    public SubscriptionsInfoResponseDTO? subscriptionsInfo;

    public List<Message> inbox = [];
    public BuddyInvitationLists? buddyInvitations;
    public Referral? referral;
    public RatingAppStatus? appRating;
    public ClubsMainDTO? clubs;
    public ClubLeaderboardDTO? clubsLeaderboard;

    /// <summary>The clubs' last season, until the player has seen how it ended.</summary>
    public ClubLeaderBoardResultDTO? clubsLeaderboardPreviousSeasonResult;

    /// <summary>Names of <see cref="OnboardingFlag"/>s.</summary>
    public List<string>? onboardingFlags;

    /// <summary>Names of <see cref="TemporaryUserFlag"/>s.</summary>
    public List<string>? temporaryUserFlags;

    public Splittest? splittests;
}

/// <summary>The experiments that the player takes part in.</summary>
sealed record Splittest { public FeatureFlag[] features = []; }

sealed record FeatureFlag { public string name = ""; }

partial struct AppState
{
    /// <summary>Names of the experiments that the player takes part in; see <see cref="FeatureFlags"/>.</summary>
    public List<string>? featureFlags;
}
