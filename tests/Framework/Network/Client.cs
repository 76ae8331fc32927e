using GinRummy.Server;

namespace GinRummy.Framework.Tests;

/// <summary>
/// The services that talk to the servers, with their own local server. The test moves the client's clock, which stands still while a
/// request is on its way: it measures only the time that the client itself waits.
/// </summary>
sealed class Client : IDisposable
{
    readonly SynchronizationContext? before = SynchronizationContext.Current;
    readonly TestStage test = new();
    readonly string folder = Directory.CreateTempSubdirectory("gin-test").FullName;
    readonly ServerOptions serverOptions;
    readonly Action<Bindings>? install;
    LocalServer server;
    Container services;

    /// <summary>Tests keep their threads busy, and the servers need some too.</summary>
    static Client() => ThreadPool.SetMinThreads(64, 64);

    public Client(Func<ServerOptions, ServerOptions>? options = null, Action<Bindings>? install = null)
    {
        SynchronizationContext.SetSynchronizationContext(test.Stage.Context);
        this.install = install;
        var usual = new ServerOptions { Time = test.Time, OpenBackstage = true };
        serverOptions = options?.Invoke(usual) ?? usual;
        server = Task.Run(() => LocalServer.Start(serverOptions)).Result;
        Wire = new(test.Time);
        services = Open();
    }

    public Backstage Server => server.Backstage!;
    public Storage Storage { get; } = new();
    public TrackingConfig Tracking { get; set; } = new(
        new(10_000, 3000, 20, 200, false, "social/rest/gin/tracking/messages", 0),
        new(10_000, 1000, 20, 50, true, "social/rest/gin/tracking/messages", 0),
        new(100, 0, 20, 10, true, "social/rest/gin/tracking/anonymousMessages", 0));
    public Wire Wire { get; }
    public double Now => test.Stage.RealTime;

    public T Get<T>() where T : notnull => services.Resolve<T>();

    public void Minimise() => ((IWindowContent)test.Stage).Minimised();
    public void Restore() => ((IWindowContent)test.Stage).Restored();

    /// <summary>Lets the machine sleep. Timers sleep too, but the clock goes on.</summary>
    public void Sleep(TimeSpan time)
    {
        test.Time.AdjustTime(test.Time.GetUtcNow() + time);
        Frame();
    }

    /// <summary>Stops the server, and starts it again at the same address after some time.</summary>
    public void RestartServer(double pause)
    {
        Task.Run(async () => await server.DisposeAsync()).Wait();
        Play(pause);
        server = Task.Run(() => LocalServer.Start(serverOptions with { Port = new Uri(server.Address).Port })).Result;
    }

    /// <summary>Ends the game and starts it again.</summary>
    public void Restart()
    {
        services.Dispose();
        Wire.Settle();
        Wire.Forget();
        services = Open();
    }

    Container Open() => Container.Build(test.Stage, bindings =>
    {
        bindings.Instance(new Device(folder));
        FrameworkInstaller.Install(bindings);
        CommunicationInstaller.Install(bindings);
        bindings.Instance(new WebRequests(Wire, test.Time));
        bindings.Instance(new BackendConfig(server.Address + "/", "social/rest/gin/graphql", "social/rest/gin/graphql/public"));
        bindings.Instance(new AuthenticationConfig("social/rest/gin/auth/v1", Storage.ClientId, false));
        bindings.Instance(new NetworkStatusConfig(new(server.Address + "/gen_204") { Method = HttpMethod.Get, MaxRetries = 0 }, 204));
        bindings.Instance(new NotificationConfig(
            server.Address.Replace("http", "ws") + "/social/ws/gin/v2/notification/device?Authorization=Bearer%20{tokenData}",
            TimeSpan.FromSeconds(10)));
        bindings.Instance<IAuthenticationStorage>(Storage);
        bindings.Instance<IPreferenceStore>(Storage);
        bindings.Instance(Tracking);
        install?.Invoke(bindings);
    }).Start();

    public Client Play(double seconds)
    {
        for (var end = Now + seconds; Now < end; Frame()) { }
        return this;
    }

    /// <summary>Lets time pass until something is true.</summary>
    public void PlayUntil(Func<bool> condition, double seconds = 90)
    {
        for (var end = Now + seconds; !condition(); Frame())
            if (Now > end) throw new TimeoutException($"Not within {seconds} s");
    }

    /// <summary>Lets time pass until a task has ended.</summary>
    public T Finish<T>(Task<T> task)
    {
        PlayUntil(() => task.IsCompleted);
        return task.GetAwaiter().GetResult();
    }

    public string Ask(string query) => Finish(Send(query)).Data;
    public Task<IResponse> Send(string query) => Get<IGraphQlService>().MakePrivateRequest(query, TestContext.Current.CancellationToken);

    void Frame()
    {
        Wire.Settle();
        test.Frame(0.1);
    }

    public void Dispose()
    {
        services.Dispose();
        Wire.Dispose();
        Task.Run(async () => await server.DisposeAsync()).Wait();
        test.Dispose();
        SynchronizationContext.SetSynchronizationContext(before);
        Directory.Delete(folder, true);
    }
}

/// <summary>The data stored on the player's machine.</summary>
sealed class Storage : IAuthenticationStorage, IPreferenceStore
{
    IToken? token;
    int version = -1;

    public string ClientId { get; } = Guid.NewGuid().ToString();
    public (string Provider, string Token) Login { get; set; } = ("NONE", "");

    public void SetToken(IToken token) => this.token = token;
    public IToken? GetToken() => token;
    public bool HasToken() => token != null;
    public void SetClientVersion(int version) => this.version = version;
    public int GetClientVersion() => version;
    public string GetThirdPartyTokenProvider() => Login.Provider;
    public string GetThirdPartyTokenString() => Login.Token;
    public void ClearThirdPartyToken() => Login = ("NONE", "");
    public string? GetAndroidId() => null;

    /// <summary>The values as they are on the disk.</summary>
    public Dictionary<string, object> Saved { get; private set; } = [];

    Dictionary<string, object> values = [];

    public void SetInt(string key, int value) => values[key] = value;
    public int GetInt(string key, int defaultValue) => (int)values.GetValueOrDefault(key, defaultValue);
    public void SetFloat(string key, float value) => values[key] = value;
    public float GetFloat(string key, float defaultValue) => (float)values.GetValueOrDefault(key, defaultValue);
    public void SetString(string key, string value) => values[key] = value;
    public string GetString(string key, string defaultValue) => (string)values.GetValueOrDefault(key, defaultValue);
    public bool HasKey(string key) => values.ContainsKey(key);
    public void DeleteKey(string key) => values.Remove(key);
    public void DeleteAll() => values.Clear();
    public void Save() => Saved = new(values);
}
