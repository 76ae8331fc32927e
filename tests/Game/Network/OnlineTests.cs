namespace GinRummy.Game.Tests;

public sealed class OnlineTests : IDisposable
{
    readonly ObservableProperty<string?> account = new(null);
    readonly List<string> heard = [];
    readonly GameStage game;

    public OnlineTests()
    {
        game = new(bindings =>
        {
            bindings.Instance<IAccountService>(new Account(account));
            bindings.Single<NetworkStatusServiceAdapter>();
            bindings.Single<AuthenticationServiceAdapter>();
            bindings.Single<OfflineOverlay>();
            bindings.Map(NetworkInstaller.Map);
            bindings.Map(app => app.AddCommand<UpdateCurrentSceneAction, DescribeSceneCommand>());
            bindings.Screen<PlainScene>("Table", SceneKind.MindsNetwork);
        });
        game.Game.Resolve<LocalizationService>().LoadAppLocale("en-US");
    }

    public void Dispose() => game.Dispose();

    SceneObject? Overlay => game.Test.Stage.Overlay.Named("Offline");

    [Fact]
    public void The_game_is_told_who_is_signed_in()
    {
        game.App.AddListener<NewUserIdAction>((action, _) => heard.Add(action.userId ?? "nobody"));
        account.OnNext("42");
        game.Game.Resolve<AuthenticationServiceAdapter>().Start();
        account.OnNext("43");
        account.OnNext(null);
        Assert.Equal(["42", "43", "nobody"], heard);
        Assert.Equal("43", game.Game.Resolve<LocalizationService>().localeData.GetRawEntry("userId"));
    }

    [Theory]
    [InlineData(0, "Error")]
    [InlineData(69, "Good")]
    [InlineData(70, "Mediocre")]
    [InlineData(499, "Bad")]
    [InlineData(999, "VeryBad")]
    [InlineData(1000, "Error")]
    public void The_network_is_as_good_as_its_last_ping(int milliseconds, string expected)
    {
        var service = new NetworkQualityService(new(new Pings(average: milliseconds, last: 0)));
        Assert.Equal(expected, service.GetNetworkQuality().ToString());
        service.SetMainMonitor(new Pings(average: 1, last: milliseconds));
        service.SetThresholds(new() { good = 1, mediocre = 2, bad = 3 });
        Assert.Equal(expected, service.GetNetworkQuality().ToString());
        service.SetThresholds(new() { good = 2000, mediocre = 3000, bad = 4000, worst = 5000 });
        Assert.Equal(milliseconds == 0 ? NetworkQuality.Error : NetworkQuality.Good, service.GetNetworkQuality());
    }

    [Fact]
    public void Players_are_told_when_the_network_is_lost_except_at_a_table_and_during_the_start()
    {
        var adapter = game.Game.Resolve<NetworkStatusServiceAdapter>();
        adapter.Start();
        adapter.Start();
        Lose(SceneNames.Boot, isStarted: false);
        Assert.Null(Overlay);
        Lose("Table");
        Assert.Null(Overlay);

        Lose(SceneNames.Home);
        game.Test.Play(0.5);
        Assert.True(Overlay!.IsActive);
        Assert.Equal("You’re offline", Overlay.Named("Title")!.Get<Label>()!.Text);
        Assert.Equal(Overlay.Named("Veil"), game.Test.Stage.Pointer.Hit(new(20, 20)));

        game.Network.Set(online: true);
        Assert.False(Overlay.IsActive);
        Assert.True(game.Game.Resolve<LocalizationService>().localeData.GetBoolEntry("online"));
        // After the match, they hear of it wherever they go.
        foreach (var scene in new[] { SceneNames.Home, SceneNames.SpecialEvent })
        {
            Lose("Table");
            Assert.False(Overlay.IsActive);
            game.Enqueue(new UpdateCurrentSceneAction(scene));
            Assert.True(Overlay.IsActive);
        }

        // The message disappears when the network is back, whatever scene is open by then.
        game.Assume(state => state with { currentScene = "Table" });
        game.Network.Set(online: true);
        Assert.False(Overlay.IsActive);

        void Lose(string scene, bool isStarted = true)
        {
            game.Network.Set(online: true);
            game.Assume(state => state with { currentScene = scene, monitorOnlineState = isStarted });
            game.Network.Set(online: false);
            Assert.False(game.Dispatcher.AppState.online);
        }
    }

    [Theory]
    [InlineData(204, true), InlineData(401, false), InlineData(0, false)]
    public void A_session_is_valid_only_if_the_servers_pages_have_said_so(int status, bool isValid)
    {
        using var game = new GameStage(ConfigInstaller.Install);
        var (settings, pages) = (game.Game.Resolve<RunTimeConfigService>(), new Pages(status));
        settings.Load(RuntimeConfigType.Live, "127.0.0.1");
        var session = new CheckSessionService(new(pages, game.Test.Time), settings);
        Assert.False(session.IsSessionValid());
        var check = session.CheckSession();
        // To describe a failure, the host's address is looked up, and that takes real time.
        Assert.True(SpinWait.SpinUntil(() => game.Test.Frame(0) != null && check.IsCompleted, TimeSpan.FromSeconds(20)));
        Assert.Equal((isValid, "https://127.0.0.1/vl/checkSession response_type=token"), (session.IsSessionValid(), pages.Asked));
    }

    sealed class Pages(int status) : HttpMessageHandler
    {
        public string Asked { get; private set; } = "";

        protected override async Task<HttpResponseMessage> SendAsync(HttpRequestMessage request, CancellationToken cancellation)
        {
            Asked = $"{request.RequestUri} {await request.Content!.ReadAsStringAsync(cancellation)}";
            return status == 0 ? throw new HttpRequestException("Nobody there") : new((System.Net.HttpStatusCode)status);
        }
    }

    sealed class Pings(int average, int last) : INetworkQualityMonitor
    {
        public TimeSpan AveragePingTime => TimeSpan.FromMilliseconds(average);
        public TimeSpan LastPingTime => TimeSpan.FromMilliseconds(last);
    }

    sealed class Account(IObservableProperty<string?> userId) : IAccountService
    {
        public IObservableProperty<string?> UserId => userId;
        public Task<bool> HasAccount() => Task.FromResult(true);
    }
}
