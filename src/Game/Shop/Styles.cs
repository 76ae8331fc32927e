namespace GinRummy.Game;

/// <summary>The look of offers, rewards and much else that changes more often than the game. It names pictures and templates.</summary>
sealed record Styles
{
    public List<SpecialOfferStyle> styles = [];
    public List<ShopItemStyle> shopTiles = [];
    public List<StickerTabStyle> stickerTabs = [];
    public List<SubscriptionItemStyle> subscriptionStyles = [];
    public SpecialEventsStyle? specialEventsConfig;
    public List<DailyBonusStyle> dailyBonus = [];
    public List<MissionsStyle> missions = [];
    public List<WeeklyQuestsStyle> weeklyQuests = [];
    public List<OutOfFundsPopupStyle> outOfFundsPopup = [];
    public ClubsStyle? clubs;
    public LeaguesStyle? leagues;
    public WinStreakStyle? winStreak;
    public ShopStyle? shop;
    public HomeSceneStyle? home;
    public ProfileStyle? profile;
    public MultiOfferShopPopupStyle? multiOfferShopPopup;
}

sealed record SpecialOfferStyle
{
    public string name = "";
    public string? foreground, highlightedItem, priceIconUrl;
    public List<SpecialOfferGoodStyle> goods = [];

    /// <summary>Added by the game, so it outlives the server's next list.</summary>
    public bool isManuallyAdded;
}

sealed record SpecialOfferGoodStyle
{
    public string name = "";
    public string? icon, icon_large, type;

    /// <summary>Goods with the same number share a row; without one they come last.</summary>
    public int popup_row_priority = int.MaxValue;

    /// <summary>"animation::target"; an explicit style goes first.</summary>
    public string? animation;
    public AnimationStyle? animationStyle;
}

sealed record AnimationStyle(string? animation = null, string? animationTarget = null, string? animationIconUrl = null);

sealed record ShopItemStyle
{
    public string name = "", section = "";
    public string? prefab;
    public List<SpecialOfferGoodStyle> goods = [];
}

sealed record SubscriptionItemStyle
{
    public string name = "";
    public string? prefab_single, prefab_multiple, popup_icon, tier;
}

sealed record ShopStyle { public ShopOfferStyles offerStyles = new(); }

sealed record ShopOfferStyles { public List<ShopOffer> offers = []; }

/// <summary>How an offer looks in the shop, as a popup and at home.</summary>
sealed record ShopOffer
{
    public string styleName = "";
    public string? template, popup, home;
}

sealed record MultiOfferShopPopupStyle(int maxShownOffers = 0);

sealed record OutOfFundsPopupStyle
{
    public string name = "";
    public string? mainImage;
    public List<OutOfFundsGoodStyle> shopGoods = [];
}

sealed record OutOfFundsGoodStyle
{
    public string name = "";
    public int popup_row_priority;
    public string? animation, animationTarget, animationIcon;
}

sealed record StickerTabStyle
{
    public string name = "";
    public string? icon, prefab;
    public int priority;
}

sealed record SpecialEventsStyle
{
    public List<SpecialEventStyle> modes = [];
    public SpecialEventSceneConfig? home;
}

sealed record SpecialEventSceneConfig(bool useZoomParameter = false);

sealed record SpecialEventStyle
{
    public string name = "";
    public string? floorNormal, floorTop;
    public List<SpecialEventRewardStyle> rewards = [];
}

sealed record SpecialEventRewardStyle
{
    public string name = "";
    public string? icon, large, animation, animationTarget;
}

sealed record DailyBonusStyle
{
    public string name = "";
    public List<DailyBonusDayStyle> dayTiers = [];
    public List<DailyBonusCardStyle> cardTiers = [];
    public List<DailyBonusRewardStyle> rewards = [];
    public List<DailyBonusFeatureStyle> features = [];
}

sealed record DailyBonusDayStyle(int tier = 0, string? icon = null, string? cardBackImage = null);

sealed record DailyBonusCardStyle(int tier = 0, string? cardFaceBg = null, bool glow = false);

sealed record DailyBonusRewardStyle(string name = "", string? icon = null);

sealed record DailyBonusFeatureStyle(string name = "", string? icon = null, bool multiplierSign = false);

sealed record MissionsStyle
{
    public string name = "";
    public string? iconUrl, completedIconUrl;
    public List<MissionRewardStyle> rewards = [];
}

sealed record MissionRewardStyle(string name = "", string? image = null);

sealed record WeeklyQuestsStyle
{
    public string name = "";
    public List<WeeklyQuestRewardStyle> rewards = [];
}

sealed record WeeklyQuestRewardStyle(string id = "", string? animation = null, string? animationTarget = null);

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
    public string? image, icon, animation, animationTarget;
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

/// <summary>A badge climbs one tier after so many won seasons.</summary>
sealed record ClubRankStyle
{
    public List<ClubRankBadgeStyle> badges = [];
    public int stepsPerTier;
}

sealed record ClubRankBadgeStyle(int tier = 0, string? badgeIcon = null, string? color = null);

sealed record LeaguesStyle
{
    public List<LeaguesDivisionBadgeStyle> divisions = [];
    public List<LeaguesAvatarFramesStyle> avatarFrames = [];
    public int leagueDivisionLeaderboardListLimit;
}

sealed record LeaguesDivisionBadgeStyle(string id = "", string? badgeIcon = null, string? eventTableIcon = null);

sealed record LeaguesAvatarFramesStyle(string id = "", string? icon = null);

sealed record WinStreakStyle
{
    public WinStreakInfoPopupStyle infoPopup = new();
    public int progressFlameVisibleFromStep;
}

sealed record WinStreakInfoPopupStyle { public List<WinStreakRewardStyle> rewards = []; }

sealed record WinStreakRewardStyle(string name = "", int priority = 0, bool hideDescription = false);

sealed record HomeSceneStyle
{
    public List<string> shortcuts = [];
    public string? referralCarouselItemUrl, leagueEventTablePrefabUrl;

    /// <summary>After so many seconds in the background the game must start anew; the game has its own limit where this has none.</summary>
    public long appInBackgroundTimeout;

    public bool showSpecialDealCarouselItem = true;
    public List<SpecialDealCarouselItemStyle> specialDealCarouselItemConfig = [];
}

sealed record SpecialDealCarouselItemStyle(DayOfWeek day = DayOfWeek.Sunday, string? prefabUrl = null);

sealed record ProfileStyle { public List<ProfileStatStyle> stats = []; }

sealed record ProfileStatStyle(string stat = "", string? prefab = null);

partial struct AppState { public Styles? offerStyles; }
