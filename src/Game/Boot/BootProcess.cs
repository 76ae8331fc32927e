namespace GinRummy.Game;

/// <summary>The first thing that runs: chooses the world to play in, starts the services, and opens the loading screen.</summary>
sealed class BootProcess(
    Dispatcher dispatcher, VLBuildConfig build, RunTimeConfigService settings, ILocalStorage storage, LocalizationService texts,
    AppLifeCycleService lifeCycle, SceneService scenes, SceneTracing tracing, ITrackingService tracking,
    Lazy<IServerTimeService> serverTime, OwnServer ownServer, IPopupService popups, Stage stage, Device device, Handover? handover = null)
    : IInitializable
{
    /// <summary>Whether testers can choose another server and see more details.</summary>
    bool backendSelectEnabled;

    /// <summary>Completes when the loading screen has been requested. Fails if the game can't start on this machine.</summary>
    public Task Finished { get; private set; } = Task.CompletedTask;

    public void Initialize()
    {
        if (handover == null) Track();
        dispatcher.Start();
        texts.LoadAppLocale(device.Culture);
        if (build.IsForPlayers)
            Finished = FinalizeBootProcess(RuntimeConfigType.Live, null, restoreOldUser: true, blockCrmMessages: false);
        else
        {
            backendSelectEnabled = true;
            if (storage.Get(WorldSettings.World) is { } world)
                Finished = FinalizeBootProcess(world, null, !storage.Get(WorldSettings.IsPreviousPlayerForgotten),
                    !storage.Get(WorldSettings.CrmMessages));
            else popups.Show(PopupNames.BackendSelection, blockBackground: false);
        }
    }

    /// <summary>Reports what kind of machine the game is played on.</summary>
    void Track()
    {
        var card = stage.Window.Card;
        var basics = new Dictionary<string, object?>
        {
            ["app_version"] = device.AppVersion,
            ["guest_id"] = device.Id,
            ["app_platform"] = TrackingUtility.GetPlatform(),
        };
        tracking.TrackAnonymously("Boot_Tracing", new(basics)
        {
            ["app_genuine"] = true,
            ["device_model"] = device.Model,
            ["device_type"] = device.Kind.ToString(),
            ["graphics_device_name"] = card.Name,
            ["graphics_device_type"] = stage.Window.Graphics == null ? "Memory" : "OpenGL",
            ["graphics_device_vendor"] = card.Vendor,
            ["graphics_device_version"] = card.Version,
            ["graphics_memory_size"] = card.MemoryMegabytes,
            ["network_interfaces"] = string.Join(',', device.Networks.Select(network => network.Name)),
        });
        tracking.TrackDev("Boot_Tracing", basics);
    }

    public async Task FinalizeBootProcess(RuntimeConfigType configType, string? overrideBaseUrl, bool restoreOldUser, bool blockCrmMessages)
    {
        if (backendSelectEnabled)
        {
            if (!string.IsNullOrWhiteSpace(overrideBaseUrl)) storage.Set(WorldSettings.Address, overrideBaseUrl);
            overrideBaseUrl = storage.Get(WorldSettings.Address);
        }
        settings.Load(configType, overrideBaseUrl, isForTesters: backendSelectEnabled);
        storage.Set(WorldSettings.World, configType);
        storage.Set(WorldSettings.IsPreviousPlayerForgotten, !restoreOldUser);
        storage.Set(WorldSettings.CrmMessages, !blockCrmMessages);
        EngineConsole.Metadata["environment"] = configType.ToString();

        texts.SetLocaleData(LocaleDataKeys.Mobile, true);
        texts.SetLocaleData(LocaleDataKeys.Os, PlatformUtil.GetPlatform().ToString());

        // The loading screen is built while the server starts.
        scenes.PreloadScene(SceneNames.Boot);
        if (settings.CurrentConfig.IsPlayedHere) settings.CurrentConfig.baseUrl = await ownServer.Address;
        // The first request takes by far the longest, so it is on its way while the rest begins.
        serverTime.Value.Update().Forget();
        await lifeCycle.Init();
        tracking.Activate();
        lifeCycle.Start();
        tracing.OnAppStart(isTimed: handover == null);
        scenes.Open(SceneNames.Boot, addToHistory: false);
    }
}
