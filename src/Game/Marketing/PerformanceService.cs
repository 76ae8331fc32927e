namespace GinRummy.Game;

/// <summary>Measures how the game runs while the player sees it: for how long, how smoothly, and how much battery it uses.</summary>
sealed class PerformanceService(Stage stage, Device device)
{
    /// <summary>With fewer frames per second, players notice stuttering.</summary>
    const int SmoothRate = 30;

    /// <summary>Seconds between two checks whether the device is charging.</summary>
    const float Pause = 10;

    long start = stage.Time.GetTimestamp();
    double framesBefore = stage.ShownFrames;
    float? batteryBefore;
    Routine? watch;

    public void Start()
    {
        Stop();
        (start, framesBefore) = (stage.Time.GetTimestamp(), stage.ShownFrames);
        batteryBefore = device.IsCharging ? null : device.BatteryLevel;
        if (batteryBefore != null) watch = stage.Routines.Start(WatchPlug());
    }

    public void Stop() => watch?.Stop();

    /// <summary>In seconds.</summary>
    public float Duration => (float)stage.Time.GetElapsedTime(start).TotalSeconds;

    /// <summary>The share of frames that were missing. Below 0: there were more than the player needs.</summary>
    public float SkippedFrames => Duration * SmoothRate is > 0 and var due ? (float)(1 - (stage.ShownFrames - framesBefore) / due) : 0;

    /// <summary>The share of the battery that was used, from 0 to 1. It is 0 if the machine was plugged in at any time.</summary>
    public float BatteryConsumption => !device.IsCharging && batteryBefore - device.BatteryLevel is > 0 and var used ? used : 0;

    IEnumerator<object?> WatchPlug()
    {
        while (!device.IsCharging) yield return Wait.RealSeconds(Pause);
        batteryBefore = null;
    }
}

/// <summary>Reports to the developers how smoothly the game ran, whenever the player leaves it.</summary>
sealed class ReportPerformanceCommand(PerformanceService performance, Device device, ITrackingService tracking)
    : ICommand<AppStartedAction>, ICommand<EnterForegroundAction>, ICommand<EnterBackgroundAction>
{
    public void Execute(AppState state, AppStartedAction action) => performance.Start();
    public void Execute(AppState state, EnterForegroundAction action) => performance.Start();

    public void Execute(AppState state, EnterBackgroundAction action)
    {
        tracking.TrackDev("Load_Tracing", new()
        {
            ["prev_session_battery_consumption"] = performance.BatteryConsumption,
            ["prev_session_duration"] = performance.Duration,
            ["skipped_frames"] = performance.SkippedFrames,
            ["device_model"] = device.Model,
            ["app_version"] = device.AppVersion,
            ["platform"] = TrackingUtility.GetPlatform(),
        });
        performance.Stop();
    }
}
