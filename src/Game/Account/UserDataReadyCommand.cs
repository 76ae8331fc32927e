namespace GinRummy.Game;

/// <summary>
/// Spreads the news that the player's document is here, and what it says of the player, among those who belong to no feature.
/// Features take their own part of it with commands of their own.
/// </summary>
sealed class UserDataReadyCommand(
    IShopService shop, StyleService styles, RunTimeConfigService settings, LocalizationService texts, ILocalStorage storage, OnboardingService onboarding,
    ITrackingService tracking, Device device, Stage stage) : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        styles.SetStyles(state.offerStyles!);
        shop.RequestStoreProducts(action.userData.shop);
        EngineConsole.Metadata["vlid"] = action.userData.userId ?? "";
        if (state.urls?.lobby is { } lobby) settings.CurrentConfig.lobbyUrl = lobby;
        if (state.urls?.media is { } media) settings.CurrentConfig.mediaUrl = media;
        SetLocaleData(state);
        Track(state);
        if (state.league?.divisionInstanceInfo is not { } division) return;
        storage.SetLastLeaguePosition(division.position);
        storage.SetLeagueChanges(state.leagueChanges);
    }

    void SetLocaleData(AppState state)
    {
        if (!onboarding.ShouldChangePlayerNameDuringFTUE()) texts.SetLocaleData(LocaleDataKeys.PlayerName, state.userProfile?.name ?? texts.LocalizeString("guest"));
        texts.SetLocaleData(LocaleDataKeys.PlayerXpLevel, state.currentUserXpData?.currentXpLevel ?? 0);
        texts.SetLocaleData(LocaleDataKeys.BoosterUnlocked, state.booster?.isUnlocked == true);
        texts.SetLocaleData(LocaleDataKeys.AutoRefundsForGamesDisabled, !state.autoRefundsForGamesEnabled);
    }

    void Track(AppState state)
    {
        var advertising = new Dictionary<string, object?>
        {
            ["ifa"] = state.advertisingId,
            ["ifv"] = state.vendorId,
            ["ifa_tracking_status"] = PlatformUtil.GetIdfaStatus(state.advertisingId),
        };
        tracking.Track("App_Sync_Successful", 2, new(advertising)
        {
            ["platform"] = TrackingUtility.GetPlatform(),
            ["platform_version"] = device.System,
            ["device_model"] = device.Model,
            ["device_type"] = TrackingUtility.GetDeviceType(device.Kind, stage.ScreenSize.Width, stage.ScreenSize.Height, stage.DotsPerInch),
            ["app_version"] = state.version,
            ["time_zone"] = FormattableString.Invariant($"{DateTimeOffset.Now.Offset.TotalSeconds}"),
            ["language"] = device.Language,
            ["push_enabled"] = "False",
            ["league_position"] = FormattableString.Invariant($"{state.league?.divisionInstanceInfo?.position}"),
        });
        tracking.TrackDev("QA_App_Start_Tracking_State", new(advertising) { ["tracking_enabled"] = state.trackingEnabled.ToString() });
    }
}

/// <summary>Loads the document anew after the server could tell nothing for long. The start loads it anyway.</summary>
sealed class UpdateUserDataCommand(LoadUserDataProcess userData, NavigationHistory history) : ICommand<NotificationServiceLongOutageAction>
{
    public void Execute(AppState state, NotificationServiceLongOutageAction action)
    {
        if (history.GetLast() != SceneNames.Boot) userData.Execute().Forget();
    }
}
