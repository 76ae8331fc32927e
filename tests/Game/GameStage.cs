namespace GinRummy.Game.Tests;

/// <summary>
/// The game's core on a test stage, with screens and services that the test brings. The test's thread is the game's main thread:
/// what follows an await runs when frames do.
/// </summary>
sealed class GameStage : IDisposable
{
    readonly SynchronizationContext? before = SynchronizationContext.Current;

    public GameStage(Action<Bindings>? install = null)
    {
        SynchronizationContext.SetSynchronizationContext(Test.Stage.Context);
        try
        {
            Game = Container.Build(Test.Stage, bindings =>
            {
                CoreInstaller.Install(bindings);
                bindings.Instance(new DateTimeProvider(Test.Time));
                UseTestTime(bindings);
                bindings.Instance(new Device(Folder));
                bindings.Single<LifeCycleHost>();
                bindings.Instance<ITrackingService>(Tracking);
                bindings.Instance<INetworkStatusService>(Network);
                bindings.Map(app => app.AddReducer<AssumeAction, AssumeReducer>());
                install?.Invoke(bindings);
                bindings.Instance(new VLBuildConfig { buildType = "test" });
                bindings.Single<AppMapping>();
            });
            Dispatcher = Game.Resolve<Dispatcher>();
            Game.Start();
            Dispatcher.Start();
        }
        catch
        {
            // This stage gets no more frames, so nothing that is awaited after the failure may wait for them.
            SynchronizationContext.SetSynchronizationContext(before);
            throw;
        }
    }

    /// <summary>A game with nothing but its home, and what the test adds.</summary>
    public static GameStage WithHome(Action<Bindings> install) => new(bindings =>
    {
        FrameworkInstaller.Install(bindings);
        UseTestTime(bindings);
        ConfigInstaller.Install(bindings);
        NetworkInstaller.Install(bindings);
        AssetInstaller.Install(bindings);
        DeeplinkInstaller.Install(bindings);
        InventoryInstaller.Install(bindings);
        RewardsInstaller.Install(bindings);
        ShopInstaller.Install(bindings);
        HomeInstaller.Install(bindings);
        InboxInstaller.Install(bindings);
        MarketingInstaller.Install(bindings);
        bindings.Single<PlayerStatisticsService>();
        install(bindings);
    });

    /// <summary>Home and the shop, with all that players read there.</summary>
    public static GameStage WithShop(Action<Bindings> install)
    {
        var game = WithHome(bindings =>
        {
            bindings.Single<ActivityBonusService>();
            OnboardingInstaller.Install(bindings);
            install(bindings);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
        return game;
    }

    /// <summary>For the server, too, it is as late as the test says.</summary>
    static void UseTestTime(Bindings bindings) =>
        bindings.Single<IServerTimeService>(game => new FakeServerTime(game.Resolve<Stage>().Time));

    public TestStage Test { get; } = new();
    public Container Game { get; }
    public Dispatcher Dispatcher { get; }
    public Tracked Tracking { get; } = new();
    public SwitchedNetwork Network { get; } = new();
    public string Folder { get; } = Directory.CreateTempSubdirectory("gin-test").FullName;
    public DispatcherConfig App => Game.Resolve<DispatcherConfig>();
    public SceneService Scenes => Game.Resolve<SceneService>();
    public IPopupService Popups => Game.Resolve<IPopupService>();

    /// <summary>Changes the state directly, instead of playing through everything that would lead there.</summary>
    public void Assume(Func<AppState, AppState> change) => Enqueue(new AssumeAction(change));

    public void Enqueue(Action action) => Game.Resolve<IEventStreamDispatcher>().Enqueue(action);

    /// <summary>The server replaces one of the game's texts.</summary>
    public void Reword(string key, string text) => Game.Resolve<LocalizationService>()
        .ParseAndUpdate($"""<texts xmlns="locale"><text key="{key}">{text}</text></texts>""", "locale");

    /// <summary>Opens a scene and waits until it is shown.</summary>
    public GameStage Open(string scene)
    {
        Scenes.Open(scene, addToHistory: Scenes.currentSceneName != null);
        Test.PlayUntil(() => Dispatcher.AppState.currentScene == scene && Test.Stage.Scenes.Loaded.Count == 2).Frame();
        return this;
    }

    public void Dispose()
    {
        Game.Dispose();
        Test.Dispose();
        SynchronizationContext.SetSynchronizationContext(before);
        Directory.Delete(Folder, true);
    }
}

sealed record AssumeAction(Func<AppState, AppState> change) : Action;

sealed class AssumeReducer : IReducer<AssumeAction>
{
    public AppState Reduce(AppState state, AssumeAction action) => action.change(state);
}

/// <summary>Remembers what was tracked.</summary>
sealed class Tracked : ITrackingService
{
    public List<(string Name, Dictionary<string, object?>? Parameters)> Events { get; } = [];

    public void Track(string eventName, int messageVersion, Dictionary<string, object?>? parameters) => Events.Add((eventName, parameters));
    public void TrackDev(string eventName, Dictionary<string, object?>? parameters) => Events.Add((eventName, parameters));
    public void TrackAnonymously(string eventName, Dictionary<string, object?>? parameters) => Events.Add((eventName, parameters));
    public void Configure(TrackingConfig config) { }
    public void Activate() { }
    public void ActivateAnonymous() { }
}

/// <summary>A network that the test switches off and on.</summary>
sealed class SwitchedNetwork : INetworkStatusService
{
    readonly ObservableProperty<INetworkStatus> status = new(new State(true));

    public IObservableProperty<INetworkStatus> Status => status;
    public void Set(bool online) => status.OnNext(new State(online));

    sealed record State(bool IsOnline) : INetworkStatus
    {
        public NetworkType Type => IsOnline ? NetworkType.ReachableViaLocalAreaNetwork : NetworkType.NotReachable;
    }
}

/// <summary>A server that uses the test's clock.</summary>
sealed class FakeServerTime(TimeProvider time) : IServerTimeService, IServerTime
{
    public IObservableProperty<IServerTime> Time => new ObservableProperty<IServerTime>(this);
    public Task<IServerTime> Update() => Task.FromResult<IServerTime>(this);
    public double GetInterpolatedTime() => time.GetUtcNow().ToUnixTimeMilliseconds() / 1000.0;
    public DateTime GetTime() => time.GetLocalNow().DateTime;
}
