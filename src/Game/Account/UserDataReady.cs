namespace GinRummy.Game;

/// <summary>Takes over the parts of the player's document that belong to no feature.</summary>
sealed class UserDataReadyReducer : IReducer<UserDataReadyAction>
{
    public AppState Reduce(AppState state, UserDataReadyAction action)
    {
        state.featureFlags = [.. action.userData.splittests?.features.Select(feature => feature.name) ?? []];
        if (action.userData.temporaryUserFlags is { } flags) state.temporaryUserFlags = new(flags);
        if (action.urls is { } urls) state.urls = urls with { media = urls.media == null ? null : UrlUtil.AddSchema(urls.media) };
        return state;
    }
}

/// <summary>Tells the services where the servers are, and reports who is playing on what device.</summary>
sealed class UserDataReadyCommand(RunTimeConfigService settings, ITrackingService tracking, Device device, Stage stage,
    IEventStreamDispatcher events)
    : ICommand<UserDataReadyAction>
{
    public void Execute(AppState state, UserDataReadyAction action)
    {
        EngineConsole.Metadata["vlid"] = action.userData.userId ?? "";
        if (state.urls?.lobby is { } lobby) settings.CurrentConfig.lobbyUrl = lobby;
        if (state.urls?.media is { } media) settings.CurrentConfig.mediaUrl = media;
        if (action.isCounted) Track(state);
        events.Enqueue(new UserDataTakenAction());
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
            ["device_type"] =
                TrackingUtility.GetDeviceType(device.Kind, stage.ScreenSize.Width, stage.ScreenSize.Height, stage.DotsPerInch),
            ["app_version"] = state.version,
            ["time_zone"] = FormattableString.Invariant($"{DateTimeOffset.Now.Offset.TotalSeconds}"),
            ["language"] = device.Language,
            ["push_enabled"] = $"{device.TakesPushes}",
            ["league_position"] = FormattableString.Invariant($"{state.league?.divisionInstanceInfo?.position}"),
        });
        tracking.TrackDev("QA_App_Start_Tracking_State", new(advertising) { ["tracking_enabled"] = state.trackingEnabled.ToString() });
    }
}

/// <summary>
/// Reloads the player's document when the game may be out of step with the server: after trouble with an answer, when pushes
/// resume after a long outage, when a subscription ends, or when a day ends, and the missions with it. Until the start of the game has
/// loaded it once, there is nothing to reload.
/// </summary>
sealed class UpdateUserDataCommand(LoadUserDataProcess userData) : ICommand<Action>
{
    public void Execute(AppState state, Action action)
    {
        if (state.currentScene != SceneNames.Boot || userData.HasLoaded)
            userData.CatchUp(isCounted: action is NotificationServiceLongOutageAction or SubscriptionExpiredAction).Forget();
    }
}
