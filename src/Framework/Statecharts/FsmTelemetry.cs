using System.Runtime.CompilerServices;

namespace GinRummy.Framework;

/// <summary>Reports what a statechart does, in as much detail as wanted.</summary>
public sealed class FsmTelemetry
{
    readonly OrderedDictionary<FsmVertex, FsmStatus> states = [];
    FsmVertex[] active = [], doing = [], triggerable = [];
    string prefix = "";

    /// <summary>
    /// -1: nothing. 0: aborted activities. 1: errors and warnings. 2: events, transitions, finished activities. 3: each state as it is
    /// entered and left. 4: also the end of both, and the active states. 5: each part of a step. 6: each change of each vertex.
    /// </summary>
    public int LogLevel { get; set; } = -1;

    /// <summary>Written before each line.</summary>
    public string? LogCategory
    {
        get;
        set
        {
            field = value;
            prefix = value == null ? "" : $"[ {value} ] ";
        }
    }

    /// <summary>Receives the lines. Without listeners, they go to the terminal.</summary>
    public event FsmLog? OnLog;

    internal void Log(int level, [InterpolatedStringHandlerArgument("", nameof(level))] FsmLine line)
    {
        if (LogLevel >= level) Write(Framework.LogLevel.Info, line.ToString());
    }

    internal void Begin(string? part)
    {
        if (part != null) Log(5, $"{part}...");
    }

    internal void End(string? part)
    {
        if (part != null) Log(5, $"{part}...[ end ]");
    }

    internal void Warn(string message)
    {
        if (LogLevel >= 1) Write(Framework.LogLevel.Warn, $"[ WARNING ] - {message}");
    }

    internal void Error(string message)
    {
        if (LogLevel >= 1) Write(Framework.LogLevel.Error, $"[ ERROR ] - {message}");
    }

    void Write(LogLevel level, string line) => (OnLog ?? WriteToConsole)(level, prefix + line);

    static void WriteToConsole(LogLevel level, string line, Exception? error) => new ConsoleOutput().Output(level, line);

    internal void ReportChange(FsmVertex vertex)
    {
        states[vertex] = vertex.Status;
        Log(6, $"[ VERTEX STATE CHANGE ] [ {vertex.Name} ] {vertex.Status}");
    }

    internal void ReportActive() => Report(3, "ACTIVE", ref active, static status => status != FsmStatus.Inactive);
    internal void ReportDoing() => Report(1, "DOING", ref doing, static status => status == FsmStatus.Doing);
    internal void ReportTriggerable() => Report(3, "TRIGGERABLE", ref triggerable, static status => status == FsmStatus.WaitingCompletion);

    void Report(int least, string kind, ref FsmVertex[] last, Func<FsmStatus, bool> belongs)
    {
        if (LogLevel < least) return;
        var now = states.Where(state => belongs(state.Value)).Select(state => state.Key).ToArray();
        if (now.SequenceEqual(last)) return;
        last = now;
        Log(4, $"[ {kind} STATES ] '{string.Join("', '", now.AsEnumerable())}'");
    }
}

/// <param name="error">What the line is about, if it is about an error.</param>
public delegate void FsmLog(LogLevel level, string line, Exception? error = null);

/// <summary>A line that is only formatted if it will be written.</summary>
[InterpolatedStringHandler]
ref struct FsmLine
{
    DefaultInterpolatedStringHandler text;

    public FsmLine(int literals, int values, FsmTelemetry telemetry, int level, out bool isWanted)
    {
        isWanted = telemetry.LogLevel >= level;
        if (isWanted) text = new(literals, values);
    }

    public void AppendLiteral(string part) => text.AppendLiteral(part);
    public void AppendFormatted<T>(T value) => text.AppendFormatted(value);
    public override string ToString() => text.ToStringAndClear();
}
