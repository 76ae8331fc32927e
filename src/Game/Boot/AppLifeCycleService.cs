namespace GinRummy.Game;

/// <summary>Gives this installation its id, and tells the game about the life cycle of the program.</summary>
sealed class AppLifeCycleService(
    ILifeCycleEventSource lifeCycle, ClientId clientId, ILocalStorage storage, IAdvertisingHelper advertising, Device device, Stage stage,
    IEventStreamDispatcher events)
{
    /// <summary>After this time the game starts without an advertising id.</summary>
    static readonly TimeSpan AdvertisingTimeout = TimeSpan.FromSeconds(25);

    string advertisingId = "";
    bool trackingEnabled;

    /// <summary>Makes sure that the installation has a client id.</summary>
    public async Task Init()
    {
        lifeCycle.OnQuitApplicationEvent.AddListener(() => events.Enqueue(new AppQuitAction()));
        lifeCycle.OnEnterBackgroundEvent.AddListener(() => events.Enqueue(new EnterBackgroundAction()));
        lifeCycle.OnEnterForegroundEvent.AddListener(() => events.Enqueue(new EnterForegroundAction()));
        lifeCycle.OnBackButtonEvent.AddListener(() => events.Enqueue(new BackButtonAction()));
        lifeCycle.OnGamePlayStart.AddListener(() => events.Enqueue(new GamePlayStartedAction()));
        lifeCycle.OnGamePlayFinish.AddListener(() => events.Enqueue(new GamePlayFinishedAction()));

        await RequestAdvertisingId();
        var isFirstStart = !clientId.IsKnown;
        var name = clientId.Value;
        if (!isFirstStart) return;
        EngineConsole.Info($"[TOKEN] ifa/advertisingId: {advertisingId} ifv/vendor {device.Id}");
        events.Enqueue(new AppInstalledAction(name, device.Id, advertisingId));
    }

    async Task RequestAdvertisingId()
    {
        try
        {
            var info = await advertising.GetInfo().WaitAsync(AdvertisingTimeout, stage.Time);
            advertisingId = string.IsNullOrEmpty(info.Id) ? AdvertisingInfo.None : info.Id;
            trackingEnabled = !info.IsLimited && advertisingId != AdvertisingInfo.None;
        }
        catch (Exception error)
        {
            Log.Warn("RequestAdvertisingIdentifierError "
                + (error is TimeoutException ? "Timeout Waiting for RequestAdvertisingIdentifierAsync" : error.Message));
        }
    }

    /// <summary>Tells the game that it is starting, and passes on what was stored.</summary>
    public void Start()
    {
        events.Enqueue(new AppStartedAction(storage)
        {
            appVersion = device.AppVersion,
            clientId = clientId.Value,
            vendorId = device.Id,
            advertisingId = advertisingId,
            trackingEnabled = trackingEnabled,
        });
        // The window was minimised before the game could hear of it.
        if (!lifeCycle.InFocus) events.Enqueue(new EnterBackgroundAction());
    }
}
