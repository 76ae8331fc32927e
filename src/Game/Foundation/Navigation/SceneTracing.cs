using R3;

namespace GinRummy.Game;

/// <summary>Measures how long screens take to appear, and reports it.</summary>
sealed class SceneTracing(
    Stage stage, ITrackingService tracking, Device device, DateTimeProvider clock, ILifeCycleEventSource lifeCycle,
    Lazy<INetworkStatusService> network, IEnumerable<ScreenEntry> screens) : IInitializable, IDisposable
{
    /// <summary>When each screen began to load.</summary>
    readonly Dictionary<string, DateTime> startTime = [];

    /// <summary>When the game last went to the background, and last lost its network. Either may have slowed down a screen.</summary>
    DateTime background, offline;

    IDisposable? networkStatus;
    bool startup = true;

    public void Initialize() => lifeCycle.OnEnterBackgroundEvent.AddListener(() => background = clock.UtcNow);

    /// <summary>From now on, the reports include whether the network was lost in the meantime.</summary>
    /// <param name="isTimed">Whether it is measured how long the program takes to start.</param>
    public void OnAppStart(bool isTimed)
    {
        startup = isTimed;
        networkStatus = network.Value.Status.Observe().Subscribe(status =>
        {
            if (!status.IsOnline) offline = clock.UtcNow;
        });
    }

    public void Dispose() => networkStatus?.Dispose();

    public void Begin(string screen) => startTime[screen] = clock.UtcNow;

    /// <summary>How long a screen has been loading until now.</summary>
    public TimeSpan TimeOf(string screen) => clock.UtcNow - startTime[screen];

    public void PopupLoaded(string popup) => Track("Scene_Tracing", popup, TimeOf(popup));

    /// <summary>
    /// Also reports the first scene in which the player can do something. That time is counted from the start of the program.
    /// </summary>
    public void SceneLoaded(string scene, TimeSpan time)
    {
        Track("Scene_Tracing", scene, time, startTime[scene]);
        if (!startup || !screens.Any(screen => screen.Name == scene && screen.Kind.HasFlag(SceneKind.EndsStart))) return;
        startup = false;
        Track("Startup_Tracing", scene, TimeSpan.FromSeconds(stage.RealTime), DateTime.MinValue);
    }

    /// <param name="since">If given, the report says whether the game was in the background or offline since then.</param>
    void Track(string name, string screen, TimeSpan time, DateTime? since = null)
    {
        var parameters = new Dictionary<string, object?>
        {
            ["scene_name"] = screens.FirstOrDefault(entry => entry.Name == screen)?.ReportedAs ?? screen,
            ["scene_loading_time"] = (int)time.TotalMilliseconds,
        };
        if (since != null) (parameters["background"], parameters["offline"]) = (background > since, offline > since);
        parameters["device_model"] = device.Model;
        parameters["app_version"] = device.AppVersion;
        parameters["platform"] = TrackingUtility.GetPlatform();
        tracking.TrackDev(name, parameters);
    }
}
