namespace GinRummy.Game;

/// <summary>The player's document has come: at the start, and whenever it was loaded anew.</summary>
sealed record UserDataReadyAction(VelloranUserData userData, VelloranConfiguration configuration, VelloranUrls? urls) : Action;

/// <summary>Spreads the player's document over the state. What the document leaves out keeps its value, or becomes empty.</summary>
sealed class UserDataReadyReducer(TablesService tables) : IReducer<UserDataReadyAction>
{
    const int BackgroundRefreshTimeout = 600;

    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        var userData = action.userData;
        state.backgroundRefreshTimeout = BackgroundRefreshTimeout;
        state.userProfile = new(userData.userId, userData.profile) { customerServiceUserCategories = userData.customerServiceUserCategories };
        state.featureFlags = [.. userData.splittests?.features.Select(feature => feature.name) ?? []];

        ReduceExperience(ref state, userData);
        ReduceTables(ref state, userData);
        ReduceInventory(ref state, userData);
        ReduceLeagues(ref state, userData.leagues);

        state.referral = userData.referral ?? new();
        state.receivedInvitations = userData.buddyInvitations?.receivedInvitations ?? [];
        state.subscriptionsInfo = userData.subscriptionsInfo;
        state.appRating = userData.appRating;
        if (userData.temporaryUserFlags is { } flags) state.temporaryUserFlags = new(flags);

        ReduceConfiguration(ref state, action.configuration);
        if (action.urls is { } urls) state.urls = urls with { media = urls.media == null ? null : UrlUtil.AddSchema(urls.media) };
        return state;
    }

    static void ReduceExperience(ref AppState state, VelloranUserData userData)
    {
        state.currentUserXpData = XpDataModel.UpdateModel(state.currentUserXpData, userData.xp?.status) ?? new();
        state.features = userData.xp?.requirements?.features;
        state.unlockedFeatures = userData.xp?.unlockedFeatures.Except(state.unlockedFeatures ?? []).ToArray();
        state.doubleUp = DoubleUpModel.ReadDoubleUpModel(userData.xp);
        var boosterNews = userData.inbox.Exists(message => message.messageId == "xp:unlock:feature:booster");
        state.booster = BoosterModel.ReadBoosterModel(userData.xp, boosterNews);
        if (userData.xp != null) state.leaguesXp = LeagueXpModel.ReadLeagueXpModel(userData.xp);
    }

    /// <summary>Also chooses the variant and the table that the player played last, if they are still on offer.</summary>
    void ReduceTables(ref AppState state, VelloranUserData userData)
    {
        GameVariant[] modes = [GameVariant.Classic, GameVariant.Quick, GameVariant.Oklahoma];
        var selection = userData.tablesSelection;
        if (selection?.tables != null)
        {
            tables.SetTablesData(selection.tables, userData.xp?.requirements?.tables ?? [], userData.inbox);
            modes = [.. selection.variants.Select(name => new GameVariant(name)).Union(modes)];
            state.rematchWaitTimeout = selection.rematchWaitTimeout;
        }
        else Log.Warn("UserData: No tablesSelection");
        if (selection?.userDefaults == null) Log.Warn("UserData: No tablesSelection userDefaults");

        var mode = new GameVariant(selection?.userDefaults?.variant ?? GameVariant.Classic);
        state.gameModes = modes;
        state.selectedGameMode = state.selectedGameModeTableStakes = modes.Contains(mode) ? mode : modes[0];
        state.autoRefundsForGamesEnabled = userData.autoRefundsForGamesEnabled;
        tables.selectedTableId = selection?.userDefaults?.tableId ?? "1";
        if (tables.tableList is [var first, ..] list && !list.Any(table => table.id == tables.selectedTableId))
            tables.selectedTableId = first.id;
    }

    static void ReduceInventory(ref AppState state, VelloranUserData userData)
    {
        state.pendingShopItems = [];
        if (userData.inventory != null) state.SetInventory(userData.inventory, userData.inbox);
        else
        {
            Log.Warn("UserData: No inventory");
            state.inventory = new();
        }
        if (userData.activityBonusList != null) state.activityBonusData.activityBonuses = userData.activityBonusList;
        else Log.Warn("UserData: No activityBonus");
        if (userData.boxInfo.Count == 0) Log.Warn("UserData: No boxInfo");
        state.rewardsInfo = SuitcaseUtil.SortSuitcaseInfoByTier(userData.boxInfo);
    }

    static void ReduceLeagues(ref AppState state, LeagueDataResponseLeague? league)
    {
        var before = state.leaguePositionInLastSession;
        var hasMoved = before != 0 && league?.divisionInstanceInfo is { } own && own.position != before;
        state.league = league;
        state.leagueReward = league?.rewards.FirstOrDefault();
        state.leagueChanges = hasMoved || state.leagueReward != null ? 1 : 0;
        if (state.leagueReward != null) state.processedRewardSeasonId = state.leagueReward.seasonId;
    }

    static void ReduceConfiguration(ref AppState state, VelloranConfiguration configuration)
    {
        state.networkQualityThresholdConfig = configuration.network_quality_threshold_config;
        state.offerStyles = configuration.special_offer_styles;
        state.friendRequestBatchSize =
            configuration.social_config is { friendRequestBatchSize: not 0 and var size } ? size : SocialConfig.DefaultBatchSize;
        Take(configuration.bottom_bar?.order, ref state.bottomBarConfig);
        Take(configuration.helpshift?.FAQs, ref state.helpshiftConfig);
        Take(configuration.locale_config?.locales, ref state.locales);
        Take(configuration.asset_manager_config?.url, ref state.assetManagerConfigUrl);
        Take(configuration.lobby_direct_challenge_configuration, ref state.challengeData.challengeConfig);
        Take(configuration.inventory_client_config, ref state.inventoryClientConfig);
        Take(configuration.sticker_config, ref state.stickerState.stickerConfig);
        if (configuration.legal is { } legal)
            state.legalConfig = new(legal.terms?.Trim('"'), legal.privacy?.Trim('"'), legal.fairPlay?.Trim('"'), legal.imprint?.Trim('"'));

        static void Take<T>(T? news, ref T? field) where T : class => field = news ?? field;
    }
}
