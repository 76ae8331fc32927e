using System.Runtime.CompilerServices;

namespace GinRummy.Framework;

/// <summary>
/// A service whose statechart is started anew when it breaks off: ten times, and ten times more after each sign of health. From a fault
/// on, and after a new start, the log tells more, until the service has been healthy for a while.
/// </summary>
/// <param name="logger">Gets the lines of the chart, and belongs to this service alone.</param>
public abstract class SupervisedFsmService(
    IFsmLogger logger, [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
        : IFsmService, IInitializable, IDisposable
{
    const int RestartBudget = 10, VerbosityBudget = 5, NoLog = -1, VerboseLog = 2;

    static int count;

    int restartsLeft = RestartBudget, healthyUntilQuiet;
    bool isHealthy = true;

    public Fsm Fsm => field ??= Make();

    /// <summary>Describes the states. Called once, before anything runs.</summary>
    public abstract void DefineFsm(FsmEditor fsm);

    public virtual void Initialize() => Fsm.Start();

    public virtual void Dispose() => Fsm.Dispose();

    /// <summary>Called before the chart is started again.</summary>
    protected virtual void OnBeforeRestart() { }

    /// <summary>Called when the chart has broken off too often and stays as it is.</summary>
    protected virtual void OnFatalError() { }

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
        return fsm;
    }

    void Restart(Exception? error)
    {
        if (--restartsLeft < 0)
        {
            logger.Log(LogLevel.Error, $"FSM is terminated due to the exception: {error?.Message}", error);
            OnFatalError();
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

/// <summary>Gets what the statechart of a service has to tell.</summary>
public interface IFsmLogger
{
    /// <summary>Says where in the source the service is.</summary>
    void Attach(string sourceFilePath, int sourceLineNumber);

    void Log(LogLevel level, string message, Exception? error = null);
}

/// <summary>Writes it to the game's log, whatever its level, as a line of the service.</summary>
public sealed class FsmLogger : IFsmLogger
{
    Log.Delegate? log;

    public void Attach(string sourceFilePath, int sourceLineNumber) =>
        log = new($"[ FSM ] {Path.GetFileName(sourceFilePath)}", sourceLineNumber);

    public void Log(LogLevel level, string message, Exception? error = null) => log?.Log(message);
}
