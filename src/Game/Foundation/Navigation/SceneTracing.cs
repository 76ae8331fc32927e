namespace GinRummy.Game;

/// <summary>Events that may have slowed down the loading of a screen.</summary>
struct Disturbance
{
    public bool Background, Offline;
}

/// <summary>Reports how long screens take to appear.</summary>
sealed class SceneTracing(Stage stage, ITrackingService tracking, Device device, IEnumerable<ScreenEntry> screens)
{
    public void SceneLoaded(string scene, TimeSpan time, Disturbance disturbance) =>
        Track("Scene_Tracing", scene, time, disturbance);

    public void PopupLoaded(string scene, TimeSpan time) => Track("Scene_Tracing", scene, time, null);

    /// <summary>Reports the first screen on which the player can do something. The time is counted from the start of the program.</summary>
    public void Started(string scene, Disturbance disturbance) =>
        Track("Startup_Tracing", scene, TimeSpan.FromSeconds(stage.RealTime), disturbance);

    void Track(string name, string scene, TimeSpan time, Disturbance? disturbance)
    {
        var parameters = new Dictionary<string, object?>
        {
            ["scene_name"] = screens.FirstOrDefault(screen => screen.Name == scene)?.ReportedAs ?? scene,
            ["scene_loading_time"] = (int)time.TotalMilliseconds,
        };
        if (disturbance is { } met) (parameters["background"], parameters["offline"]) = (met.Background, met.Offline);
        parameters["device_model"] = device.Model;
        parameters["app_version"] = device.AppVersion;
        parameters["platform"] = TrackingUtility.GetPlatform();
        tracking.TrackDev(name, parameters);
    }
}
