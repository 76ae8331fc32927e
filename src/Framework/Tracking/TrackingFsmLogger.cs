namespace GinRummy.Framework;

/// <summary>
/// Also sends the lines of players' statecharts to the developers. After more than two hundred in an hour, it stops sending them.
/// </summary>
sealed class TrackingFsmLogger(ITrackingService tracking, IFrequencyFuse fuse) : IFsmLogger
{
    readonly FsmLogger log = new();
    string source = "";

    public void Attach(string sourceFilePath, int sourceLineNumber)
    {
        fuse.Init(TimeSpan.FromHours(1), 200, sourceFilePath, sourceLineNumber);
        source = $"{Path.GetFileName(sourceFilePath)} ";
        log.Attach(sourceFilePath, sourceLineNumber);
    }

    public void Log(LogLevel level, string message, Exception? error = null)
    {
        if (fuse.Load())
        {
            var type = level switch { LogLevel.Error => "E", LogLevel.Warn => "W", _ => "L" };
            var parameters = new Dictionary<string, object?> { ["source"] = source, ["type"] = type, ["message"] = message };
            if (error?.StackTrace is { } stack) parameters["stack"] = stack;
            tracking.TrackDev("FSM", parameters);
        }
        log.Log(level, message, error);
    }
}
