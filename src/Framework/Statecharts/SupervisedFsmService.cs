using System.Runtime.CompilerServices;

namespace GinRummy.Framework;

/// <summary>
/// A service whose statechart is restarted when it is terminated: up to ten times, counted again after each call to <see
/// cref="OnHealthy"/>. After a fault or a restart, the log is more detailed until the service has been healthy for a while.
/// </summary>
/// <param name="logger">Receives the chart's log lines, and belongs to this service alone.</param>
public abstract class SupervisedFsmService(
    IFsmLogger logger, [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
        : IFsmService, IInitializable, IDisposable
{
    protected const int VerboseLog = 2;

    const int RestartBudget = 10, VerbosityBudget = 5, NoLog = -1;

    static int count;

    int restartsLeft = RestartBudget, healthyUntilQuiet;
    bool isHealthy = true;

    public Fsm Fsm => field ??= Make();

    /// <summary>Describes the states. Called once, before anything runs.</summary>
    public abstract void DefineFsm(FsmEditor fsm);

    public virtual void Initialize() => Fsm.Start();

    public virtual void Dispose()
    {
        Log.Debug($"Disposing service: {this}");
        Fsm.Dispose();
    }

    /// <summary>Called before the chart is started again.</summary>
    protected virtual void OnBeforeRestart() { }

    /// <summary>Called when the chart has been terminated too often and is not restarted.</summary>
    protected virtual void OnFatalError(Exception? error) { }

    protected void OnHealthy([CallerFilePath] string file = "", [CallerLineNumber] int line = 0)
    {
        if (!isHealthy) logger.Log(LogLevel.Info, $"FSM service is flagged as healthy by: '{Path.GetFileName(file)}:{line}'");
        isHealthy = true;
        restartsLeft = RestartBudget;
        if (--healthyUntilQuiet == 0) Fsm.Telemetry.LogLevel = NoLog;
    }

    protected void OnFaulty([CallerFilePath] string file = "", [CallerLineNumber] int line = 0)
    {
        logger.Log(LogLevel.Warn, $"FSM service is flagged as faulty by: '{Path.GetFileName(file)}:{line}'");
        isHealthy = false;
        LogMore();
    }

    Fsm Make()
    {
        var fsm = new Fsm(DefineFsm);
        fsm.Telemetry.LogCategory = $"#{count++}";
        fsm.Telemetry.OnLog += logger.Log;
        fsm.TerminateEvent += (error, _) => Restart(error);
        logger.Attach(sourceFilePath, sourceLineNumber);
        // Nobody has needed a drawing of the states so far. It would go here.
        Log.Debug($"FsmService '{this}' is created.\nStructure graph: ");
        return fsm;
    }

    void Restart(Exception? error)
    {
        if (--restartsLeft < 0)
        {
            logger.Log(LogLevel.Error, $"FSM is terminated due to the exception: {error?.Message}", error);
            OnFatalError(error);
            return;
        }
        logger.Log(LogLevel.Error, $"FSM is restarted due to the exception: {error?.Message}", error);
        OnBeforeRestart();
        LogMore();
        Fsm.Start();
    }

    void LogMore()
    {
        healthyUntilQuiet = VerbosityBudget;
        Fsm.Telemetry.LogLevel = VerboseLog;
    }
}

/// <summary>Receives the log lines of a service's statechart.</summary>
public interface IFsmLogger
{
    /// <summary>Tells the logger where in the source the service is.</summary>
    void Attach(string sourceFilePath, int sourceLineNumber);

    void Log(LogLevel level, string message, Exception? error = null);
}

/// <summary>Writes the lines to the game's log, whatever their level, as if the service had written them.</summary>
public sealed class FsmLogger : IFsmLogger
{
    Log.Delegate? log;

    public void Attach(string sourceFilePath, int sourceLineNumber) =>
        log = new($"[ FSM ] {Path.GetFileName(sourceFilePath)}", sourceLineNumber);

    public void Log(LogLevel level, string message, Exception? error = null) => log?.Log(message);
}
