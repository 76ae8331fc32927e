using System.Net;

namespace GinRummy.Game.Tests;

public sealed class BootTests : IDisposable
{
    readonly Server server = new();
    readonly Advertising advertising = new();
    readonly GameStage game;
    readonly List<Action> heard = [];

    public BootTests()
    {
        game = new(bindings =>
        {
            ConfigInstaller.Install(bindings);
            bindings.Single(game => new WebRequests(server, game.Resolve<Stage>().Time));
            bindings.Single<CheckAppVersionProcess>();
            bindings.Single<AppLifeCycleService>();
            MarketingInstaller.Install(bindings);
            bindings.Single<AccountWindow>();
            bindings.Single<FacebookService>();
            bindings.Single<LoadFacebookDataProcess>();
            bindings.Instance<IAssetManager>(new NoPictures());
            bindings.Instance<IAdvertisingHelper>(advertising);
            bindings.Single<CheckLinkedAccountProcess>();
        });
        game.Game.Resolve<RunTimeConfigService>().Load(RuntimeConfigType.Live);
        game.App.AddReducer<VersionValidAction, VersionReducer>().AddReducer<VersionInvalidAction, VersionReducer>();
        game.App.AddListener<VersionValidAction>((action, _) => heard.Add(action));
        game.App.AddListener<VersionInvalidAction>((action, _) => heard.Add(action));
        game.App.AddListener<AppInstalledAction>((action, _) => heard.Add(action));
        game.App.AddListener<AppStartedAction>((action, _) => heard.Add(action));
    }

    public void Dispose() => game.Dispose();

    [Fact]
    public void Only_a_clear_refusal_keeps_a_version_out()
    {
        foreach (var (answer, status) in new[]
        {
            (204, VersionStatus.Valid), (400, VersionStatus.UnknownDevice), (404, VersionStatus.AppTooOld),
            (500, VersionStatus.StatusCheckError), (503, VersionStatus.Maintenance), (200, VersionStatus.Unknown),
        })
        {
            server.Status = answer;
            Assert.Equal(status, Ask());
            Assert.Equal(status == VersionStatus.AppTooOld, Assert.Single(heard) is VersionInvalidAction);
        }
        Assert.Equal($"/version/android/{game.Game.Resolve<Device>().AppVersion} application/x-www-form-urlencoded", server.LastCall);
        game.Game.Resolve<RunTimeConfigService>().CurrentConfig.checkVersion = false;
        Assert.Equal(VersionStatus.NotMarkedToCheck, Ask());
    }

    VersionStatus Ask(System.Action? meanwhile = null)
    {
        heard.Clear();
        game.Game.Resolve<CheckAppVersionProcess>().Execute().Forget();
        meanwhile?.Invoke();
        Wait(() => heard.Count > 0);
        return game.Dispatcher.AppState.appVersionStatus;
    }

    /// <summary>The answers take a moment of real time.</summary>
    void Wait(Func<bool> condition) => game.Test.PlayUntil(() =>
    {
        Thread.Sleep(1);
        return condition();
    }, seconds: 600);

    [Fact]
    public void Without_a_network_the_version_check_is_repeated_every_three_seconds()
    {
        server.Status = 0;
        Assert.Equal(VersionStatus.Valid, Ask(() =>
        {
            Wait(() => server.Calls == 3);
            Assert.True(game.Test.Stage.Now >= 6);
            server.Status = 204;
        }));
    }

    [Fact]
    public void The_first_start_gives_the_installation_a_permanent_id()
    {
        Start();
        var installed = Assert.IsType<AppInstalledAction>(heard[0]);
        Assert.Equal(installed.clientId, Assert.IsType<AppStartedAction>(heard[1]).clientId);
        heard.Clear();
        Start();
        Assert.Equal(installed.clientId, Assert.IsType<AppStartedAction>(Assert.Single(heard)).clientId);
    }

    [Fact]
    public void Nobody_waits_long_for_the_advertising_id()
    {
        advertising.Info = new();
        Start(25.5);
        var started = Assert.IsType<AppStartedAction>(heard[1]);
        Assert.Equal(("", false), (started.advertisingId, started.trackingEnabled));
        advertising.Info.SetResult(new("38400000-8cf0-11bd-b23e-10b96e40000d", false));
        game.Test.Play(1);
        Assert.Equal(2, heard.Count);
    }

    [Fact]
    public void A_player_whose_linked_account_was_locked_out_is_asked_to_sign_in_again()
    {
        game.App.AddReducer<FacebookRequestErrorAction, FacebookTokenInvalidReducer>();
        var token = new FacebookAccessToken("secret", "7", DateTime.MaxValue, [], null, null);
        game.Assume(_ => new() { previousFacebookLoginData = new(token), thirdPartyConnections = ThirdPartyConnectFlags.Facebook });
        server.Status = 400;
        foreach (var (answer, state) in new[]
        {
            ("<html>", ThirdPartyConnectionState.Idle),
            ("""{"error":{"code":190,"type":"OAuthException"}}""", ThirdPartyConnectionState.NotAuthenticated),
        })
        {
            server.Body = answer;
            var check = game.Game.Resolve<CheckLinkedAccountProcess>().Execute();
            Wait(() => check.IsCompleted);
            game.Test.Play(0.1);
            Assert.Equal(state, game.Dispatcher.AppState.connectionProgressState);
        }
        Assert.Equal(ThirdPartyConnectFlags.None, game.Dispatcher.AppState.thirdPartyConnections);
    }

    [Fact]
    public void The_first_screen_suits_the_player()
    {
        var (player, dailyBonus) = (new UserProfile(), new ConsecutiveActivityBonusService(game.Game.Resolve<Mutations>()));
        var migration = new UserMigrationService(game.Game.Resolve<Mutations>(), game.Game.Resolve<ILocalStorage>(), game.Tracking);
        AssertFirst(SceneNames.Home, new() { userProfile = player });
        player.shouldUpdateProfile = true;
        AssertFirst(SceneNames.PlayerProfileForcedUpdate, new() { userProfile = player, deeplinkScene = " " });
        AssertFirst(SceneNames.Shop, new() { userProfile = player, deeplinkScene = SceneNames.Shop });
        dailyBonus.SetData(new() { status = "collectable" });
        AssertFirst(SceneNames.DailyBonus, new() { deeplinkScene = SceneNames.Shop });
        AssertFirst(SceneNames.FacebookReauthenticate,
            new() { deeplinkScene = SceneNames.Shop, connectionProgressState = ThirdPartyConnectionState.NotAuthenticated });
        migration.SetStatus(new("MIGRATED", "reward:cards"));
        AssertFirst(SceneNames.PlayerMigration, new() { deeplinkScene = SceneNames.Shop });

        void AssertFirst(string scene, AppState state) =>
            Assert.Equal(scene,
                new AppSetupProcessCompleteReducer(migration, new(game.Game.Resolve<Mutations>()), dailyBonus).Reduce(state,
                    new()).nextScene);
    }

    void Start(double seconds = 0.1)
    {
        var lifeCycle = game.Game.Resolve<AppLifeCycleService>();
        var ready = lifeCycle.Init();
        game.Test.Play(seconds);
        Assert.True(ready.IsCompletedSuccessfully);
        lifeCycle.Start();
    }

    sealed class Advertising : IAdvertisingHelper
    {
        public TaskCompletionSource<AdvertisingInfo>? Info;
        public Task<AdvertisingInfo> GetInfo() => Info?.Task ?? Task.FromResult(new AdvertisingInfo("", false));
    }

    sealed class NoPictures : IAssetManager
    {
        public Task<T> Get<T>(string identifier, float? timeout) => throw new InvalidOperationException();
    }

    /// <summary>Answers every call with the same status; 0 means no answer.</summary>
    sealed class Server : HttpMessageHandler
    {
        public int Status, Calls;
        public string LastCall = "", Body = "";

        protected override Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellation)
        {
            Calls++;
            LastCall = $"{request.RequestUri!.AbsolutePath} {request.Content?.Headers.ContentType}";
            return Status == 0 ? throw new HttpRequestException("No network")
                : Task.FromResult(new HttpResponseMessage((HttpStatusCode)Status) { Content = new StringContent(Body) });
        }
    }
}
